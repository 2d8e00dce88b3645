// A repaint of the record grid against a plain table view that shows the same texts, and against itself with more rows.
#include "support/Marks.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"

#include <QAbstractTableModel>
#include <QApplication>
#include <QHeaderView>
#include <QPixmap>
#include <QTableView>

namespace {

// Fills a grid table with made-up texts and times how long a widget takes to render it into a
// pixmap. The plain view reads the same kind of table through the Texts model, so both widgets
// show equal texts in equal widths. The second mark compares the grid with itself: its window
// stays the same, so only the rows out of sight differ.
constexpr int columns = 12, columnWidth = 110;
// The columns fill the width exactly: 12 times 110 and the leading 46 make 1366.
constexpr QSize windowSize(1366, 700);

QString sample(int row, int column) {
    // Row 10 gives 2/170/000. The middle part runs from 100 to 999, so these texts have the same
    // length in every row.
    if (column % 3 == 0) return QStringLiteral("%1/%2/000").arg(row % 9 + 1).arg(100 + row * 7 % 900);
    if (column % 3 == 1) return QStringLiteral("کاغذ تحریر شماره %1").arg(row % 1000);
    return QString::number(110000 + row);
}

class Texts : public QAbstractTableModel {
public:
    explicit Texts(const GridTable& table) : m_table(table) {}
    // Leaves out row 0, and data() adds 1 to both indexes to pass over that row and the leading
    // column.
    int rowCount(const QModelIndex& = {}) const override { return m_table.rowCount() - 1; }
    int columnCount(const QModelIndex& = {}) const override { return columns; }
    QVariant data(const QModelIndex& index, int role) const override {
        if (role == Qt::DisplayRole) return m_table.cell(index.column() + 1, index.row() + 1);
        if (role == Qt::TextAlignmentRole) return int(Qt::AlignRight | Qt::AlignVCenter);
        return {};
    }

private:
    // Only a reference: the table must outlive the model, as it does in repaintPlainView(), where
    // it is declared first.
    const GridTable& m_table;
};

void fill(GridTable& table, int rows) {
    table.addColumn().Width = 46;
    for (int column = 0; column < columns; ++column) {
        TZyColumn& added = table.addColumn();
        added.ColumnType = column % 3 == 0 ? EtCurency : EtText;
        added.Alignment = taRightJustify;
        added.Width = columnWidth;
    }
    table.setRowCount(rows + 1);
    for (int row = 1; row <= rows; ++row)
        for (int column = 0; column < columns; ++column) table.setCell(column + 1, row, sample(row, column));
}

double repaint(QWidget& widget) {
    QPixmap picture(widget.size());
    // The best of 40 rounds, or a single one in a trial. The pixmap is made beforehand and reused,
    // so its creation isn't timed.
    return secondsOf(1, [&] { widget.render(&picture); }, 40);
}

double repaintGrid(int rows) {
    TZyStringGrid grid;
    grid.setLayoutDirection(Qt::RightToLeft);
    fill(grid.table(), rows);
    grid.resize(windowSize);
    grid.show();
    // Lets the events that show() and resize() have queued run first, so they don't fall into the
    // timed rendering.
    QApplication::processEvents();
    return repaint(grid);
}

double repaintPlainView() {
    GridTable table(TableKind::RecordGrid);
    fill(table, 100);
    Texts model(table);
    QTableView view;
    view.setLayoutDirection(Qt::RightToLeft);
    view.setFont(textFont());
    view.setModel(&model);
    view.horizontalHeader()->setDefaultSectionSize(columnWidth);
    view.verticalHeader()->setDefaultSectionSize(Measure::row);
    view.resize(windowSize);
    view.show();
    QApplication::processEvents();
    return repaint(view);
}

const Mark marks[] = {
    {"repaint of the record grid, against a plain table view", 1.5,
     [] {
         // Comes before either widget is made, so both are created under the same look.
         installLook();
         return repaintGrid(100) / repaintPlainView();
     }},
    {"repaint with 100,000 rows, against 100 rows", 1.25,
     [] { return repaintGrid(scaled(100'000)) / repaintGrid(100); }},
};

}  // namespace
