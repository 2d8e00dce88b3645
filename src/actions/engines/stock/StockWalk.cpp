/*
 * Works out quantities on hand and prices from movements, either by walking stored rows in order
 * of date or by summing a run of rows in a table. Kinds in StockKinds decide whether a movement
 * adds or takes away, so both ways share the same signs.
 */
#include "actions/engines/stock/StockWalk.h"

#include "actions/engines/rows/KeepRows.h"
#include "catalog/FormInfo.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

KindList kindsOrOption(const QString& text) {
    // Only text with a bracket is resolved; plain lists such as "11-14" go straight to KindList.
    return KindList(text.contains(u'[') ? ResolvePlaceholder(text.trimmed()) : text);
}

Amount netPriceOf(const TZyQuery& row) {
    const Amount price = amountOrZero(row.text(u"Price"));
    const Amount charges = amountOrZero(row.text(u"Hazineh")) - amountOrZero(row.text(u"Takhfif"));
    // A price of 200 in a document of 1000, with charges of 30 and a discount of 10, gives 200 +
    // 20 * 200 / 1000 = 204. When charges and discount cancel out, nothing is divided and
    // SumFactor isn't needed.
    return charges.isZero() ? price : price + charges * price / amountOrZero(row.text(u"SumFactor"));
}

StockOnHand stockOnHand(const QString& source, const QString& condition, const StockKinds& kinds,
                        const KindList& pricing, const QString& countField) {
    StockOnHand stock;
    TZyQuery moves = companyRecords(
        sql(u"Select AType,%i,Fi From %i Where %c Order By FactorDate,FacCode", countField, source, condition));
    for (; !moves.atEnd(); moves.next()) {
        const int kind = moves.integer(u"AType");
        stock.count += kinds.signedCount(kind, amountOrZero(moves.text(countField)));
        // Each match overwrites the one before, so the ascending order of the query is what makes
        // this the newest price. Without a match it stays unset, which differs from a price of
        // zero.
        if (kinds.in.contains(kind) && pricing.contains(kind)) stock.lastPrice = amountOrZero(moves.text(u"Fi"));
    }
    return stock;
}

Amount netOfRun(GridTable& table, RowRun run, const Column& count, const StockKinds& kinds,
                const std::function<bool(int row)>& counts) {
    const Column kind = Column::byName(table, u"AType");
    Amount net;
    // Both ends of the run belong to it.
    for (int row = run.first; row <= run.last; ++row)
        if (!counts || counts(row)) net += kinds.signedCount(kind.text(row).toInt(), count.amount(row));
    return net;
}

void keepOneOfEachRun(GridTable& table, const std::vector<RowRun>& runs, bool last) {
    const Column tag = Column::byName(table, u"Tag");
    // All rows are tagged before any is dropped, because dropping would shift the row numbers held
    // in the runs.
    for (const RowRun run : runs)
        for (int row = run.first; row <= run.last; ++row)
            tag.set(row, QString::number(int(row == (last ? run.last : run.first))));
    dropTagged(table, u"0");
}
