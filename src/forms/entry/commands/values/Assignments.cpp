// Single values of the current row, the panels and the variables.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/rows/Column.h"
#include "catalog/FiscalYear.h"
#include "catalog/LongAgo.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/lookup/LookupList.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/PanelValues.h"
#include "forms/entry/engines/Splits.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// Reads the column under the cursor. Without such a column the text is empty.
QString currentCell(const Call& call) {
    const TZyColumn* column = call.grid().ColumnByCol(call.grid().currentCol());
    return column ? column->Value() : QString();
}

// The third parameter's "name=number-name=number" when the value passes the second: ">5", "<5", or the very text.
// "@5" always holds, and scales the numbers by value / 5.
std::vector<NamePair> assignmentsFor(const Call& call, const QString& value) {
    // Returns the names with their finished numbers, or an empty list if the test fails, so
    // callers just go through the list and need no test of their own.
    static constexpr Phrase byZero{u"تقسیم بر صفر", u"Division by zero", u"القسمة على صفر"};
    QString other = call.p2;
    QChar test = u'=';
    for (const QChar sign : {u'@', u'>', u'<'}) {
        if (!other.startsWith(sign)) continue;
        test = sign;
        other.remove(0, 1);
    }
    // The signs compare numbers, so 10 is more than 9. Without a sign the test stays "=" and
    // compares the words as text.
    const Amount left = amountOrZero(value), right = amountOrZero(other);
    // Checked before the numbers are scaled below, as each of them is divided by this one.
    if (test == u'@' && right.isZero()) throw ScriptError(byZero);
    // The condition holds when the test fails. Both signs are strict: a value of 5 passes neither
    // ">5" nor "<5". With "@" no branch applies, so the list is always built.
    if (test == u'=' ? !sameWords(value, other) : test == u'>' ? left <= right : test == u'<' && left >= right)
        return {};
    std::vector<NamePair> assignments = columnMap(call.p3);
    // For "@5", a value of 20 turns the number 30 into 30 * 20 / 5 = 120. It multiplies first, so
    // a quotient that doesn't come out even isn't scaled up with its error.
    for (NamePair& pair : assignments)
        pair.second = (test == u'@' ? amountOrZero(pair.second) * left / right : amountOrZero(pair.second)).text();
    return assignments;
}

void setWhen(Call& call) {
    // The result is read before the assignments, which may change the very cell under the cursor.
    call.result = currentCell(call);
    for (const NamePair& pair : assignmentsFor(call, call.value(call.p1))) call.setValue(pair.first, pair.second);
}

void setAllRowsWhen(EntryCall& call) {
    // These two names stand for the session's day and month and win over a value of the same name.
    // Case doesn't matter.
    const QString name = call.p1.trimmed().toLower();
    const QString value = name == u"activeday"     ? session().ActiveDay
                          : name == u"activemonth" ? session().ActiveMonth
                                                   : call.value(call.p1);
    // The test is made once, with one value for the whole grid, not row by row. If it passes, each
    // row gets the same numbers.
    for (const NamePair& pair : assignmentsFor(call, value))
        for (int row = lastRowToFill(call); row >= 1; --row) call.grid().SetByField(pair.first, row, pair.second);
}

void storeInCell(EntryCall& call) {
    // The column comes from the event, not from the cursor. If the event has none, neither the
    // result nor the row is touched.
    const TZyColumn* column = call.entry.eventColumn();
    if (!column) return;
    call.result = column->Value();
    call.setField(column->FieldName, call.result);
}

void totalOfCompleteRows(Call& call) {
    const Column source = Column::byName(call.grid(), call.p2);
    Amount total;
    // Only rows that the grid would save are added, so a row still being typed doesn't count. The
    // source is found by column name but the target by field, so the two parameters aren't
    // interchangeable.
    for (const int row : call.grid().dataRows())
        if (call.grid().CanSaveRow(row)) total += source.amount(row);
    if (TZyColumn* target = call.grid().ColumnByField(call.p1.trimmed())) target->setValue(total.text());
}

void emptyBoth(Call& call) {
    for (const QString& name : {call.p1, call.p2}) call.setValue(name, {});
}

