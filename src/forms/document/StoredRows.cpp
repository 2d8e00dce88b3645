/*
 * Keeps a snapshot of the grid's rows, and compares the rows on show with it. `read` fills the
 * hidden columns first, then lets `note` copy every cell by row id, and last collects the numbered
 * lines in `m_lines`. After a save `note` alone renews the snapshot and leaves `m_lines` as it is,
 * so numbers of deleted rows stay known until the next `read`. Snapshots are lists in the order of
 * the grid's columns, so a column's index must mean the same column as when they were taken.
 */
#include "forms/document/StoredRows.h"

#include "actions/engines/rows/ProposedRow.h"
#include "posting/RecordItems.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

const QString ownTag = QStringLiteral("Stored");  // tag of the hidden columns that keep stored fields
const QString lineId = QStringLiteral("LineId");

// Fields that a save writes anew: keys, stamps and figures worked out from the row.
bool isOfSave(const QString& field) {
    // Entries must be in lower case, because the field's name is lowered before the lookup.
    static const QSet<QString> names{"factorid",  "factornum",   "sanadyear", "stype",  "atype",    "vtype",
                                     "stypetext", "atypetext",   "vtypetext", "userid", "username", "useridedit",
                                     "useredit",  "useridedit1", "useredit1", "flagch"};
    const QString name = field.toLower();
    return names.contains(name) || name.endsWith(u"sign") || name.endsWith(u"signg") || name.endsWith(u"signrh") ||
           name.endsWith(u"withslash");
}

// Fields that a save may copy from the header into the rows.
bool mayBeHeaders(const QString& field) {
    return sameName(field, u"FactorDate") || field.startsWith(QLatin1String("Subject"), Qt::CaseInsensitive);
}

// Columns with a default value: a 0 there may mean that nothing was entered.
QSet<QString> zeroByDefault(const TZyQuery& rows, const QString& table) {
    // Kept for the life of the process by table name alone, so that a default added to a table
    // later isn't noticed until the next start.
    static QHash<QString, QSet<QString>> known;
    const auto found = known.constFind(table);
    if (found != known.constEnd()) return *found;
    QSet<QString> names;
    // A default of any value puts the column into the set, not just a default of 0.
    for (const QString& name : TZyQuery(rows.connection())
                                   .ExecSQL(sql("Select COLUMN_NAME From INFORMATION_SCHEMA.COLUMNS Where "
                                                "TABLE_NAME=%s And COLUMN_DEFAULT Is Not Null",
                                                table),
                                            "COLUMN_NAME"))
        names << name.toLower();
    return known[table] = names;
}

// The first column of that name without `ownTag` decides. If it is of another kind, such as a
// calculated one, the answer is false, and `read` keeps the field in a hidden column beside it.
bool isStoredBy(const GridTable& grid, const QString& field) {
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); sameName(column.FieldName, field) && column.Tag != ownTag)
            return column.FieldKind == fkData || column.FieldKind == fkInternalCalc;
    return false;
}

TZyColumn& hiddenColumn(GridTable& grid, const QString& field, bool isNumber) {
    for (int index = 1; index < grid.columnCount(); ++index)
        if (TZyColumn& column = grid.column(index); column.Tag == ownTag && column.FieldName == field) return column;
    TZyColumn& column = grid.addColumn();
    column.FieldName = column.DisplayName = field;
    column.Tag = ownTag;
    // Not `fkData`, so `isUntouched` and `isAsTyped` pass over the column: a hidden field alone
    // never makes a row count as changed.
    column.FieldKind = fkCalculated;
    column.ColumnType = isNumber ? EtNumber : EtText;
    column.Hiden = true;
    column.setVisible(false);
    grid.columnsChanged();
    return column;
}

// Text that a row's stored records have in common; "": none, for instance where the halves of a transfer differ.
QString sharedText(const sqlserver::ResultSet& records, int row, int perRow, int field) {
    // With two records per row, row 3 has the records 4 and 5. The minimum cuts the last row short
    // if the records don't fill it.
    const int first = (row - 1) * perRow, end = std::min(first + perRow, records.rowCount());
    const QString text = records.text(first, field).trimmed();
    for (int record = first + 1; record < end; ++record)
        if (records.text(record, field).trimmed() != text) return {};
    return text;
}

