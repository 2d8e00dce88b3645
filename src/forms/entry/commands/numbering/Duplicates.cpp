// Exit scripts that refuse a number which the grid or the books hold already, or which no cheque book has. The result
// is the cell's own value, emptied by a refusal. A duplicate shuts the gate, so the rest of the script does nothing.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/PostedRows.h"
#include "forms/entry/engines/RowKeys.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// The phrases beginning with "in" name a place. refuseDuplicate puts the place on a second line
// below isDuplicate, while isSimilar takes it as its %1.
constexpr Phrase isDuplicate{u"شماره مورد نظر تكراري مي باشد", u"This number exists already", u"هذا الرقم مكرر"},
    inRowNumber{u"ردیف شماره %1", u"Row number %1", u"السطر رقم %1"}, inTableRow{u" ردیف %1", u"Row %1", u"السطر %1"},
    inRow{u"ردیف: %1", u"Row: %1", u"السطر: %1"}, inRecord{u"رکورد: %1", u"Record: %1", u"السجل: %1"},
    inVoucher{u"سند %1 ردیف %2", u"Voucher %1, line %2", u"القيد %1 السطر %2"},
    isSimilar{u"تشابه شماره چک، %1", u"A cheque with this number exists. %1", u"تشابه رقم الشيك، %1"},
    takeAgain{u"شمـاره چــک وارد شـده تکـراري و در وضـعيت استرداد مي باشـد. آيـا چــک را مجـدداً ثبت مي نمائيد؟",
              u"A cheque with this number was given back. Enter it again?",
              u"الشيك بهذا الرقم مسترد. هل تريد تسجيله مرة أخرى؟"},
    isAnother{u"«%1» با همین مشخصات ثبت شده است.\rآیا مورد دیگری است؟",
              u"\"%1\" is entered already, and all of this agrees.\rIs this another one?",
              u"«%1» مسجل من قبل بهذه البيانات.\rهل هذا آخر؟"},
    outOfBooks{u"شماره چك معتبر نمي باشد محدوده شماره چک %1", u"The cheque number is in none of the books %1",
               u"رقم الشيك غير صالح، نطاق الأرقام %1"};

// Answers the name of the column in which the checked value was typed.
QString beginCheck(EntryCall& call, const QString& valueName) {
    // The result is set before any check, so a value that passes comes back unchanged.
    call.result = call.value(valueName);
    // A name may be qualified by a dot: "Grid.F4" gives F4, and a plain "F4" stays as it is.
    const QString name = valueName.contains(u'.') ? valueName.section(u'.', 1, 1).trimmed() : valueName.trimmed();
    if (TZyColumn* column = call.grid().ColumnByName(name)) column->IsMove = true;
    return name;
}

// By default a refusal holds the cursor and empties the value. Callers loosen this where an option
// may turn the refusal into a mere warning.
struct Consequences {
    bool holdsCaret = true, dropsValue = true;
};

// The gate is shut in any case, even if the cursor may go on and the value stays, so the rest of
// the script doesn't run on a duplicate.
void refuseDuplicate(const EntryCall& call, const QString& column, const QString& place, Consequences then = {}) {
    reject(
        call,
        {.holdsCaret = then.holdsCaret, .dropsValue = then.dropsValue, .shutsGate = true, .icon = BoxIcon::Information},
        {isDuplicate.text() + "\r\n" + place, column});
}

// With AlarmNeed set to "no" a duplicate holds the cursor; otherwise the user is told and may go
// on.
bool warningIsNotEnough() {
    return optionIs(u"AlarmNeed", u"no");
}

// The first other row that equals the current row in all these columns; 0: no row does.
int rowAlike(const EntryCall& call, const std::vector<int>& columns) {
    const GridTable& grid = call.grid();
    const int current = call.row();
    for (const int row : grid.dataRows()) {
        const auto agrees = [&](int column) { return sameWords(grid.cell(column, row), grid.cell(column, current)); };
        // The current row would always agree with itself, so it is left out. Callers should give
        // at least one column: with an empty list the first other row counts as alike.
        if (row != current && std::ranges::all_of(columns, agrees)) return row;
    }
    // Row 0 is no data row, so callers can use the answer directly as a condition.
    return 0;
}

