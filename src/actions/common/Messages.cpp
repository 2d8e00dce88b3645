// A short message about a document or a row, to its account or to the manager. Each is noted in the table SMS first,
// and stays there when sending fails. All of it runs only while the option SmsFactor says "no".
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/accounts/AccountMessages.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/BookLanguage.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "comm/sms/SmsHistory.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "session/NumberFormat.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase sendDocument{u"آیا مـایل به ارسـال پیام کوتـاه [%1 %2] می باشید؟",
                              u"Send a short message about [%1 %2]?", u"هل تريد إرسال رسالة قصيرة عن [%1 %2]؟"},
    sendBalance{u"مایلید آخرین مانده حساب پیامک شود ؟", u"Send the account's balance as a short message?",
                u"هل تريد إرسال رصيد الحساب برسالة قصيرة؟"},
    noMobile{u"شماره تلفن همراه وارد نشده است.", u"The account has no mobile number.", u"لم يدخل رقم الجوال."},
    settled{u"حساب فیمابین تا این تاریخ تسویه میباشد.", u"Your account is settled. ", u"حسابكم مسدد. "},
    weOwe{u"حساب شما تا این تاریخ %1 ریال بستانکار میباشد.", u"We owe you %1 rials. ",
          u"رصيدكم الدائن لدينا %1 ريال. "},
    youOwe{u"حساب شما تا این تاریخ %1ریال بدهکار میباشد .", u"You owe us %1 rials. ", u"رصيدكم المدين لدينا %1 ريال. "};
// Appended behind the finished text, so the template step never sees it.
const QString howToOptOut = QStringLiteral(" لغو11 ");

enum class Wording { Script, Option, OptionElseScript, Balance };

enum class About { CurrentRow, FirstRow, EachRow };  // each: up to the first without an amount or permission

struct MessageRule {
    // Also decides about the check for repeats: a rule without a road skips it.
    std::optional<SmsRoad> road = {};  // none: only noted
    Wording wording = Wording::Script;
    bool tellsOptOut = false;
    bool toManager = false;  // without a question
    About about = About::CurrentRow;
    bool marksRow = false;  // the row gets the mark that SmsRun gives
};

// The sign is turned round, so a sum of -1500 in the books becomes 1500 and reads "We owe you 1500
// rials".
QString balanceSentence(const QString& account) {
    const QString lines = linesOfAccount("SubjectCode", account) + " And " + lineIsInUse;
    // Rounded before it is compared, so a remainder that rounds to 0 counts as settled.
    const Amount balance = -balanceOfLines("Documents", lines).rounded(numberFormat().roundSanad);
    const Phrase& sentence = balance.isZero() ? settled : balance > Amount() ? weOwe : youOwe;
    const QString text = withMoneyName(sentence, booksLanguage());
    // The sentence for a settled account has no place for a number. In the others the wording
    // tells the direction, so the amount goes in without its sign.
    return balance.isZero() ? text : text.arg(magnitude(balance).text());
}

QString compose(const Call& call, const QString& account, const MessageRule& rule) {
    QString text = call.p2;
    const QString stored = optionText(u"FactorSmSMessage");
    // Option takes the stored text even when it is empty; only OptionElseScript falls back to the
    // text of the script.
    if (rule.wording == Wording::Option || (rule.wording == Wording::OptionElseScript && !stored.isEmpty()))
        text = stored;
    // The balance replaces whatever text the script gave. The name in brackets is added before the
    // template step, which has to fill it in.
    if (rule.wording == Wording::Balance) text = balanceSentence(account) + "[CorporationName]";
    text = messageFromTemplate(call.form, text);
    return rule.tellsOptOut ? text + howToOptOut : text;
}

// "": there is nobody to send to, or the user said no.
QString chooseNumber(const Call& call, const MessageAccount& account, const MessageRule& rule) {
    // The manager's number needs neither the account's permission nor a mobile number of the
    // account. If the option is empty, sendMessage stops as it does for a "no".
    if (rule.toManager) return optionText(u"MobileModir");
    // An account without permission ends this silently, before any question.
    if (!account.permits) return {};
    const QString question =
        rule.wording == Wording::Balance
            ? sendBalance.text()
            : sendDocument.text().arg(call.form.STypeText, kindWord(call.form.AType, call.form.ATypeText));
    if (!confirm(question, messageText(messages::confirmation))) return {};
    // The missing number is mentioned only after a yes; the empty text returned below then ends
    // the command.
    if (account.mobile.isEmpty()) ShowInfoBox(noMobile);
    return account.mobile;
}

// The part of p1 before the first "-" names the value that holds the account. With "Buyer-A-B"
// that is "Buyer", and note() takes the rest, "A-B", as the kind of message.
QString accountCode(const Call& call) {
    return call.value(call.p1.section(u'-', 0, 0).trimmed()).trimmed();
}

