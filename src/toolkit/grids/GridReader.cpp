// Cells have no widgets: each gets an object when a reader first asks for it. Titles are row 0 and row numbers column
// 0, as on the screen; the table that readers count begins behind them.
#include "toolkit/grids/GridReader.h"

#include "toolkit/grids/CellPainter.h"
#include "toolkit/grids/ZyVelmoraGrid.h"

#include <QAccessibleWidget>
#include <QHash>
#include <QPointer>

#include <ranges>

namespace {

constexpr qsizetype mostCells = 5000;  // kept for readers that walk over a long list

// Counts the screen columns, that of the row numbers included. A transposed table has two, titles
// and values, and its visible columns run down as rows, so this function and rowsOf trade places
// for it.
int columnsOf(const GridTable& table) {
    return table.kind() == TableKind::Transposed ? 2 : table.VisibleColumn();
}

int rowsOf(const GridTable& table) {
    return table.kind() == TableKind::Transposed ? table.VisibleColumn() : table.rowCount();
}

// Keeps only its place and asks the grid at each call, so its answers follow a table that changes.
// Once the grid is gone or the table has shrunk past this place, it is invalid and answers with
// empty values.
class CellReader final : public QAccessibleInterface, public QAccessibleTableCellInterface {
public:
    CellReader(TZyVelmoraGrid& grid, int col, int row) : m_grid(&grid), m_col(col), m_row(row) {}

    bool isValid() const override {
        // The order counts: m_grid becomes null when the grid is destroyed, and must be tested
        // before the table is reached.
        return m_grid && m_col < columnsOf(m_grid->table()) && m_row < rowsOf(m_grid->table());
    }
    QObject* object() const override { return nullptr; }
    QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(m_grid.data()); }
    QAccessibleInterface* child(int) const override { return nullptr; }
    QAccessibleInterface* childAt(int, int) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(const QAccessibleInterface*) const override { return -1; }

    QAccessible::Role role() const override {
        if (m_row == 0) return QAccessible::ColumnHeader;
        return m_col == 0 ? QAccessible::RowHeader : QAccessible::Cell;
    }
    QString text(QAccessible::Text kind) const override {
        const TZyColumn* column = kind == QAccessible::Name ? columnHere() : nullptr;
        if (!column) return {};
        // In a transposed table the titles stand in column 0 as well, where other tables have the
        // row numbers.
        if (m_row == 0 || (isTurned() && m_col == 0)) return column->Title;
        return m_col == 0 ? QString::number(m_row) : shownText(*column, stored(*column));
    }
    void setText(QAccessible::Text, const QString&) override {}
    QRect rect() const override {
        if (!isValid()) return {};
        const QRect cell = m_grid->cellRect(m_col, m_row);
        // cellRect counts from the corner of the viewport, while readers expect places on the
        // screen.
        return {m_grid->viewport()->mapToGlobal(cell.topLeft()), cell.size()};
    }
    QAccessible::State state() const override {
        QAccessible::State state;
        const TZyColumn* column = columnHere();
        if (!column) return state;
        state.focusable = state.selectable = role() == QAccessible::Cell;
        state.selected = isSelected();
        state.focused = state.selected && m_grid->hasFocus();
        state.readOnly = column->ReadOnly || m_grid->table().Readonly;
        state.checkable = column->ColumnType == EtBoolean && role() == QAccessible::Cell;
        // A boolean cell counts as checked when its stored text isn't empty, whatever that text
        // is. Title and number cells are never checkable, so they can't be checked either.
        state.checked = state.checkable && !stored(*column).isEmpty();
        return state;
    }
    void* interface_cast(QAccessible::InterfaceType type) override {
        // The cast matters: with two base classes the table cell part lies at another address than
        // the object, and a void pointer can't correct that later.
        return type == QAccessible::TableCellInterface ? static_cast<QAccessibleTableCellInterface*>(this) : nullptr;
    }

    bool isSelected() const override {
        return isValid() && m_row == m_grid->table().currentRow() && m_col == m_grid->table().currentCol();
    }
    QList<QAccessibleInterface*> columnHeaderCells() const override { return isTurned() ? none : titleAt(m_col, 0); }
    QList<QAccessibleInterface*> rowHeaderCells() const override { return titleAt(0, m_row); }
    // Less one, since the readers' table begins behind titles and numbers: the cell at screen
    // column 1 answers 0, a row number -1. GridReader::indexOfChild adds the one again.
    int columnIndex() const override { return m_col - 1; }
    int rowIndex() const override { return m_row - 1; }
    int columnExtent() const override { return 1; }
    int rowExtent() const override { return 1; }
    QAccessibleInterface* table() const override { return parent(); }

private:
    using Cells = QList<QAccessibleInterface*>;
    inline static const Cells none;

