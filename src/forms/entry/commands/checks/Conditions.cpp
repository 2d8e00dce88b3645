// Checks of single values, on which a script goes on or ends, and of credit limits. A total that equals its limit
// passes.
#include "actions/Command.h"
#include "actions/engines/loading/LoadWords.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/Splits.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"

namespace {

constexpr Phrase unknownAccount{u"خطا: کد حساب وارد شده نامشخص می باشد", u"Error: the account code is unknown",
                                u"خطأ: رمز الحساب المدخل غير معروف"},
    wrongAccount{u"کد حساب صحیح انتخاب نشده است", u"No valid account code was chosen", u"لم يتم اختيار رمز حساب صحيح"},
    error{u"خطا", u"Error", u"خطأ"}, goOnSaving{u"ادامه عملیات ذخیره سازی؟", u"Go on saving?", u"متابعة الحفظ؟"},
    accountOverLimit{u"اسناد معوق از حد اعتبار بیشتر است\nجاری: %1",
                     u"The open cheques exceed the credit limit\nAccount: %1",
                     u"الأوراق المعلقة تتجاوز حد الائتمان\nالحساب: %1"},
    chequesOverLimit{u"اسناد معوق شخص از حد اعتباری بیشتر می باشد\nاسناد معوق قبل: %1\nاسناد دریافتنی وارد شده: %2",
                     u"The person's open cheques exceed the credit limit\nOpen before: %1\nEntered here: %2",
                     u"أوراق الشخص المعلقة تتجاوز حد الائتمان\nالمعلقة سابقا: %1\nالمدخلة هنا: %2"};

// A list from a table is read when it first drops down, which a user who types may never let it do.
const TZyColumn* withList(TZyColumn* column) {
    // Calls the handler of the drop-down button in the user's stead, so that it can fill the list.
    // A column that has items already isn't read again, and a missing one is handed back as null
    // for the caller to test.
    if (column && column->PickList.isEmpty() && column->OnDrawClick) column->OnDrawClick(*column, column->RealCol(), 0);
    return column;
}

void demandValue(Call& call) {
    // Blanks alone count as empty. The script ends without a message.
    if (call.value(call.p1).trimmed().isEmpty()) call.stop();
}

void demandKind(Call& call) {
    // The kinds are compared as texts, and P2 is turned into a number only after they agree. On a
    // mismatch the form keeps its SType.
    if (!sameWords(call.value(call.p1), call.p2)) return call.stop();
    call.form.SType = int(CleanTextToInt64(call.p2));
}

void stopAtEither(EntryCall& call) {
    const QString text = call.field(call.p1);
    if (sameWords(text, call.p2) || sameWords(text, call.p3)) call.stop();
}

void demandNumber(EntryCall& call) {
    // Both sides are turned into whole numbers first, so the way they are written doesn't decide.
    if (CleanTextToInt64(call.value(call.p1)) != CleanTextToInt64(call.p2))
        reject(call, Refuse::loadCheck, {noteInLanguage(call.p3)});
}

void refuseEqualAmounts(EntryCall& call) {
    // The comparison is one of amounts, not of texts. Two values that both come to zero are equal
    // and are refused.
    if (amountOrZero(call.value(call.p1)) == amountOrZero(call.value(call.p2)))
        reject(call, Refuse::loadCheck, {call.p3});
}

void demandEqualTexts(EntryCall& call) {
    const QString value = call.value(call.p1);
    // The language is picked from P3 before the value is put in for %1, so a bar within the value
    // can't be taken for the divider between languages.
    if (!sameWords(value, call.value(call.p2)))
        reject(call, Refuse::info, {noteInLanguage(call.p3).replace("%1", value)});
}

void demandFoundAccount(EntryCall& call) {
    const QString typed = call.value(call.p1).trimmed();
    // Two empty codes would be equal, so an empty one is refused by a test of its own. Apart from
    // blanks at the ends the codes must match exactly.
    if (typed.isEmpty() || typed != call.value(call.p2).trimmed()) reject(call, Refuse::saveCheck, {unknownAccount});
}

// The result is set first and stands even when the value is refused. A field without a column, or
// whose column isn't a combo, is let through; withList is needed because an unread list would
// refuse every value.
void demandListItem(EntryCall& call) {
    call.result = call.value(call.p2).trimmed();
    const TZyColumn* column = withList(call.grid().ColumnByField(call.p2));
    if (column && column->isCombo() && placeOf(column->PickList, call.value(call.p1)) < 0)
        reject(call, Refuse::info, {call.p3});
}

// The code comes from one of three places. A value named in P2 goes first; else "Main.X" in P1 is
// read as a value and checked against the list of column X; else P1 is a column and its cell in
// the current row is taken.
void checkListCode(EntryCall& call) {
    if (!call.p3.isEmpty()) call.result = call.value(call.p3);
    const Items names = dashItems(call.p2);
    const bool hasOwnValue = names.size() > 0, isPrefixed = !hasOwnValue && call.p1.contains(u'.');
    const TZyColumn* column = call.grid().ColumnByName(isPrefixed ? pairOf(call.p1, u'.').second : call.p1);
    const QString code = hasOwnValue  ? call.value(names[0])
                         : isPrefixed ? call.value(call.p1)
                                      : call.grid().GetByName(call.p1, call.row());
    // The search is in IndexList, which holds the codes, not in the PickList that demandListItem
    // searches. A column that isn't found counts as a wrong code.
    if (column && placeOf(column->IndexList, code) >= 0) return;
    // At most two values are emptied, the code and its companion. Without P2 there is nothing to
    // empty.
    for (const QString& name : names.all().mid(0, 2))
        if (!name.isEmpty()) call.setValue(name, {});
    reject(call, {.dropsValue = hasOwnValue}, {wrongAccount});
}

// With the option at 720, a row of 720 months passes; one of 719 gets the allowance "0" and ends
// the script without a message. The result is set in both cases.
void checkInsuredMonths(EntryCall& call) {
    call.result = call.value(call.p3);
    const qint64 months = CleanTextToInt64(call.grid().GetByName(call.p1, call.row()));
    if (months >= CleanTextToInt64(ResolvePlaceholder("[BimehInOlad]"))) return;
    call.grid().SetByName(call.p2, call.row(), "0");
    call.stop();
}

void warnOfLeadingMasterDate(Call& call) {
    const TZyColumn* first = call.grid().ColumnByCol(1);
    if (first && first->ColumnType == EtMasterDate) ShowDialogBox(error, {}, BoxIcon::Error, BoxButtons::One);
}

// Adds the amounts of all data rows to what was open before. With 700 open, rows of 200 and 100
// and a limit of 1000 nothing is said; one more brings the message, which gives both parts.
void warnOfCreditLimit(EntryCall& call) {
    const Column amounts = Column::byName(call.grid(), call.p2);
    const Amount before = amountOrZero(call.value(call.p1));
    Amount entered;
    for (const int row : call.grid().dataRows()) entered += amounts.amount(row);
    if (before + entered > amountOrZero(call.value(call.p3)))
        reject(call, Refuse::tellOnly,
               {chequesOverLimit.text().arg(FormatThousands(before.text()), FormatThousands(entered.text()))});
}

// The definition reads the account from a variable named as its column, and answers through a value.
void askAtCreditLimit(EntryCall& call) {
    // All items are packed into P1 with commas. Without a comma there is no definition to run and
    // nothing is checked.
    if (!call.p1.contains(u',')) return;
    const Items items = commaItems(call.p1);
    const QString openAmount = items[1].trimmed(), accountColumn = items[2].trimmed();
    const Column accounts = Column::byName(call.grid(), accountColumn), amounts = Column::byName(call.grid(), items[3]);
    const Amount limit = amountOrZero(call.value(items[4].trimmed()));
    // The hash has no order of its own, so the list keeps the accounts as they first appear. Rows
    // A 100, B 50, A 200 give the codes A, B and the sums 300 and 50.
    QStringList codes;
    QHash<QString, Amount> entered;
    for (const int row : call.grid().dataRows()) {
        const QString code = accounts.text(row);
        if (code.isEmpty()) continue;
        if (!entered.contains(code)) codes << code;
        entered[code] += amounts.amount(row);
    }
    for (const QString& code : codes) {
        // Set back before each run, or the amount of the previous account would count again when
        // the definition leaves the value alone. The account must be in its variable before the
        // definition runs.
        call.setValue(openAmount, "0");
        call.setValue("Variable." + accountColumn, code);
        call.run("ShowObject", items[0]);
        // The limit is read once and holds for each account by itself, not for their sum.
        if (entered[code] + amountOrZero(call.value(openAmount)) <= limit) continue;
        if (!confirm(accountOverLimit.text().arg(code), goOnSaving, BoxIcon::Error)) call.stop();
        // Leaves after the first account over the limit whatever the answer was, so the user is
        // asked once at most.
        return;
    }
}

}  // namespace

