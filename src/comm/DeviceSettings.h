// The window for what this machine knows of card terminal and fax: their libraries, and where the terminal is.
#pragma once

void showDeviceSettings();