// searchGrid reads gridOnly and alwaysHolds; searchBooks reads ofAllYears and alwaysHolds.
struct SearchRule {
    bool gridOnly = false;     // no table is named in the third parameter
    bool ofAllYears = false;   // all years count, and a "-" begins no condition for returned cheques
    bool alwaysHolds = false;  // false: the option AlarmNeed decides whether the cursor may go on
};

// Looks through the grid first and then, if the third parameter names one, through a table. A hit
// in the grid empties the value in any case, while a hit in the table empties it just when the
// cursor is held too.
void searchGrid(EntryCall& call, const SearchRule& rule) {
    const QString column = beginCheck(call, call.p2);
    const bool holds = rule.alwaysHolds || warningIsNotEnough();
    std::vector<int> key;
    for (const QString& name : SplitText(call.p1, u","))
        if (!name.contains(u'.')) key.push_back(call.grid().nameIndex(name));  // a value is the same in all rows
    if (const int row = rowAlike(call, key))
        refuseDuplicate(call, column, inRowNumber.text().arg(row), {.holdsCaret = holds});
    if (rule.gridOnly || call.p3.trimmed().isEmpty()) return;

    const Items table = itemsOf(call.p3, u",");
    TZyQuery found = call.books();
    // The items are table, condition and the field whose value tells the user where the duplicate
    // is.
    if (found.ExecSQL(sql("Select %c From %c Where %c", table[2], table[0], call.form.ExpandSqlText(table[1], true))) >
        0)
        refuseDuplicate(call, column, inTableRow.text().arg(found.text(0)), {.holdsCaret = holds, .dropsValue = holds});
}

// The condition finds a stored cheque that may be the same, and the third item decides. It has to
// expand to the form F7*F8: a stored 12 and 345 are compared as "12*345". If they agree, the
// cheque is refused, otherwise the user is just told of the similar one.
void searchStoredCheques(EntryCall& call, const QString& column) {
    const Items table = itemsOf(call.p3, u",");
    const QString own = call.form.ExpandPlainText(table[2]).trimmed();
    TZyQuery found = call.books();
    if (found.ExecSQL(
            sql("Select F7,F8,IDMCheck From %c Where %c", table[0], call.form.ExpandSqlText(table[1], true))) == 0)
        return;
    const QString record = inRecord.text().arg(found.text(u"IDMCheck"));
    const QString stored = found.text(u"F7").trimmed() + u'*' + found.text(u"F8").trimmed();
    if (sameWords(stored, own))
        refuseDuplicate(call, column, record);
    else
        ShowInfoBox(isSimilar.text().arg(record));
}

void searchCheques(EntryCall& call) {
    const QString column = beginCheck(call, call.p2);
    const Items fields = itemsOf(call.p1, u",");
    const auto index = [&](int item) { return call.grid().fieldIndex(fields[item]); };
    // The strict test on all three fields comes first. If row 2 shares just the first field and
    // row 5 all three, the user gets the refusal for row 5 and no warning about row 2.
    if (const int row = rowAlike(call, {index(0), index(1), index(2)}))
        return refuseDuplicate(call, column, inRow.text().arg(row));
    // An equal first field alone is just a warning, so the search goes on in the stored cheques.
    if (const int row = rowAlike(call, {index(0)})) ShowInfoBox(isSimilar.text().arg(inRow.text().arg(row)));
    if (!call.p3.trimmed().isEmpty()) searchStoredCheques(call, column);
}

// The script's condition is put in parentheses, so that an Or in it can't get round the limits to
// lines in use and to the active year.
QString linesWhere(const EntryCall& call, const QString& condition, const SearchRule& rule) {
    const QString own = sql("(%c) And %c", ResolveFormTokensInSql(call.form, condition), lineIsInUse);
    return rule.ofAllYears ? own : sql("SanadYear=%n And %c", session().ActiveYear, own);
}

