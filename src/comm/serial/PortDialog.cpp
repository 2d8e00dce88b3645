#include "comm/serial/PortDialog.h"

#include <QComboBox>
#include <QFormLayout>

namespace {

constexpr Phrase none{u"ندارد", u"None", u"بدون"};
constexpr int leastDataBits = 5;

}  // namespace

TSerialNGBasicDLG::TSerialNGBasicDLG(QWidget* parent) : DialogFrame("sliders", parent), m_lines(new QFormLayout) {
    setHeading(Phrase{u"تنظيمات پورت سريال", u"Serial port settings", u"إعدادات المنفذ التسلسلي"});
    body().addLayout(m_lines);
    m_port = addChoice(Phrase{u"درگاه", u"Port", u"المنفذ"}, portNames());
    m_port->setEditable(true);
    m_port->setInsertPolicy(QComboBox::NoInsert);
    m_speed = addChoice(Phrase{u"سرعت", u"Speed", u"السرعة"},
                        QString("110 300 600 1200 2400 4800 9600 14400 19200 38400 56000 57600 115000 115200 128000 "
                                "230400 256000 460800 921600")
                            .split(u' '));
    m_dataBits = addChoice(Phrase{u"بیت‌های داده", u"Data bits", u"بتات البيانات"}, {"5", "6", "7", "8"});
    m_stopBits = addChoice(Phrase{u"بیت‌های توقف", u"Stop bits", u"بتات التوقف"}, {"1", "1.5", "2"});
    m_parity = addChoice(Phrase{u"توازن", u"Parity", u"التكافؤ"},
                         {none, Phrase{u"فرد", u"Odd", u"فردي"}, Phrase{u"زوج", u"Even", u"زوجي"}, "Mark", "Space"});
    m_flow =
        addChoice(Phrase{u"کنترل جریان", u"Flow control", u"التحكم بالتدفق"}, {none, "XON/XOFF", "RTS/CTS", "DTR/DSR"});
    addButton(Phrase{u"باز کردن پورت", u"Open the port", u"فتح المنفذ"}, "Enter", [this] { accept(); });
    addButton(Phrase{u"انصراف", u"Cancel", u"إلغاء"}, "Esc", [this] { reject(); });
    SetDLGData({.name = m_port->currentText()});
    setMinimumWidth(380);
    m_port->setFocus();
}

QComboBox* TSerialNGBasicDLG::addChoice(const QString& caption, const QStringList& items) {
    auto* choice = new QComboBox(this);
    choice->addItems(items);
    m_lines->addRow(caption, choice);
    return choice;
}

void TSerialNGBasicDLG::SetDLGData(const PortSettings& settings) {
    m_port->setCurrentText(settings.name);
    m_speed->setCurrentText("9600");
    m_speed->setCurrentText(QString::number(settings.baudRate));
    m_dataBits->setCurrentText("8");
    m_dataBits->setCurrentText(QString::number(settings.dataBits));
    m_stopBits->setCurrentIndex(int(settings.stopBits));
    m_parity->setCurrentIndex(int(settings.parity));
    m_flow->setCurrentIndex(int(settings.flowControl));
}

PortSettings TSerialNGBasicDLG::GetDLGData() const {
    return {m_port->currentText().trimmed(),
            m_speed->currentText().toInt(),
            leastDataBits + m_dataBits->currentIndex(),
            StopBits(m_stopBits->currentIndex()),
            Parity(m_parity->currentIndex()),
            FlowControl(m_flow->currentIndex())};
}
