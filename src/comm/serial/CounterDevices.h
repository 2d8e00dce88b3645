// The devices of a sales counter, at 9600 8N1: scale and customer display. The settings "scalePort" and "displayPort"
// of the group "counter" name their ports; else the scale hangs on the given one, if it is a port, and all on COM1.
// Whatever fails is a DeviceError.
#pragma once

#include "comm/serial/SerialPort.h"
#include "toolkit/values/Amount.h"

inline const QByteArray weightRequest = QByteArrayLiteral("M\x09\x04\x07");
inline int weightRestWithinMs = 250;  // between the pieces of an answer

// In the unit of sale. A scale that was silent is waited for only a moment, until it answers again.
Amount readScale(const QString& port);

void sendToDisplay(const QByteArray& bytes);  // the display's port stays open
void setDisplayPort(const QString& name);     // until the program ends

// A port of its own for questions and answers. The display lets go of it meanwhile.
class DeviceTalk {
public:
    explicit DeviceTalk(const QString& portName);
    QByteArray ask(const QByteArray& question, int withinMs = 1000);  // nothing when the device is silent for so long
    void listen(std::function<void()> heard);                         // for what the device sends later

private:
    SerialPort m_port;
};
