// The window for what this machine knows of outside services, card terminal and fax: addresses, accounts, libraries.
#pragma once

void showDeviceSettings();
