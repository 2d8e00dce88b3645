// The one serial port of modems, caller ID, displays, scales and handhelds. Nothing here waits for the device: what it
// sends arrives from the event loop in clusters, a cluster being the bytes that came without a pause.
#pragma once

#include "comm/DeviceError.h"

#include <QByteArray>
#include <QString>
#include <QTimer>

#include <functional>
#include <memory>

class QSerialPort;
class QSocketNotifier;

enum class StopBits { One, OneAndHalf, Two };
enum class Parity { None, Odd, Even, Mark, Space };
enum class FlowControl { None, XonXoff, RtsCts, DtrDsr };
enum TDeviceType { dtGSMModem, dtMobile };  // of a device that sends messages

struct PortSettings {
    QString name = {};  // "COM3", or a device such as "/dev/ttyUSB0"
    int baudRate = 9600;
    int dataBits = 8;
    StopBits stopBits = StopBits::One;
    Parity parity = Parity::None;
    FlowControl flowControl = FlowControl::None;
    int clusterPause = 15;  // milliseconds of silence that end a cluster
};

// The device behind a name: the setting of that name in the group "Ports", else COM1 is /dev/ttyS0 and so on.
QString portDevice(const QString& name);
void setPortDevice(const QString& name, const QString& device);
QStringList portNames();  // to choose from: the names that have a device on this machine, then its USB adapters

class SerialPort {
public:
    SerialPort();
    ~SerialPort();

    void open(const PortSettings& settings);  // closes first; DeviceError when the port is missing, busy or forbidden
    void close();                             // what was sent still goes out, if the line takes it within a moment
    bool isOpen() const { return m_port != nullptr; }
    const PortSettings& settings() const { return m_settings; }

    // DeviceError when the port is closed. With a time limit, onSilent is called unless something arrives within it.
    void send(const QByteArray& bytes, int answerWithinMs = 0);

    // Each may send, close the port or open a window. None may throw.
    std::function<void(const QByteArray& cluster)> onReceived;
    std::function<void(const QString& reason)> onSilent;
    std::function<void(const QString& reason)> onLost;  // pulled out: once, and the port is closed by then

private:
    void collect();
    void deliver();
    void lose();

    PortSettings m_settings;
    QSerialPort* m_port = nullptr;  // a child of m_owner, given up by deleteLater: it may be in the midst of a signal
    QObject m_owner;
    std::unique_ptr<QSocketNotifier> m_hangUp;
    QByteArray m_cluster;
    QTimer m_pause;
    QTimer m_silence;
    QTimer m_loss;
};

QString silentDeviceText(const QString& portName);
