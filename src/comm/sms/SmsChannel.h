// A way out for short messages: a modem or a web service. Sending waits for the outcome; windows are painted
// meanwhile, and Esc gives up waiting for a modem.
#pragma once

#include "comm/DeviceError.h"

#include <QString>

struct SmsOutcome {
    bool handedOver = false;  // the modem or the service has said that it took the whole message
    QString note = {};        // for the status line: the service's own words, or the reason of a failure
    bool inDoubt = false;     // not confirmed, but another try could send it twice

    bool isSettled() const { return handedOver || inDoubt; }  // the program doesn't send the message again by itself
};

class SmsChannel {
public:
    virtual ~SmsChannel() = default;
    // A refusal of this message is an outcome. DeviceError: the channel itself is down, so nothing more should be
    // tried; as UnknownFate, when this message may have left before.
    virtual SmsOutcome send(const QString& number, const QString& text) = 0;
};