// Just the newest line by date, voucher and order within it counts. A cheque that was given back
// and then entered again is no longer handed back. The default rule keeps this within the active
// year.
bool wasHandedBack(const EntryCall& call, const QString& condition) {
    TZyQuery latest = call.books();
    latest.ExecSQL(
        sql("Select Top 1 AType From Documents Where %c Order By SanadDate Desc,SanadNum Desc,SanadOrder Desc",
            linesWhere(call, condition, {})));
    return latest.integer(u"AType") == chequeBackKind;
}

void searchBooks(EntryCall& call, const SearchRule& rule) {
    const QString column = beginCheck(call, call.p3);
    // A row that was loaded with this number would find its own voucher line. The result is
    // already set at this point, so the value stays.
    if (rowKeepsItsKey(call, call.p2)) return;
    // With all years the text is one condition, in which a "-" is an ordinary character. Otherwise
    // "A-B" means: search with A, and look with B for a cheque that was given back.
    const QStringList conditions = rule.ofAllYears ? QStringList{call.p1} : SplitText(call.p1, u"-");
    // value(1) gives an empty text when there is no second condition, so this is passed over
    // without an index out of range.
    if (!conditions.value(1).isEmpty() && wasHandedBack(call, conditions[1])) {
        if (!confirm(takeAgain, messageText(messages::attention), BoxIcon::Error))
            reject(call, Refuse::duplicate, {{}, column});
        // After a yes the search below must not run, as it could find the old lines of the very
        // cheque that the user has just accepted.
        return;
    }
    TZyQuery line = call.books();
    if (line.ExecSQL(
            sql("Select Top 1 SanadNum,SanadOrder From Documents Where %c", linesWhere(call, conditions[0], rule))) > 0)
        refuseDuplicate(call, column, inVoucher.text().arg(line.text(0), line.text(1)),
                        {.holdsCaret = rule.alwaysHolds || warningIsNotEnough()});
}

// Asks whether another stored record agrees with the row in all these columns. The record with the
// row's own key is excluded, otherwise a saved row would count as its own repetition.
bool isRecord(const EntryCall& call, int row, const QStringList& columns) {
    const Items table = itemsOf(call.p1, u",");
    QString same = sql("%c And %i<>%n", call.form.ExpandSqlText(call.p3, true), table[1],
                       CleanTextToInt64(call.grid().GetByField(table[1], row)));
    for (const QString& name : columns) {
        const TZyColumn* column = call.grid().ColumnByField(name);
        const QString text = call.grid().GetByField(name, row).trimmed();
        // An empty cell and a missing value in the table must count as equal, so numbers are
        // compared with null taken as 0 and texts with null taken as ''. A name that the grid has
        // no column for is compared as text.
        same += column && column->isNumber() ? sql(" And IsNull(%i,0)=%n", name, amountOrZero(text).toDouble())
                                             : sql(" And IsNull(%i,'')=%s", name, text);
    }
    return call.books().ExecSQL(sql("Select * From %i Where %c", table[0], same)) > 0;
}

void askRepeated(EntryCall& call) {
    const QStringList columns = SplitText(call.p2, u",");
    const auto key = [&](int row) {
        QStringList texts;
        for (const QString& name : columns) texts << call.grid().GetByField(name, row).trimmed();
        return texts;
    };
    // Holds the rows above the one being checked. With rows A, B, A the question comes once, at
    // the third.
    QSet<QStringList> earlier;
    for (const int row : call.grid().dataRows()) {
        const QStringList texts = key(row);
        // A row whose first column is empty counts as not filled in; it is neither asked about nor
        // remembered.
        if (texts.first().isEmpty()) continue;
        // The database is asked just when no row above agrees.
        const bool isRepeated = earlier.contains(texts) || isRecord(call, row, columns);
        // Has to follow the test, or each row would repeat itself.
        earlier.insert(texts);
        // A yes leads on to the next row, so several questions may come; the first no stops the
        // script.
        if (isRepeated && !confirm(isAnother.text().arg(texts.first()))) return call.stop();
    }
}

