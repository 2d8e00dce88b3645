// Saves the rows of a list that was edited. The commands differ in the rows that they take, the table that they write,
// and the message at the end.
#include "forms/list/commands/saving/RowSaving.h"
#include "actions/Command.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "actions/engines/rows/WholeRows.h"
#include "actions/engines/saving/WriteRows.h"
#include "actions/library/moves/SecondBooks.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/list/ListRows.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Texts stand in the order Persian, English, Arabic. Each must keep its %1, since QString::arg
// puts the name or code there.
constexpr Phrase isSaved{u"%1 ذخيره شد", u"%1 was saved", u"تم حفظ %1"},
    noTableName{u"کد «%1» باید فقط از حروف، ارقام و _ باشد.", u"The code \"%1\" may hold only letters, digits and _.",
                u"يجب أن يتكون الرمز «%1» من حروف وأرقام و _ فقط."},
    noNumber{u"«%1» عدد صحیح نیست.", u"\"%1\" is no whole number.", u"«%1» ليس عددا صحيحا."};

// Stops without a notice when showsRows or writeRows returns false. The rows are chosen by the
// caller, so an unsuitable row must be dropped before this call.
void save(const Call& call, const std::vector<int>& rows, const RowWriting& how, bool announces) {
    if (!showsRows(call, NeededRows::Changed) || !writeRows(call, rows, how)) return;
    if (announces) showSavedAlert();
    // Reached only after a successful write, so a refused or failed save leaves the list marked as
    // changed.
    call.grid().Modify = false;
}

// Takes the writing rules by value because it overwrites the period: whatever the caller set there
// is replaced by All. The editors are refreshed even if save() stopped early, as it returns
// nothing to test.
void saveChecked(const Call& call, RowWriting how, bool announces) {
    if (!CanSaveRows(call)) return;
    how.period = PeriodColumns::All;
    save(call, rowsToSave(call.grid()), how, announces);
    call.window.refreshEditors();
}

// Every row becomes a new record.
bool saveCopies(const Call& call, const RowWriting& how) {
    // The order matters: rowsToSave() runs only after both checks have passed. Unlike save(), this
    // leaves Modify as it is and shows no notice, so the callers announce success themselves.
    return showsRows(call, NeededRows::All) && CanSaveRows(call) && writeRows(call, rowsToSave(call.grid()), how);
}

void saveIntoOwnTable(Call& call) {
    // "Id" alone and "Id,0" show the notice, "Id,1" doesn't.
    saveChecked(call, {.table = call.form.TableName, .keyColumn = call.p1},
                call.packed.size() == 0 || CleanTextToInt64(call.p2) == 0);
}

void saveSelected(Call& call) {
    const GridTable& grid = call.grid();
    std::vector<int> rows = tickedRows(grid);
    // The current row steps in only when nothing is ticked. This comes before the filter below, so
    // ticks on unsavable rows alone lead to an empty list, not to the current row.
    if (rows.empty() && grid.CanSaveRow(grid.currentRow())) rows = {grid.currentRow()};
    std::erase_if(rows, [&](int row) { return !isSavable(grid, row); });
    save(call, rows,
         {.table = call.p3, .keyColumn = call.p1, .period = PeriodColumns::YearAndMonth, .fillsKinds = true},
         call.p2 == u"0");
}

void saveMarked(Call& call) {
    const Column mark = Column::byName(call.grid(), fourthItem(call));
    std::vector<int> rows = rowsToSave(call.grid());
    // Any text counts as a tick, even "0"; only an empty cell drops the row.
    std::erase_if(rows, [&](int row) { return mark.text(row).isEmpty(); });
    save(call, rows, {.table = call.p3, .keyColumn = call.p1}, call.p2 == u"0");
}

// Every measuring post has a table of its own, named by its code. "" after a refusal.
QString tableOfPost(const Call& call, const QString& code) {
    // The code becomes part of a table name, so the whole text must match. \z is stricter than $,
    // which would also accept a line break at the end. An empty code fails because of the +.
    static const QRegularExpression plainName(R"(^[A-Za-z0-9_]+\z)");
    // Code "12" gives table "S12".
    if (plainName.match(code).hasMatch()) return u'S' + code;
    refuse(call, {noTableName.text().arg(code)});
    return {};
}

