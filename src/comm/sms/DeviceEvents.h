// Switches the program's SMS device on, and answers what it reports: a delivery report is an alert, a message is an
// answer to the latest survey question. A text of the network is a question to who dialled a code, else an alert.
#pragma once

class QString;

bool connectSmsDevice();  // with the stored settings, unless it is connected; tells the user how it went
void disconnectSmsDevice();
void setSmsReception(bool enabled);  // on also connects
void dialUssd(const QString& code);  // DeviceError; the answer is for the window in front