void appendStars(EntryCall& call) {
    // Only the part before the first dash names the column; the rest of the parameter is ignored.
    const Column column = Column::byName(call.grid(), call.p1.section(u'-', 0, 0));
    column.set(call.row(), column.text(call.row()) + QStringLiteral("******"));
}

// The value is read before the target is written, so both may have the same name; each run then
// adds the word once more.
void appendWord(Call& call) {
    call.setValue(call.p1, call.value(call.p2).trimmed() + u' ' + call.p3.trimmed());
}

// Works on the pair of fields that differ only in their last letter. If the last visited field was
// Abci, both Abci and Abco are meant, and the same follows from Abco.
void fillInAndOut(Call& call) {
    const QString field = scriptState().LastEditFieldName.trimmed();
    // Without a visited field there is no stem, and the names would shrink to a bare i and o.
    if (field.isEmpty()) return;
    for (const QChar ending : {u'i', u'o'})
        if (TZyColumn* column = call.grid().ColumnByField(field.chopped(1) + ending); column && column->RowTops() != 0)
            column->setValue(call.p1);
}

// The first name is what gets tested; a second one behind the dash gives the result instead. With
// one name, it serves for both.
void passOverUnless(EntryCall& call) {
    const NamePair names = pairOf(call.p1, u'-');
    call.result = call.value(names.second.isEmpty() ? names.first : names.second);
    const bool isOpen = sameWords(call.value(names.first), call.p2);
    for (const QString& field : dashItems(call.p3)) {
        TZyColumn* column = call.grid().ColumnByField(field);
        if (!column) continue;
        // Set in both directions, so the column opens again once the value is the expected text.
        // The flag belongs to the column and holds for all rows, while the emptying below touches
        // the current row only.
        column->MoveOnly = !isOpen;
        if (!isOpen)
            call.grid().SetByName(field, call.row(),
                                  column->isDate() ? DateToCalendarText(QDate::currentDate()) : QString());
    }
}

// Reloads one column's choices according to the text in another cell, then makes the chosen code
// fit: an empty cell may get a default, and a code that isn't among the choices is reported.
void fillChoices(EntryCall& call) {
    static constexpr Phrase wrongCode{u"کد حساب صحیح انتخاب نشده است", u"The account is not in the list",
                                      u"رمز الحساب غير صحيح"};
    GridTable& grid = call.grid();
    const NamePair names = pairOf(call.p1, u'-');
    const QString shown = grid.Cell(grid.currentCol(), call.row()).AsString();
    call.result = names.second.isEmpty() ? shown : call.value(names.second);
    // The place of the shown text in the third parameter picks the condition at the same place in
    // the second. With texts "A-B" and conditions "x-y", a cell with B loads the choices under y,
    // so both lists need the same order and length.
    const qsizetype at = placeOf(itemsOf(call.p3, u"-").all(), shown);
    TZyColumn* column = grid.ColumnByName(names.first);
    // A text that isn't listed leaves the column's former choices in place.
    if (at < 0 || !column) return;
    const bool hasCodes = fillLookupList(*column, call.form.ExpandSqlText(itemsOf(call.p2, u"-")[at], false).trimmed());
    const QString chosen = grid.cell(column->index(), call.row()).trimmed();
    // An empty cell takes the first code as its default. A code outside the new choices is only
    // reported and stays in the cell.
    if (chosen.isEmpty() && hasCodes) grid.setCell(column->index(), call.row(), column->IndexList.value(0));
    if (!chosen.isEmpty() && !column->IndexList.contains(chosen)) ShowInfoBox(wrongCode);
}

