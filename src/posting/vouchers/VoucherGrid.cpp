#include "posting/vouchers/VoucherGrid.h"

#include "catalog/OwnQueries.h"
#include "posting/PostingRules.h"
#include "session/Session.h"
#include "toolkit/table/RowState.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

double orderOf(const GridTable& grid, int row) {
    return CleanTextToReal(grid.GetByName(u"SanadOrder", row));
}

bool isFilled(const GridTable& grid) {
    for (const int row : grid.dataRows())
        if (!grid.GetByName(u"SubjectCode", row).trimmed().isEmpty()) return true;
    return false;
}

// First of the neighbouring rows that have the same document id as the current row.
int blockStart(const GridTable& grid) {
    const QString id = grid.GetByName(u"RasIdNum", grid.currentRow());
    int row = grid.currentRow();
    while (row > 1 && grid.GetByName(u"RasIdNum", row - 1) == id) --row;
    return std::max(row, 1);
}

QString shown(const TZyColumn& column, const TZyQuery& line) {
    const QString text = line.text(column.FieldName);
    if (column.ColumnType == EtBoolean) return text == u"True" ? QStringLiteral("-") : QString();
    if (column.ColumnType == EtDate || column.ColumnType == EtMasterDate) return NormalizeMaskedDateText(text);
    return text.trimmed();
}

void fillRow(GridTable& grid, int row, const TZyQuery& line) {
    for (int i = 1; i < grid.columnCount(); ++i) {
        const TZyColumn& column = grid.column(i);
        const bool stored = column.FieldKind == fkData || column.FieldKind == fkInternalCalc;
        if (stored && line.hasField(column.FieldName)) grid.setCell(i, row, shown(column, line));
    }
    RowState state = grid.rowState(row);
    // Lines that a document has posted are changed in the document, not in the voucher.
    state.CanEdit = line.text(u"StypeText").trimmed().isEmpty();
    grid.setRowState(row, state);
}

}  // namespace

void RefreshGridFromDocument(int objectNum, int rasidNum, int rasidNumNew, int sanadNum, GridTable* grid) {
    if (!grid || rasidNumNew == 0) return;
    if (orderOf(*grid, grid->currentRow()) == 0) {  // no order number, as in a new voucher: the grid keeps only row 1
        grid->setRowCount(2);
        grid->setCurrentRow(1);
    }
    const bool filled = isFilled(*grid);
    int target = filled ? blockStart(*grid) : 1;
    DeleteRows(*grid, rasidNum, objectNum);

    TZyQuery lines = companyRecords(
        sql(u"Select * From Documents Where SanadYear=%n And SanadNum=%n And RasidNum=%n Order By SanadOrder",
            session().ActiveYear, sanadNum, rasidNumNew));
    for (; !lines.atEnd(); lines.next(), ++target) {
        // A row without an account is still empty, so the line goes into it; else a new row is inserted.
        const bool isFree = target < grid->rowCount() && grid->GetByName(u"SubjectCode", target).trimmed().isEmpty();
        if (target >= grid->rowCount())
            grid->AppendRow();
        else if (filled && !isFree)
            grid->AppRow(target);
        fillRow(*grid, target, lines);
    }
    for (const int row : grid->dataRows()) grid->SetByName(u"SanadOrder", row, QString::number(row));
    grid->Modify = true;
}