qint64 note(const Call& call, const MessageAccount& account, const QString& text, Amount amount) {
    return noteMessage(call.form, account, text, amount, call.p1.section(u'-', 1).trimmed());
}

// The modem sends the common text, unless the key says otherwise.
SmsRun runOf(const Call& call, const MessageAccount& account, const MessageRule& rule) {
    // The third item is counted by commas in p2: "text,,x" has one, so the modem gets the composed
    // text; "text" alone has none and leads to the common one.
    const bool isCommon = rule.road == SmsRoad::Modem && commaItems(call.p2).value(2).trimmed().isEmpty();
    const QString text = isCommon ? QStringLiteral("**") : compose(call, accountCode(call), rule);
    // The recipient carries the row where the cursor stands, so callers that go through rows must
    // place the cursor before they call this.
    return {.recipients = {{account.mobile, account.name, text, call.grid().currentRow()}},
            .grid = rule.marksRow ? &call.grid() : nullptr};
}

SmsResult noteAndSend(const Call& call, const MessageAccount& account, const MessageRule& rule) {
    // Noted before the sending, so the entry exists whatever the service answers. It holds the
    // composed text, also where the modem is given "**".
    const qint64 noted =
        note(call, account, compose(call, accountCode(call), rule), amountOrZero(call.value(call.p3.trimmed())));
    if (!rule.road) return {};
    const SmsResult result = sendSms(*rule.road, runOf(call, account, rule));
    // One message in doubt is enough for the mark: sent 0 and in doubt 1 counts as handed over.
    // Messages by modem don't get the mark here.
    if (result.sent + result.inDoubt > 0 && rule.road != SmsRoad::Modem) markHandedOver(noted);
    return result;
}

struct RowMessage {
    int row;
    MessageAccount account;
};

// Leaves the cursor on the last row it looked at, so sendMessage places it again for each message.
std::vector<RowMessage> messagesOfRows(const Call& call, const MessageRule& rule) {
    std::vector<RowMessage> messages;
    for (const int row : call.grid().dataRows()) {
        call.grid().placeCursor(call.grid().currentCol(), row);
        MessageAccount account = findMessageAccount(accountCode(call));
        if (rule.toManager) account.mobile = optionText(u"MobileModir");
        // This ends the list instead of passing over the row: with the amounts 500, 0 and 300 only
        // the first row gets a message. The manager's messages need no permission, but they do
        // need an amount.
        if (!(account.permits || rule.toManager) || amountOrZero(call.value(call.p3.trimmed())).isZero()) break;
        // A missing number, in contrast, leaves out just this row, and the rows behind it are
        // still looked at.
        if (!account.mobile.isEmpty()) messages.push_back({row, account});
    }
    return messages;
}

// A second press, or some rows had theirs when the service failed behind them. False: the user gave it up.
bool leaveOutRepeats(const Call& call, const MessageRule& rule, std::vector<RowMessage>& messages) {
    // All rows go into one run, so that confirmRepeats is called once for the whole list and not
    // for each message.
    SmsRun all;
    for (const auto& [row, account] : messages) {
        // runOf reads the text and the row number from the current row, so the cursor has to be
        // there first.
        call.grid().placeCursor(call.grid().currentCol(), row);
        const SmsRun one = runOf(call, account, rule);
        all.grid = one.grid;
        all.recipients << one.recipients;
    }
    if (!confirmRepeats(all)) return false;
    // What is no longer among the recipients is dropped here too. Rows are compared, not numbers,
    // so two rows with the same mobile number stay apart.
    std::erase_if(messages, [&](const RowMessage& message) {
        return std::ranges::find(all.recipients, message.row, &SmsRecipient::row) == all.recipients.end();
    });
    return true;
}

// Works in a fixed order: the option, the first account and the question, the list of rows, the
// check for repeats, and then noting and sending row by row. Until the last of these, leaving
// early has noted nothing.
void sendMessage(Call& call, const MessageRule& rule) {
    if (!optionIs(u"SmsFactor", u"no")) return;
    // The question below is about the account of the current row, which for these rules has to be
    // row 1.
    if (rule.about != About::CurrentRow) call.grid().placeCursor(call.grid().currentCol(), 1);
    MessageAccount account = findMessageAccount(accountCode(call));
    account.mobile = chooseNumber(call, account, rule);
    // With EachRow one answer covers all rows, but it hangs on the first: if that account has no
    // permission or no number, the others get nothing either, unless the messages go to the
    // manager.
    if (account.mobile.isEmpty()) return;
    std::vector<RowMessage> messages{{call.grid().currentRow(), account}};
    if (rule.about == About::EachRow) messages = messagesOfRows(call, rule);
    // Messages that are only noted, and those to the manager, go on without the check for repeats.
    if (rule.road && !rule.toManager && !leaveOutRepeats(call, rule, messages)) return;
    for (const auto& [row, receiver] : messages) {
        call.grid().placeCursor(call.grid().currentCol(), row);
        const SmsResult result = noteAndSend(call, receiver, rule);
        // Rows behind this one are then neither noted nor sent; what was noted before stays.
        if (result.cancelled || !result.failure.isEmpty()) return;  // a refused number doesn't hold up the others
    }
}

