#include "comm/serial/CounterDevices.h"

#include "comm/Waiting.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"

#include <QCoreApplication>
#include <QPointer>
#include <QScopeGuard>

namespace {

constexpr int answerWithinMs = 1000, pauseWithinAnswerMs = 60;
constexpr Phrase noWeight{u"ترازو وزنی نفرستاد (%1).", u"The scale sent no weight (%1).",
                          u"لم يرسل الميزان وزنا (%1)."};

QString portOf(const QString& key) {
    const QString stored = setting("counter", key);
    return stored.isEmpty() ? QStringLiteral("COM1") : stored;
}

struct CustomerDisplay : QObject {
    using QObject::QObject;
    SerialPort port;
    QString chosenPort;
};

CustomerDisplay& display() {
    static QPointer<CustomerDisplay> one;
    if (!one) one = new CustomerDisplay(QCoreApplication::instance());
    return *one;
}

}  // namespace

DeviceTalk::DeviceTalk(const QString& portName) {
    if (portDevice(display().port.settings().name) == portDevice(portName)) display().port.close();
    m_port.open({.name = portName, .clusterPause = pauseWithinAnswerMs});
}

QByteArray DeviceTalk::ask(const QByteArray& question) {
    std::optional<QByteArray> answer;
    const QScopeGuard forget([this] { m_port.onReceived = {}, m_port.onSilent = m_port.onLost = {}; });
    m_port.onReceived = [&](const QByteArray& cluster) { answer = cluster; };
    m_port.onSilent = m_port.onLost = [&](const QString&) { answer = QByteArray(); };
    m_port.send(question, answerWithinMs);
    return waitUntil([&] { return answer.has_value(); }) ? *answer : QByteArray();
}

Amount readScale(const QString& named) {
    const bool isPort = named.startsWith(u"COM", Qt::CaseInsensitive) || named.startsWith(u'/');
    const QString port = isPort && setting("counter", "scalePort").isEmpty() ? named : portOf("scalePort");
    const std::optional<Amount> thousandths =
        Amount::parse(QString::fromLatin1(DeviceTalk(port).ask(weightRequest)).trimmed());
    if (!thousandths || *thousandths < Amount()) throw DeviceError(noWeight.text().arg(port));
    return *thousandths / Amount(1000);
}

void sendToDisplay(const QByteArray& bytes) {
    CustomerDisplay& shown = display();
    if (!shown.port.isOpen())
        shown.port.open({.name = shown.chosenPort.isEmpty() ? portOf("displayPort") : shown.chosenPort});
    shown.port.send(bytes);
}

void setDisplayPort(const QString& name) {
    display().port.close();
    display().chosenPort = name;
}
