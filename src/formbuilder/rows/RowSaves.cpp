/*
 * Turns grid rows into records and writes them to a table by their key. One function updates all
 * rows in a single transaction and can log them to a history table; the other updates or inserts
 * only the current row. Both translate the key's display name into its field name, put the
 * session's period into the record and end in finish, which clears the grid's Modify mark only
 * after a success.
 */
#include "formbuilder/rows/RowSaves.h"

#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase savingRows{u"ذخیره اطلاعات ...", u"Saving ...", u"جار الحفظ ..."};

void setPeriod(TDualList& row) {
    row.SetByName(u"AcTiveYear", session().ActiveYear);
    row.SetByName(u"AcTiveMonth", session().ActiveMonth);
}

// The record's name for a key column; scripts name the column by what it is called on the screen.
QString keyName(GridTable& grid, const QString& keyField) {
    const TZyColumn* column = grid.ColumnByName(keyField);
    return column && !column->FieldName.isEmpty() ? column->FieldName : keyField;
}

// The record comes by value, so the history fields are added to a copy. HCount is the number of
// data rows in the grid and is the same in each entry of one save.
void addHistory(TZyQuery& query, const QString& table, TDualList row, int rows) {
    row.AddItem("HDate", dateText(shamsiDay(QDate::currentDate())));
    row.AddItem("HTime", timeText());
    row.AddItem("HSet", {});
    row.AddItem("HCount", QString::number(rows), ftInteger);
    query.ProInsert(session().CharsetText, table, row, {});
}

void finish(GridTable& grid, bool quiet) {
    if (!quiet) ShowAlert(messageText(messages::done));
    grid.Modify = false;
}

}  // namespace

bool SaveGridRowsWithHistory(TFormInfo& form, GridTable& grid, const QString& keyField, const QString& historyTable) {
    TZyQuery query = sourceQuery(form);
    const QString key = keyName(grid, keyField), history = historyTable.trimmed();
    // Row 0 is the title, so the last data row is one less than the count.
    const int last = grid.rowCount() - 1;
    const WaitBoxGuard waiting(last);
    // Updates and history entries share this transaction, and an error on the way skips the commit
    // below, so a save isn't kept in part.
    sqlserver::Transaction transaction(*query.connection());
    for (int row = 1; row <= last; ++row) {
        SetWaitDProgressText(row, savingRows);
        // Only the last row is tested; an earlier one that lacks a value is still written.
        if (row == last && !grid.CanSaveRow(row)) continue;
        TDualList record = grid.ToDualList(row, false);
        setPeriod(record);
        record.SetByName(u"AcTiveDoreh", session().ActiveDorehCode);
        if (!grid.GetByName(keyField, row).trimmed().isEmpty()) {
            query.proUpdate(session().CharsetText, form.TableName, record, key);
        }
        if (!history.isEmpty()) addHistory(query, history, record, last);
    }
    transaction.commit();
    finish(grid, false);
    return true;
}

bool SaveCurrentGridRow(TFormInfo& form, GridTable& grid, const QString& keyField, const QString& table,
                        const QString& alertFlag) {
    // "Orders-x" writes to "Orders"; the dash itself is looked at again below.
    const QString target = table.section(u'-', 0, 0), key = keyName(grid, keyField);
    const int row = grid.currentRow();
    const Session& values = session();
    TDualList record = grid.ToDualList(row, false);
    const std::pair<QStringView, int> kinds[] = {
        {u"SType", form.SType}, {u"AType", form.AType}, {u"VType", form.VType}};
    for (const auto& [name, kind] : kinds) {
        // A kind that is missing or 0 in the row is taken from the form; another value stays.
        if (CleanTextToInt64(record.ByName(name)) == 0) record.SetByName(name, QString::number(kind));
    }
    // The dash protects only year and month. The day and ActiveDate come from the session in
    // either case.
    if (!table.contains(u'-')) setPeriod(record);
    record.SetByName(u"AcTiveDay", values.ActiveDay);
    record.SetByName(u"ActiveDate", MakeDateText(values.ActiveYear, values.ActiveMonth, values.ActiveDay));

    TZyQuery query = companyQuery();
    if (grid.GetByName(keyField, row).trimmed().isEmpty()) {
        const int newKey = query.ProInsert(values.CharsetText, target, record, key);
        // With the key in the grid, the next save of this row updates it instead of inserting it a
        // second time.
        grid.SetByField(key, row, QString::number(newKey));
    } else if (query.proUpdate(values.CharsetText, target, record, key) == 0) {
        ShowInfoBox(messageText(messages::notDone));  // somebody deleted the record meanwhile
        // Leaves without finish, so the grid still counts as modified.
        return false;
    }
    finish(grid, alertFlag == u"0");
    return true;
}
