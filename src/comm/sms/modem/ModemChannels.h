// Channels for the two modem drivers. The constructor opens the port, or throws DeviceError, and the destructor closes
// it. If the program's own device is connected to the same port, messages go through that device.
#pragma once

#include "comm/sms/SmsChannel.h"
#include "comm/sms/SmsSettings.h"

#include <memory>

struct ModemUse {
    bool textMode = false;
    std::function<void(const QString& text)> log = {};
};
std::unique_ptr<SmsChannel> modemChannel(const PortSettings& port, const ModemUse& use = {});
std::unique_ptr<SmsChannel> queuedModemChannel(const ModemSettings& settings);
