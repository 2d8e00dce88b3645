// A row for every single unit that came into stock, followed first in first out to its sale. Columns end in K for the
// arrival, BK for the return to the supplier, F for the sale and BF for the customer's return. A return looks only
// among the units of its own item, and no unit goes back twice.
#include "actions/ScriptError.h"
#include "forms/list/commands/stock/StockRow.h"
#include "toolkit/values/AmountRules.h"

#include <set>

namespace {

constexpr qint64 mostUnits = 1'000'000;
constexpr Phrase tooManyUnits{
    u"این گزارش برای هر واحد کالا یک ردیف دارد و بیش از یک میلیون ردیف می‌شود. یک کالا را انتخاب کنید.",
    u"This report has a row for each unit and would exceed a million rows. Choose one item.",
    u"لهذا التقرير صف لكل وحدة وسيتجاوز مليون صف. اختر صنفا واحدا."};

// Units keep the addresses of these lines, so a list of them must not grow, move or be destroyed
// while an ItemUnits made from it is in use.
struct Line {
    int kind;
    qint64 count;
    // The relation is the invoice number that a return names, brought to the text of an amount by
    // readLines; "0" stands for none.
    QString name, number, date, kindText, relation;
    Amount price;
};
using Lines = std::vector<Line>;

struct Kinds {
    KindList purchases, purchaseReturns, sales, saleReturns;

    // A customer's return arrives like a purchase: its units can be sold once more.
    bool arrives(const Line& line) const { return purchases.contains(line.kind) || saleReturns.contains(line.kind); }
};

// A null pointer means that the event didn't happen to this unit. The cost begins as the price of
// the arrival and is replaced when the unit stems from a customer's return.
struct Unit {
    const Line* arrival;
    Amount cost;
    const Line *sentBack = nullptr, *sale = nullptr, *broughtBack = nullptr;
};

// The units that a return may still take, and the invoices that they belong to.
class Returnable {
public:
    // Both maps hold the same units and must change together: takenBy looks up in m_open what it
    // found in m_ofInvoice.
    void add(size_t unit, const Line& invoice) {
        m_open.emplace(unit, &invoice);
        m_ofInvoice[invoice.number].insert(unit);
    }
    // Does nothing for a unit that isn't open, so close() may call it on both lists without asking
    // where the unit is.
    void remove(size_t unit) {
        if (const auto taken = m_open.extract(unit)) m_ofInvoice[taken.mapped()->number].erase(unit);
    }
    // From the first unit of the invoice that the return names, else from the first of an earlier day.
    std::vector<size_t> takenBy(const Line& back) const {
        // An invoice whose units have all gone back counts as not named. Taking then goes on in
        // the order of the units, past the end of the invoice if need be: with units 4 and 5 open
        // for invoice 12 and unit 9 for invoice 15, a return of three that names 12 takes 4, 5 and
        // 9. Fewer come back when the open units run out.
        const auto named = back.relation == u"0" ? m_ofInvoice.end() : m_ofInvoice.find(back.relation);
        auto at = named != m_ofInvoice.end() && !named->second.empty()
                      ? m_open.find(*named->second.begin())
                      : std::ranges::find_if(m_open, [&](const auto& unit) { return unit.second->date < back.date; });
        // Numbers are copied out, because the callers close the units while they walk the answer.
        std::vector<size_t> units;
        for (; at != m_open.end() && std::ssize(units) < back.count; ++at) units.push_back(at->first);
        return units;
    }

private:
    std::map<size_t, const Line*> m_open;
    std::map<QString, std::set<size_t>> m_ofInvoice;
};

class ItemUnits {
public:
    // The arrivals are laid out in full before any sale or return is followed, so a sale that was
    // entered ahead of its purchase still finds units. The first pass also fills m_firstUnit,
    // which bringBack needs.
    ItemUnits(const Lines& lines, const Kinds& kinds) {
        for (const Line& line : lines)
            if (kinds.arrives(line)) receive(line, kinds.saleReturns.contains(line.kind));
        for (const Line& line : lines) {
            if (kinds.purchaseReturns.contains(line.kind)) sendBack(line);
            if (kinds.saleReturns.contains(line.kind))
                bringBack(line);
            else if (kinds.sales.contains(line.kind))
                sell(line);
        }
    }