// Null if the grid has neither column; callers then treat the rows as having no item. Where both
// exist, a_MaterialCode wins.
const TZyColumn* itemColumn(const GridTable& grid) {
    for (const QStringView name : {u"a_MaterialCode", u"MaterialCode"})
        if (const int index = grid.fieldIndex(name); index > 0) return &grid.column(index);
    return nullptr;
}

// In number columns the amounts count, so that another notation of the same number isn't taken for
// a change.
bool isSame(const TZyColumn& column, const QString& one, const QString& other) {
    return one == other || (column.isNumber() && amountOrZero(one) == amountOrZero(other));
}

}  // namespace

void StoredRows::read(GridTable& grid, const QString& table, const TZyQuery& header, const TZyQuery& query,
                      int perRow) {
    const sqlserver::ResultSet& records = query.rows();
    // Rounds up: 5 records at 2 per row make 3 rows. `perRow` must be at least 1.
    const int rows = (records.rowCount() + perRow - 1) / perRow;
    const QSet<QString> zeros = zeroByDefault(query, table);
    for (int field = 0; field < records.columnCount(); ++field) {
        const sqlserver::Column& of = records.column(field);
        if (of.identity || isOfSave(of.name) || isStoredBy(grid, of.name)) continue;
        const bool isNumber = of.type != sqlserver::Type::Text, fillsItself = zeros.contains(of.name.toLower());
        const QString headers = mayBeHeaders(of.name) && header.hasField(of.name) ? header.text(of.name).trimmed() : "";
        TZyColumn* column = nullptr;
        for (int row = 1; row <= rows; ++row) {
            const int record = (row - 1) * perRow;
            // The tests for null and for a default 0 look at the row's first record only;
            // `sharedText` then compares the others with it.
            if (records.isNull(record, field)) continue;
            if (isNumber && fillsItself && records.number(record, field) == 0) continue;
            const QString text = sharedText(records, row, perRow, field);
            if (text.isEmpty() || text == headers) continue;
            // Created at the first value worth keeping, so a field that is empty in all rows adds
            // no column.
            if (!column) column = &hiddenColumn(grid, of.name, isNumber);
            grid.setCell(column->index(), row, text);
        }
    }
    // Must follow the loop above, so that the snapshot includes the hidden columns and their
    // values.
    note(grid);
    m_lines.clear();
    // LineId may itself be in a hidden column that was filled above. Rows without a number give 0
    // and get no entry.
    for (int row = 1; row <= rows; ++row)
        if (const int line = grid.GetByField(lineId, row).toInt()) m_lines[line] = lineIn(grid, row);
}

StoredRows::Line StoredRows::lineIn(const GridTable& grid, int row) {
    const TZyColumn* item = itemColumn(grid);
    return {item ? grid.cell(item->index(), row) : QString(), amountOrZero(grid.GetByField(u"Fi", row))};
}

void StoredRows::note(const GridTable& grid) {
    m_cells.clear();
    m_order.clear();
    for (const int row : grid.dataRows()) {
        if (holdsOnlyProposals(grid, row)) continue;  // a row in which nothing was entered isn't stored
        m_order << grid.rowId(row);
        // Column 0 is copied too, although comparisons start at 1, so that positions in the list
        // equal column indexes.
        QStringList& cells = m_cells[grid.rowId(row)];
        for (int index = 0; index < grid.columnCount(); ++index) cells << grid.cell(index, row);
    }
}

QString StoredRows::storedItem(const GridTable& grid, int row) const {
    const TZyColumn* item = itemColumn(grid);
    return item ? storedCell(grid, row, item->index()) : QString();
}

// The order is arbitrary, since `m_cells` is a hash. Rows noted without an item add one empty
// text.
QStringList StoredRows::storedItems(const GridTable& grid) const {
    QStringList items;
    if (const TZyColumn* item = itemColumn(grid))
        for (const QStringList& cells : m_cells) items << cells.value(item->index());
    items.removeDuplicates();
    return items;
}

