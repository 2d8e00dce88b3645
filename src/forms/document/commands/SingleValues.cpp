// Commands that compute, translate or check one value of a document.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/DmHesab.h"
#include "catalog/formulas/Formula.h"
#include "catalog/tokens/DateParts.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QTime>

namespace {

// With two packed parameters no third one was given, so p3 is ignored. The result is taken before
// the formula runs: if p3 names the target field itself, the script gets its old value. It is also
// set when F29 is empty and nothing is computed.
void computeCardField(DocumentCall& call) {
    const QString shown = call.packed.size() == 2 ? QString() : call.p3.trimmed();
    // A name with a dot goes through call.value, a bare one is a field of the header.
    call.result = shown.contains(u'.') ? call.value(shown) : call.header(shown);
    if (call.header(u"F29").isEmpty()) return;
    const double value = EvalMasterExpression(call.p2.trimmed(), call.form);
    call.setHeader(call.p1.trimmed(), FormatRoundFactor(WithDecimals, value));
}

// Counts each hour that has begun, from 1 to 24. The times carry no date, so an exit earlier in
// the day than the entry is taken to be on the next day, and whole days are lost.
int hoursBegun(const QString& from, const QString& to) {
    constexpr int hour = 3600, day = 24 * hour;
    const auto timeIn = [](const QString& text) {
        // Seconds are optional. A text that fits neither pattern, an empty one included, ends in a
        // ScriptError.
        QTime time = QTime::fromString(text, u"H:m:s");
        if (!time.isValid()) time = QTime::fromString(text, u"H:m");
        if (!time.isValid()) throw ScriptError(phrases::noTime.text().arg(text));
        return time;
    };
    // From 22:30 to 1:15 secsTo gives -76500; adding a day makes 9900 seconds, which is 2 full
    // hours, so 3 have begun. Exactly two hours also give 3.
    return (timeIn(from).secsTo(timeIn(to)) + day) % day / hour + 1;
}

void stampTime(DocumentCall& call) {
    const Items fields = itemsOf(call.p1, u",");
    const QString entry = call.header(fields[0]), exit = call.header(fields[1]), now = timeText();
    // Equal fields, normally both empty, start a new stay. If both are filled and differ, the stay
    // is complete and nothing changes.
    if (entry == exit) {
        call.setHeader(fields[0], now);
        call.setHeader(fields[1], {});
    } else if (exit.isEmpty()) {
        // The hours come first: if the entry can't be read, the error leaves the exit empty.
        call.setHeader(fields[2], QString::number(hoursBegun(entry, now)));
        call.setHeader(fields[1], now);
    }
}

bool isNationalNumber(const QString& number) {
    if (number.size() < 10) return false;
    // digitValue also knows Persian and Arabic digits; for other characters it gives -1, which
    // counts as 0 here.
    const auto digit = [&](int place) { return std::max(0, number[place].digitValue()); };
    int sum = 0;
    // The weights fall from 10 to 2. For 1000000001 the sum is 10, the rest 10 and the check digit
    // 11 - 10 = 1. A rest of 0 or 1 is itself the check digit.
    for (int place = 0; place < 9; ++place) sum += (10 - place) * digit(place);
    const int rest = sum % 11;
    return digit(9) == (rest < 2 ? rest : 11 - rest);
}

void checkNationalNumber(Call& call) {
    static constexpr Phrase wrong{u"کد ملی اشتباه میباشد", u"The national ID is wrong", u"الرقم الوطني غير صحيح"};
    call.result = call.value(call.p1);
    // Spaces around the number don't matter to the check but stay in the result. An empty value is
    // reported too, being shorter than ten characters.
    if (!isNationalNumber(call.result.trimmed())) ShowInfoBox(wrong);
}

void listTickedFields(DocumentCall& call) {
    QStringList ticked;
    // Number 1 stands for F33 and 5 for F29. With F33 and F31 filled, F28 becomes "1;3"; with none
    // filled it is emptied.
    for (int number = 1; number <= 5; ++number)
        if (!call.header(QStringLiteral("F%1").arg(34 - number)).isEmpty()) ticked << QString::number(number);
    call.setHeader(u"F28", ticked.join(u';'));
}

// A value of spaces alone counts as empty. MakeZero passes the same name twice, ControlCountCode
// two different ones.
void zeroWhenEmpty(const Call& call, const QString& tested, const QString& target) {
    if (call.value(tested).trimmed().isEmpty()) call.setValue(target, "0");
}

void splitSignedAmount(Call& call) {
    const Items targets = itemsOf(call.p1, u"-"), labels = itemsOf(call.p2, u"-");
    // This zero stays unless the amount is negative. For -250 the first target becomes 250 and the
    // second takes the first label's value; for 250 or 0 the second label is used.
    call.setValue(targets[0], "0");
    call.setValue(targets[1], "0");
    const Amount amount = amountOf(call, call.p3);
    const bool negative = amount < Amount();
    if (negative) call.setValue(targets[0], (-amount).text());
    call.setValue(targets[1], call.value(labels[negative ? 0 : 1]));
}

// The target and the result come from different lists: the target from the pairs in p2, the result
// from the field's own PickList. Without a matching pair the target keeps its value.
void translateChoice(Call& call) {
    const QString code = call.value(call.p1).trimmed();
    for (const QString& pair : itemsOf(call.p2, u"-")) {
        const Items parts = itemsOf(pair, u":");
        if (parts.size() < 2 || parts[0] != code) continue;
        call.setValue(call.p3, parts[1]);
        break;
    }
    // Drops a prefix such as "Master."; without a dot, indexOf gives -1 and the whole name
    // remains.
    const TZyColumn* field = call.form.MasterColumn.ColumnByName(call.p1.mid(call.p1.indexOf(u'.') + 1).trimmed());
    const int index = code.toInt();
    // toInt gives 0 for text that is no number, so comparing back keeps such a code from picking
    // the first item. "01" is turned down as well.
    call.result = field && QString::number(index) == code ? field->PickList.value(index) : QString();
}

void negateRecordField(Call& call) {
    TZyQuery& record = DmHesab().QryTajdid;
    const QString field = call.p1.trimmed(), text = record.text(field);
    // The sign is changed in the text, so no decimals are lost to rounding; an empty field stays
    // empty.
    if (!text.isEmpty()) record.setField(field, text.startsWith(u'-') ? text.mid(1) : QString(u'-' + text));
}

}  // namespace

