// Documents in tables of their own: the fields above the grid are the header, in one table or two, and each row is a
// record that carries the headers' keys. Every record is stamped with kinds, period, user and time. All or nothing.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/saving/WriteRows.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/EntrySave.h"
#include "forms/entry/engines/UnpostedSave.h"
#include "posting/RecordItems.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <ranges>

namespace {

// A layout function reads tables and keys from the command's comma list, and StampedWriter does
// the writes in one transaction. Checks come first, then the headers, whose keys the rows need,
// then the rows and the commit. A missing record throws before the commit, so the save ends
// without it. New keys reach the grid, and inserted records are noted, only after the commit.
constexpr Phrase notStored{u"این برگه در جدول %1 نیست؛ چیزی ذخیره نشد.",
                           u"This document is not in the table %1; nothing was saved.",
                           u"هذا المستند ليس في الجدول %1؛ لم يحفظ شيء."},
    rowIsGone{u"ردیف %1 دیگر در جدول وجود ندارد؛ چیزی ذخیره نشد.",
              u"Row %1 is no longer in the table; nothing was saved.", u"السطر %1 لم يعد في الجدول؛ لم يحفظ شيء."};

// The key is the name of the table's key field, not a value.
struct Target {
    QString table, key;
};

// There may be several headers. The first one's key finds the stored rows of the document.
struct Layout {
    std::vector<Target> headers;
    Target rows;
    QStringList blanks;  // fields of the header that take "--"
    QString compoundField = {};
};

// `table` and `key` are positions in the list: 2 and 0 in "HeadKey,RowKey,Head,Rows" give the
// table Head with the key HeadKey.
Target targetOf(const Items& items, int table, int key) {
    return {items[table].trimmed(), items[key].trimmed()};
}

// The list has the keys first and the tables after them, so the header is 2 and 0 and the rows are
// 3 and 1.
Layout pettyCash(const Items& items) {
    return {{targetOf(items, 2, 0)}, targetOf(items, 3, 1), {"F2", "F3", "F4", "F5"}};
}

Layout compoundCheque(const Items& items) {
    // The seventh item chooses between two sets of field names for the header. Any number other
    // than 0 takes the second set.
    const bool second = CleanTextToInt64(items[6].trimmed()) != 0;
    return {{targetOf(items, 3, 0), targetOf(items, 4, 1)},
            targetOf(items, 5, 2),
            second ? QStringList{"F22", "F23", "F11"} : QStringList{"F2", "F3", "F4"},
            second ? "F12" : "F5"};
}

// Holds the transaction for as long as it lives. Both save functions create it only after their
// checks have passed.
class StampedWriter {
public:
    explicit StampedWriter(const EntryCall& call)
        : m_form(call.form), m_query(call.books()), m_transaction(*m_query.connection()) {}

    // Answers the new key as text and remembers the record, so that noteInserted can be told of it
    // after the commit.
    QString insert(const Target& target, const TDualList& record) {
        const int key = m_query.ProInsert(session().CharsetText, target.table, stamped(record), target.key);
        m_inserted.push_back({target.table, target.key, QString::number(key)});
        return m_inserted.back().key;
    }
    bool update(const Target& target, const TDualList& record) {  // false: the record doesn't exist
        // An empty key is answered with false without asking the database.
        return !record.ByName(target.key).trimmed().isEmpty() &&
               m_query.proUpdate(session().CharsetText, target.table, stamped(record), target.key) > 0;
    }
    // Deletes whatever has this value in the field: one record by its own key, or all rows of a
    // document by the header's key.
    void remove(const QString& table, const QString& field, const QString& value) {
        m_query.RunSQL(sql("Delete From %c Where %c=%s", table, field, value));
    }
    void commit() { m_transaction.commit(); }
    const std::vector<InsertedRecord>& inserted() const { return m_inserted; }

private:
    // Works on a copy, so the caller's record doesn't get the stamps.
    TDualList stamped(TDualList record) const {
        const auto number = [&](const char* name, const QString& value) { setItem(record, name, value, ftInteger); };
        // A kind that the record brings along stays, and 0 or nothing takes the form's. The stamps
        // below replace what the record holds.
        for (const auto& [name, kind] :
             {std::pair{"SType", m_form.SType}, {"AType", m_form.AType}, {"VType", m_form.VType}})
            if (CleanTextToInt64(record.ByName(QString(name))) == 0) number(name, QString::number(kind));
        number("AcTiveYear", session().ActiveYear);
        number("AcTiveMonth", session().ActiveMonth);
        setItem(record, "DateSave", m_date);
        setItem(record, "TimeSave", m_time);
        setItem(record, "OptSave", session().CurrentUserFullName);
        number("UserId", QString::number(session().CurrentUserId));
        number("SndFlag", "0");
        return record;
    }

