/*
 * Saves grid rows to a table in one transaction. writeRows finds each row's key, skips unchanged
 * rows, asks for the rights and the codes, and only then lets write() build the records and insert
 * or update them. An empty key means a new record throughout. New keys reach the grid after the
 * commit. RowWriting carries the choices, and the gate for codes uses the same key lookup and
 * exclusions as the writing, so they must be changed together.
 */
#include "actions/engines/saving/WriteRows.h"

#include "actions/ScriptError.h"
#include "actions/engines/codes/CodeGate.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "posting/RecordItems.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/TickText.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase keyIsNoData{u"ستون کلید %1 از ستون های داده نیست؛ چیزی ذخیره نشد.",
                             u"The key column %1 is not a data column; nothing was saved.",
                             u"عمود المفتاح %1 ليس عمود بيانات؛ لم يحفظ شيء."},
    recordsAreGone{u"این ردیف ها دیگر در جدول وجود ندارند و ذخیره نشدند: %1",
                   u"These rows are no longer in the table and weren't saved: %1",
                   u"هذه السطور لم تعد في الجدول ولم تحفظ: %1"};

TDualList namedCells(GridTable& grid, int row, const QStringList& fields) {
    TDualList record;
    for (const QString& field : fields) {
        const TZyColumn* column = grid.ColumnByField(field);
        // A field named by the caller but absent from the grid ends the command; it is never left
        // out silently.
        if (!column) throw ScriptError(phrases::noSuchColumn.text().arg(field));
        setItem(record, field, grid.cell(column->index(), row), column->FieldType());
    }
    return record;
}

TDualList recordOfRow(const Call& call, int row, const RowWriting& how) {
    // Later steps override earlier ones: cells first, then the session's period, then the kinds,
    // and the fixed values last.
    TDualList record =
        how.fields.isEmpty() ? call.grid().ToDualList(row, false) : namedCells(call.grid(), row, how.fields);
    if (how.period != PeriodColumns::AsTheyAre) {
        record.SetByName(u"AcTiveYear", session().ActiveYear);
        record.SetByName(u"AcTiveMonth", session().ActiveMonth);
    }
    if (how.period == PeriodColumns::WithDay) {
        record.SetByName(u"AcTiveDay", session().ActiveDay);
        record.SetByName(u"ActiveDate", MakeDateText(session().ActiveYear, session().ActiveMonth, session().ActiveDay));
    }
    if (how.period == PeriodColumns::All) record.SetByName(u"AcTiveDoreh", session().ActiveDorehCode);
    const std::pair<QStringView, int> kinds[] = {
        {u"SType", call.form.SType}, {u"AType", call.form.AType}, {u"VType", call.form.VType}};
    // Only a kind that reads as 0 is replaced, so a row with a kind of its own keeps it.
    for (const auto& [name, kind] : kinds)
        if (how.fillsKinds && CleanTextToInt64(record.ByName(name)) == 0) record.SetByName(name, QString::number(kind));
    for (const TDualItem& item : how.fixed) setItem(record, item.Name, item.Value, item.FieldType);
    return record;
}

bool isOnShow(const Call& call, int row, const TDualItem& item) {
    // Compares the value about to be written with the cell. A fixed or session value that differs
    // from the cell therefore counts as a change.
    return item.Value == call.grid().GetByField(item.Name, row);
}

void leaveOutWhatStays(const Call& call, int row, const RowWriting& how, const QString& keyField, TDualList& record) {
    // Runs from the end because a deletion moves the later items down. The key field is kept,
    // since the update finds its record by it.
    for (int index = record.Count() - 1; how.staysInRecord && index >= 0; --index)
        if (const TDualItem& item = record[index];
            !sameName(item.Name, keyField) && how.staysInRecord(row, item.Name) && isOnShow(call, row, item))
            record.Delete(index);
}

bool changesNothing(const Call& call, int row, const RowWriting& how) {
    const auto isTheSame = [&](const TDualItem& item) { return isOnShow(call, row, item); };
    // Tests the finished record and not just the cells: a row untouched by the user is still
    // written when the session's month differs from the one it shows.
    return how.isAsStored && how.isAsStored(row) && std::ranges::all_of(recordOfRow(call, row, how), isTheSame);
}

using RowsAndKeys = std::vector<std::pair<int, QString>>;

