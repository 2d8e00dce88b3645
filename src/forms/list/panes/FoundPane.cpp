/*
 * Shows the rows a search found in a grid of its own and leads from a found row back to its row in
 * the list. fill copies the look, the columns and the chosen rows, then notes for the id of each
 * found row where it came from. currentRowOfList looks up that note for the row under the cursor.
 * The pane starts hidden; showing it and answering the button are left to its owner.
 */
#include "forms/list/panes/FoundPane.h"

#include "forms/list/ListRows.h"
#include "session/Texts.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QBoxLayout>
#include <QLabel>
#include <QToolButton>

FoundPane::FoundPane(QWidget* parent)
    : QWidget(parent), showAll(new QToolButton(this)), SgMainT(new TZyStringGrid(this)), m_searched(new QLabel(this)) {
    showAll->setText(
        Phrase{u"نمايش کليه اطلاعات [Ctrl+F12]", u"Show all rows [Ctrl+F12]", u"عرض جميع البيانات [Ctrl+F12]"});
    // The label repeats what the user typed, so text such as "<b>" must appear as it is and not as
    // formatting.
    m_searched->setTextFormat(Qt::PlainText);
    auto* column = new QVBoxLayout(this);
    auto* head = new QHBoxLayout;
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    head->setContentsMargins(12, 2, 12, 2);
    head->addWidget(m_searched);
    head->addStretch();
    head->addWidget(showAll);
    column->addLayout(head);
    column->addWidget(SgMainT, 1);
    hide();
}

void FoundPane::fill(const GridTable& list, const std::vector<int>& rows, const QString& searched) {
    m_searched->setText(Phrase{u"عبارت مورد جستجو: ", u"Searched for: ", u"نص البحث: "}.text() + searched);
    GridTable& found = SgMainT->table();
    found.clearColumns();
    found.Groups = list.Groups;
    found.AColor = list.AColor;
    found.BColor = list.BColor;
    found.HighColor = list.HighColor;
    for (int index = 0; index < list.columnCount(); ++index) {
        TZyColumn& column = found.addColumn();
        column.Assign(list.column(index));
        column.setRowTops(list.column(index).RowTops());
        column.Editmask = list.column(index).Editmask;
        // The cells are copies; an edit here would not reach the list.
        column.ReadOnly = true;
    }
    found.columnsChanged();
    emptyGrid(found);
    const BulkWrite writing(found);
    // One more than the found rows, for the title row.
    found.setRowCount(int(rows.size()) + 1);
    m_rows.clear();
    m_rowsInList = list.rowCount();
    for (size_t place = 0; place < rows.size(); ++place) {
        copyRow(list, rows[place], found, int(place) + 1);
        // With rows {4, 9}, the ids of found rows 1 and 2 lead to 4 and 9. Sorting moves the rows,
        // but the ids go with them.
        m_rows[found.rowId(int(place) + 1)] = rows[place];
    }
    found.placeCursor(1, 1);
}

int FoundPane::currentRowOfList() const {
    const GridTable& found = SgMainT->table();
    // A row without a note, as when nothing was found, leads to row 1 of the list.
    return m_rows.value(found.rowId(found.currentRow()), 1);
}