    bool isTurned() const { return m_grid && m_grid->table().kind() == TableKind::Transposed; }
    const TZyColumn* columnHere() const {
        if (!isValid()) return nullptr;
        const GridTable& table = m_grid->table();
        // RealToColumn takes a place among the visible columns. In a transposed table the row
        // tells that place, since each row shows one column.
        return &table.column(table.RealToColumn(isTurned() ? m_row : m_col));
    }
    QString stored(const TZyColumn& column) const { return m_grid->table().cell(column.index(), m_row); }
    Cells titleAt(int col, int row) const {
        // Goes through the grid's reader, so that a title is the same object however it is asked
        // for. The index is that of GridReader::child: with 6 columns, the number of row 3 is 3 *
        // 6 + 0 = 18.
        return isValid() ? Cells{parent()->child(row * columnsOf(m_grid->table()) + col)} : none;
    }

    QPointer<TZyVelmoraGrid> m_grid;
    int m_col, m_row;
};

class GridReader final : public QAccessibleWidget, public QAccessibleTableInterface {
public:
    explicit GridReader(TZyVelmoraGrid* grid) : QAccessibleWidget(grid, QAccessible::Table) {}
    // The cells are registered with Qt under their ids and wouldn't go with the map alone.
    ~GridReader() override { forgetCells(); }