    const TFormInfo& m_form;
    // Must stay above the transaction: members are built in this order, and the transaction uses
    // the query's connection.
    TZyQuery m_query;
    sqlserver::Transaction m_transaction;
    std::vector<InsertedRecord> m_inserted;
    // Taken once for each writer, so all records of a save carry the same date and time.
    const QString m_date = DateToCalendarText(QDate::currentDate()),
                  m_time = QTime::currentTime().toString(u"HH:mm:ss");
};

// Columns whose RowTops is 1 are the fields above the grid. Column 0 is left out.
TDualList panelFields(const GridTable& grid) {
    TDualList fields;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); column.RowTops() == 1)
            fields.AddItem(column.FieldName, column.Value(), column.FieldType());
    return fields;
}

// Changes a copy. The rows get the plain panel fields in saveDocument, so these fillers reach the
// header alone.
TDualList headerOf(TDualList header, const Layout& layout) {
    for (const QString& field : layout.blanks) addMissingItem(header, field, QStringLiteral("--"));
    if (!layout.compoundField.isEmpty()) addMissingItem(header, layout.compoundField, QStringLiteral("چک مرکب"));
    return header;
}

void finish(const EntryCall& call) {
    showSavedAlert();
    endSave(call);
}

void removeRefused(const EntryCall& call, StampedWriter& writer) {
    // Deleted in the same transaction as the new inserts, so they go only if the new records are
    // stored. The reverse order takes rows before the headers that they refer to.
    const std::vector<InsertedRecord> records = refusedRecords(call);
    for (const auto& [table, keyField, key] : std::views::reverse(records)) writer.remove(table, keyField, key);
}

void saveEachRow(EntryCall& call) {
    const Items items = commaItems(call.p1);
    const Target first = targetOf(items, 2, 0), second = targetOf(items, 3, 1);
    // The checks run from left to right, and the first refusal ends the save before anything is
    // written.
    if (!startSave(call) || !mayChange(call, Right::Insert) ||
        !mayWriteCodes(call, savableRows(call.grid()), {.table = first.table}))
        return;
    StampedWriter writer(call);
    removeRefused(call, writer);
    for (const int row : savableRows(call.grid())) {
        TDualList record = call.grid().ToDualList(row, false);
        // The record takes its new key before the second insert, which links the record in the
        // second table to the first.
        setItem(record, first.key, writer.insert(first, record), ftInteger);
        if (!second.table.isEmpty()) writer.insert(second, record);
    }
    writer.commit();
    noteInserted(call, writer.inserted());
    finish(call);
}

// Three combinations are in use: a new document, a stored one whose rows are updated, and a stored
// one whose rows are replaced.
struct DocumentRule {
    Layout (*layout)(const Items&) = pettyCash;
    bool isStored = false;
    // Rows are updated one by one, and the records of removed rows stay. False: all rows are written anew.
    bool keepsRows = false;
};

// Answers the keys of the headers.
TDualList writeHeaders(StampedWriter& writer, TDualList header, const Layout& layout, const DocumentRule& rule) {
    TDualList keys;
    // The same header goes through the whole loop, so the second table's record also carries the
    // key just given by the first.
    for (const Target& target : layout.headers) {
        if (!rule.isStored)
            setItem(header, target.key, writer.insert(target, header), ftInteger);
        else if (!writer.update(target, header))
            throw ScriptError(notStored.text().arg(target.table));
        // The keys keep the order of the headers. saveDocument relies on this when it takes the
        // first one to find the old rows.
        keys.AddItem(target.key, header.ByName(target.key), ftInteger);
    }
    return keys;
}

