/*
 * Turns the text of a call into an account and keeps a record of it. findCaller reduces the number
 * to its significant digits, has the database preselect accounts with a loose pattern, and lets
 * likeness choose among them. recordCall then stores the result, so it needs a Caller that
 * findCaller has filled. markAsNextCustomer works apart from both, on a mark in the table of
 * accounts.
 */
#include "shell/phone/Caller.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/BookLanguage.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "comm/sms/codec/PhoneNumbers.h"
#include "dialogs/tools/CallList.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase unknown{u"تماس نامشخص", u"Unknown caller", u"متصل غير معروف"},
    dialled{u"تماس ارسالی :", u"Dialled: ", u"مكالمة صادرة :"}, currency{u" ريال ", u" Rials "};
constexpr QLatin1String outgoingMark("Dialed:");

QString lookUpNumber(const Caller& caller) {
    if (caller.outgoing) return caller.number;
    for (const QString& prefix : {optionText(u"StartCallerId"), QString("098"), QString("0098")})
        if (!prefix.isEmpty() && caller.number.startsWith(prefix)) return caller.number.mid(prefix.size());
    return caller.number;
}

constexpr int tellingDigits = 6;

// Without the prefix of the country, and without the zeros in front.
QString significant(QString digits) {
    // 98 goes only where exactly ten digits follow: "00981234567890" becomes "1234567890", while
    // "98123456" stays whole.
    static const QRegularExpression prefix("^0*(98(?=[0-9]{10}$))?");
    return digits.remove(prefix);
}

// 3 for the same number, 2 where one ends with the other, 1 for the same last six digits.
// "12345678" against "2112345678" gives 2, against "99345678" 1. Numbers under six digits must be
// equal, or a short one would match many endings.
int likeness(const QString& stored, const QString& called) {
    if (stored == called) return 3;
    if (std::min(stored.size(), called.size()) < tellingDigits) return 0;
    if (stored.endsWith(called) || called.endsWith(stored)) return 2;
    return stored.right(tellingDigits) == called.right(tellingDigits);
}

// The last digits in their order, in either script and with anything between them.
QString patternOf(const QString& called) {
    // Each digit adds a class of its three forms and a % behind it. Other digits may stand between
    // as well, so the pattern finds too many accounts; likeness sorts them out.
    QString pattern(u'%');
    for (const QChar digit : called.right(tellingDigits)) {
        const int value = digit.digitValue();
        pattern += QStringLiteral("[%1%2%3]%").arg(value).arg(QChar(0x06F0 + value)).arg(QChar(0x0660 + value));
    }
    return pattern;
}

QString balanceOf(const QString& code) {
    const Amount owed = balanceOfLines("Documents", sql("SubjectCode=%s", code)) + bouncedChequesOf(code);
    return moneyOnScreen(FormatThousands(owed.rounded(4).text())) +
           (session().CurrentLanguageId == 5 ? QString() : withMoneyName(currency));
}

}  // namespace

bool Caller::hasNumber() const {
    // digits() takes one zero off "000" and leaves "00", so this text needs a test of its own.
    return !digits().isEmpty() && number != u"000";
}

QString Caller::digits() const {
    // The prefix of the country is tried before the single zero: "0981234567890" loses "098", but
    // "0981234" just its "0".
    static const QRegularExpression prefix("^(0098|[+0]?98(?=[0-9]{10}$)|0)");
    return QString(number).remove(prefix);
}

Caller findCaller(const QString& callText) {
    const bool outgoing = callText.startsWith(outgoingMark);
    Caller caller{session().CurrentDatabaseName, callText.mid(outgoing ? outgoingMark.size() : 0).trimmed(), outgoing};
    // An unknown caller keeps these two values and an empty code, whichever early return is taken.
    caller.account = unknown;
    caller.balance = "0";
    const QString called = significant(lookUpNumber(caller).remove(QRegularExpression("\\D+")));
    // Without digits the pattern would be a bare % and bring accounts that have nothing to do with
    // the call.
    if (!DmHesab().isOpen() || !caller.hasNumber() || called.isEmpty()) return caller;

    // Accounts with entries come first: an account that was merged into another has none, but keeps its number.
    const QString pattern = patternOf(called);
    TZyQuery row = companyRecords(
        sql("Select SubjectCode,Tel,Mobile From Subject Where Tel Like %u Or Mobile Like %u Order By Case When Exists "
            "(Select d.DocCode From Documents d Where d.SubjectCode=Subject.SubjectCode) Then 0 Else 1 End,SubjectCode",
            pattern, pattern));
    static const QRegularExpression other("\\D+");
    QString best;
    for (int bestLikeness = 0; !row.atEnd(); row.next()) {
        for (const QString& stored : numbersIn(row.text(u"Tel") + u',' + row.text(u"Mobile"))) {
            const int like = likeness(significant(QString(stored).remove(other)), called);
            // Only a greater likeness replaces the best, so among equals the order of the query
            // decides. A likeness of 0 never gets in.
            if (like <= bestLikeness) continue;
            bestLikeness = like;
            best = row.text(u"SubjectCode");
        }
    }
    if (best.isEmpty()) return caller;

    row.ExecSQL(
        sql("Select SubjectCode,SubjectName,Mobile,Fax,S12,Address,Tel From Subject Where SubjectCode=%s", best));
    const auto field = [&](QStringView name) { return row.text(name).trimmed(); };
    caller.code = field(u"SubjectCode");
    caller.account = caller.code + " [" + field(u"SubjectName") + u']';
    caller.telephone = field(u"Tel");
    caller.mobile = field(u"Mobile");
    caller.fax = field(u"Fax");
    caller.address = (field(u"S12") + u' ' + field(u"Address")).trimmed();
    caller.balance = isBalanceClosed(caller.code) ? QString() : balanceOf(caller.code);
    return caller;
}

void recordCall(const Caller& caller) {
    const QString text = caller.outgoing ? dialled.text() + caller.number : caller.number;
    const QString date = DateToCalendarText(QDate::currentDate()), time = timeText();
    addToCallList(QStringList{date, time, text, caller.account, caller.balance}.join(" | "));
    // The call list has its line by now, with or without open books; the table needs them.
    if (!DmHesab().isOpen()) return;
    companyQuery().RunSQL(
        sql("Insert Into CallerID(ContactNum,ContactDate,ContactTime,ContactName,ContactMondeh,"
            "ContactSubjectID) Values(%u,%s,%s,%u,%u,%s)",
            text, date, time, caller.account.left(255), caller.balance, caller.code));
}

// A mark that an earlier call left would win, if its code is the lower one.
void markAsNextCustomer(const QString& code) {
    // One statement sets the new mark and clears the old ones. With an empty code it only clears.
    companyQuery().RunSQL(
        sql("Update Subject Set CallIDTick=Case When SubjectCode=%s Then '*' Else '' End "
            "Where SubjectCode=%s Or CallIDTick='*'",
            code, code));
}