struct KeyColumn {
    QString field;
    const TZyColumn* column;  // null: the grid has none
};

KeyColumn keyColumnOf(const Call& call, const RowWriting& how) {
    const QString name = how.keyColumn.trimmed();
    const TZyColumn* column = name.isEmpty() ? nullptr : call.grid().ColumnByName(name);
    if (!column && !name.isEmpty()) column = call.grid().ColumnByField(name);
    // Without a matching column the given name itself serves as the field, so a key that the grid
    // doesn't show can still come from findKey.
    return {column ? column->FieldName : name, column};
}

QString keyOfRow(const Call& call, int row, const KeyColumn& key, const RowWriting& how) {
    // findKey takes precedence over the cell, even when it answers with an empty text.
    return how.findKey  ? how.findKey(row)
           : key.column ? call.grid().cell(key.column->index(), row).trimmed()
                        : QString();
}

struct Written {
    std::vector<std::pair<int, int>> newKeys;  // row, key
    QStringList gone;                          // numbers of rows
};

Written write(const Call& call, const RowsAndKeys& rowsAndKeys, const QString& keyField, const RowWriting& how) {
    TZyQuery query = how.database ? TZyQuery(how.database) : sourceQuery(call.form);
    const QString table = bareTable(how.table), &characters = session().CharsetText;
    Written written;
    const WaitBoxGuard waiting(call.grid().rowCount() - 1);
    sqlserver::Transaction transaction(*query.connection());
    // Runs inside the transaction, before any insert, so the new records can't fall under the
    // condition themselves.
    if (!how.replaced.isEmpty()) query.RunSQL(sql("Delete From %c Where %c", table, how.replaced));
    for (auto [row, key] : rowsAndKeys) {
        SetWaitDProgressText(row, savingRowsCaption);
        TDualList record = recordOfRow(call, row, how);
        if (how.findKey) {
            key = how.findKey(row);  // an earlier row may have made the record meanwhile
            setItem(record, keyField, key, ftInteger);
        }
        // Only updates may leave fields out; a new record needs them all.
        if (!key.isEmpty()) leaveOutWhatStays(call, row, how, keyField, record);
        // No field of the record has changed.
        if (!key.isEmpty() && record.Count() == 1 && record.ItemByName(keyField)) continue;
        if (key.isEmpty())
            written.newKeys.emplace_back(row, query.ProInsert(characters, table, record, keyField));
        else if (!record.ItemByName(keyField))
            throw ScriptError(keyIsNoData.text().arg(keyField));
        else if (query.proUpdate(characters, table, record, keyField) == 0)
            written.gone << QString::number(row);
        // The last entry of the list is this row's number only if its own update just found
        // nothing; such a row gives no statement for the copy.
        if (how.statements && !written.gone.endsWith(QString::number(row)))
            *how.statements << (key.isEmpty() ? TZyQuery::ProInsertWS(characters, table, record, keyField)
                                              : TZyQuery::proUpdateWS(characters, table, record, keyField));
    }
    // Missing records hold back this extra work but not the commit, so the rows that were found
    // stay saved.
    if (how.beforeCommit && written.gone.isEmpty()) how.beforeCommit();
    transaction.commit();
    return written;
}

bool isOwnTable(const TFormInfo& form, const QString& table) {
    const QString name = bareTable(table);
    // The form may read from one table and store in another, and both count as its own.
    return sameName(name, bareTable(form.BaseTable)) || sameName(name, bareTable(form.TableName));
}

}  // namespace

bool mayWrite(const Call& call, const QString& table, Right right) {
    return !isOwnTable(call.form, table) || mayChange(call, right);
}

void refuseIncompleteRows(const Call& call, const std::vector<int>& rows) {
    for (const int row : rows) refuse(call, {.text = messageText(messages::rowIncomplete), .row = row});
}

bool CanSaveRows(const Call& call) {
    std::vector<int> incomplete;
    // The last row is left out unless it is the only one: a row count of 5 tests rows 1 to 3, a
    // row count of 2 still tests row 1.
    for (int row = 1; row <= std::max(1, call.grid().rowCount() - 2); ++row)
        if (!call.grid().CanSaveRow(row)) incomplete.push_back(row);
    refuseIncompleteRows(call, incomplete);
    return incomplete.empty();
}

