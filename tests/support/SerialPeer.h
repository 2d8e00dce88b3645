// The device at the other end of a serial line, on a pseudo terminal. It lives in the test's own event loop, so it
// also answers while a modal window is open.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <QTimer>

#include <functional>
#include <memory>

class QSocketNotifier;

class SerialPeer {
public:
    explicit SerialPeer(const QString& portName = {});  // a name like "COM3" means this device from now on
    virtual ~SerialPeer();

    QString device() const { return m_device; }  // "/dev/pts/7", as good as a port name

    void say(const QByteArray& bytes);
    void sayInPieces(int bytes, int pauseMs = 25);  // from now on; the default pause makes each piece a cluster
    void unplug();

    // A script, worked off in its order: once `awaited` has arrived, `answer` is said.
    void expect(const QByteArray& awaited, const QByteArray& answer = {});
    bool finished() const { return m_script.isEmpty(); }
    std::function<void(const QByteArray& bytes)> onHeard;  // for devices that a script can't play
    const QByteArray& heard() const { return m_heard; }    // everything so far

private:
    void listen();
    void sayPiece();

    int m_master = -1;
    int m_slave = -1;  // kept open: the line stays up while the program closes and opens its port
    QString m_device;
    std::unique_ptr<QSocketNotifier> m_notifier;
    QList<std::pair<QByteArray, QByteArray>> m_script;
    QByteArray m_heard;
    qsizetype m_scriptPosition = 0;
    QByteArray m_unsaid;
    int m_pieceSize = 0;
    QTimer m_nextPiece;
};

// Runs the event loop until the condition holds. False when the time is over first.
bool eventually(const std::function<bool()>& condition, int withinMs = 10000);
