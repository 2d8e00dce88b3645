// What sending needs to know: the modem's row in the main catalog, the provider's account, the common text. The PIN
// and the provider's password are sealed settings; one found in a table is used, and moved at the next save.
#pragma once

#include "comm/serial/SerialPort.h"

struct SmsAccount;

inline const QString atProtocol = QStringLiteral("AT Command");

struct ModemSettings {
    QString SMSMode = "Physical/Virtual COM Port", SMSProtocol = atProtocol;
    QString SMSPort = "COM4", SMSBaudRate = "230400", SMSParameter = "COM4, 230400";
    QString SMSPINCode = {}, SMSCNumber = {};
    bool SMSRequestDeliveryReport = true;

    PortSettings port() const;        // of the drivers
    PortSettings devicePort() const;  // of the connected device: what SMSParameter says
};

std::optional<ModemSettings> storedModemSettings();
void saveModemSettings(const ModemSettings& settings);

SmsAccount providerAccount();  // of the open company
void saveProviderAccount(const SmsAccount& account);

QString commonSmsText();  // the text that a message "**" stands for
void setCommonSmsText(const QString& text);
void saveSurveyQuestion(const QString& question);
