#include "comm/sms/SendSoap.h"

#include "session/SettingsFile.h"
#include "session/Texts.h"

namespace {

constexpr Phrase noNumber{u"پاسخ سرویس دهنده عدد نیست.", u"The service's answer is not a number.",
                          u"رد الخدمة ليس رقما."};

int numberFrom(const SoapCall& call) {
    bool isNumber = false;
    const int number = callSoap(call).text.toInt(&isNumber);
    if (!isNumber) throw serviceError(call.address, noNumber);
    return number;
}

MessagesBL messageOf(const SoapRecord& record) {
    const auto whole = [&](const char* name) { return record.value(name).toInt(); };
    const auto flag = [&](const char* name) { return record.value(name) == u"true" || whole(name) == 1; };
    return {.MsgID = record.value("MsgID").toLongLong(),
            .UserID = whole("UserID"),
            .LinkID = whole("LinkID"),
            .NumberID = whole("NumberID"),
            .Tariff = record.value("Tariff").toDouble(),
            .MsgType = whole("MsgType"),
            .Body = record.value("Body"),
            .Udh = record.value("Udh"),
            .SendDate = QDateTime::fromString(record.value("SendDate"), Qt::ISODate),
            .Sender = record.value("Sender"),
            .Receiver = record.value("Receiver"),
            .FirstLocation = whole("FirstLocation"),
            .CurrentLocation = whole("CurrentLocation"),
            .Parts = whole("Parts"),
            .IsFlash = flag("IsFlash"),
            .IsRead = flag("IsRead"),
            .IsUnicode = flag("IsUnicode"),
            .Credit = record.value("Credit").toDouble(),
            .Module = whole("Module"),
            .RecCount = whole("RecCount"),
            .RecFailed = whole("RecFailed"),
            .RecSuccess = whole("RecSuccess"),
            .IsMoneyBack = flag("IsMoneyBack")};
}

SoapValues domain() {
    return {{"domain", setting("smsProvider", "domain")}};
}

}  // namespace

SendSoap::SendSoap(SmsAccount account)
    : m_account(std::move(account)),
      m_address(soapAddress(setting("smsProvider", "address"), "/APPs/SMS/WebService.php")) {}

SoapCall SendSoap::operation(const QString& name, const SoapValues& parameters) const {
    const QString space = setting("smsProvider", "namespace").trimmed();
    return {m_address, space, name, space + name, parameters};
}

SoapValues SendSoap::login() const {
    return {{"username", m_account.user}, {"password", m_account.password}};
}

QString SendSoap::sendSMS(const QString& to, const QString& text, SmsShow show) const {
    const SoapValues message{
        {"from", m_account.sender}, {"to", to}, {"text", text}, {"isflash", xmlBoolean(show == SmsShow::Flash)}};
    return callSoap(operation("sendSMS", domain() + login() + message)).text.trimmed();
}

QString SendSoap::getCredit() const {
    return callSoap(operation("getCredit", domain() + login())).text.trimmed();
}

int SendSoap::GetDelivery(qint64 recId) const {
    return numberFrom(operation("GetDelivery", {{"recId", QString::number(recId)}}));
}

int SendSoap::GetInboxCount(bool isRead) const {
    return numberFrom(operation("GetInboxCount", login() + SoapValues{{"isRead", xmlBoolean(isRead)}}));
}

QList<MessagesBL> SendSoap::getMessages(int location, const QString& from, int index, int count) const {
    const SoapValues range{{"location", QString::number(location)},
                           {"from", from},
                           {"index", QString::number(index)},
                           {"count", QString::number(count)}};
    const SoapAnswer answer = callSoap(operation("getMessages", login() + range));
    QList<MessagesBL> messages;
    for (const SoapRecord& record : answer.records) messages << messageOf(record);
    return messages;
}

int SendSoap::ScheduleSms(const QString& to, const QString& text, SmsShow show, const QDateTime& when,
                          PeriodType period) const {
    constexpr std::array periods{"Once", "Daily", "Weekly", "Monthly", "Yearly", "Custom"};
    const SoapValues message{{"to", to},
                             {"from", m_account.sender},
                             {"text", text},
                             {"isflash", xmlBoolean(show == SmsShow::Flash)},
                             {"scheduleDateTime", when.toOffsetFromUtc(when.offsetFromUtc()).toString(Qt::ISODate)},
                             {"period", periods.at(size_t(period))}};
    return numberFrom(operation("ScheduleSms", login() + message));
}