// `find` can't miss here, because `note` enters each id in `m_order` and `m_cells` together.
QString StoredRows::cellOfFirstItem(const GridTable& grid, int column) const {
    const TZyColumn* item = itemColumn(grid);
    for (const int id : m_order)
        if (const QStringList& cells = *m_cells.find(id); item && !cells.value(item->index()).isEmpty())
            return cells.value(column);
    return {};
}

// Goes by the item that the row had when noted, not by one typed since. With noted rows A 5, B 2,
// A 3 the third gets 5, even if the first has been deleted.
Amount StoredRows::storedAbove(const GridTable& grid, int row, int column) const {
    const TZyColumn* item = itemColumn(grid);
    Amount sum;
    for (const int id : m_order) {
        if (id == grid.rowId(row)) break;
        const QStringList& cells = *m_cells.find(id);
        if (item && cells.value(item->index()) == storedItem(grid, row)) sum += amountOrZero(cells.value(column));
    }
    return sum;
}

// New and hidden rows don't count as holding an item. Without an item column there are no stored
// items, and the result is true.
bool StoredRows::keepsItems(const GridTable& grid) const {
    const TZyColumn* item = itemColumn(grid);
    QSet<QString> now;
    for (const int row : grid.dataRows())
        if (item && !isNew(grid, row) && !grid.rowState(row).Hidden) now << grid.cell(item->index(), row);
    return std::ranges::all_of(storedItems(grid), [&](const QString& code) { return now.contains(code); });
}

// Compares all data columns, also read-only and invisible ones, which `isAsTyped` leaves out. A
// new row has no snapshot, so it is never untouched.
bool StoredRows::isUntouched(const GridTable& grid, int row) const {
    const QStringList stored = m_cells.value(grid.rowId(row));
    for (int index = 1; index < stored.size(); ++index)
        if (const TZyColumn& column = grid.column(index);
            column.FieldKind == fkData && !isSame(column, grid.cell(index, row), stored[index]))
            return false;
    return !stored.isEmpty();
}

bool StoredRows::isAsTyped(const GridTable& grid, int row) const {
    const QStringList stored = m_cells.value(grid.rowId(row));
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const bool isTyped = column.Visible() && !column.ReadOnly && column.FieldKind == fkData;
        if (isTyped && !isSame(column, grid.cell(index, row), stored.value(index))) return false;
    }
    return true;
}

// Rows are matched by id, and their order isn't compared. New rows that hold only proposals are
// ignored.
StoredRows::Change StoredRows::changeOf(const GridTable& grid) const {
    qsizetype kept = 0;
    bool hasNew = false;
    for (const int row : grid.dataRows()) {
        if (isNew(grid, row)) {
            hasNew = hasNew || !holdsOnlyProposals(grid, row);
            continue;
        }
        if (!isAsTyped(grid, row)) return Change::Other;
        ++kept;
    }
    // Finds deleted rows: if 3 were noted and 2 of them remain, `kept` is 2 and the change is
    // `Other`, even if rows were added.
    if (kept != m_cells.size()) return Change::Other;
    return hasNew ? Change::OnlyAdded : Change::None;
}

// Both lookups fall back to an empty value, for a new row as well as for a column added since the
// snapshot.
QString StoredRows::storedCell(const GridTable& grid, int row, int column) const {
    return m_cells.value(grid.rowId(row)).value(column);
}

void StoredRows::dropOfOtherItem(GridTable& grid, int row) const {
    const TZyColumn* item = itemColumn(grid);
    const QString stored = storedItem(grid, row);
    // A row that was new or had no item when noted keeps its hidden fields, since there is no
    // earlier item to differ from.
    if (!item || stored.isEmpty() || stored == grid.cell(item->index(), row)) return;
    drop(grid, row);
}

// The columns stay for the other rows. Emptying the cells is enough, because `addTo` leaves out
// empty ones.
void StoredRows::drop(GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index)
        if (grid.column(index).Tag == ownTag) grid.setCell(index, row, {});
}

