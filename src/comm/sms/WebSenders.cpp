#include "comm/sms/WebSenders.h"

#include "comm/Secrets.h"
#include "comm/UnknownFate.h"
#include "comm/sms/SendSoap.h"
#include "comm/sms/codec/SmsText.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "toolkit/values/ConversionError.h"

#include <QDateTime>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QXmlStreamWriter>

namespace {

constexpr Phrase noResult{u"نتيجه اي دريافت نشد", u"No result was received", u"لم يتم استلام نتيجة"},
    sentAs{u"ارسال با موفقيت انجام شد . RecId=", u"Sent. RecId=", u"تم الإرسال بنجاح. RecId="},
    noCode{u"پاسخ سرویس دهنده عدد نیست.", u"The service's answer is not a number.", u"رد الخدمة ليس رقما."};

constexpr int sentOnceApproved = -5;
constexpr std::array<Phrase, 6> refusals{{
    // the codes -1 to -6
    {u"خطا در ارسال", u"Sending failed", u"خطأ في الإرسال"},
    {u"نام کاربري يا رمز صحيح نمي باشد", u"Wrong user name or password", u"اسم المستخدم أو كلمة المرور غير صحيحة"},
    {u"شماره فرستنده معتبر نمی باشد", u"The sender's number is not valid", u"رقم المرسل غير صالح"},
    {u"اعتبار کافی نیست", u"Not enough credit", u"الرصيد غير كاف"},
    {u"پیام پس از تائید ارسال می شود", u"The message will be sent once it is approved", u"سترسل الرسالة بعد الموافقة"},
    {u"شماره گیرنده صحیح نمی باشد", u"The recipient's number is wrong", u"رقم المستلم غير صحيح"},
}};

bool isWholeNumber(const QString& code) {
    static const QRegularExpression whole("^-?[0-9]{1,30}$");
    return whole.match(code).hasMatch();
}

const Phrase* refusalOf(const QString& code) {
    const int number = code.toInt();
    return number < 0 && number >= -int(refusals.size()) ? &refusals.at(size_t(-number - 1)) : nullptr;
}

SmsAccount storedAccount(const QString& group, const QString& firstPassword) {
    return {setting(group, "user"), secretSetting(group, "password", firstPassword), setting(group, "sender")};
}

// Provider and panel answer with a code.
SmsOutcome outcomeOf(const QString& code, const QUrl& address) {
    if (!code.isEmpty() && !isWholeNumber(code)) throw UnknownFate(serviceError(address, noCode));
    const bool isInDoubt = code.isEmpty() || code.toInt() == sentOnceApproved;
    return {!isInDoubt && !refusalOf(code), GetSmsSendResultText(code), isInDoubt};
}

class ProviderChannel : public SmsChannel {
public:
    ProviderChannel(const SmsAccount& account, SmsShow show) : m_service(account), m_show(show) {}

    SmsOutcome send(const QString& number, const QString& text) override {
        return outcomeOf(m_service.sendSMS(number, text, m_show), m_service.address());
    }

private:
    SendSoap m_service;
    SmsShow m_show;
};

class PanelChannel : public SmsChannel {
public:
    explicit PanelChannel(SmsShow show) : m_show(show) {}

    SmsOutcome send(const QString& number, const QString& text) override {
        const QString space = setting("smsPanel", "namespace").trimmed(), operation = "SendSimpleSMS2";
        const SoapValues values{{"username", m_account.user},
                                {"password", m_account.password},
                                {"to", number},
                                {"from", m_account.sender},
                                {"text", text},
                                {"isflash", xmlBoolean(m_show == SmsShow::Flash)}};
        const SoapAnswer answer = callSoap({.address = m_address,
                                            .space = space,
                                            .operation = operation,
                                            .action = space + operation,
                                            .parameters = values,
                                            .version12 = true});
        return outcomeOf(answer.text.trimmed(), m_address);
    }

private:
    QUrl m_address = soapAddress(setting("smsPanel", "address"), "/post/send.asmx");
    SmsAccount m_account = storedAccount("smsPanel", "470291qQ%");
    SmsShow m_show;
};

bool HasWideChar(const QString& text) {
    return std::ranges::any_of(text, [](QChar letter) { return letter.unicode() > 255; });
}

QString PrepareSmsBatchText(QString text, bool unicode) {
    text.remove(u'\r');
    while (!text.isEmpty() && text.back() <= u' ') text.chop(1);
    return unicode ? TextToUcs2Hex(text) : text;
}

QString batchStamp() {
    const QDateTime now = QDateTime::currentDateTime();
    const QDate day = now.date();
    const QTime time = now.time();
    QString stamp;
    for (const int part : {day.year(), day.month(), day.day(), time.hour(), time.minute(), time.second(), time.msec(),
                           QRandomGenerator::global()->bounded(1000)})
        stamp += QString::number(part);
    return stamp;
}

class BatchChannel : public SmsChannel {
public:
    explicit BatchChannel(SmsShow show) : m_show(show) {}