bool isSavable(const GridTable& grid, int row) {
    // Rows before the last count as savable untested here; CanSaveRows is what finds incomplete
    // ones among them.
    if (row < grid.rowCount() - 1) return true;
    bool isCard = false;  // a card is one record, typed on the panel
    for (int index = 1; row == 1 && index < grid.columnCount(); ++index) isCard |= grid.column(index).RowTops() != 0;
    // An untouched last row is normally just the empty one waiting for input, but on a card it is
    // the record itself.
    return grid.CanSaveRow(row) && (isCard || !isUntouched(grid, row));
}

std::vector<int> rowsToSave(const GridTable& grid) {
    std::vector<int> rows;
    for (const int row : grid.dataRows())
        if (isSavable(grid, row)) rows.push_back(row);
    return rows;
}

bool mayWriteCodes(const Call& call, const std::vector<int>& rows, const RowWriting& how) {
    CodesToSave codes = codesInRows(call.form, call.grid(), rows);
    // Codes that won't be written can't do harm, so they are dropped: those not stored, those
    // outside the chosen fields, and those that stay as they are in the record.
    std::erase_if(codes, [&](const CodeToSave& code) {
        return !code.isStored || (!how.fields.isEmpty() && !how.fields.contains(code.field, Qt::CaseInsensitive)) ||
               (how.staysInRecord && how.staysInRecord(code.row, code.field));
    });
    const KeyColumn keyColumn = keyColumnOf(call, how);
    const auto refused = findRefusedCode(codes, [&](const CodeToSave& code) {
        // For a stored row the question is whether its record already has this code. A new row is
        // compared with the records it replaces; if it replaces none, the answer is no.
        const QString key = keyOfRow(call, code.row, keyColumn, how),
                      record = key.isEmpty() ? how.replaced : sql("%i=%s", keyColumn.field, key);
        TZyQuery query = how.database ? TZyQuery(how.database) : sourceQuery(call.form);
        return !record.isEmpty() && query.ExecSQL(sql("Select Top 1 %i From %c Where (%c) And %i=%s", code.field,
                                                      bareTable(how.table), record, code.field, code.code)) > 0;
    });
    if (refused) refuse(call, *refused);
    return !refused;
}

bool writeRows(const Call& call, const std::vector<int>& rows, const RowWriting& how) {
    GridTable& grid = call.grid();
    const KeyColumn keyColumn = keyColumnOf(call, how);
    RowsAndKeys rowsAndKeys;
    std::vector<int> changed;
    // Replacing deletes stored records, so it needs the right to edit even if every row is an
    // insert.
    bool inserts = false, edits = !how.replaced.isEmpty();
    for (const int row : rows) {
        const QString key = keyOfRow(call, row, keyColumn, how);
        // Skipped rows count neither for the rights nor for the codes: a user without the right to
        // edit can add a row below unchanged ones.
        if (!key.isEmpty() && changesNothing(call, row, how)) continue;
        (key.isEmpty() ? inserts : edits) = true;
        rowsAndKeys.emplace_back(row, key);
        changed.push_back(row);
    }
    if (inserts && !mayWrite(call, how.table, Right::Insert)) return false;
    if (edits && !mayWrite(call, how.table, Right::Edit)) return false;
    if (!mayWriteCodes(call, changed, how)) return false;

    const Written written = write(call, rowsAndKeys, keyColumn.field, how);
    // The cells learn their keys only now that the records are committed. From then on a second
    // save updates these rows and doesn't insert them again.
    for (const auto& [row, key] : written.newKeys)
        if (keyColumn.column) grid.setCell(keyColumn.column->index(), row, QString::number(key));
    if (!written.gone.isEmpty()) ShowInfoBox(recordsAreGone.text().arg(written.gone.join(", ")));
    return written.gone.isEmpty();
}

QString valueToStore(const TZyColumn* column, const QString& cell) {
    // Ticks come first, since an empty one must be stored as 0 and not as an empty text.
    if (column && column->ColumnType == EtBoolean) return tickText(cell).isEmpty() ? "0" : "1";
    return column && column->isNumber() ? StripSeparators(cell) : cell;
}

void showSavedAlert() {
    ShowAlert(messageText(messages::done));
}

QString textWithValues(const Call& call, const QString& parts) {
    const Items items = itemsOf(parts, u"+");
    QString text = items[0];
    for (const QString& name : items.all().mid(1)) text += call.value(name);
    return text;
}
