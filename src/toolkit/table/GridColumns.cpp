// The columns of a grid table: adding and moving them, their places on the screen, and finding them by name.
#include "toolkit/table/GridStore.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <bit>

namespace {

// Folds only the letters A to Z. Two names with the same hash do no harm, because findColumn
// compares the names themselves.
size_t foldedHash(QStringView name) {
    size_t hash = 0;
    for (const QChar letter : name) {
        char16_t code = letter.unicode();
        if (code >= u'A' && code <= u'Z') code += 32;
        hash = std::rotl(hash, 5) ^ code;  // QHash does the mixing
    }
    return hash;
}

}  // namespace

TZyColumn& GridTable::addColumn() {
    m_columns.push_back(std::make_unique<TZyColumn>());
    TZyColumn& column = *m_columns.back();
    column.m_grid = this;
    column.m_index = columnCount() - 1;
    // The source is read while the cells still match the old columns; removeColumn and moveColumn
    // keep the same order. Then each row gets an empty cell for the new column.
    m_store->readSource();
    for (TableRow& row : m_store->rows) row.cells.resize(columnCount());
    columnsChanged();
    return column;
}

void GridTable::removeColumn(int index) {
    if (index < 0 || index >= columnCount()) return;
    closeEditor(false);
    m_store->readSource();
    // Destroys the column, so pointers and references to it end here. The cell at the same index
    // leaves every row, which keeps the cells in step with the columns.
    m_columns.erase(m_columns.begin() + index);
    for (TableRow& row : m_store->rows) row.cells.removeAt(index);
    renumberColumns();
}

void GridTable::clearColumns() {
    closeEditor(false);
    m_columns.clear();
    for (TableRow& row : m_store->rows) {
        // The rows stay, without cells. They are marked as read before the source goes, so that
        // none still points to one of its records.
        row.record = TableRow::read;
        row.cells.clear();
    }
    m_store->source.reset();
    columnsChanged();
}

void GridTable::moveColumn(int from, int to) {
    if (from < 0 || to < 0 || from >= columnCount() || to >= columnCount() || from == to) return;
    // Closing the editor may fail, and then nothing moves. The columns are counted again because
    // closing can change them.
    if (!closeEditor(true) || std::max(from, to) >= columnCount()) return;
    // Moving 1 to 3 turns A B C D into A C D B, and 3 to 1 turns it into A D B C. The columns in
    // between shift by one and keep their order.
    const auto move = [from, to](auto& list) {
        const auto first = list.begin();
        if (from < to)
            std::rotate(first + from, first + from + 1, first + to + 1);
        else
            std::rotate(first + to, first + from, first + from + 1);
    };
    m_store->readSource();
    move(m_columns);
    // The rows need the same move as the columns, since a cell belongs to its column by position
    // alone.
    for (TableRow& row : m_store->rows) move(row.cells);
    renumberColumns();
}

void GridTable::renumberColumns() {
    for (int index = 0; index < columnCount(); ++index) column(index).m_index = index;
    columnsChanged();
}

// Must follow every change in the number or order of columns, since all that is dropped here is
// kept by column index.
void GridTable::columnsChanged() {
    m_store->screenKnown = false;
    m_store->fieldHints.clear();
    m_store->nameHints.clear();
    m_store->totals.clear();
    if (m_face) m_face->columnsChanged();
}

// Built on first use and kept until screenKnown is cleared. With columns 0 to 3 and column 2
// hidden, the screen is 0, 1, 3 and realCols is 0, 1, 0, 2. A column that isn't shown thus has the
// same 0 as the first one on the screen. A caller that may change columns while it walks the list
// needs a copy.
const std::vector<int>& GridTable::screenColumns() const {
    if (m_store->screenKnown) return m_store->screen;
    m_store->screen.clear();
    m_store->realCols.assign(m_columns.size(), 0);
    for (int index = 0; index < columnCount(); ++index) {
        if (!column(index).Visible() || column(index).RowTops() != 0) continue;
        m_store->realCols[size_t(index)] = int(m_store->screen.size());
        m_store->screen.push_back(index);
    }
    m_store->screenKnown = true;
    return m_store->screen;
}

