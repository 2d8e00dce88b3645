/*
 * Runs statements over a connection it doesn't own and keeps the rows of the last select, together
 * with a cursor and the field values not yet written. Each runner closes the previous rows first,
 * which also drops unposted values. Reading a field looks at the unposted values before the row
 * under the cursor. Changes follow a fixed order: edit or append, then setField, then post; moving
 * the cursor posts by itself. Rows can also be handed on as a record list or as a tree.
 */
#include "toolkit/query/ZyQuery.h"

#include "toolkit/query/FieldError.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Texts.h"

#include "sqlserver/Server.h"

#include <algorithm>
#include <cmath>

TZyQuery::TZyQuery(sqlserver::Connection* connection) : m_connection(connection) {}

void TZyQuery::setConnection(sqlserver::Connection* connection) {
    // The rows came through the old connection, so they go before it is replaced. Unposted values
    // are dropped, not saved.
    close();
    m_connection = connection;
}

// Runners

sqlserver::Connection& TZyQuery::database() const {
    if (!m_connection) throw sqlserver::Error(sqlserver::ErrorKind::Name, QStringLiteral("no database is open"));
    return *m_connection;
}

int TZyQuery::RunSQL(const QString& sql) {
    close();
    return int(database().run(sql).rowsAffected);
}

int TZyQuery::ExecSQL(const QString& sql) {
    // Closing first returns the object to browse mode; otherwise first() below would try to post
    // old values into the new rows. If the select throws, the query simply stays closed.
    close();
    m_rows = database().select(sql);
    // Must be set before first(), because recordCount() answers 0 while the query is closed.
    m_open = true;
    first();
    return recordCount();
}

QStringList TZyQuery::ExecSQL(const QString& sql, const QString& fieldName) {
    QStringList values, ignored;
    // One field serves as both code and value, so the second list is a mere copy.
    ExecSQL(sql, fieldName, fieldName, values, ignored);
    return values;
}

void TZyQuery::ExecSQL(const QString& sql, const QString& codeName, const QString& valueName, QStringList& codes,
                       QStringList& values) {
    const Closing closing(*this);
    // Names and codes change places here: SqlToDualList takes the name field and its list first.
    // The guard closes the rows even when a field is unknown.
    SqlToDualList(sql, valueName, codeName, values, codes);
}

void TZyQuery::SqlToDualList(const QString& sql, const QString& fieldName, const QString& fieldCode, QStringList& names,
                             QStringList& codes) {
    // Both lists are emptied before the query runs, so after an error they don't hold results of
    // an earlier call. Afterwards entry n of one list belongs to entry n of the other.
    names.clear();
    codes.clear();
    ExecSQL(sql);
    const int name = fieldIndex(fieldName), code = fieldIndex(fieldCode);
    for (int row = 0; row < recordCount(); ++row) {
        names.append(m_rows.text(row, name));
        codes.append(m_rows.text(row, code));
    }
    // The rows stay open on the last one; callers that want them closed wrap the call in a
    // Closing.
    last();
}

QString TZyQuery::ExecSQLScaler(const QString& sql, const QString& fieldName) {
    const Closing closing(*this);
    ExecSQL(sql);
    // The text is copied out before the guard closes the rows. A select without rows gives "", but
    // an unknown field still throws.
    return text(fieldName);
}

QString TZyQuery::ExecSQLScalerSum(const QString& sql, const QString& fieldName) {
    ExecSQL(sql);
    const int field = fieldIndex(fieldName);
    Amount sum;
    // Adding in Amount instead of double keeps the sum in the toolkit's own number type. Unlike
    // ExecSQLScaler, this leaves the rows open.
    for (int row = 0; row < recordCount(); ++row) sum += amountOrZero(m_rows.text(row, field));
    last();
    return sum.text();
}

bool TZyQuery::ExistRecord(const QString& table, const QString& field, const QString& value, const QString& condition) {
    // The filler 1=1 keeps the statement valid when there is no further condition. The brackets
    // hold an "or" in the condition together.
    const QString count = sql("Select Count(*) as Ex from %c Where (%c = %c) And (%c)", table, field, value,
                              condition.isEmpty() ? "1=1" : condition);
    return ExecSQLScaler(count, QStringLiteral("Ex")) != u"0";
}

int TZyQuery::MaxRecord(const QString& table, const QString& field) {
    const QString next = ExecSQLScaler(sql("Select Max(%c)+1 as MaxRel From %c", field, table), "MaxRel");
    // An empty table has no maximum, so the text is empty and numbering starts at 1. A largest key
    // of -1 would give 0, which is also replaced by 1.
    if (next.isEmpty() || next == u"0") return 1;
    bool isNumber = false;
    const int key = next.toInt(&isNumber);
    // A result such as 2.5, or one beyond the range of int, throws here instead of yielding a
    // wrong key.
    if (!isNumber) throw ConversionError(QStringLiteral("%1 of %2 holds no whole numbers").arg(field, table));
    return key;
}

QString TZyQuery::FindFiled(const QString& table, const QString& field, const QString& value,
                            const QString& resultField) {
    // The matching rows stay open afterwards, on the first one.
    return Find2Table(table, field, value) ? text(resultField) : QString();
}

