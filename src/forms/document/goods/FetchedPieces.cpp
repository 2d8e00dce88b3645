#include "forms/document/goods/FetchedPieces.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/PaperFields.h"
#include "toolkit/values/Texts.h"

namespace {

const Amount one(1);

struct FetchedRows {
    GridTable& grid;
    const Column item = Column::byField(grid, u"MaterialCode"), count = Column::byField(grid, u"FCount"),
                 key = Column::byField(grid, u"FacCode"), order = Column::byField(grid, goodsFrom::order),
                 notes = Column::byField(grid, goodsFrom::papers), ordered = Column::byField(grid, orderLine::ordered),
                 sent = Column::byField(grid, orderLine::delivered), left = Column::byField(grid, orderLine::left),
                 parts = Column::byField(grid, u"NoteParts");
    const Column number, source;

    FetchedRows(GridTable& table, const UnitScan& scan)
        : grid(table), number(Column::byField(table, scan.field)), source(Column::byField(table, scan.source)) {}

    bool isFetched(int row) const {
        return std::ranges::any_of(std::array{&order, &notes, &source},
                                   [&](const Column* mark) { return !mark->text(row).isEmpty(); });
    }

    // Whether more pieces of the order are open than the row has: the user may have lowered its quantity before he
    // scanned them.
    bool hasMoreDue(int row) const { return ordered.amount(row) - sent.amount(row) - count.amount(row) >= one; }

    // A row may bill several notes, and the piece that is split off belongs to the last one. NoteParts has the id of
    // each note, and up to which quantity of the row it reaches.
    void takeLastNote(int from, int to) const {
        constexpr int idWidth = 10, reachWidth = 16, width = idWidth + reachWidth;
        const QString all = parts.text(from);
        if (all.isEmpty()) return;
        const auto reach = [&](qsizetype at) {
            return at < 0 ? Amount() : amountOrZero(all.mid(at + idWidth, reachWidth));
        };
        qsizetype at = 0;
        while (at + 2 * width <= all.size() && reach(at) < count.amount(from)) at += width;
        const QString note = all.mid(at, idWidth);
        const auto upTo = [&](Amount quantity) { return note + quantity.text().rightJustified(reachWidth, u'0'); };
        const Amount rest = count.amount(from) - one;
        parts.set(from, all.left(at) + (reach(at - width) < rest ? upTo(rest) : QString()));
        parts.set(to, upTo(one));
        notes.set(to, amountOrZero(note).text());
    }

    // Moves one piece's share of the commission, which the row has for all of its pieces.
    void shareCommission(int from, int to) const {
        const Column commission = Column::byField(grid, u"Pursant");
        const Amount all = commission.amount(from), pieces = count.amount(from);
        const Amount share = pieces > one ? (all / pieces).rounded(0) : Amount();
        if (all.isZero()) return;
        commission.set(from, (all - share).text());
        commission.set(to, share.text());
    }

    void splitOff(int from, int row) const {
        for (int index = 1; index < grid.columnCount(); ++index) grid.setCell(index, row, grid.cell(index, from));
        takeLastNote(from, row);
        shareCommission(from, row);
        count.set(row, one.text());  // comes before typeCount(), whose check of the stock adds up both rows
        for (const Column& none : {key, number, Column::byField(grid, u"AmountRest")}) none.set(row, {});
        if (ordered.amount(from) <= one) return;
        ordered.set(from, (ordered.amount(from) - one).text());
        ordered.set(row, one.text());
        sent.set(row, {});
        if (left.amount(from) > one) left.set(from, (left.amount(from) - one).text());
        left.set(row, one.text());
    }
};

}  // namespace

std::optional<int> rowOfDuePiece(const DocumentCall& call, const ScannedPiece& piece) {
    // In a stored document, the rest of the order may be outdated, since others may have taken it.
    const bool isStored = CleanTextToInt64(call.header(u"FactorId")) != 0;
    const FetchedRows rows(call.grid(), piece.scan);
    if (!rows.number.exists()) return 0;
    int from = 0;
    for (const int row : call.grid().dataRows()) {
        if (rows.item.text(row) != piece.item || !rows.isFetched(row)) continue;
        const QString number = rows.number.text(row);
        const Amount count = rows.count.amount(row);
        if (number == piece.serial || (number.isEmpty() && count == one)) return row;
        const bool hasUnnamed = number.isEmpty() && count > one;
        if (hasUnnamed || (from == 0 && !isStored && rows.hasMoreDue(row))) from = row;
        if (hasUnnamed) break;
    }
    if (from == 0) return 0;
    const int row = piece.addRow();
    if (row == 0) return {};
    const Amount count = rows.count.amount(from);
    rows.splitOff(from, row);
    if (rows.number.text(from).isEmpty()) piece.typeCount(from, (count - one).text());
    piece.typeCount(row, one.text());
    return row;
}
