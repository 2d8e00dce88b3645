// A short message about the document, to its account or to the manager. Each is noted in the table SMS first, and stays
// there when sending fails. All of it runs only while the option SmsFactor says "no".
#include "actions/Command.h"
#include "actions/engines/AccountMessages.h"
#include "actions/engines/Refusals.h"
#include "catalog/Options.h"
#include "comm/sms/SmsRun.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int questionTitle = 4;
constexpr Phrase sendDocument{u"آیا مـایل به ارسـال پیام کوتـاه [%1 %2] می باشید؟",
                              u"Send a short message about [%1 %2]?", u"هل تريد إرسال رسالة قصيرة عن [%1 %2]؟"},
    sendBalance{u"مایلید آخرین مانده حساب پیامک شود ؟", u"Send the account's balance as a short message?",
                u"هل تريد إرسال رصيد الحساب برسالة قصيرة؟"},
    noMobile{u"شماره تلفن همراه وارد نشده است.", u"The account has no mobile number.", u"لم يدخل رقم الجوال."};
const QString howToOptOut = QStringLiteral(" لغو11 ");

// Script takes the command's own text, and Option the stored one even when that is empty.
// OptionElseScript goes back to the command's text in that case, and Balance uses neither.
enum class Wording { Script, Option, OptionElseScript, Balance };

// The defaults are those of SendSmsPersonal, so an entry in the table below names just what
// differs.
struct MessageRule {
    std::optional<SmsRoad> road = {};  // none: only noted
    Wording wording = Wording::Script;
    bool tellsOptOut = false;
    bool toManager = false;  // without a question
};

QString balanceSentence(const QString& account) {
    const Amount balance =
        amountIn(companyQuery().ExecSQLScaler(sql("Select Mondeh From SubjectMondeh Where SubjectCode=%s", account),
                                              "Mondeh"))
            .rounded(0);
    // Rounding comes before this test, so a balance of 0.3 is told as settled and not as a credit
    // of 0.
    if (balance.isZero()) return QStringLiteral("حساب فیمابین تا این تاریخ تسویه میباشد.");
    // The words carry the sign: 1500 is told as 1500 in credit, and -1500 as 1500 in debt.
    return balance > Amount() ? QStringLiteral("حساب شما تا این تاریخ %1 ریال بستانکار میباشد.").arg(balance.text())
                              : QStringLiteral("حساب شما تا این تاریخ %1ریال بدهکار میباشد .").arg((-balance).text());
}

QString compose(const Call& call, const QString& account, const MessageRule& rule) {
    QString text = call.p2;
    const QString stored = optionText(u"FactorSmSMessage");
    if (rule.wording == Wording::Option || (rule.wording == Wording::OptionElseScript && !stored.isEmpty()))
        text = stored;
    // The placeholder has to be joined on before messageFromTemplate runs, or it would be sent as
    // it stands.
    if (rule.wording == Wording::Balance) text = balanceSentence(account) + "[CorporationName]";
    text = messageFromTemplate(call.form, text);
    // The opt-out words are added after the template is filled in, so they aren't read as part of
    // it.
    return rule.tellsOptOut ? text + howToOptOut : text;
}

// "": there is nobody to send to, or the user said no.
QString chooseNumber(const Call& call, const MessageAccount& account, const MessageRule& rule) {
    // The manager's number is returned before the account's permission is looked at, so that
    // permission has no say here.
    if (rule.toManager) return optionText(u"MobileModir");
    if (!account.permits) return {};
    const QString question = rule.wording == Wording::Balance
                                 ? sendBalance.text()
                                 : sendDocument.text().arg(call.form.STypeText, call.form.ATypeText);
    if (!confirm(question, messageText(questionTitle))) return {};
    // Told only after the user has said yes; the empty number then makes sendMessage stop before
    // it notes anything.
    if (account.mobile.isEmpty()) ShowInfoBox(noMobile);
    return account.mobile;
}

void sendMessage(Call& call, const MessageRule& rule) {
    if (optionText(u"SmsFactor").toLower() != u"no") return;
    // Splits at the first hyphen: "Master.SubjectCode-Sale-Cash" gives the value of
    // Master.SubjectCode and the kind "Sale-Cash". Without a hyphen the kind is empty.
    const QString code = call.value(call.p1.section(u'-', 0, 0).trimmed()), kind = call.p1.section(u'-', 1).trimmed();
    MessageAccount account = findMessageAccount(code);
    // The chosen number replaces the account's own, so a message to the manager is noted and sent
    // with the manager's number but the account's name.
    account.mobile = chooseNumber(call, account, rule);
    if (account.mobile.isEmpty()) return;
    SmsRecipient recipient{account.mobile, account.name, compose(call, code, rule)};
    const qint64 noted = noteMessage(call.form, account, recipient.text, amountOf(call, call.p3.trimmed()), kind);
    if (!rule.road) return;
    const bool byModem = rule.road == SmsRoad::Modem;
    // The note already holds the composed text, so this changes just what the modem run gets. The
    // raw parameter decides: "a,b" has no third item, so "**" is handed on in place of the text,
    // while "a,b,c" keeps the composed one.
    if (byModem && commaItems(call.p2).value(2).trimmed().isEmpty()) recipient.text = "**";
    const SmsResult result = sendSms(*rule.road, {.recipients = {recipient}, .logsHistory = byModem});
    // After a failure the note stays unmarked, and a modem message isn't marked here at all.
    if (!byModem && result.sent > 0) markHandedOver(noted);
}

constexpr auto form = "account[-kind of message]; text; amount";
constexpr SmsRoad web = SmsRoad::Provider;

const Command commands[] = {
    {"SendSmsPersonal", In::Document | In::Document2, form,
     "Notes a message to the account in the list, to be sent later", with(sendMessage, {}), threePacked},
    {"SendSmsPersonalFast", In::Document, form,
     "Notes it and sends by modem: the common text, or this one when it has a third item",
     with(sendMessage, {.road = SmsRoad::Modem}), threePacked},
    {"SendSmsWebFast", In::Document, form, "Sends the text to the account by the web service",
     with(sendMessage, {.road = web, .tellsOptOut = true}), threePacked},
    {"SendSmsWebFastAdjust", In::Document, form, "Sends the text of the option FactorSmSMessage to the account",
     with(sendMessage, {.road = web, .wording = Wording::Option}), threePacked},
    {"SendSmsWebFastAdjustModir", In::Document, form, "Sends the option's text, else this one, to the manager",
     with(sendMessage, {.road = web, .wording = Wording::OptionElseScript, .tellsOptOut = true, .toManager = true}),
     threePacked},
    {"SendSmsWebFastMandeh", In::Document, form, "Sends the account its balance",
     with(sendMessage, {.road = web, .wording = Wording::Balance, .tellsOptOut = true}), threePacked},
};

}  // namespace

CommandFamily documentMessageCommands() {
    return {"Short messages about the document", commands};
}