    SmsOutcome send(const QString& number, const QString& text) override {
        const QString stamp = batchStamp();
        const QByteArray login = (m_account.user + u':' + m_account.password).toUtf8().toBase64();
        const HttpAnswer answer =
            post({m_address,
                  document(number, text, stamp),
                  {{"Content-Type", "text/xml; charset=UTF-8"}, {"Accept", "xml"}, {"Authorization", "Basic " + login}},
                  5000});
        if (answer.status == 401) throw serviceError(m_address, *refusalOf("-2"));
        const DeviceError failure = serviceError(m_address, "HTTP " + QString::number(answer.status));
        if (answer.isRefusal()) throw failure;
        if (!answer.ok()) throw UnknownFate(failure);
        if (answer.body.contains("CHECK_OK")) return {true, "SENT|" + stamp};
        static const QRegularExpression reason(R"(CDATA\[([^\]]{1,300})\])");
        const QString said = reason.match(QString::fromUtf8(answer.body)).captured(1).simplified();
        return {false, said.isEmpty() ? noResult.text() : said, said.isEmpty()};
    }

private:
    QByteArray document(const QString& number, const QString& text, const QString& stamp) const {
        const bool unicode = HasWideChar(text);
        const QString company = setting("smsBatch", "company");
        QByteArray bytes;
        QXmlStreamWriter xml(&bytes);
        xml.setAutoFormatting(true);
        xml.writeStartDocument();
        xml.writeDTD(QString(R"(<!DOCTYPE smsBatch PUBLIC "-//PERVASIVE//DTD CPAS 1.0//EN" "%1">)")
                         .arg(setting("smsBatch", "dtd").remove(u'"')));
        xml.writeStartElement("smsBatch");
        xml.writeAttribute("company", company);
        xml.writeAttribute("batchID", company + u'+' + stamp);
        xml.writeStartElement("sms");
        xml.writeAttribute("msgClass", m_show == SmsShow::Flash ? "0" : "1");
        xml.writeAttribute("binary", xmlBoolean(unicode));
        xml.writeAttribute("dcs", unicode ? "8" : "0");
        for (const auto& [name, value] : {std::pair{"destAddr", NormalizeIranMobile(number)},
                                          {"origAddr", NormalizeIranMobile(m_account.sender)},
                                          {"message", PrepareSmsBatchText(text, unicode)}}) {
            xml.writeStartElement(name);
            xml.writeCDATA(xmlCharacters(value));  // writeCDATA() splits a "]]>"
            xml.writeEndElement();
        }
        xml.writeEndDocument();
        return bytes;
    }

    QUrl m_address = serviceAddress(setting("smsBatch", "address"), "/CPSMSService/Access");
    SmsAccount m_account = storedAccount("smsBatch", "58ruko@72");
    SmsShow m_show;
};

}  // namespace

std::unique_ptr<SmsChannel> smsProviderChannel(const SmsAccount& account, SmsShow show) {
    return std::make_unique<ProviderChannel>(account, show);
}

std::unique_ptr<SmsChannel> smsPanelChannel(SmsShow show) {
    return std::make_unique<PanelChannel>(show);
}

std::unique_ptr<SmsChannel> smsBatchChannel(SmsShow show) {
    return std::make_unique<BatchChannel>(show);
}

QString GetSmsSendResultText(const QString& code) {
    const QString number = code.trimmed();
    if (number.isEmpty()) return noResult;
    if (!isWholeNumber(number)) throw ConversionError(noCode.text());
    const Phrase* refusal = refusalOf(number);
    return refusal ? refusal->text() : sentAs.text() + number;
}

QString NormalizeIranMobile(const QString& number) {
    QString rest = number.trimmed();
    for (const QString prefix : {"0098", "098", "+98", "98", "0"})
        if (rest.startsWith(prefix)) rest.remove(0, prefix.size());
    return "98" + rest;
}