// Semicolons in the third text part P1, P2 and P3. The last command differs: its five items all
// stand in P1, parted by commas.
extern const Commands entryConditionCommands = {
    {"ChkControl", In::Entries, "value", "Stops the script when the value is empty", demandValue},
    {"ControlType", In::PlainEntries, "value; kind",
     "Goes on only when the value is this kind, which becomes the SType", demandKind},
    {"NotIf", In::PlainEntries, "field; text; other text", "Stops when the current row's cell is one of the two texts",
     stopAtEither},
    {"If", In::Entry, "value; whole number; message[|English|Arabic]",
     "Goes on only when the value is this number; in the load event the window stays hidden otherwise", demandNumber},
    {"IfEqual", In::Entry, "value; other value; message",
     "Stops when the amounts are equal; in the load event the window stays hidden then", refuseEqualAmounts},
    {"ControlPrice", In::PlainEntries, "value; other value; message[|English|Arabic]",
     "Stops when the two values differ as texts; %1 in the message is the first one", demandEqualTexts, threePacked},
    {"ControlCodeHesab", In::PlainEntries, "value of the typed code; of the code that was found",
     "Stops unless the two are the same code", demandFoundAccount, twoPacked},
    {"ControlList", In::PlainEntries, "value; field with a list; message",
     "Stops when the value isn't an item of the list; the result is the field's value", demandListItem},
    {"ControlCombo", In::PlainEntries, "[prefix.]column with a list; [value[-its companion]]; value that is the result",
     "Says when a code isn't one of the list's, and empties the named values; the script goes on", checkListCode},
    {"SabeghehBimeh", In::PlainEntries,
     "column of the insured months; column of the allowance; value that is the result",
     "With fewer months than the option BimehInOlad the allowance becomes 0 and the script stops", checkInsuredMonths},
    {"masterdateCheck", In::PlainEntries, "", "Shows an error when the first column is of the type EtMasterDate",
     warnOfLeadingMasterDate},
    {"ControlEtebarChk", In::PlainEntries, "value of the open cheques; amount column; value of the limit",
     "Says when the open cheques and those of the rows exceed the credit limit; the script goes on", warnOfCreditLimit},
    {"ControlEtebarAsnad", In::PlainEntries,
     "definition,value that it sets to the open cheques,account column,amount column,value of the limit",
     "At the first account over the credit limit asks whether the script goes on", askAtCreditLimit},
};
