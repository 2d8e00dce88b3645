#include "forms/document/StoredPacks.h"

#include "actions/engines/rows/Column.h"

void dropPacksThatDontFit(GridTable& grid) {
    const auto column = [&](QStringView name) { return Column::byField(grid, name); };
    // Without OwnLoose, a form's columns for packs hold a second unit, which isn't a part of the quantity.
    if (!column(u"OwnLoose").exists()) return;
    const Column count = column(u"FCount"), cartons = column(u"FCountK"), packs = column(u"FCountB"),
                 loose = column(u"FCountJ"), perPack = column(u"Nesbat"), perCarton = column(u"NesbatB");
    for (const int row : grid.dataRows()) {
        const Amount inPacks =
            (cartons.amount(row) * perCarton.amount(row) + packs.amount(row)) * perPack.amount(row) + loose.amount(row);
        if (inPacks.isZero() || magnitude(inPacks - count.amount(row)) < Amount(0.0005)) continue;
        for (const Column& each : {cartons, packs}) each.set(row, "0");
        loose.set(row, count.text(row));
    }
}