void showDateColumn(Call& call) {
    static constexpr Phrase openAgain{u"از فرم خارج و مجددا وارد شوید", u"Close the window and open it again",
                                      u"أغلق النافذة ثم افتحها من جديد"},
        noColumn{u"این فرم ستون BedF27 ندارد", u"This form has no column BedF27",
                 u"لا يوجد العمود BedF27 في هذا النموذج"};
    // One condition serves the query and the update, so the row that is checked is also the one
    // that gets changed.
    const QString its = sql("ObjectID=%n And FieldName='BedF27'", call.form.ObjectId);
    TZyQuery rows = mainQuery();
    if (rows.ExecSQL(sql("Select RowVisible From ObjectRows Where %c", its)) == 0) return ShowInfoBox(noColumn);
    // If the column is visible already, nothing is written and no message appears.
    if (rows.boolean(u"RowVisible")) return;
    // This changes the stored definition, not the open window, which is why the user is asked to
    // open it again.
    rows.RunSQL(sql("Update ObjectRows Set RowVisible=1 Where %c", its));
    ShowInfoBox(openAgain);
}

// A record that still has its month keeps its year, and so does a row whose year is a later one by now.
bool hasYearOfMonth(const EntryCall& call, const QString& month) {
    // An empty key means a record that was never stored, so it can't have kept a month. The query
    // below then isn't run.
    const QString key = call.field(call.p3).trimmed();
    if (CleanTextToInt64(call.field(call.p2)) > session().ActiveYear.toInt()) return true;
    // Looks for the stored record with the same key and the same month. If the user has changed
    // the month, none is found and the year is asked for again.
    return !key.isEmpty() && call.source().ExecSQL(sql("Select %i From %c Where %i=%n And %i=%n", call.p3,
                                                       call.form.TableName, call.p3, key, call.p1, month)) > 0;
}

void takeYearOfMonth(EntryCall& call) {
    static constexpr Phrase hasPassed{u"ماه %1 سال %2 گذشته است. ماه %1 کدام سال مالی؟",
                                      u"Month %1 of %2 has passed. Of which fiscal year is it?",
                                      u"مضى الشهر %1 من %2. من أي سنة مالية هو؟"},
        label{u"سال مالی", u"Fiscal year", u"السنة المالية"},
        badYear{u"سال وارد شده صحیح نمی باشد", u"The year is not valid", u"السنة غير صحيحة"};
    constexpr int furthest = 50;
    // The result is set before the checks, so the script gets the month even if the command ends
    // early.
    const QString month = call.result = call.field(call.p1).trimmed();
    const int number = int(CleanTextToInt64(month)), active = session().ActiveYear.toInt();
    if (number < 1 || number > 12) return;  // the save refuses such a month
    const QString lastDay = monthRange(number).to;
    const bool hasPassedYet = lastDay < session().WorkingDate;
    // Only a month that has passed can keep its year. For one that hasn't, the active year is
    // written over whatever the row held.
    if (hasPassedYet && hasYearOfMonth(call, month)) return;
    // With the working date in month 5, month 4 proposes the active year, but month 2 proposes the
    // next one. The user may still type another year.
    const int proposed = lastDay == monthBefore(1).to ? active : active + 1;  // the last one may still be to be paid
    const int year =
        hasPassedYet ? latinDigits(askValue(hasPassed.text().arg(month).arg(active), label, QString::number(proposed)))
                           .trimmed()
                           .toInt()
                     : active;
    // With 1403 active, 1403 to 1453 are accepted. An answer that isn't a number was read as 0 and
    // fails here too, so nothing is written to the row.
    if (year < active || year > active + furthest) return reject(call, Refuse::holdAndStop, {.text = badYear});
    call.setField(call.p2, QString::number(year));
}

// A sheet fills cells without their scripts.
void takeYearOfEachMonth(EntryCall& call) {
    // Only rows that can be saved are visited, and a year that is there already is kept, so a
    // second run asks only for what is still missing.
    for (const int row : savableRows(call.grid())) {
        if (CleanTextToInt64(call.grid().GetByField(call.p2.trimmed(), row)) > 0) continue;
        // takeYearOfMonth reads and writes the current row, so each row must be made current
        // first.
        call.grid().setCurrentRow(row);
        takeYearOfMonth(call);
        // A rejected year stops the script; leaving here keeps the cursor on the row concerned and
        // asks no further questions.
        if (!scriptState().ScriptContinue) return;
    }
}

