/*
 * Turns movements sorted by item into one visit for each item, and writes items with their count
 * and cost into a grid. The visits and the report are joined only by the caller, which values the
 * movements and adds the result. Finishing comes last, because it removes an unused blank row and
 * works out the footer.
 */
#include "actions/library/books/StockReport.h"

#include "actions/engines/rows/Sides.h"
#include "catalog/codes/ServiceCodes.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"

StockKinds reportKinds(const Call& call) {
    // Only the part of the second parameter before "^" names kinds: "1-2^x" gives "1-2".
    const auto kinds = [](const QString& named, const QString& option) {
        return KindList(named.trimmed().isEmpty() ? ResolvePlaceholder(option) : named);
    };
    return {kinds(call.p2.section(u'^', 0, 0), "[InputType]"), kinds(call.p3, "[ExitType]")};
}

void forEachItem(TZyQuery& rows, const QString& priceColumn, const std::function<void(Movements&)>& visit) {
    const sqlserver::ResultSet& records = rows.rows();
    const int code = rows.fieldIndex(u"MaterialCode"), kind = rows.fieldIndex(u"AType"),
              count = rows.fieldIndex(u"FCount"), price = rows.fieldIndex(priceColumn),
              total = rows.fieldIndex(u"Price");
    services().waiting->startRows(records.rowCount());
    Movements movements;
    for (int record = 0; record < records.rowCount();) {
        rows.setRecNo(record + 1);
        const QString item = records.text(record, code).trimmed();
        // Only neighbouring rows form a group, so unsorted rows would visit an item twice. The
        // list is emptied and filled again for the next item, so a visitor must not keep
        // references into it.
        for (movements.clear(); record < records.rowCount() && records.text(record, code).trimmed() == item; ++record) {
            Movement& movement = movements.emplace_back();
            movement.kind = int(records.number(record, kind));
            movement.record = record;
            movement.count = amountOrZero(records.text(record, count));
            movement.price = amountOrZero(records.text(record, price));
            movement.total = amountOrZero(records.text(record, total));
        }
        visit(movements);
        services().waiting->stepRows(record);
    }
}

int StockReport::add(const QString& item, Amount count, Amount unitCost) {
    // The rounded count decides, so a tiny remainder left by calculation is no stock.
    if (isService(item) || roundedText(count) == u"0") return 0;
    if (std::exchange(m_hasRows, true)) m_grid.AppendRow();
    const int row = m_grid.rowCount() - 1;
    writeStock(m_grid, row, item, count, unitCost);
    return row;
}

void StockReport::finish() {
    const int last = m_grid.rowCount() - 1;
    // The last row goes only if no item was added and it holds no quantity.
    if (!m_hasRows && Column::byName(m_grid, u"FCount").amount(last).isZero()) m_grid.DelRow(last);
    m_grid.CalCulateFooter();
}

void writeStock(GridTable& grid, int row, const QString& item, Amount count, Amount unitCost) {
    grid.SetByName(u"MaterialCode", row, item);
    grid.SetByName(u"FCount", row, roundedText(count));
    grid.SetByName(u"Fi", row, roundedText(unitCost));
    grid.SetByName(u"Price", row, roundedText(count * unitCost));
}
