// Last touches to the rows on show: titles of the columns that a company names itself, marks, words before a text.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"

namespace {

// Where the fields of goods end too early, the last one's title serves the remaining columns.
void titleSalesColumns(ListCall& call) {
    constexpr int fieldsBefore = 19;
    TZyQuery field = companyQuery();
    if (field.ExecSQL(QStringLiteral("Select FTitle From MaterialDetail Where ParentCode='1021' Order By Sorting")) ==
        0)
        return;
    field.moveBy(fieldsBefore);
    for (const char* name :
         {"M3", "M12", "M13", "M14", "M15", "forsh1mah", "forsh2mah", "forsh3mah", "forsh4mah", "forsh5mah"}) {
        if (TZyColumn* column = call.grid().ColumnByName(QString(name))) {
            column->Title = field.text(0).trimmed();
            column->setVisible(true);
        }
        field.next();
    }
    call.grid().columnsChanged();
}

void markExceedingRows(ListCall& call) {
    constexpr TColor exceedsColor = 0xC8C8E1, withinColor = 0xFFFFE1;
    GridTable& grid = call.grid();
    const Items names = commaItems(call.p1);
    const Column limit = Column::byName(grid, names[0]), value = Column::byName(grid, names[1]);
    const Column mark = Column::byName(grid, u"Rangi");
    const BulkWrite writing(grid);
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) {
        const bool exceeds = !limit.amount(row).isZero() && value.amount(row) > limit.amount(row);
        grid.setShown(mark.index(), row, exceeds ? QStringLiteral("/") : QStringLiteral(" "));
        grid.setRowColor(row, exceeds ? exceedsColor : withinColor);
    }
}

void prefixTexts(ListCall& call) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const Column target = Column::byName(grid, items[0]), source = Column::byName(grid, items[1]);
    const QString prefix = items[2];
    const BulkWrite writing(grid);
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) target.set(row, prefix + source.text(row));
}

}  // namespace

extern const Commands listRowLookCommands = {
    {"FroshTitle", In::List, "", "Shows ten columns of a sales report under the titles that the goods' fields have",
     titleSalesColumns},
    {"RangiShart", In::List, "limit column, value column, (unused)",
     "Colours the rows on show; those above a limit that is set get \"/\" in the column Rangi", markExceedingRows},
    {"SetSharhGrid", In::List, "target column, source column, text", "Writes the text, and the source's behind it",
     prefixTexts},
};
