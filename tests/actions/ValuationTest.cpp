// The library's valuations against a count of single units, on random movements.
#include "actions/library/Library.h"
#include "sqlserver/BatchWatcher.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

#include <deque>
#include <map>
#include <numeric>
#include <random>

namespace {

// The yardstick: one entry for each unit in stock, so costs follow by plain counting. Sales take
// units from the front. The three costs divide by the stock or by receipts that cover it, so they
// must not be asked of an item that is sold out.
struct PlainItem {
    std::deque<int> units;                      // the price of each, the oldest first
    std::vector<std::pair<int, int>> receipts;  // count, price
    double average = 0;

    void buy(int count, int price) {
        // Must come before the insert, as it needs the old count. Two units at 1000 and two more
        // at 3000 give 2000. Sales leave the average as it is.
        average = (average * double(units.size()) + count * price) / (double(units.size()) + count);
        units.insert(units.end(), size_t(count), price);
        receipts.emplace_back(count, price);
    }
    double fifo() const { return std::accumulate(units.begin(), units.end(), 0.0) / double(units.size()); }
    double moving() const { return average; }
    double newest() const {
        double count = 0, value = 0;
        // Goes back from the newest receipt until the stock is covered, and counts the last one
        // whole. With 5 in stock, 3 bought at 2000 and before them 4 at 1000 give 10000 / 7. It
        // can't run past the first receipt, since no more is in stock than was bought.
        for (auto receipt = receipts.rbegin(); count < double(units.size()); ++receipt) {
            count += receipt->first;
            value += receipt->first * receipt->second;
        }
        return value / count;
    }
};

// The items grow longer, the last ones to hundreds of lots. Every row has a day of its own.
std::map<QString, PlainItem> storeRandomMovements() {
    // A fixed seed gives the same movements in each run, so a failure can be repeated.
    std::mt19937 random(7);
    const auto upTo = [&](size_t most) { return int(random() % most) + 1; };
    std::map<QString, PlainItem> items;
    sqlserver::Transaction transaction(DmHesab().connection());
    for (int code = 1; code <= 18; ++code) {
        PlainItem& item = items[QString::number(code)];
        // The last item has 18 * 18 = 324 movements. At 29 days a month they end in month 12, so
        // every date exists and stays within 1405.
        for (int day = 0; day < code * code; ++day) {
            // An empty stock must be filled first; otherwise two of three movements are receipts.
            // A sale takes 25 units at most and never more than there are.
            const bool buys = item.units.empty() || upTo(3) > 1;
            const int count = buys ? upTo(9) : upTo(std::min<size_t>(item.units.size(), 25)), price = 1000 * upTo(12);
            if (buys)
                item.buy(count, price);
            else
                item.units.erase(item.units.begin(), item.units.begin() + count);
            // Sales are stored with a random price too, which the plain count ignores and the
            // valuations must ignore as well.
            DmHesab().connection().run(
                sql("Insert Into FactorRow(SanadYear,FactorDate,AType,MaterialCode,FCount,FCountSign,Fi,Price) "
                    "Values(1405,%s,%n,%s,%n,%n,%n,%n)",
                    QString::asprintf("1405/%02d/%02d", day / 29 + 1, day % 29 + 1), buys ? 11 : 9, code, count,
                    buys ? count : -count, price, count * price));
        }
    }
    transaction.commit();
    return items;
}

void run(CommandWindow& window, const QString& name, const QString& p1) {
    QString result;
    RunAction(window, name, p1, {}, {}, result);
}

}  // namespace

TEST(Valuation, AgreesWithCountingSingleUnits) {
    OpenCompany company;
    auto items = storeRandomMovements();
    // Sold-out items have no cost to compare. The assertion after it makes sure that enough others
    // remain.
    std::erase_if(items, [](const auto& item) { return item.second.units.empty(); });
    ASSERT_GT(items.size(), 12U);
    // Each valuation with its parameter and the plain cost it must agree with. The first four,
    // MojodiLifoNew among them, are measured by the same one.
    const std::tuple<const char*, const char*, double (PlainItem::*)() const> valuations[] = {
        {"MojodiFifoNew", "FactorRow-0-:", &PlainItem::fifo},
        {"MojodiLifoNew", "FactorRow-0-:", &PlainItem::fifo},
        {"SPMojodiFifoN93", "11,10,9,12,TmpRep", &PlainItem::fifo},
        {"SPMojodiFifo", "", &PlainItem::fifo},
        {"MojodiMianginNew", "FactorFull", &PlainItem::newest},
        {"MojodiMianginNewDurvan", "FactorFull", &PlainItem::moving}};
    for (const auto& [name, parameter, plainCost] : valuations) {
        GridTable grid(TableKind::RecordGrid);
        for (const char* field : {"", "MaterialCode", "FCount", "Fi"}) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = column.DisplayName = field;
        }
        grid.columnsChanged();
        CommandWindow window;
        window.FormInfo.Grid = &grid;
        int statements = 0;
        // Counts what is sent to the server. There are 2109 movements, so a valuation that asks
        // for each of them goes far beyond the limit.
        sqlserver::batchWatcher = [&](const QString&) { ++statements; };
        run(window, name, parameter);
        // The watcher holds a reference to a local counter and must be gone before that ends.
        sqlserver::batchWatcher = {};
        EXPECT_LT(statements, 40) << name << ": in an office each is a way to the server and back";
        size_t listed = 0;
        for (int row = 1; row < grid.rowCount(); ++row) {
            const double count = CleanTextToReal(grid.GetByField(u"FCount", row));
            // Rows without stock may be listed and don't count. For any other row, at() throws if
            // the item isn't one that has stock.
            if (count == 0) continue;
            const PlainItem& item = items.at(grid.GetByField(u"MaterialCode", row));
            EXPECT_EQ(count, item.units.size()) << name << " row " << row;
            // Leaves room for a cost rounded to a whole number, plus a little for the arithmetic.
            EXPECT_NEAR(CleanTextToReal(grid.GetByField(u"Fi", row)), (item.*plainCost)(), 0.501)
                << name << " row " << row;
            ++listed;
        }
        // The loop can only judge rows that are there; this finds items that were left out.
        EXPECT_EQ(listed, items.size()) << name;
    }
}