bool TZyQuery::Find2Table(const QString& table, const QString& field, const QString& value) {
    return ExecSQL(sql("select * from %c where %c = %c", table, field, value)) > 0;
}

// The open result set. Behind the last record the cursor stays on it, and atEnd() tells.

void TZyQuery::close() {
    m_rows = sqlserver::ResultSet();
    m_pending.clear();
    m_mode = Mode::Browse;
    m_open = false;
    m_row = 0;
    // Without rows both flags are true, so a loop that runs until atEnd() ends at once.
    m_atStart = m_atEnd = true;
}

int TZyQuery::recordCount() const {
    return m_open ? m_rows.rowCount() : 0;
}
int TZyQuery::recNo() const {
    return recordCount() == 0 ? 0 : m_row + 1;
}

void TZyQuery::first() {
    moveTo(0, true, false);
}
void TZyQuery::last() {
    moveTo(recordCount() - 1, false, true);
}
void TZyQuery::next() {
    moveBy(1);
}
void TZyQuery::prior() {
    moveBy(-1);
}
void TZyQuery::moveBy(int rows) {
    // The flags come from the target before it is clamped. With 3 rows and the cursor on index 2,
    // next() aims at 3: atEnd() becomes true while the cursor stays on 2.
    moveTo(m_row + rows, m_row + rows < 0, m_row + rows >= recordCount());
}
void TZyQuery::setRecNo(int number) {
    // A number out of range lands on the nearest row without setting atStart() or atEnd(), as long
    // as there are rows.
    moveTo(number - 1, false, false);
}

void TZyQuery::moveTo(int row, bool atStart, bool atEnd) {
    // If post() throws, the cursor and the flags stay as they were.
    if (m_mode != Mode::Browse) post();  // moving on keeps what was written
    // The inner max is needed without rows: the upper bound would be -1, and std::clamp must not
    // get one below its lower bound.
    m_row = std::clamp(row, 0, std::max(0, recordCount() - 1));
    m_atStart = atStart || recordCount() == 0;
    m_atEnd = atEnd || recordCount() == 0;
}

bool TZyQuery::locate(const QString& field, const QString& value, bool partial) {
    const int index = fieldIndex(field);
    // The search starts at the first row, not at the cursor, and sees posted values only. If
    // nothing matches, the cursor doesn't move and nothing is posted.
    for (int row = 0; row < recordCount(); ++row) {
        const QString text = m_rows.text(row, index);
        const bool found =
            partial ? text.startsWith(value, Qt::CaseInsensitive) : text.compare(value, Qt::CaseInsensitive) == 0;
        if (!found) continue;
        moveTo(row, false, false);
        return true;
    }
    return false;
}

int TZyQuery::fieldCount() const {
    return m_open ? m_rows.columnCount() : 0;
}
QString TZyQuery::fieldName(int index) const {
    return m_rows.column(index).name;
}
bool TZyQuery::hasField(QStringView name) const {
    return m_open && m_rows.columnIndex(name) >= 0;
}

int TZyQuery::fieldIndex(QStringView name) const {
    // A closed query knows no fields, so asking for one throws just like a misspelt name.
    const int index = m_open ? m_rows.columnIndex(name) : -1;
    if (index < 0)
        throw sqlserver::Error(sqlserver::ErrorKind::Name, QStringLiteral("the result has no field '%1'").arg(name));
    return index;
}

const QVariant* TZyQuery::pending(int field) const {
    // A null pointer means that the field wasn't written. A written null is different: it comes
    // back as a pointer to an invalid QVariant.
    if (m_mode == Mode::Browse) return nullptr;
    for (const auto& [name, value] : m_pending)
        if (m_rows.columnIndex(name) == field) return &value;
    return nullptr;
}

QString TZyQuery::text(int field) const {
    if (const QVariant* written = pending(field)) return written->toString();
    // A record being appended has no row yet, so its unwritten fields read as empty instead of
    // showing the row under the cursor.
    return m_mode == Mode::Append || recordCount() == 0 ? QString() : m_rows.text(m_row, field);
}

QString TZyQuery::text(QStringView field) const {
    return text(fieldIndex(field));
}

bool TZyQuery::isNull(QStringView field) const {
    const int index = fieldIndex(field);
    if (const QVariant* written = pending(index)) return !written->isValid();
    return m_mode == Mode::Append || recordCount() == 0 || m_rows.isNull(m_row, index);
}

int TZyQuery::integer(QStringView field) const {
    // Rounds to the nearest whole number, with halves going away from zero: 2.5 gives 3 and -2.5
    // gives -3.
    return int(std::lround(number(field)));
}
double TZyQuery::number(QStringView field) const {
    return CleanTextToReal(text(field));
}
bool TZyQuery::boolean(QStringView field) const {
    return isTrue(text(field));
}

// Writing back

void TZyQuery::edit() {
    if (m_mode != Mode::Browse) return;
    // With no row to change, editing begins a new record.
    if (recordCount() == 0) return append();
    m_mode = Mode::Edit;
}