void StoredRows::keep(GridTable& grid, int row, const QString& field, const QString& number) {
    const int known = grid.fieldIndex(field);
    // An empty number doesn't create a column, but it does empty the cell of an existing one.
    if (known < 0 && number.isEmpty()) return;
    grid.setCell(known < 0 ? hiddenColumn(grid, field, true).index() : known, row, number);
}

void StoredRows::numberLines(GridTable& grid) {
    QHash<QString, int> rowsOf;
    // An item that has had a number starts at 1, so that one remaining row makes 2 and still gets
    // or keeps a number. An item without one reaches 2 only with two rows; a single row of it
    // stays unnumbered.
    for (const Line& known : std::as_const(m_lines)) rowsOf[known.item] = 1;
    for (const int row : grid.dataRows()) ++rowsOf[lineIn(grid, row).item];
    QSet<int> used;
    std::vector<int> without;
    // Numbers in use are settled first, from top to bottom, so that the rows in `without` can't
    // take one that another row still holds. Of two rows with the same number, the upper keeps it.
    for (const int row : grid.dataRows()) {
        const Line line = lineIn(grid, row);
        if (line.item.isEmpty() || rowsOf[line.item] < 2) continue;
        const int id = grid.GetByField(lineId, row).toInt();
        if (id == 0 || used.contains(id))  // a copied row has its original's LineId
            without.push_back(row);
        else
            m_lines[id] = line, used << id;
    }
    const auto number = [&](int row, int id) {
        m_lines[id] = lineIn(grid, row), used << id;
        keep(grid, row, lineId, QString::number(id));
    };
    // All rows try for a number with their item and price before any takes one by item alone. Say
    // 1 was A at 10 and 2 was A at 12, and A is typed again at 11, then at 10: the second row gets
    // 1 first, and the first row is left with 2.
    for (const bool atItsPrice : {true, false})
        std::erase_if(without, [&](int row) {
            const Line line = lineIn(grid, row);
            // Leaves the loop at once after a match, since `number` writes to the map that is
            // being walked.
            for (const auto& [id, known] : m_lines.asKeyValueRange())
                if (known.item == line.item && !used.contains(id) && (!atItsPrice || known.price == line.price))
                    return number(row, id), true;
            return false;
        });
    // The map is sorted, so its last key is the highest number, also counting deleted rows: after
    // 1 and 4 comes 5. Each call enters its number before the next one looks.
    for (const int row : without) number(row, m_lines.isEmpty() ? 1 : m_lines.lastKey() + 1);
}

void StoredRows::addTo(TDualList& record, const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = column.Tag == ownTag ? grid.cell(index, row) : QString();
        if (!text.isEmpty()) addMissingItem(record, column.FieldName, text, column.isNumber() ? ftInteger : ftString);
    }
}

void StoredRows::addToUnseen(std::vector<TDualList>& records, const QString& itemField, const QString& table,
                             TZyQuery& stored) {
    const QSet<QString> zeros = zeroByDefault(stored, table);
    // Holds addresses of elements in `records`, so the vector must not grow or shrink during the
    // loop.
    QSet<const TDualList*> completed;
    for (; !stored.atEnd(); stored.next()) {
        // Each new record is completed once. Several with the same AType and item are therefore
        // paired with the old ones in order, and old records left over are skipped.
        const auto record = std::ranges::find_if(records, [&](const TDualList& each) {
            return !completed.contains(&each) && each.ByName(u"AType") == stored.text(u"AType") &&
                   each.ByName(itemField) == stored.text(itemField).trimmed();
        });
        if (record == records.end()) continue;
        completed << &*record;
        for (int field = 0; field < stored.fieldCount(); ++field) {
            const sqlserver::Column& column = stored.rows().column(field);
            const bool isNumber = column.type != sqlserver::Type::Text;
            // The same rule as in `read`: a 0 counts as empty only where the column has a default.
            const bool isEmpty =
                stored.text(field).trimmed().isEmpty() ||
                (isNumber && zeros.contains(column.name.toLower()) && stored.text(field).toDouble() == 0);
            if (isEmpty || column.identity || isOfSave(column.name)) continue;
            addMissingItem(*record, column.name, stored.text(field).trimmed(), isNumber ? ftInteger : ftString);
        }
    }
}
