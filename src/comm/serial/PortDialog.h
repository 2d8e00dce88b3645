// The settings of a serial port, to choose from. The port list takes a typed name as well: "/dev/ttyUSB0".
#pragma once

#include "comm/serial/SerialPort.h"
#include "dialogs/DialogFrame.h"

class QComboBox;
class QFormLayout;

class TSerialNGBasicDLG : public DialogFrame {
public:
    explicit TSerialNGBasicDLG(QWidget* parent = nullptr);

    void SetDLGData(const PortSettings& settings);  // a speed that isn't listed becomes 9600
    PortSettings GetDLGData() const;                // the caller opens the port with these settings

private:
    QComboBox* addChoice(const QString& caption, const QStringList& items);

    QFormLayout* m_lines;
    QComboBox *m_port, *m_speed, *m_dataBits, *m_stopBits, *m_parity, *m_flow;
};