    QString text(QAccessible::Text kind) const override {
        const QString own = QAccessibleWidget::text(kind);
        return own.isEmpty() && kind == QAccessible::Name ? grid().window()->windowTitle() : own;
    }
    void* interface_cast(QAccessible::InterfaceType type) override {
        if (type == QAccessible::TableInterface) return static_cast<QAccessibleTableInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    int childCount() const override { return columnsOf(table()) * rowsOf(table()); }
    QAccessibleInterface* child(int index) const override {
        if (index < 0 || index >= childCount()) return nullptr;
        // Children are numbered row by row from the title row: with 6 columns, index 20 is column
        // 20 % 6 = 2 in row 20 / 6 = 3.
        return cell(index % columnsOf(table()), index / columnsOf(table()));
    }
    int indexOfChild(const QAccessibleInterface* child) const override {
        // The const_cast is needed because tableCellInterface isn't a const method; nothing is
        // changed through it.
        auto* asked = const_cast<QAccessibleInterface*>(child)->tableCellInterface();
        if (!asked || asked->table() != this) return -1;
        // Must stay the reverse of child(): column 2 in row 3 of 6 columns has rowIndex 2 and
        // columnIndex 1, which gives 3 * 6 + 1 + 1 = 20.
        return (asked->rowIndex() + 1) * columnsOf(table()) + asked->columnIndex() + 1;
    }
    QAccessibleInterface* childAt(int x, int y) const override {
        const QPoint place = grid().viewport()->mapFromGlobal(QPoint(x, y));
        const auto isAbove = [&](int row) { return grid().cellRect(0, row).bottom() < place.y(); };
        // The max keeps the range from ending before its start when the table has no rows.
        const auto rows = std::views::iota(1, std::max(1, rowsOf(table())));  // a ledger may have 100,000
        // A binary search for the first row whose bottom isn't above the point; it relies on
        // bottoms that never decrease from row to row. If all rows are above, the result is the
        // row count, and the loop below finds nothing.
        const int row = isAbove(0) ? *std::ranges::partition_point(rows, isAbove) : 0;
        for (int col = 0; col < columnsOf(table()) && row < rowsOf(table()); ++col)
            if (grid().cellRect(col, row).contains(place)) return cell(col, row);
        return nullptr;
    }
    QAccessibleInterface* focusChild() const override {
        return grid().hasFocus() ? current() : QAccessibleWidget::focusChild();
    }

    QAccessibleInterface* caption() const override { return nullptr; }
    QAccessibleInterface* summary() const override { return nullptr; }
    QAccessibleInterface* cellAt(int row, int column) const override { return cell(column + 1, row + 1); }
    int columnCount() const override { return columnsOf(table()) - 1; }
    int rowCount() const override { return rowsOf(table()) - 1; }
    QString columnDescription(int column) const override { return nameOf(cell(column + 1, 0)); }
    QString rowDescription(int row) const override { return nameOf(cell(0, row + 1)); }
    // The current cell is the only one that can be selected. There is none while the cursor stands
    // outside the table's present size.
    int selectedCellCount() const override { return current() ? 1 : 0; }
    QList<QAccessibleInterface*> selectedCells() const override {
        return current() ? QList{current()} : QList<QAccessibleInterface*>();
    }
    int selectedColumnCount() const override { return 0; }
    int selectedRowCount() const override { return 0; }
    QList<int> selectedColumns() const override { return {}; }
    QList<int> selectedRows() const override { return {}; }
    bool isColumnSelected(int) const override { return false; }
    bool isRowSelected(int) const override { return false; }
    bool selectRow(int) override { return false; }
    bool selectColumn(int) override { return false; }
    bool unselectRow(int) override { return false; }
    bool unselectColumn(int) override { return false; }
    void modelChange(QAccessibleTableModelChangeEvent*) override {}

private:
    TZyVelmoraGrid& grid() const { return static_cast<TZyVelmoraGrid&>(*widget()); }
    const GridTable& table() const { return grid().table(); }
    static QString nameOf(const QAccessibleInterface* cell) { return cell ? cell->text(QAccessible::Name) : QString(); }
    QAccessibleInterface* current() const { return cell(table().currentCol(), table().currentRow()); }

    QAccessibleInterface* cell(int col, int row) const {
        if (col < 0 || row < 0 || col >= columnsOf(table()) || row >= rowsOf(table())) return nullptr;
        // Must come before the reference below is taken, which emptying the map would leave
        // dangling. All cells go at once, and those asked for again are made anew.
        if (m_cells.size() > mostCells) forgetCells();
        QAccessible::Id& id = m_cells[{col, row}];
        // A new entry holds id 0, which means that no object exists yet. Registering hands the
        // object to Qt, which keeps it until forgetCells deletes it by its id.
        if (!id) id = QAccessible::registerAccessibleInterface(new CellReader(grid(), col, row));
        return QAccessible::accessibleInterface(id);
    }
    void forgetCells() const {
        // The map is emptied first, so no id of a deleted cell can be found in it.
        for (const QAccessible::Id id : std::exchange(m_cells, {})) QAccessible::deleteAccessibleInterface(id);
    }

    mutable QHash<std::pair<int, int>, QAccessible::Id> m_cells;
};

// Qt asks this for an object's class and then its base classes. Null leaves the object to other
// factories.
QAccessibleInterface* makeReader(const QString& className, QObject* object) {
    auto* grid = className == QLatin1String("TZyVelmoraGrid") ? qobject_cast<TZyVelmoraGrid*>(object) : nullptr;
    return grid ? new GridReader(grid) : nullptr;
}

// The text of a cell may have changed since a reader last asked for it.
void tellCursor(TZyVelmoraGrid& grid) {
    if (!grid.hasFocus()) return;
    const GridTable& table = grid.table();
    // The table is being filled.
    if (table.currentRow() >= rowsOf(table) || table.currentCol() >= columnsOf(table)) return;
    // The same numbering as in GridReader::child, through which Qt finds the cell from the grid
    // and this number.
    const int cell = table.currentRow() * columnsOf(table) + table.currentCol();
    for (const QAccessible::Event news : {QAccessible::NameChanged, QAccessible::Focus}) {
        QAccessibleEvent event(&grid, news);
        event.setChild(cell);
        QAccessible::updateAccessibility(&event);
    }
}

// A child of the grid, so it is deleted with it and needs no other owner.
class Follower : public QObject {
public:
    explicit Follower(TZyVelmoraGrid& grid) : QObject(&grid), m_grid(grid) {
        grid.installEventFilter(this);
        connect(&grid, &TZyVelmoraGrid::currentChanged, this, [this] { tellCursor(m_grid); });
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override {  // Qt tells of the grid itself right behind this event
        if (event->type() == QEvent::FocusIn)
            QMetaObject::invokeMethod(this, [this] { tellCursor(m_grid); }, Qt::QueuedConnection);
        return false;
    }

private:
    TZyVelmoraGrid& m_grid;
};

}  // namespace

void letReadersIn(TZyVelmoraGrid& grid) {
    // A static is set only once, so the factory is installed with the first grid and not again for
    // later ones.
    static const bool known = (QAccessible::installFactory(makeReader), true);
    Q_UNUSED(known);
    new Follower(grid);
}