    std::vector<Unit> units;
    // Sold units less those that customers returned: 10 sold and 2 returned give 8. A sale beyond
    // the stock counts only the units that it found.
    qint64 netSold = 0;

private:
    void receive(const Line& line, bool fromCustomer) {
        // Noted before the units are added, so it is the index of the first of them.
        m_firstUnit[&line] = units.size();
        for (qint64 count = 0; count < line.count; ++count) {
            m_arrived.add(units.size(), line);
            units.push_back({&line, line.price});
            netSold -= fromCustomer;
        }
    }
    void sendBack(const Line& line) {
        for (const size_t unit : m_arrived.takenBy(line)) {
            units[unit].sentBack = &line;
            close(unit);
        }
    }
    // Each unit comes into stock again at the cost that it had.
    void bringBack(const Line& line) {
        // These are the new units that receive() made for this same return. takenBy gives at most
        // line.count of them, so the index stays within that run. If a unit that cost 80 comes
        // back, its new unit costs 80 too, whatever price the return has; new units without a
        // match keep the price of the return.
        size_t again = m_firstUnit[&line];
        for (const size_t unit : m_sold.takenBy(line)) {
            units[unit].broughtBack = &line;
            units[again++].cost = units[unit].cost;
            close(unit);
        }
    }
    void sell(const Line& line) {
        // m_next only moves forward and is kept between sales, which makes the order first in,
        // first out and has no unit sold twice. Units sent back to the supplier are stepped over
        // without lowering the need.
        for (qint64 need = line.count; need > 0 && m_next < units.size(); ++m_next) {
            if (units[m_next].sentBack) continue;
            units[m_next].sale = &line;
            // Filed under the sale, not the arrival, since a customer's return names the sales
            // invoice.
            m_sold.add(m_next, line);
            --need;
            ++netSold;
        }
    }
    // Leaves both lists, so that a unit which went back one way can't be taken by a return of the
    // other sort.
    void close(size_t unit) {
        m_arrived.remove(unit);
        m_sold.remove(unit);
    }

