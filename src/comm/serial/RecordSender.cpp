#include "comm/serial/RecordSender.h"

#include "comm/AnsiText.h"
#include "comm/serial/SerialPort.h"
#include "dialogs/DialogFrame.h"
#include "session/Services.h"

#include <QFormLayout>
#include <QLabel>
#include <QProgressBar>
#include <QTime>

#include <numeric>

namespace {

constexpr Phrase noDevice{u"خطا در برقراری ارتباط با دستگاه", u"The device could not be reached",
                          u"خطأ في الاتصال بالجهاز"},
    starting{u"شروع", u"Starting", u"البدء"}, sending{u"ارسال اطلاعات", u"Sending data", u"إرسال البيانات"},
    ended{u"پایان", u"Finished", u"النهاية"}, deviceName{u"نام دستگاه: ", u"Device: ", u"اسم الجهاز: "},
    subscribers{u"تعداد مشترکین", u"Subscribers", u"عدد المشتركين"},
    routeCount{u"تعداد مسیر", u"Routes", u"عدد المسارات"}, recordCount{u"تعداد رکورد", u"Records", u"عدد السجلات"},
    sentCount{u"ارسال شده", u"Sent", u"المرسل"}, stateCaption{u"وضعیت", u"State", u"الحالة"},
    cancel{u"انصراف", u"Cancel", u"إلغاء"},
    unfinished{u"ارسال نیمه‌کاره ماند.", u"The transfer was not completed.", u"لم يكتمل الإرسال."},
    wrongCount{u"از 1 تا 65000 رکورد می‌توان فرستاد، نه %1.",
               u"From 1 to 65000 records can be sent, not %1.", u"يمكن إرسال 1 إلى 65000 سجل، وليس %1."},
    summary{u"زمان شروع: %1\nزمان خاتمه: %2\nمدت زمان: %3\nتعداد رکورد: %4",
            u"Started: %1\nEnded: %2\nDuration: %3\nRecords: %4",
            u"البدء: %1\nالنهاية: %2\nالمدة: %3\nعدد السجلات: %4"};

constexpr int mostRecords = 65000;  // an index has two bytes

QByteArray lowAndHigh(qsizetype number) {
    return QByteArray(1, char(number & 0xFF)) + char(number >> 8);
}

QByteArray wireRecord(char kind, const QByteArray& text, qsizetype index) {
    const QByteArray record = kind + text.leftJustified(recordTextSize, '\0', true) + lowAndHigh(index);
    return record + char(std::accumulate(record.begin(), record.end(), 0));
}

class SendWindow : public DialogFrame {
public:
    SendWindow(const RecordDevice& device, SerialPort& port, const QStringList& records, int routes)
        : DialogFrame("upload"), m_device(device), m_port(port) {
        if (device.wantsHeader) m_texts << QByteArray(4, '\0') + lowAndHigh(records.size());
        for (const QString& record : records) m_texts << ansiText(record);
        layOut(records.size(), routes);
        port.onReceived = [this](const QByteArray& cluster) { m_began ? sendNext() : begin(cluster); };
        port.onSilent = port.onLost = [this](const QString& reason) {
            m_failure = reason;
            reject();
        };
    }

    // Times and count of the sending; before them, the reason of an early end.
    QString report() const {
        const QTime end = QTime::currentTime();
        const QString times =
            summary.text().arg(m_start.toString(), end.toString(), QTime(0, 0).addSecs(m_start.secsTo(end)).toString(),
                               QString::number(recordsSent()));
        return result() == Accepted ? times : (m_failure + u'\n' + unfinished.text() + u'\n' + times).trimmed();
    }

private:
    void layOut(qsizetype count, int routes) {
        setHeading(sending);
        auto* lines = new QFormLayout;
        lines->setHorizontalSpacing(24);
        const auto addLine = [&](const Phrase& caption, QLabel* value) {
            value->setAlignment(Qt::AlignAbsolute | (isRightToLeft() ? Qt::AlignRight : Qt::AlignLeft));
            lines->addRow(caption, value);
        };
        addLine(m_device.showsRoutes ? subscribers : recordCount, new QLabel(QString::number(count), this));
        if (m_device.showsRoutes) addLine(routeCount, new QLabel(QString::number(std::max(routes, 1)), this));
        addLine(sentCount, m_sent);
        addLine(stateCaption, m_state);
        body().addLayout(lines);
        body().addWidget(m_bar);
        m_bar->setRange(0, int(count));
        m_bar->setValue(0);
        m_bar->setTextVisible(false);
        addButton(cancel, "Esc", [this] { reject(); });
        setMinimumWidth(380);
    }

    int recordsSent() const { return std::max(0, m_index - (m_device.wantsHeader ? 1 : 0)); }

    void begin(const QByteArray& greeting) {
        const QString name =
            QString::fromLatin1(greeting.mid(40, 13)).removeIf([](QChar letter) { return !letter.isPrint(); });
        if (!name.trimmed().isEmpty()) setHeading(deviceName.text() + name.trimmed());
        m_began = true;
        m_start = QTime::currentTime();
        m_state->setText(sending);
        m_port.send("X", m_device.answerWithinMs);
    }

    void sendNext() {
        if (m_index == m_texts.size()) {
            m_state->setText(ended);
            m_port.onReceived = {};
            m_port.send(wireRecord('E', m_texts.first(), m_index));
            return accept();
        }
        m_port.send(wireRecord('F', m_texts[m_index], m_index), m_device.answerWithinMs);
        ++m_index;
        m_sent->setNum(recordsSent());
        m_bar->setValue(recordsSent());
    }

    RecordDevice m_device;
    SerialPort& m_port;
    QList<QByteArray> m_texts;
    int m_index = 0;
    bool m_began = false;
    QTime m_start = QTime::currentTime();
    QString m_failure;
    QLabel* m_sent = new QLabel("000", this);
    QLabel* m_state = new QLabel(starting, this);
    QProgressBar* m_bar = new QProgressBar(this);
};

}  // namespace

bool sendRecords(const RecordDevice& device, const QString& portName, const QStringList& records, int routes) {
    if (records.isEmpty() || records.size() > mostRecords) {
        ShowInfoBox(wrongCount.text().arg(records.size()));
        return false;
    }
    SerialPort port;
    try {
        port.open({.name = portName, .baudRate = 115200});
    } catch (const DeviceError& error) {
        ShowInfoBox(noDevice.text() + u'\n' + error.reason());
        return false;
    }
    SendWindow window(device, port, records, routes);
    port.send("S", device.answerWithinMs);
    const bool whole = window.exec() == QDialog::Accepted;
    if (port.isOpen()) port.send("E");
    port.close();
    ShowInfoBox(window.report());
    return whole;
}
