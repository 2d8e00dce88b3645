// The two modem drivers as channels. Each opens its port, or throws DeviceError, and closes it when it goes. While the
// program's device is connected to that very port, the messages go through the device.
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