// Pay is often worked out in the first days of the next month. A firm whose first paper is of this month has just
// begun.
bool isForLastMonth(EntryCall& call, const DayRange& last) {
    // True only in the first daysToFollow days of a month, and only if last month doesn't start
    // before the range of monthRange(0). A working date that can't be read also means no.
    const auto today = readDateText(session().WorkingDate);
    if (!today || today->day > daysToFollow || last.from < monthRange(0).from) return false;
    TZyQuery lines = call.books();
    // Finds the date of the year's first voucher line, leaving out those with a mark in AvalDoreh.
    // If it lies after last month's end, there was nothing to pay for last month.
    lines.ExecSQL(
        sql("Select Top 1 SanadDate From Documents Where SanadYear=%n And IsNull(AvalDoreh,'')='' Order By "
            "SanadDate",
            session().ActiveYear));
    // The order matters: the first date must be read before the same query object runs the second
    // statement, and && ensures that. The second looks from the start of last month to the end of
    // this one, so one matching line in either month is enough for a no.
    return lines.text(0) <= last.to &&
           lines.ExecSQL(sql("Select Top 1 DocCode From Documents Where %c And SanadDate Between %s And %s",
                             recordCondition(call, call.p1), last.from, monthBefore(0).to)) == 0;
}

void proposeDayOfPay(EntryCall& call) {
    const DayRange last = monthBefore(1);
    // Both outcomes write the date for all rows, so a date that was there before is replaced.
    setValueOfAllRows(call, call.p2.trimmed(), isForLastMonth(call, last) ? last.to : session().WorkingDate);
}

constexpr auto condition = "value; text, >n, <n or @n; name=number[-name=number…]";
constexpr auto appendsWord = "The target takes the value, a blank and the word";

}  // namespace

// Text+Char and ChangeSotoon are two names for one function, in different kinds of form.
// AskYearOfEachMonth takes the same three parameters as AskYearOfMonth because it calls that
// function for each row, so their order must stay the same in both.
extern const Commands entryAssignmentCommands = {
    {"Set", In::Entries, condition, "Sets numbers when the value passes the test; \"@n\" scales them by value / n",
     setWhen},
    {"SetGrid", In::Entries, condition,
     "Sets numbers in fields of every row when the value, or activeday or activemonth, passes the test; \"@n\" "
     "scales them by value / n",
     setAllRowsWhen},
    {"GridSet", In::PlainEntries, "", "The value of the event's column goes into the current row", storeInCell},
    {"SetColumnByField", In::PlainEntries, "target field; column", "The total of the complete rows",
     totalOfCompleteRows, twoPacked},
    {"ReplaceAsnad", In::Entries, "value; value", "Empties both values", emptyBoth},
    {"AddStar", In::PlainEntries, "column", "Six stars behind the cell's text", appendStars},
    {"Text+Char", In::PlainEntries, "target; value; word", appendsWord, appendWord},
    {"ChangeSotoon", In::Entry, "target; value; word", appendsWord, appendWord},
    {"FillKhasSelTop", In::PlainEntries, "text",
     "Into the fields that end in i and o beside the one last visited above the grid", fillInAndOut},
    {"ReadOnly", In::PlainEntries, "value[-value that is the result]; text; field[-field…]",
     "Unless the value is the text, these cells are emptied (dates: today) and Enter passes over them", passOverUnless},
    {"AskYearOfMonth", In::PlainEntries, "month column; year column; key column",
     "The year that the row's month is of: the active one, or where that month has passed, the one that is asked for",
     takeYearOfMonth},
    {"AskYearOfEachMonth", In::PlainEntries, "month column; year column; key column",
     "AskYearOfMonth for each row that has no year yet", takeYearOfEachMonth},
    {"ProposeDayOfPay", In::PlainEntries, "condition; value name of the date",
     "The date becomes the working date; until the tenth last month's last day if neither that month nor this one has such "
     "voucher lines, unless the year's first paper is of this month",
     proposeDayOfPay},
    {"FillCombobox", In::PlainEntries, "column[-value that is the result]; condition[-condition…]; text[-text…]",
     "The column's choices under the condition that belongs to the current cell's text", fillChoices},
    {"BedF27Show", In::Entry, "", "Makes the definition's column BedF27 visible, from its next opening on",
     showDateColumn},
};