void saveByFields(Call& call) {
    const QString code = call.packed.size() == 0 ? QString() : call.value(fourthItem(call)).trimmed();
    // Without a code the definition's own table is written. With one, an invalid code has already
    // been refused in tableOfPost(), and the empty name ends the command below.
    const QString table = code.isEmpty() ? bareTable(call.form.TableName) : tableOfPost(call, code),
                  key = call.p1.trimmed();
    if (table.isEmpty()) return;
    const Items fields = itemsOf(call.p2, u"-");  // the text begins with a "-"
    TZyQuery query = sourceQuery(call.form);
    // Called for a row to find the key of the record that it should update. It captures the locals
    // by reference, so it may be used only while this function runs, as it is within
    // saveChecked().
    const auto findKey = [&](int row) {
        QStringList tests;
        // "-A-B" splits into "", "A" and "B", so the names start at index 1. The lower bound of 2
        // makes the loop run at least once, which keeps the Where clause from being empty.
        for (qsizetype index = 1; index < std::max<qsizetype>(fields.size(), 2); ++index)
            tests << sql("%c=%u", fields[index], storedText(call.grid(), fields[index], row));
        return query.ExecSQLScaler(sql("Select %c From %c Where %c", key, table, tests.join(u" And ")), key);
    };
    saveChecked(call, {.table = table, .keyColumn = key, .findKey = findKey}, true);
}

void registerPost(Call& call) {
    const QString code = call.value(call.p2).trimmed(), field = call.p1.trimmed(), posts = call.p3.trimmed();
    const QString table = tableOfPost(call, code);
    TZyQuery query = companyQuery();
    // A post that is registered already ends the command silently, and its table isn't touched.
    if (table.isEmpty() || query.ExecSQL(sql("Select %c From %c Where %c=%s", field, posts, field, code)) > 0) return;
    if (!mayWrite(call, posts, Right::Insert)) return;
    // The post's record and its table belong together, so the commit comes only after both
    // statements.
    sqlserver::Transaction transaction(DmHesab().connection());
    query.RunSQL(sql("Insert Into %c(%c) Values (%s)", posts, field, code));
    // 1=2 is true for no row, so Select Into creates an empty table with the columns of Rara101.
    // SQL Server doesn't copy indexes or constraints this way.
    query.RunSQL(sql("Select * Into %i From Rara101 Where 1=2", table));
    transaction.commit();
}

void saveAsHistory(Call& call) {
    const Items items = commaItems(call.p1);
    const bool announces = CleanTextToInt64(items[1]) == 0;
    RowWriting how{.table = items[0], .period = PeriodColumns::All};
    // Date and time are taken once, before writing, so all rows of one save carry the same stamp.
    how.fixed.AddItem("HDate", dateText(shamsiDay(QDate::currentDate())));
    how.fixed.AddItem("HTime", timeText());
    how.fixed.AddItem("HSet", {});
    // Row 0 holds no data, hence the 1: a grid with rowCount 6 stores 5. The number comes from the
    // grid, not from the rows that rowsToSave() picks.
    how.fixed.AddItem("HCount", QString::number(call.grid().rowCount() - 1), ftInteger);
    if (saveCopies(call, how) && announces) showSavedAlert();
}

void replaceYear(ListCall& call) {
    if (!showsRows(call, NeededRows::All)) return;
    const Items items = commaItems(call.p1);
    const QString key = items[0].trimmed(), &year = session().ActiveYear;
    const bool quiet = items[1].trimmed() == u"1";
    GridTable& grid = call.grid();
    // Has to run before row 1 is read for the filter and before the rows are written, since it is
    // handed the grid to fill.
    SavePanelToAllRows(call.window.panels().gridTop, grid);
    RowWriting how{.table = call.form.TableName, .replaced = sql("SanadYear=%n", year)};
    // With "All" the year alone decides what is replaced. Otherwise the value comes from row 1
    // only, so the list is expected to hold a single value in that field.
    if (key != u"All") how.replaced += sql(" And %c=%u", key, storedText(grid, key, 1));
    // Forces the year of the filter onto each written row, so that the next run finds and replaces
    // these records.
    how.fixed.AddItem("SanadYear", year, ftInteger);
    std::vector<int> rows(size_t(dataRowCount(grid)));
    // Three data rows give 1, 2, 3. The rows are not filtered through rowsToSave(), because the
    // old records go and the whole list has to take their place.
    std::iota(rows.begin(), rows.end(), 1);
    if (writeRows(call, rows, how) && !quiet) ShowInfoBox(isSaved.text().arg(call.state.LblLogo));
}

}  // namespace

