#include "comm/serial/CounterDevices.h"

#include "comm/Waiting.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"

#include <QCoreApplication>
#include <QPointer>
#include <QScopeGuard>
#include <QTimer>

namespace {

constexpr int answerWithinMs = 1000, momentMs = 150, listensForMs = 3000, pauseWithinAnswerMs = 60;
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

// A scale that didn't answer counts as silent, and the next question waits for it only briefly. It no longer does if it
// sends something within the next seconds. `endsLines`: an answer without a line break at its end is incomplete.
struct ScaleState {
    std::unique_ptr<DeviceTalk> talk;
    QTimer patience;
    bool isSilent = false, endsLines = false;

    ScaleState() {
        patience.setSingleShot(true);
        patience.callOnTimeout([this] { talk.reset(); });
    }
    void listen(std::unique_ptr<DeviceTalk> silent) {
        talk = std::move(silent);
        talk->listen([this] { isSilent = false; });
        patience.start(listensForMs);
    }
};

ScaleState& scaleState() {
    static auto& one = *new ScaleState;  // port and timer would outlive the program's event loop
    return one;
}

// Collects the pieces of the scale's answer. An incomplete answer is dropped, since it may lack digits of the weight.
QByteArray wholeAnswer(ScaleState& scale, DeviceTalk& talk, QByteArray answer) {
    const auto hasEnd = [&] { return !answer.trimmed().isEmpty() && uchar(answer.back()) <= ' '; };
    for (QByteArray piece = answer; !piece.isEmpty() && !hasEnd(); answer += piece)
        piece = talk.ask({}, weightRestWithinMs);
    if (hasEnd()) scale.endsLines = true;
    return hasEnd() || !scale.endsLines ? answer : QByteArray();
}

}  // namespace

DeviceTalk::DeviceTalk(const QString& portName) {
    scaleState().talk.reset();
    if (portDevice(display().port.settings().name) == portDevice(portName)) display().port.close();
    m_port.open({.name = portName, .clusterPause = pauseWithinAnswerMs});
}

QByteArray DeviceTalk::ask(const QByteArray& question, int withinMs) {
    std::optional<QByteArray> answer;
    const QScopeGuard forget([this] { m_port.onReceived = {}, m_port.onSilent = m_port.onLost = {}; });
    m_port.onReceived = [&](const QByteArray& cluster) { answer = cluster; };
    m_port.onSilent = m_port.onLost = [&](const QString&) { answer = QByteArray(); };
    m_port.send(question, withinMs);
    // The quantity may be typed, or the next item scanned, before the scale has answered.
    return waitUntil([&] { return answer.has_value(); }, InputHold::Keys::WaitButEsc) ? *answer : QByteArray();
}

void DeviceTalk::listen(std::function<void()> heard) {
    m_port.onReceived = [heard = std::move(heard)](const QByteArray&) { heard(); };
}

Amount readScale(const QString& named) {
    const bool isPort = named.startsWith(u"COM", Qt::CaseInsensitive) || named.startsWith(u'/');
    const QString port = isPort && setting("counter", "scalePort").isEmpty() ? named : portOf("scalePort");
    ScaleState& scale = scaleState();
    auto talk = std::make_unique<DeviceTalk>(port);
    const QByteArray answer = talk->ask(weightRequest, scale.isSilent ? momentMs : answerWithinMs),
                     weight = wholeAnswer(scale, *talk, answer);
    scale.isSilent = answer.isEmpty();
    if (scale.isSilent) scale.listen(std::move(talk));
    const std::optional<Amount> thousandths = Amount::parse(QString::fromLatin1(weight).trimmed());
    if (!thousandths || *thousandths < Amount()) throw DeviceError(noWeight.text().arg(port));
    return *thousandths / Amount(1000);
}

void sendToDisplay(const QByteArray& bytes) {
    CustomerDisplay& shown = display();
    if (!shown.port.isOpen()) {
        scaleState().talk.reset();
        shown.port.open({.name = shown.chosenPort.isEmpty() ? portOf("displayPort") : shown.chosenPort});
    }
    shown.port.send(bytes);
}

void setDisplayPort(const QString& name) {
    display().port.close();
    display().chosenPort = name;
}