    Returnable m_arrived, m_sold;
    QHash<const Line*, size_t> m_firstUnit;
    size_t m_next = 0;  // to be sold
};

// By item, in the order in which they were entered.
QHash<QString, Lines> readLines(const QString& table, const QString& condition) {
    // A query without rows is enough to learn which fields the table has. Without FacCode the date
    // is the nearest order to that of entry.
    const bool hasKey = companyRecords(sql(u"Select * From %c Where 1=0", table)).hasField(u"FacCode");
    TZyQuery record = companyRecords(
        sql(u"Select MaterialCode,MaterialName,FactorNum,FactorDate,ATypeText,Fi,FCount,AType,FRelation From %c "
            u"Where %c Order By %i",
            table, condition, hasKey ? "FacCode" : "FactorDate"));
    const auto text = [&](QStringView field) { return record.text(field).trimmed(); };
    QHash<QString, Lines> lines;
    for (; !record.atEnd(); record.next())
        lines[text(u"MaterialCode")].push_back(
            {record.integer(u"AType"), std::max<qint64>(0, CleanTextToInt64(text(u"FCount"))), text(u"MaterialName"),
             text(u"FactorNum"), text(u"FactorDate"), text(u"ATypeText"),
             amountOrZero(record.text(u"FRelation")).text(), amountOrZero(record.text(u"Fi"))});
    return lines;
}

// Must run before the units are made, since each takes memory and a row. A line is capped at one
// above the limit: that alone is still refused, and a huge count can't overflow the sum.
void refuseTooMany(const QHash<QString, Lines>& items, const Kinds& kinds) {
    qint64 units = 0;
    for (const Lines& lines : items)
        for (const Line& line : lines)
            if (kinds.arrives(line)) units += std::min(line.count, mostUnits + 1);
    if (units > mostUnits) throw ScriptError(tooManyUnits);
}

StockRow addRow(ListCall& call, const QString& code, const QString& name) {
    // The number is read before the row is appended and is therefore that of the new last row.
    const StockRow row{call.memory(), call.memory().rowCount()};
    call.memory().AppRow(row.number, call.grid());
    row.set(u"MaterialCode", code);
    row.set(u"MaterialName", name);
    return row;
}

void writeDocument(const StockRow& row, const QString& ending, const Line* line) {
    // The cells of an event that didn't happen are left as they are.
    if (!line) return;
    row.set(QString("FactorNum" + ending), line->number);
    row.set(QString("FactorDate" + ending), line->date);
    row.set(QString("AtypeText" + ending), line->kindText);
    row.set(QString("Fi" + ending), line->price.text());
    row.set(QString("FCount" + ending), "1");
}

void writeProfit(const StockRow& row, Amount profit, Amount percent) {
    row.set(u"Sood", profit.rounded(0).text());
    row.set(u"DSood", percent.rounded(0).text());
}

void writeItem(ListCall& call, const QString& code, const QString& name, const ItemUnits& item) {
    const Amount hundred(100);
    Amount profits, costs;
    for (const Unit& unit : item.units) {
        const StockRow row = addRow(call, code, unit.arrival->name);
        writeDocument(row, "K", unit.arrival);
        writeDocument(row, "BK", unit.sentBack);
        writeDocument(row, "F", unit.sale);
        writeDocument(row, "BF", unit.broughtBack);
        // Comes after writeDocument, which put the price of the arrival into the same cell; for a
        // unit from a customer's return the two can differ.
        row.set(u"FiK", unit.cost.text());
        // A return to the supplier goes before one from the customer when a unit has both.
        row.set(u"DelRow", unit.sentBack ? "*" : unit.broughtBack ? "-" : "");
        row.set(u"Tag", "0");
        row.set(u"Sood", "0");
        // Only units that were sold for a price and stayed sold count in the profit. The others
        // keep the 0 written above and stay out of the totals.
        if (unit.sentBack || unit.broughtBack || !unit.sale || unit.sale->price.isZero()) continue;
        const Amount profit = unit.sale->price - unit.cost;
        // Bought for 80 and sold for 100, a unit has a profit of 20 and a percentage of 20 * 100 /
        // 80 = 25. Without a cost the profit itself stands as the percentage, which avoids
        // dividing by zero.
        writeProfit(row, profit, unit.cost.isZero() ? profit : profit * hundred / unit.cost);
        profits += profit;
        costs += unit.cost;
    }
    const StockRow total = addRow(call, code, name);
    // The percentage is weighted by cost: profits of 20 on 80 and 10 on 20 give 30 * 100 / 100 =
    // 30, not the mean of 25 and 50.
    writeProfit(total, profits, profits * hundred / costs);
    total.set(u"TedF", QString::number(item.netSold));
    // Tag tells the total, 1, from the rows of units, 0.
    total.set(u"Tag", "1");
    total.set(u"NotSum", "1");
}

void listUnits(ListCall& call) {
    const Items items = commaItems(call.p1);
    const Kinds kinds{KindList(items[0]), KindList(items[1]), KindList(items[2]), KindList(items[3])};
    // With no item chosen the condition lets in the whole table, and refuseTooMany is then the
    // only bound.
    const QString chosen = call.value(items[4].trimmed()).trimmed(),
                  wanted = chosen.isEmpty() ? QStringLiteral("1=1") : sql(u"MaterialCode=%s", chosen);
    // The units point into these lines, so they are kept unchanged until the last item is written.
    const auto lines = readLines(call.form.TableName, wanted);
    // Comes before the list is emptied, so a refusal leaves the former rows on show.
    refuseTooMany(lines, kinds);
    call.memory().Assign(call.grid());
    // Leaves row 0 alone, so the first unit gets row 1.
    call.memory().setRowCount(1);
    // The hash has no order of its own; the walk through Material gives the rows theirs. Lines
    // whose item isn't in Material are not listed.
    TZyQuery goods =
        companyRecords(sql(u"Select MaterialCode,MaterialName From Material Where %c Order By MaterialCode", wanted));
    services().waiting->startRows(goods.recordCount());
    for (; !goods.atEnd(); goods.next()) {
        services().waiting->stepRows(goods.recNo());
        const auto ofItem = lines.find(goods.text(0).trimmed());
        if (ofItem == lines.end()) continue;
        // An item without arrivals gets no rows, not even a total.
        if (const ItemUnits item(*ofItem, kinds); !item.units.empty())
            writeItem(call, ofItem.key(), goods.text(1), item);
    }
}

}  // namespace

extern const Commands listUnitProfitCommands = {
    {"FillGridVahed", In::PlainLists,
     "purchase kinds, their returns, sale kinds, their returns, value name of the item",
     "Lists every unit from its arrival to its sale, with its profit and a total for each item", listUnits},
};
