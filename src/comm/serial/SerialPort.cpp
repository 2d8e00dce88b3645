#include "comm/serial/SerialPort.h"

#include "session/SettingsFile.h"
#include "session/Texts.h"

#include <QDeadlineTimer>
#include <QRegularExpression>
#include <QSerialPort>
#include <QSocketNotifier>

namespace {

constexpr Phrase missing{u"درگاه %1 پیدا نشد. اتصال دستگاه و نام درگاه را بررسی کنید.",
                         u"Port %1 was not found. Check the device's cable and the name of the port.",
                         u"لم يتم العثور على المنفذ %1. تحقق من توصيل الجهاز واسم المنفذ."};
constexpr Phrase busy{u"درگاه %1 در دست دستگاه یا برنامه دیگری است یا اجازه استفاده از آن را ندارید.",
                      u"Port %1 is in use by another device or program, or you may not use it.",
                      u"المنفذ %1 قيد الاستخدام من جهاز أو برنامج آخر أو لا يسمح لك باستخدامه."};
constexpr Phrase unusable{u"درگاه %1 باز نشد: %2", u"Port %1 could not be opened: %2", u"تعذر فتح المنفذ %1: %2"};
constexpr Phrase closed{u"درگاه %1 باز نیست.", u"Port %1 is not open.", u"المنفذ %1 غير مفتوح."};
constexpr Phrase silent{u"دستگاه روی درگاه %1 پاسخ نمی‌دهد.",
                        u"The device on port %1 does not answer.", u"الجهاز على المنفذ %1 لا يستجيب."};
constexpr Phrase lost{u"ارتباط با دستگاه روی درگاه %1 قطع شد.", u"The device on port %1 was disconnected.",
                      u"انقطع الاتصال بالجهاز على المنفذ %1."};

constexpr qsizetype longestCluster = 4096;  // bytes after which even a device that never pauses is heard
constexpr int closingMs = 300;

void configure(QSerialPort& port, const PortSettings& settings) {
    constexpr std::array stopBits{QSerialPort::OneStop, QSerialPort::TwoStop,
                                  QSerialPort::TwoStop};  // no half bits here
    constexpr std::array parities{QSerialPort::NoParity, QSerialPort::OddParity, QSerialPort::EvenParity,
                                  QSerialPort::MarkParity, QSerialPort::SpaceParity};
    // The system has no DTR/DSR handshake; DTR is raised on opening, which is what such devices wait for.
    constexpr std::array flows{QSerialPort::NoFlowControl, QSerialPort::SoftwareControl, QSerialPort::HardwareControl,
                               QSerialPort::NoFlowControl};
    port.setPortName(portDevice(settings.name));
    port.setBaudRate(settings.baudRate);
    port.setDataBits(QSerialPort::DataBits(std::clamp(settings.dataBits, 5, 8)));
    port.setStopBits(stopBits.at(size_t(settings.stopBits)));
    port.setParity(parities.at(size_t(settings.parity)));
    port.setFlowControl(flows.at(size_t(settings.flowControl)));
}

QString whyNotOpen(const QSerialPort& port, const QString& name) {
    if (name.trimmed().isEmpty() || port.error() == QSerialPort::DeviceNotFoundError) return missing.text().arg(name);
    if (port.error() == QSerialPort::PermissionError) return busy.text().arg(name);
    return unusable.text().arg(name, port.errorString());
}

}  // namespace

QString portDevice(const QString& name) {
    static const QRegularExpression numbered("^COM([1-9][0-9]{0,2})$");
    const QString key = name.trimmed().toUpper();
    const auto match = numbered.match(key);
    if (!match.hasMatch()) return name.trimmed();
    return setting("Ports", key, "/dev/ttyS" + QString::number(match.captured(1).toInt() - 1));
}

void setPortDevice(const QString& name, const QString& device) {
    setSetting("Ports", name.trimmed().toUpper(), device);
}

QStringList portNames() {
    QStringList names;
    for (int number = 1; number <= 32; ++number) {
        const QString name = "COM" + QString::number(number);
        if (QFileInfo::exists(portDevice(name))) names << name;
    }
    for (const QString& adapter : QDir("/dev").entryList({"ttyUSB*", "ttyACM*"}, QDir::System))
        names << "/dev/" + adapter;
    return names;
}

QString silentDeviceText(const QString& portName) {
    return silent.text().arg(portName);
}

SerialPort::SerialPort() {
    for (QTimer* timer : {&m_pause, &m_silence, &m_loss}) timer->setSingleShot(true);
    m_pause.callOnTimeout([this] { deliver(); });
    m_loss.callOnTimeout([this] { lose(); });
    m_silence.callOnTimeout([this] {
        if (const auto handler = onSilent) handler(silentDeviceText(m_settings.name));
    });
}

SerialPort::~SerialPort() {
    close();
}

void SerialPort::open(const PortSettings& settings) {
    const PortSettings wanted = settings;  // may be our own
    close();
    m_settings = wanted;
    auto port = std::make_unique<QSerialPort>();
    configure(*port, wanted);
    if (!port->open(QIODevice::ReadWrite)) throw DeviceError(whyNotOpen(*port, wanted.name));
    port->setParent(&m_owner);
    m_port = port.release();
    QObject::connect(m_port, &QSerialPort::readyRead, &m_owner, [this] { collect(); });
    QObject::connect(m_port, &QSerialPort::errorOccurred, &m_owner, [this](QSerialPort::SerialPortError error) {
        const bool gone =
            error == QSerialPort::ResourceError || error == QSerialPort::ReadError || error == QSerialPort::WriteError;
        if (gone && !m_loss.isActive()) m_loss.start(0);
    });
    // A line that hung up reads as an empty one, which newer Qt doesn't call an error.
    m_hangUp = std::make_unique<QSocketNotifier>(m_port->handle(), QSocketNotifier::Exception);
    QObject::connect(m_hangUp.get(), &QSocketNotifier::activated, &m_owner, [this] {
        if (!m_loss.isActive()) m_loss.start(0);
    });
}

void SerialPort::close() {
    for (QTimer* timer : {&m_pause, &m_silence, &m_loss}) timer->stop();
    m_cluster.clear();
    m_hangUp.reset();
    QSerialPort* port = std::exchange(m_port, nullptr);
    if (!port) return;
    port->disconnect(&m_owner);
    const QDeadlineTimer deadline(closingMs);
    while (port->bytesToWrite() > 0 && !deadline.hasExpired())
        if (!port->waitForBytesWritten(int(deadline.remainingTime()))) break;
    port->close();
    port->deleteLater();
}

void SerialPort::send(const QByteArray& bytes, int answerWithinMs) {
    if (!m_port) throw DeviceError(closed.text().arg(m_settings.name));
    m_port->write(bytes);
    if (answerWithinMs > 0) m_silence.start(answerWithinMs);
}

void SerialPort::collect() {
    m_silence.stop();
    m_cluster += m_port->readAll();
    m_pause.start(m_cluster.size() >= longestCluster ? 0 : m_settings.clusterPause);
}

void SerialPort::deliver() {
    const QByteArray cluster = std::exchange(m_cluster, {});
    if (const auto handler = onReceived; handler && !cluster.isEmpty()) handler(cluster);
}

// The device's last words come first.
void SerialPort::lose() {
    if (!m_cluster.isEmpty()) {
        m_loss.start(0);
        return deliver();
    }
    close();
    if (const auto handler = onLost) handler(lost.text().arg(m_settings.name));
}
