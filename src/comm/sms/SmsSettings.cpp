#include "comm/sms/SmsSettings.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "comm/Secrets.h"
#include "comm/sms/WebSenders.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr std::pair<QStringView, QString ModemSettings::*> textColumns[] = {
    {u"SMSMode", &ModemSettings::SMSMode},           {u"SMSProtocol", &ModemSettings::SMSProtocol},
    {u"SMSPort", &ModemSettings::SMSPort},           {u"SMSBaudRate", &ModemSettings::SMSBaudRate},
    {u"SMSParameter", &ModemSettings::SMSParameter}, {u"SMSCNumber", &ModemSettings::SMSCNumber}};

void editFirstRow(TZyQuery& query, const QString& table) {
    if (query.ExecSQL(sql("Select * From %i", table)) > 0)
        query.edit();
    else
        query.append();
}

// Companies with one account share its password.
QString passwordKey(const QString& user) {
    return "password-" + QString::fromLatin1(user.toUtf8().toHex());
}

void saveOption(const QString& name, const QString& value) {
    TZyQuery company = companyQuery();
    if (company.RunSQL(sql("Update Dictionary Set DicValue=%u Where DicName=%s", value, name)) == 0) {
        company.RunSQL(sql("Insert Into Dictionary(DicCode,DicName,DicValue) Values(%n,%s,%u)",
                           company.MaxRecord("Dictionary", "DicCode"), name, value));
    }
    DmLocal().SetOption(name, value);
    DmLocal().OptionList.SetByName(name, value);
}

}  // namespace

PortSettings ModemSettings::port() const {
    return {.name = SMSPort, .baudRate = SMSBaudRate.toInt()};
}

PortSettings ModemSettings::devicePort() const {
    const QStringList parts = SplitText(SMSParameter, u",");
    return parts.size() < 2 ? port() : PortSettings{.name = parts[0], .baudRate = parts[1].toInt()};
}

std::optional<ModemSettings> storedModemSettings() {
    TZyQuery row = mainQuery();
    if (row.ExecSQL("Select * From SMS") == 0) return std::nullopt;
    ModemSettings settings;
    for (const auto& [column, member] : textColumns) settings.*member = row.text(column).trimmed();
    settings.SMSRequestDeliveryReport = row.boolean(u"SMSRequestDeliveryReport");
    settings.SMSPINCode = row.text(u"SMSPINCode").trimmed();
    if (settings.SMSPINCode.isEmpty()) settings.SMSPINCode = secretSetting("Sms", "pin");
    return settings;
}

void saveModemSettings(const ModemSettings& settings) {
    setSecretSetting("Sms", "pin", settings.SMSPINCode);
    TZyQuery row = mainQuery();
    editFirstRow(row, "SMS");
    for (const auto& [column, member] : textColumns) row.setField(column, settings.*member);
    row.setField(u"SMSPINCode", "");
    row.setField(u"SMSRequestDeliveryReport", settings.SMSRequestDeliveryReport ? "True" : "False");
    row.post();
}

SmsAccount providerAccount() {
    SmsAccount account{optionText(u"SmsUsernamePaya"), optionText(u"SmsPasswordPaya"), optionText(u"SmsFromPaya")};
    if (account.password.isEmpty()) account.password = secretSetting("smsProvider", passwordKey(account.user));
    return account;
}

void saveProviderAccount(const SmsAccount& account) {
    setSecretSetting("smsProvider", passwordKey(account.user), account.password);
    sqlserver::Transaction transaction(DmHesab().connection());
    saveOption("SmsUsernamePaya", account.user);
    saveOption("SmsPasswordPaya", "");
    saveOption("SmsFromPaya", account.sender);
    transaction.commit();
}

QString commonSmsText() {
    return markerLines(Marker::CommonMessage).join(u'\n');
}

void setCommonSmsText(const QString& text) {
    setMarker(Marker::CommonMessage, text + u'\n');
}

void saveSurveyQuestion(const QString& question) {
    TZyQuery row = companyQuery();
    editFirstRow(row, "SMS_soalat");
    row.setField(u"question", question);
    row.post();
}