int GridTable::RealToColumn(int screenColumn) const {
    const auto& screen = screenColumns();
    return screenColumn >= 0 && screenColumn < int(screen.size()) ? screen[size_t(screenColumn)] : 0;
}

int GridTable::realCol(int column) const {
    screenColumns();
    return column >= 0 && column < columnCount() ? m_store->realCols[size_t(column)] : 0;
}

// RealToColumn answers 0 for a place outside the screen, so column 0 itself can't be told from it
// and gives null too.
TZyColumn* GridTable::ColumnByCol(int screenColumn) {
    const int index = RealToColumn(screenColumn);
    return index > 0 ? &column(index) : nullptr;
}

// The hint is only trusted when the column still has the name, so renaming a column needs no call.
template <class NameOf>
int GridTable::findColumn(QHash<size_t, int>& hints, QStringView name, NameOf nameOf) const {
    const size_t hash = foldedHash(name);
    const int hint = hints.value(hash, -1);
    if (hint >= 0 && hint < columnCount() && sameName(nameOf(column(hint)), name)) return hint;
    // The search also runs when the hint points to a column that has since been renamed, and then
    // replaces the hint. A name that isn't found leaves no hint, so asking for it again walks all
    // columns again.
    for (int index = firstColumn(); index < columnCount(); ++index) {
        if (!sameName(nameOf(column(index)), name)) continue;
        hints.insert(hash, index);
        return index;
    }
    return -1;
}

int GridTable::fieldIndex(QStringView fieldName) const {
    if (m_kind != TableKind::ColumnList)
        return findColumn(m_store->fieldHints, fieldName,
                          [](const TZyColumn& column) -> const QString& { return column.FieldName; });
    // A column list compares field names exactly, letter case included, and uses no hints.
    for (int index = 0; index < columnCount(); ++index)
        if (column(index).FieldName == fieldName) return index;
    return -1;
}

int GridTable::nameIndex(QStringView displayName) const {
    // Static because the function below returns a reference to it. A column without a name is
    // found under the name that a new column shows.
    static const QString unnamed = TZyColumn().nameShown();
    return findColumn(m_store->nameHints, displayName, [](const TZyColumn& column) -> const QString& {
        return column.DisplayName.isEmpty() ? unnamed : column.DisplayName;
    });
}

TZyColumn* GridTable::ColumnByField(QStringView fieldName) {
    const int index = fieldIndex(fieldName);
    return index < 0 ? nullptr : &column(index);
}

TZyColumn* GridTable::ColumnByName(QStringView displayName) {
    const int index = nameIndex(displayName);
    return index < 0 ? nullptr : &column(index);
}

bool GridTable::LocateField(QStringView fieldName) const {
    return fieldIndex(fieldName.trimmed()) >= 0;
}

const TGroupColumn* GridTable::GroupByName(QStringView name) const {
    for (const TGroupColumn& group : Groups)
        if (sameName(group.Name, name)) return &group;
    return nullptr;
}

// Neighbours on the screen with the same GroupName share a span, also those of an unknown group,
// whose span has no title. If no span has a known group, the result is empty.
std::vector<GroupSpan> GridTable::groupSpans(int firstScrolledCol) const {
    std::vector<GroupSpan> spans;
    bool used = false;
    const auto& screen = screenColumns();
    for (int col = std::max(1, firstScrolledCol); !Groups.empty() && col < int(screen.size()); ++col) {
        const TZyColumn& here = column(screen[size_t(col)]);
        const bool continues = !spans.empty() && column(screen[size_t(col - 1)]).GroupName == here.GroupName;
        if (continues) {
            GroupSpan& span = spans.back();
            span.lastCol = col;
            // The 1 stands for the line between two columns: widths of 50 and 60 make a span of
            // 111.
            span.width += here.Width + 1;
            continue;
        }
        GroupSpan span{col, col, here.Width, {}, GroupByName(here.GroupName)};
        if (span.group) {
            used = true;
            span.title = span.group->Title;
            // Only the first point of the title is removed.
            if (const qsizetype stop = span.title.indexOf(u'.'); stop >= 0) span.title.remove(stop, 1);
        }
        spans.push_back(span);
    }
    return used ? spans : std::vector<GroupSpan>();
}
