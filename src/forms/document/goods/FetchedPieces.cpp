#include "forms/document/goods/FetchedPieces.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "toolkit/values/Texts.h"

namespace {

const Amount one(1);

struct FetchedRows {
    GridTable& grid;
    const Column item = Column::byField(grid, u"MaterialCode"), count = Column::byField(grid, u"FCount"),
                 key = Column::byField(grid, u"FacCode"), order = Column::byField(grid, u"FC17"),
                 notes = Column::byField(grid, u"FC20"), ordered = Column::byField(grid, u"FC14"),
                 sent = Column::byField(grid, u"FC15"), left = Column::byField(grid, u"FC16"),
                 parts = Column::byField(grid, u"NoteParts");
    const Column number, source;

    FetchedRows(GridTable& table, const UnitScan& scan)
        : grid(table), number(Column::byField(table, scan.field)), source(Column::byField(table, scan.source)) {}

    bool isFetched(int row) const {
        return std::ranges::any_of(std::array{&order, &notes, &source},
                                   [&](const Column* mark) { return !mark->text(row).isEmpty(); });
    }

    // Its quantity was lowered before the pieces were scanned.
    bool hasMoreDue(int row) const { return ordered.amount(row) - sent.amount(row) - count.amount(row) >= one; }

    // Each note's id and up to which quantity of the row it reaches: the last piece is of the note that reaches it.
    void takeLastNote(int from, int to) const {
        constexpr int idWidth = 10, width = 26;
        const QString all = parts.text(from);
        qsizetype at = 0;
        while (at + 2 * width <= all.size() && amountOrZero(all.mid(at + idWidth, width - idWidth)) < count.amount(from))
            at += width;
        if (all.isEmpty()) return;
        const QString note = all.mid(at, idWidth);
        parts.set(to, note + QStringLiteral("1").rightJustified(width - idWidth, u'0'));
        notes.set(to, amountOrZero(note).text());
    }

    int splitOff(int from) const {
        const int row = rowToFill(grid);
        for (int index = 1; index < grid.columnCount(); ++index) grid.setCell(index, row, grid.cell(index, from));
        takeLastNote(from, row);
        for (const Column& none : {key, number, Column::byField(grid, u"AmountRest")}) none.set(row, {});
        if (ordered.amount(from) <= one) return row;
        ordered.set(from, (ordered.amount(from) - one).text());
        ordered.set(row, one.text());
        sent.set(row, {});
        if (left.amount(from) > one) left.set(from, (left.amount(from) - one).text());
        left.set(row, one.text());
        return row;
    }
};

}  // namespace

int rowOfDuePiece(const DocumentCall& call, const UnitScan& scan, const QString& item, const TypeCount& typeCount) {
    GridTable& grid = call.grid();
    const bool isStored = CleanTextToInt64(call.header(u"FactorId")) != 0;  // others may have taken the rest since
    const FetchedRows rows(grid, scan);
    if (!rows.number.exists()) return 0;
    int lowered = 0;
    for (const int row : grid.dataRows()) {
        if (rows.item.text(row) != item || !rows.isFetched(row)) continue;
        const Amount count = rows.count.amount(row);
        if (rows.number.text(row).isEmpty() && count == one) return row;
        if (rows.number.text(row).isEmpty() && count > one) {
            const int piece = rows.splitOff(row);
            typeCount(row, (count - one).text());
            typeCount(piece, one.text());
            return piece;
        }
        if (lowered == 0 && !isStored && rows.hasMoreDue(row)) lowered = row;
    }
    if (lowered == 0) return 0;
    const int piece = rows.splitOff(lowered);
    typeCount(piece, one.text());
    return piece;
}