void saveDocument(EntryCall& call, const DocumentRule& rule) {
    const Layout layout = rule.layout(commaItems(call.p1));
    if (!startSave(call) || !mayChange(call, rule.isStored ? Right::Edit : Right::Insert)) return;
    GridTable& grid = call.grid();
    // When rows are written anew, the panel's values are copied into each of them below. They are
    // stored first and read on the next line.
    if (!rule.keepsRows) call.entry.storeTopPanel();
    const TDualList fields = panelFields(grid);
    const Target& header = layout.headers.front();
    // Empty when the panel holds no header key. Otherwise, with 57, the condition "key=57" tells
    // mayWriteCodes which records this save replaces.
    const QString id = fields.ByName(header.key).trimmed();
    if (!mayWriteCodes(call, savableRows(grid),
                       {.table = layout.rows.table, .replaced = id.isEmpty() ? id : sql("%i=%s", header.key, id)}))
        return;

    StampedWriter writer(call);
    if (!rule.isStored) removeRefused(call, writer);
    const TDualList keys = writeHeaders(writer, headerOf(fields, layout), layout, rule);
    // The old rows must go before the loop inserts the new ones. Later, the same condition would
    // delete those, too.
    if (rule.isStored && !rule.keepsRows) writer.remove(layout.rows.table, keys[0].Name, keys[0].Value);
    std::vector<std::pair<int, QString>> newKeys;
    for (const int row : savableRows(grid)) {
        TDualList record = grid.ToDualList(row, false);
        if (!rule.keepsRows)
            for (const TDualItem& field : fields) record.SetByName(field.Name, field.Value);
        // Comes after the panel's fields, so that the real header keys win over a field of the
        // same name.
        for (const TDualItem& key : keys) setItem(record, key.Name, key.Value, ftInteger);
        // A row without a key is new even when rows are kept. With the keys 11 and nothing in rows
        // 1 and 2, the first is updated, the second is inserted, and its key is noted for row 2.
        if (!rule.keepsRows || record.ByName(layout.rows.key).trimmed().isEmpty())
            newKeys.emplace_back(row, writer.insert(layout.rows, record));
        else if (!writer.update(layout.rows, record))
            throw ScriptError(rowIsGone.text().arg(row));
    }
    writer.commit();
    // Only a new document is noted. For a stored one, the inserted rows are just a part of it.
    if (!rule.isStored) noteInserted(call, writer.inserted());
    if (rule.keepsRows)  // without keys, the next save would insert the rows again
        for (const auto& [row, key] : newKeys) grid.SetByField(layout.rows.key, row, key);
    finish(call);
}

// The order must match the positions that pettyCash reads.
constexpr const char* oneHeader = "header key, row key, header table, row table";
// The order must match the positions that compoundCheque reads.
constexpr const char* twoHeaders =
    "header key, second header key, row key, header table, second header table, row table, 0 or 1 for the cheque fields";

}  // namespace

extern const Commands entryDocumentSavingCommands = {
    {"SaveMostaghel", In::PlainEntries, "key, second key, table, second table or nothing",
     "Inserts every row, and again with its new key into the second table", saveEachRow},
    {"SaveMostaghelTankhah", In::PlainEntries, oneHeader, "Inserts the fields above the grid as a header, and its rows",
     with(saveDocument, {})},
    {"EditMostaghelTankhah", In::PlainEntries, oneHeader,
     "Updates the header from the fields above the grid and its rows, and inserts new ones; the records of "
     "removed rows stay",
     with(saveDocument, {.isStored = true, .keepsRows = true})},
    {"SaveMostaghelR", In::PlainEntries, twoHeaders, "Inserts a compound cheque: a header in two tables, and its rows",
     with(saveDocument, {.layout = compoundCheque})},
    {"EditMostaghelR", In::PlainEntries, twoHeaders, "Updates both headers of a compound cheque and replaces its rows",
     with(saveDocument, {.layout = compoundCheque, .isStored = true})},
};