struct AccountRows {
    Amount sum = {};
    int count = 0, first = 0;
};

// With a column for the total, an account gets one message for all its rows; other columns are those of its first.
void noteForRows(Call& call) {
    // This command obeys an option of its own, not the one that sendMessage asks for.
    if (!optionIs(u"SmsDaryaft", u"no")) return;
    if (!confirm(sendDocument.text().arg(call.form.STypeText, QString()), messageText(messages::confirmation))) return;
    GridTable& grid = call.grid();
    // p3 holds one name, such as "Amount", or three, such as "Amount-Total-Count"; the number of
    // names decides between a note for each row and one for each account.
    const Items names = itemsOf(call.p3, u"-");
    const Column amount = Column::byName(grid, names[0]);
    const auto noteFor = [&](const QString& code, Amount sum) {
        const MessageAccount account = findMessageAccount(code);
        // The template is filled at the moment of the call, so the cursor and the values for total
        // and count must be in place before. A sum of 0 or an account that can't be reached leaves
        // no note.
        if (!sum.isZero() && account.isReachable()) note(call, account, messageFromTemplate(call.form, call.p2), sum);
    };
    // Being a map, it hands the accounts out in the order of their codes, not of their rows.
    std::map<QString, AccountRows> totals;
    for (const int row : grid.dataRows()) {
        if (names.size() == 1) {
            grid.placeCursor(grid.currentCol(), row);
            noteFor(accountCode(call), amount.amount(row));
            continue;
        }
        auto& [sum, count, first] = totals[Column::byName(grid, call.p1.section(u'-', 0, 0)).text(row)];
        sum += amount.amount(row);
        // Rows 1 and 3 of one account with 100 and 50 end as sum 150, count 2 and first 1.
        if (++count == 1) first = row;
    }
    for (const auto& [code, total] : totals) {
        // Rows that cancel each other, such as 100 and -100, are passed over before their values
        // are written into the grid.
        if (total.sum.isZero()) continue;
        grid.placeCursor(grid.currentCol(), total.first);
        // Written after the cursor has moved to the account's first row and before noteFor, so
        // that the text can name the total and the count.
        call.setValue(names[1], FormatThousands(total.sum.text()));
        call.setValue(names[2], QString::number(total.count));
        noteFor(code, total.sum);
    }
}

constexpr auto sendsBalance = "Sends the first row's account its balance";
constexpr auto form = "account[-kind of message]; text; amount";
constexpr SmsRoad web = SmsRoad::Provider;

}  // namespace

// Some names stand here more than once, for different kinds of window and with different rules.
// SendSmsWebFastMandeh has three entries: for documents it takes the current row, for the others
// row 1, and the last one leaves out the opt-out text. A change to one entry doesn't reach its
// namesakes.
extern const Commands commonMessageCommands = {
    {"SendSmsPersonal", In::FullDocuments, form, "Notes a message to the account in the list, to be sent later",
     with(sendMessage, {}), threePacked},
    {"SendSmsPersonalFast", In::Document, form,
     "Notes a message to the account and sends it by modem: the common text, or this one when it has a third item",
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

    {"SendSmsPersonal", In::PlainEntries,
     "account[-kind of message]; text; amount column[-value for the total-value for the count]",
     "Notes a message for each row, or for each account, while the option SmsDaryaft says \"no\"", noteForRows,
     threePacked},
    {"SendSmsPersonalFast", In::PlainEntries, form,
     "Notes a message about the row and sends by modem: the common text, or this one when it has a third item",
     with(sendMessage, {.road = SmsRoad::Modem, .marksRow = true}), threePacked},
    {"SendSmsWebFast", In::PlainEntries, form, "Sends the text to each row's account by the web service",
     with(sendMessage, {.road = web, .about = About::EachRow}), threePacked},
    {"SendSmsWebFastModir", In::Entry, form, "Sends each row's text to the manager",
     with(sendMessage, {.road = web, .tellsOptOut = true, .toManager = true, .about = About::EachRow}), threePacked},
    {"SendSmsWebFastMandeh", In::Entry, form, sendsBalance,
     with(sendMessage, {.road = web, .wording = Wording::Balance, .tellsOptOut = true, .about = About::FirstRow}),
     threePacked},
    {"SendSmsWebFastMandeh", In::Picture | In::Entry2, form, sendsBalance,
     with(sendMessage, {.road = web, .wording = Wording::Balance, .about = About::FirstRow}), threePacked},
};