// For "Id,0,Readings,Mark" this is "Mark", at index 3.
QString fourthItem(const Call& call) {
    return call.packed.size() == 0 ? QString() : call.packed[3].trimmed();
}

QString storedText(GridTable& grid, const QString& name, int row) {
    const TZyColumn* column = grid.ColumnByName(name.trimmed());
    // A display name wins over a field of the same name. If neither is found, the result is an
    // empty text and not an error.
    if (!column) column = grid.ColumnByField(name.trimmed());
    const QString text = column ? grid.cell(column->index(), row).trimmed() : QString();
    // A number shown as "1,250,000" is returned as "1250000", fit for a statement; other columns
    // keep their separators.
    return column && column->isNumber() ? StripSeparators(text) : text;
}

sqlserver::Connection& databaseBySwitch(const Call& call) {
    bool isNumber = false;
    const int number = call.p1.trimmed().toInt(&isNumber);
    // Empty or non-numeric text throws instead of falling back to one of the databases.
    if (!isNumber) throw ScriptError(noNumber.text().arg(call.p1));
    return number != 0 ? secondBooks() : *sourceQuery(call.form).connection();
}

void insertIntoBaseTable(Call& call) {
    // The database is chosen first, so a wrong switch throws before a row is checked or written.
    const RowWriting how{.table = call.form.BaseTable, .database = &databaseBySwitch(call)};
    if (saveCopies(call, how)) showSavedAlert();
}

// SaveRecord, UndoRecord and SaveRecordP run through saveChecked(). SaveRecordSa, SaveRecordSelect
// and SaveRecordTik call save() directly, so they skip CanSaveRows() and the refresh of the
// editors.
extern const Commands listRowSavingCommands = {
    {"SaveRecord", In::PlainLists, "key column[,1 for no notice]",
     "Inserts or updates every row in the definition's table", saveIntoOwnTable, twoPacked},
    {"UndoRecord", In::PlainLists, "key column; table", "Inserts or updates every row in any table, without a notice",
     [](Call& call) { saveChecked(call, {.table = call.p2, .keyColumn = call.p1}, false); }, twoPacked},
    {"SaveRecordSa", In::PlainLists, "key column; 0 for a notice; table",
     "Inserts or updates every row as it is: unchecked, with its own period",
     [](Call& call) { save(call, rowsToSave(call.grid()), {.table = call.p3, .keyColumn = call.p1}, call.p2 == u"0"); },
     threePacked},
    {"SaveRecordSelect", In::PlainLists, "key column; 0 for a notice; table",
     "Inserts or updates the ticked rows, else the current one; missing kinds are the definition's", saveSelected,
     threePacked},
    {"SaveRecordTik", In::PlainLists, "key column,0 for a notice,table,tick column",
     "Inserts or updates the rows that are ticked in that column", saveMarked, threePacked},
    {"SaveRecordP", In::PlainLists, "key column,-field[-field…],,value name of a post's code",
     "Updates the record that has the row's values in these fields, or inserts one", saveByFields, threePacked},
    {"SavePost", In::PlainLists, "field; value name of the code; table",
     "Registers a new measuring post and makes its table of readings", registerPost, threePacked},
    {"SaveRecordTable", In::PlainLists, "table,1 for no notice",
     "Inserts every row with the date and time of this save", saveAsHistory},
    {"SaveRecords", In::PlainLists, "0, or 1 for the second database", "Inserts every row into the base table",
     insertIntoBaseTable},
    {"SaveData", In::Lists, "All or a field,1 for no message",
     "Replaces the year's records, or those with the first row's value in that field, by the rows", replaceYear},
};