extern const Commands documentSingleValueCommands = {
    {"MathFactorCard", In::Document, "header field; formula; value that is the result",
     "The field takes the formula's value, when F29 is filled", computeCardField, twoOrThreePacked},
    {"SetTimeExit", In::Document, "field of the entry, of the exit, of the hours",
     "Stamps the entry; the next time the exit, with the hours begun", stampTime},
    {"ChekMelli", In::Document, "value", "Says so when the national number's check digit is wrong; the script goes on",
     checkNationalNumber},
    {"TikTTMS", In::Document, "", "F28 takes the numbers 1 to 5 of those among F33 to F29 that are filled",
     listTickedFields},
    {"MakeZero", In::Document, "value", "An empty value becomes 0",
     [](Call& call) { zeroWhenEmpty(call, call.p1, call.p1); }},
    {"ControlCountCode", In::Document, "value to test; value to set",
     "The second value becomes 0 when the first is empty", [](Call& call) { zeroWhenEmpty(call, call.p1, call.p2); }},
    {"ControlKE", In::Document, "amount-label; label below 0-label otherwise; signed amount",
     "The amount takes what lies below 0, the label the value that fits the sign", splitSignedAmount},
    {"DoSlash", In::Document, "target; value", "The target takes the value with commas between its thousands",
     [](Call& call) { call.setValue(call.p1, FormatThousandsComma(StripSeparators(call.value(call.p2)))); }},
    {"SelectSazeman", In::Documents, "header field with a list; code:text-code:text; target",
     "The target takes the text of the field's code; the result is the list's item of that number", translateChoice},
    {"NegativeTable", In::Document, "field", "Turns the sign of a field of the row that is being computed again",
     negateRecordField},
    {"Boogh", In::Document, "", "Sounds the system's signal", [](Call&) { QApplication::beep(); }},
};
