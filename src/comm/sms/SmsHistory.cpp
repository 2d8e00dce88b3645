#include "comm/sms/SmsHistory.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "comm/sms/WebSenders.h"
#include "comm/sms/codec/OutgoingPdu.h"
#include "session/Services.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase sendOnceMore{
    u"همین پیام در روزهای گذشته به این %1 شماره فرستاده شده یا شاید فرستاده شده است: %2. دوباره فرستاده شود؟",
    u"This very message was sent in the last days, or may have been, to these %1: %2. Send it to them once more?",
    u"أرسلت هذه الرسالة نفسها في الأيام الماضية أو ربما أرسلت إلى هؤلاء وعددهم %1: %2. هل ترسلها إليهم مرة أخرى؟"};

constexpr Phrase noSendsToOthers{u" با «خیر» تنها دیگران آن را می‌گیرند.",
                                 u" With No, only the others get it.", u" مع «لا» يستلمها الآخرون فقط."};

constexpr int rememberedDays = 7, namesShown = 6;

qint64 writeNote(const SmsRecipient& recipient, const char* ersal) {
    return DmHesab()
        .connection()
        .run(sql("Insert Into HistorySMS(Mobile,[Name],Message,Ersal,Tarikh,Zaman) Values(%u,%u,%u,%c,%s,%s)",
                 recipient.number.left(100), recipient.name.left(255), recipient.text, ersal,
                 DateToCalendarText(QDate::currentDate()), timeText()))
        .identity;
}

// A text whose commas and blanks were mended is still the same. Within a number only the commas of thousands are.
QString likeMessage(const SmsRecipient& recipient) {
    static const QRegularExpression filler(
        "(?<=[0-9]),(?=[0-9]{3}(?![0-9]))|(?<=\\p{L}|^)[^\\p{L}\\p{N}]++|[^\\p{L}\\p{N}]++(?=\\p{L}|$)");
    return messageKey({.number = recipient.number,
                       .text = latinDigits(sqlserver::withPersianLetters(recipient.text)).remove(filler)});
}

// For each message that reached a number, or may have: whether that is certain.
QHash<QString, bool> lastMessages() {
    QHash<QString, bool> known;
    TZyQuery query =
        companyRecords(sql("Select Mobile,Message,Ersal From HistorySMS Where Tarikh>%s And (Ersal=1 Or "
                           "Ersal Is Null) Order By Id",
                           DateToCalendarText(QDate::currentDate().addDays(-rememberedDays))));
    for (; !query.atEnd(); query.next())
        known[likeMessage({.number = query.text(u"Mobile"), .text = query.text(u"Message")})] =
            !query.text(u"Ersal").isEmpty();
    return known;
}

QString namesOf(const QList<SmsRecipient>& recipients) {
    QStringList names;
    for (const SmsRecipient& recipient : recipients.mid(0, namesShown))
        names << (recipient.name.isEmpty() ? recipient.number : recipient.name);
    if (recipients.size() > namesShown) names << QStringLiteral("…");
    return names.join(Phrase{u"، ", u", ", u"، "}.text());
}

}  // namespace

QString messageKey(const SmsRecipient& recipient) {
    const QString dialled = dialNumber(recipient.number);
    return (dialled.isEmpty() ? latinDigits(recipient.number).trimmed().left(100) : NormalizeIranMobile(dialled)) +
           u'\n' + recipient.text.trimmed();
}

SmsNote::SmsNote(const SmsRecipient& recipient) : m_recipient(recipient), m_id(writeNote(recipient, "Null")) {}

void SmsNote::settle(const SmsOutcome& outcome) const {
    if (outcome.inDoubt) return;
    companyQuery().RunSQL(sql("Update HistorySMS Set Ersal=%n Where Id=%n", int(outcome.handedOver), m_id));
}

std::optional<SmsOutcome> SmsNote::giveWayTo(qint64 line) const {
    const TZyQuery same = companyRecords(
        sql("Select Top 1 Ersal From HistorySMS Where Id>%n And Id<%n And (Ersal=1 Or Ersal Is Null) And "
            "Mobile=%u And Message=%u Order By Ersal Desc",
            line, m_id, m_recipient.number.left(100), m_recipient.text));
    if (same.atEnd()) return {};
    companyQuery().RunSQL(sql("Delete From HistorySMS Where Id=%n", m_id));
    const bool isCertain = !same.text(0).isEmpty();
    return SmsOutcome{.handedOver = isCertain, .inDoubt = !isCertain};
}

bool confirmRepeats(SmsRun& run) {
    run.askedUntil = companyRecords("Select Max(Id) From HistorySMS").text(0).toLongLong();
    const QHash<QString, bool> known = lastMessages();
    const QString common = commonTextOf(run);
    QList<SmsRecipient> repeated, others;
    for (SmsRecipient& recipient : run.recipients) {
        if (recipient.text.trimmed() == u"**") recipient.text = common;
        (known.contains(likeMessage(recipient)) ? repeated : others) << recipient;
    }
    if (repeated.isEmpty()) return true;
    QString question = sendOnceMore.text().arg(repeated.size()).arg(namesOf(repeated));
    if (!others.isEmpty()) question += noSendsToOthers.text();
    constexpr int standingOnNo = 1;
    const int answer = ShowDialogBox({}, question, BoxIcon::Question,
                                     others.isEmpty() ? BoxButtons::YesNo : BoxButtons::YesNoCancel, standingOnNo);
    if (answer == AnswerYes) return true;
    if (answer != AnswerNo) return false;
    for (const SmsRecipient& recipient : std::as_const(repeated)) {
        const bool isCertain = known[likeMessage(recipient)];
        markRow(run, recipient.row, {.handedOver = isCertain, .inDoubt = !isCertain});
    }
    run.recipients = others;
    return true;
}
