// The settings of the modem and of the three web services, with a test that connects to the modem once.
#pragma once

#include "comm/sms/SmsSettings.h"
#include "comm/sms/windows/SmsFrame.h"

class TFrmSettingSMS : public SmsFrame {
public:
    TFrmSettingSMS();

private:
    struct StoredField {  // one value of the settings file
        QString group, key, value;
        QLineEdit* edit;
    };

    void addModemPage(QFormLayout& page);
    void addProviderPage(QFormLayout& page);
    void addStoredFields(QFormLayout& page, const QString& group, const QStringList& keys);
    ModemSettings typedSettings() const;
    void test();
    void save();

    QComboBox *m_mode, *m_protocol, *m_port, *m_baudRate;
    QLineEdit *m_pin, *m_centre, *edt_user, *edt_pass, *Edt_from;
    QCheckBox* m_report;
    QList<StoredField> m_stored;
};