void TZyQuery::append() {
    if (m_mode != Mode::Browse) post();
    // The cursor stays on its row until post() succeeds, so cancel() leads back to it.
    m_mode = Mode::Append;
}

bool TZyQuery::canModify(QStringView field) const {
    return !m_rows.column(fieldIndex(field)).identity;
}

void TZyQuery::setField(QStringView field, const QString& value) {
    if (m_mode == Mode::Browse)
        throw sqlserver::Error(sqlserver::ErrorKind::Unsupported,
                               QStringLiteral("field '%1' is written without edit or append").arg(field));
    const sqlserver::Column& column = m_rows.column(fieldIndex(field));
    const bool isNumber = column.type == sqlserver::Type::Integer || column.type == sqlserver::Type::Float;
    const bool isText = column.type == sqlserver::Type::Text;
    // Emptying a number, date or other non-text field writes null, while a text field keeps the
    // empty string.
    const QVariant written = value.isEmpty() && !isText ? QVariant()
                             : isNumber                 ? QVariant(StripSeparators(value))
                                                        : QVariant(value);
    // Writing a field twice replaces its value, so each column occurs once in the pending list.
    // The name is taken from the column, whatever spelling the caller used.
    for (auto& [name, pendingValue] : m_pending)
        if (sameName(name, column.name)) {
            pendingValue = written;
            return;
        }
    m_pending.append({column.name, written});
}

void TZyQuery::post() {
    const Mode mode = m_mode;
    if (mode == Mode::Browse) return;
    try {
        // A new record is inserted even when no field was set, but an edit without changes sends
        // nothing.
        if (mode == Mode::Append)
            database().appendRow(m_rows, m_pending);
        else if (!m_pending.isEmpty())
            database().updateRow(m_rows, m_row, m_pending);
    } catch (const sqlserver::Error& error) {
        // On a conversion error the first value that doesn't fit its column is reported by name. A
        // written null turns into an empty text here and passes the check.
        for (const auto& [name, value] : m_pending)
            if (error.kind() == sqlserver::ErrorKind::Conversion)
                refuseMisfit(m_rows.column(fieldIndex(name)), value.toString());
        throw;
    }
    if (mode == Mode::Append) {
        // This relies on appendRow having added the new record to m_rows as the last row.
        m_row = m_rows.rowCount() - 1;
        m_atStart = m_atEnd = false;
    }
    cancel();  // only now: after an error the record is still being written
}

void TZyQuery::cancel() {
    m_pending.clear();
    m_mode = Mode::Browse;
}

void TZyQuery::deleteRecord() {
    // Returns to browse mode first, or moveTo() below would post the values of a deleted row.
    cancel();
    if (recordCount() == 0) return;
    database().deleteRow(m_rows, m_row);
    // The next row has moved up to this index. After deleting index 2 of 3 rows the count is 2, so
    // atEnd() is set and the cursor falls back to 1.
    moveTo(m_row, false, m_row >= recordCount());
}

void TDualList::FillDataBase(const TZyQuery& query) {
    Clear();
    // Values come through text(), so unposted changes are included and a null arrives as "".
    for (int field = 0; field < query.fieldCount(); ++field) AddItem(query.fieldName(field), query.text(field));
}

// Trees

TNote TZyQuery::FillTree(const QString& caption, const QString& code, const QString& parent, int parentCode,
                         const QString& shortCut) const {
    struct Row {
        TNote note;
        int parent;
        bool used = false;  // a row that is its own ancestor appears once
    };
    std::vector<Row> rows;
    // All fields are looked up before any row is read, so an unknown name throws even for an empty
    // result. Only the shortcut is optional.
    const int captionField = fieldIndex(caption), codeField = fieldIndex(code), parentField = fieldIndex(parent);
    const int shortCutField = shortCut.isEmpty() ? -1 : fieldIndex(shortCut);
    for (int row = 0; row < recordCount(); ++row)
        rows.push_back({{m_rows.text(row, captionField),
                         int(m_rows.number(row, codeField)),
                         shortCutField < 0 ? QString() : m_rows.text(row, shortCutField),
                         {}},
                        int(m_rows.number(row, parentField))});

    QMultiHash<int, size_t> children;
    // QMultiHash returns the values of a key with the latest insertion first. Inserting from the
    // last row to the first therefore gives siblings in the order of the query.
    for (size_t index = rows.size(); index-- > 0;) children.insert(rows[index].parent, index);
    // A lambda can't call itself by name, so it receives itself as an argument. Rows that no chain
    // of parents links to parentCode don't appear in the tree.
    const auto expand = [&](const auto& self, int of) -> std::vector<TNote> {
        std::vector<TNote> notes;
        for (const size_t index : children.values(of)) {
            // The mark is set before going down to the children. A row with code 5 and parent 5
            // would otherwise recurse forever, and its note is moved out below and can't be used
            // twice.
            if (std::exchange(rows[index].used, true)) continue;
            notes.push_back(std::move(rows[index].note));
            notes.back().children = self(self, notes.back().MenuCode);
        }
        return notes;
    };
    return {QStringLiteral("موارد"), 0, {}, expand(expand, parentCode)};
}