// By default an account must have a book, and a refusal lists the ranges of all its books. With
// namesAllBooks false it names just the range read last, the one with the highest CheqDId.
struct BookRule {
    bool needsBook = true;  // the cursor stays when the account has none
    bool namesAllBooks = true;
};

void checkChequeBooks(EntryCall& call, const BookRule& rule) {
    const QString account = call.value(call.p1);
    // Without an account there are no books to compare with, so the number isn't checked and the
    // result isn't set.
    if (account.isEmpty()) return;
    const QString column = beginCheck(call, call.p2);
    const qint64 number = CleanTextToInt64(call.result.trimmed());
    scriptState().ScriptContinue = true;
    // Without a third parameter the account may stand in either of two columns. This Or is the
    // whole condition of the query; anything joined to it with And needs parentheses around it.
    const QString owner = call.p3.trimmed().isEmpty() ? sql("SubjectCode=%s Or AsnadP=%s", account, account)
                                                      : sql("%c=%s", call.p3, account);
    TZyQuery books = call.source();
    QStringList ranges;
    for (books.ExecSQL(sql("Select SerialFrom,SerialTo From Cheque Where %c Order By CheqDId", owner)); !books.atEnd();
         books.next()) {
        const QString first = books.text(0).trimmed(), last = books.text(1).trimmed();
        // Both ends belong to the book: with 101 to 150, the numbers 101 and 150 pass and 151
        // doesn't. The first fitting book ends the check.
        if (number >= CleanTextToInt64(first) && number <= CleanTextToInt64(last)) return;
        // Collected for the message, with the last number first: "[150-101]".
        ranges << QStringLiteral("[%1-%2]").arg(last, first);
    }
    // Reached when no book fits. If there were books, the number is refused and their ranges are
    // shown; if there were none, needsBook decides whether the cursor is held or the number is
    // accepted.
    if (!ranges.isEmpty())
        reject(call, {.stops = true, .holdsCaret = true, .dropsValue = true, .icon = BoxIcon::Information},
               {outOfBooks.text().arg(rule.namesAllBooks ? ranges.join(u" , ") : ranges.last()), column});
    else if (rule.needsBook)
        reject(call, {.holdsCaret = true}, {{}, column});
}

}  // namespace

// Three words stand here twice, with one handler and two rules. For SearchInGrid and
// SearchInDocument the tabbed entry holds the cursor whatever the option AlarmNeed says.
extern const Commands entryDuplicateCommands = {
    {"SearchInGrid", In::PlainEntries, "columns of the key; checked value; [table,condition,field to name]",
     "Refuses a key that another row or the table holds", with(searchGrid, {})},
    {"SearchInGrid", In::TabbedEntry, "columns of the key; checked value", "Refuses a key that another row holds",
     with(searchGrid, {.gridOnly = true, .alwaysHolds = true})},
    {"SearchInGridShenavar", In::PlainEntries, "number field,two more fields; checked value; [table,condition,F7*F8]",
     "Refuses a cheque that the grid or the table holds, and warns of one with the same number", searchCheques},
    {"SearchInDocument", In::PlainEntries,
     "condition[-condition for a returned cheque]; columns of the key; checked value",
     "Refuses a number that a voucher line of the year holds, unless the row was loaded with it",
     with(searchBooks, {})},
    {"SearchInDocument", In::TabbedEntry, "condition; columns of the key; checked value",
     "Refuses a number that a voucher line of any year holds, unless the row was loaded with it",
     with(searchBooks, {.ofAllYears = true, .alwaysHolds = true})},
    {"AskRepeated", In::PlainEntries, "table,its key; columns; condition of its records",
     "Asks whether a row is another one when all these columns agree with a row above or with another record",
     askRepeated},
    {"SearchCheque", In::PlainEntries, "account; cheque number; [column of Cheque that holds the account]",
     "Refuses a number outside the account's cheque books", with(checkChequeBooks, {})},
    {"SearchCheque", In::TabbedEntry, "account; cheque number",
     "Refuses a number outside the account's cheque books; an account without books takes any number",
     with(checkChequeBooks, {.needsBook = false, .namesAllBooks = false})},
};
