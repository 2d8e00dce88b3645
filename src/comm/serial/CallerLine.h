// The caller-ID modem. It reports a call as three characters, the call's text, and "@". Its port is named in the table
// Port; how the line is set is a setting of this machine.
#pragma once

#include "comm/serial/SerialPort.h"

#include <QStringList>

// The texts of the calls that the bytes complete, in printable ASCII; lifting and replacing the receiver is no call.
class CallTexts {
public:
    QStringList take(const QByteArray& bytes);

private:
    QByteArray m_begun;
};

// At most one exists: the main window's.
class CallerLine {
public:
    CallerLine();
    ~CallerLine();

    void listen();  // DeviceError; it goes on trying, until the cable is there
    bool listens() const { return m_port.isOpen(); }

    std::function<void(const QString& text)> onCall;
    std::function<void(const QString& reason)> onLost;
    std::function<void()> onBack;  // the line listens again

    // Asks for the port, tries it and stores it. A line that is to listen goes on, at the stored port.
    static void choosePort();

private:
    void tryAgain();

    SerialPort m_port;
    QTimer m_retry;
    CallTexts m_texts;
};
