/*
 * Plays a device on the master side of a pseudo terminal, while the program opens the slave side
 * by its path. What arrives passes through listen(), which collects it, works off the script and
 * then calls onHeard. Answers queue up in m_unsaid, and sayPiece() writes them out. All this needs
 * a running event loop, which eventually() provides while it waits.
 */
#include "support/SerialPeer.h"

#include "session/SettingsFile.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QSocketNotifier>

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

SerialPeer::SerialPeer(const QString& portName) {
    // Non-blocking, because a read or write that waits would stop the event loop the device lives
    // in.
    m_master = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (m_master < 0 || grantpt(m_master) != 0 || unlockpt(m_master) != 0)
        throw std::runtime_error("no pseudo terminal");
    m_device = QString::fromLocal8Bit(ptsname(m_master));
    m_slave = ::open(ptsname(m_master), O_RDWR | O_NOCTTY | O_CLOEXEC);
    termios mode{};
    tcgetattr(m_slave, &mode);
    // Without raw mode the terminal would echo the device's words back to it and translate line
    // ends.
    cfmakeraw(&mode);
    tcsetattr(m_slave, TCSANOW, &mode);
    m_notifier = std::make_unique<QSocketNotifier>(m_master, QSocketNotifier::Read);
    QObject::connect(m_notifier.get(), &QSocketNotifier::activated, [this] { listen(); });
    m_nextPiece.setSingleShot(true);
    m_nextPiece.callOnTimeout([this] { sayPiece(); });
    if (!portName.isEmpty()) setSetting("Ports", portName.toUpper(), m_device);
}

SerialPeer::~SerialPeer() {
    unplug();
}

void SerialPeer::say(const QByteArray& bytes) {
    m_unsaid += bytes;
    // While a pause runs, new bytes only join the queue.
    if (!m_nextPiece.isActive()) sayPiece();
}

void SerialPeer::sayInPieces(int bytes, int pauseMs) {
    m_pieceSize = bytes;
    m_nextPiece.setInterval(pauseMs);
}

void SerialPeer::sayPiece() {
    if (m_master < 0 || m_unsaid.isEmpty()) return;
    const QByteArray piece = m_pieceSize > 0 ? m_unsaid.left(m_pieceSize) : m_unsaid;
    // A full line makes write() return -1; that counts as 0 bytes, so nothing is lost and the
    // timer tries again.
    m_unsaid.remove(0, std::max<ssize_t>(0, ::write(m_master, piece.constData(), size_t(piece.size()))));
    // With pieces of 4, ten bytes go out as 4, 4 and 2. The timer starts after the last one too,
    // so whatever is said next keeps its distance.
    if (m_pieceSize > 0 || !m_unsaid.isEmpty()) m_nextPiece.start();
}

void SerialPeer::unplug() {
    if (m_master < 0) return;
    m_notifier->setEnabled(false);
    ::close(std::exchange(m_slave, -1));
    ::close(std::exchange(m_master, -1));
}

void SerialPeer::expect(const QByteArray& awaited, const QByteArray& answer) {
    m_script.append({awaited, answer});
}

void SerialPeer::listen() {
    char buffer[4096];
    const ssize_t count = ::read(m_master, buffer, sizeof buffer);
    if (count <= 0) return;
    const QByteArray bytes(buffer, count);
    m_heard += bytes;
    while (!m_script.isEmpty()) {
        // Searches everything heard, as an awaited text may arrive split, but only behind the last
        // match: two steps awaiting "OK" need it twice.
        const qsizetype found = m_heard.indexOf(m_script.first().first, m_scriptPosition);
        if (found < 0) break;
        m_scriptPosition = found + m_script.first().first.size();
        say(m_script.takeFirst().second);
    }
    if (onHeard) onHeard(bytes);
}

bool eventually(const std::function<bool()>& condition, int withinMs) {
    const QDeadlineTimer deadline(withinMs);
    QTimer tick;
    // Wakes the loop every 5 ms; without it, waiting for events could sleep past the deadline.
    tick.start(5);
    while (!condition()) {
        if (deadline.hasExpired()) return false;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return true;
}
