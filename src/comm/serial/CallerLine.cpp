/*
 * Turns the bytes of a serial port into the texts of calls. They pass from m_port through m_texts
 * to onCall; when the port is lost, m_retry calls tryAgain every three seconds until listen
 * succeeds. The three callbacks are called without a check, so they must be set before listen.
 */
#include "comm/serial/CallerLine.h"

#include "catalog/OwnQueries.h"
#include "comm/serial/PortDialog.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase portUnusable{u"درگاه انتخابی قابل استفاده نمی باشد!", u"The chosen port can't be used!",
                              u"لا يمكن استخدام المنفذ المختار!"};

constexpr int longestLine = 512, longestText = 60, tryAgainMs = 3000;

CallerLine* existingLine = nullptr;

PortSettings storedPort() {
    const QString name = mainQuery().ExecSQLScaler("select * from Port", "PortName").trimmed();
    // Numbers out of range are drawn to the nearest limit, so a speed of 1000000 becomes 921600;
    // text that is no number counts as 0.
    const auto number = [](const char* key, int usual, int most) {
        return std::clamp(setting("callerId", key, QString::number(usual)).toInt(), 0, most);
    };
    return {name.isEmpty() ? "COM1" : name,     number("speed", 57600, 921600), number("dataBits", 8, 8),
            StopBits(number("stopBits", 0, 2)), Parity(number("parity", 0, 4)), FlowControl(number("flow", 0, 3))};
}

void storePort(const PortSettings& port) {
    TZyQuery query = mainQuery();
    if (query.RunSQL(sql("Update Port Set PortName=%u", port.name)) == 0)
        query.RunSQL(sql("Insert Into Port (PortName) Values (%u)", port.name));
    for (const auto& [key, number] : {std::pair{"speed", port.baudRate},
                                      {"dataBits", port.dataBits},
                                      {"stopBits", int(port.stopBits)},
                                      {"parity", int(port.parity)},
                                      {"flow", int(port.flowControl)}})
        setSetting("callerId", key, QString::number(number));
}

}  // namespace

// A call may arrive in pieces: "xyz0912" gives nothing yet and is kept, then "345@" completes it,
// and the result is "0912345" without the three leading characters.
QStringList CallTexts::take(const QByteArray& bytes) {
    QList<QByteArray> lines = (m_begun + bytes).split('@');
    // What follows the last "@" waits for the next bytes; the limit keeps noise without any "@"
    // from piling up.
    m_begun = lines.takeLast().right(longestLine);
    QStringList texts;
    for (const QByteArray& line : lines) {
        // Line breaks, blanks and other bytes before the first printable character don't count
        // among the three.
        const auto start = std::ranges::find_if(line, [](char byte) { return byte > ' ' && byte <= '~'; });
        QString text = QString::fromLatin1(line.mid(start - line.begin() + 3));
        text = text.removeIf([](QChar letter) { return letter < u' ' || letter > u'~'; }).trimmed();
        if (!text.contains("offhook", Qt::CaseInsensitive) && !text.contains("onhook", Qt::CaseInsensitive))
            texts << text.left(longestText);
    }
    return texts;
}

CallerLine::CallerLine() {
    existingLine = this;
    m_port.onReceived = [this](const QByteArray& cluster) {
        for (const QString& text : m_texts.take(cluster)) onCall(text);
    };
    m_port.onLost = [this](const QString& reason) {
        m_retry.start(tryAgainMs);
        onLost(reason);
    };
    m_retry.callOnTimeout([this] { tryAgain(); });
}

CallerLine::~CallerLine() {
    if (existingLine == this) existingLine = nullptr;
}

void CallerLine::listen() {
    m_texts = {};
    // Started before the port is opened, because open may throw: then the timer is left running
    // and tries again.
    m_retry.start(tryAgainMs);
    m_port.open(storedPort());
    m_retry.stop();
}

void CallerLine::tryAgain() {
    try {
        listen();
        onBack();
    } catch (const std::exception&) {
        // The user knows; the timer goes on.
    }
}

void CallerLine::choosePort() {
    TSerialNGBasicDLG dialog;
    dialog.SetDLGData(storedPort());
    if (dialog.exec() != QDialog::Accepted) return;
    // A line that has lost its port and is waiting for the next try is wanted as well.
    const bool isWanted = existingLine && (existingLine->listens() || existingLine->m_retry.isActive());
    // The line must let go of its port, or the trial of that same port would fail.
    if (isWanted) existingLine->m_port.close();
    try {
        // This temporary port closes at the end of the statement. If it can't be opened, the
        // exception skips storePort and the old choice remains.
        SerialPort().open(dialog.GetDLGData());
        storePort(dialog.GetDLGData());
    } catch (const std::exception& error) {
        ShowInfoBox(portUnusable.text() + u'\n' + reasonOf(error));
    }
    if (isWanted) existingLine->tryAgain();
}
