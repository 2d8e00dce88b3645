// Asks where updates come from and whose signature they must bear.
#pragma once

void showUpdateSettings();
