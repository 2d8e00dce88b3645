// Months by chance of a shop and its suppliers. Goods are ordered, received before their invoices, or taken on
// consignment; purchases take them over in parts, for other prices, and some go back. Each purchase is corrected in any
// of the windows that know purchases, and so are orders, receipts and consignments behind them. A new year comes in the
// middle. What is owed, in the stores, still to come, to be billed and others' is worked out anew from the papers
// alone.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>

namespace {

// The codes are in ascending order, and loops over them yield rows by item and then by store,
// which orders() relies on to find doubles side by side. opensTheShop() must enter the same codes.
const QStringList items{"100001", "100002"}, suppliers{"301001", "301002"}, stores{"101", "102"};

using Sums = std::map<QString, double>;  // by "account | item" and the like

// The count is the whole quantity billed and does not shrink when goods go back: what is still
// owed for and in the store is count - back. A correction therefore has to keep count at or above
// back.
struct Row {
    QString item, store;
    double count = 0;
    int price = 0;
    double back = 0;
    int dollars = 0;                              // that price, if it was typed so
    // It is 0 without an order. toCome() then looks for a key that begins with 0, finds none and
    // skips the row.
    int order = 0;                                // that it delivers
    // Their order matters: billed() fills them from the front. It also tells them apart by number,
    // so each receipt may stand here once.
    QList<std::pair<int, double>> receipts = {};  // of which it bills something, and how much of each was offered
};
// Orders, receipts, consignments and purchases share this shape, and the list that holds a paper
// tells which it is. Number 0 marks a consignment that cannot be opened again: goods given back,
// or a rest carried into the new year.
struct Paper {
    int number = 0;
    QString supplier;
    QList<Row> rows = {};
    bool isConsigned = false;
    int rate = 0;            // of its dollars
    double dollarsBack = 0;  // the last return takes what the others have left

    // Goods are all back when each row is; later returns pass such a purchase over.
    bool isAllBack() const {
        return std::ranges::all_of(rows, [](const Row& row) { return row.back >= row.count; });
    }
    // The 1.1 adds the 10 percent of VAT that opensTheShop() sets. Two pieces at 1000 with a rate
    // of 100 make 2 * 1000 * 1.1 / 100 = 22 dollars. Rate 0 means that no dollars were entered,
    // and must not be divided by.
    double inDollars() const {
        double sum = 0;
        for (const Row& row : rows) sum += row.count * row.price * 1.1;
        return rate > 0 ? sum / rate : 0;
    }
};

// The positions count: buysOrdered() opens 1, buysReceived() 2 and buysConsigned() 3. Corrections
// take one of the four by chance, whichever window the purchase came from.
const QStringList purchaseWindows{"فاکتور خرید", "خرید از سفارش", "خرید از رسید کالا", "خرید کالای امانی"};

// Each piece of work does the same thing twice, in the program's windows and in the lists of
// papers below. The sums are not kept up to date but worked out from the lists whenever compares()
// asks, so a piece of work has to leave its list as the program should have saved it.
class Shop : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void worksOn(int papers) {
        using Work = void (Shop::*)();
        // A method named more often comes up more often: corrections of purchases are 3 of 21. One
        // that finds nothing to work on returns without touching a window.
        const QList<Work> works{&Shop::orders,
                                &Shop::receives,
                                &Shop::takes,
                                &Shop::buysOrdered,
                                &Shop::buysOrdered,
                                &Shop::buysReceived,
                                &Shop::buysReceived,
                                &Shop::buysConsigned,
                                &Shop::buysConsigned,
                                &Shop::givesBack,
                                &Shop::returns,
                                &Shop::returns,
                                &Shop::correctsPurchase,
                                &Shop::correctsPurchase,
                                &Shop::correctsPurchase,
                                &Shop::dropsPurchase,
                                &Shop::correctsOrder,
                                &Shop::correctsReceipt,
                                &Shop::correctsConsignment,
                                &Shop::pays,
                                &Shop::correctsRate};
        doesAndCompares(papers, [&] { (this->*dice.oneOf(works))(); });
    }

    // What is open goes along, and is no paper there that she would correct.
    void opensNewYear() {
        // The books are carried over and the year is changed in the program first; after that the
        // lists here are cut down to what should have come along.
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // The sums are taken before the counts change, since toCome() reads these same orders.
        // Each order has an item once, so the sum for order and item is the new count of its row,
        // and at() finds a key for each.
        const Sums sums = toCome();
        for (Paper& order : m_orders)
            for (Row& row : order.rows) row.count = sums.at(key({QString::number(order.number), row.item}));
        // An item may lie in two stores on one receipt, so here the rest is needed by line. It
        // still depends on last year's purchases, which are cleared only further down.
        for (Paper& receipt : m_receipts) {
            Sums rest = restOfLines(receipt);
            for (Row& row : receipt.rows) row.count = rest[key({row.item, row.store})];
        }
        // Lines that were delivered or billed in full do not come along, nor do papers left
        // without lines. The others keep their old numbers.
        for (QList<Paper>* papers : {&m_orders, &m_receipts}) {
            for (Paper& paper : *papers) paper.rows.removeIf([](const Row& row) { return row.count <= 0; });
            papers->removeIf([](const Paper& paper) { return paper.rows.isEmpty(); });
        }
        // What is left of others' goods becomes one paper for each supplier, item and store. A
        // store may be below zero if more was billed from it than lay there; that is kept, so that
        // the sum over the stores stays right.
        QList<Paper> consigned;
        for (const auto& [name, count] : ofOthers(true)) {
            const QStringList parts = name.split(" | ");
            consigned << Paper{0, parts[0], {{parts[1], parts[2], count}}};
        }
        m_consigned = consigned;
        // These four sums start from their former balance and add the purchases, so they must be
        // taken while the purchases are still listed. Cleared earlier, last year's purchases would
        // be lost; cleared never, they would count twice.
        m_owedBefore = owed();
        m_dollarsBefore = owedInDollars();
        m_stockBefore = inStores();
        m_pricesBefore = prices();
        m_purchases.clear();
        // The carried papers have numbers up to these, and corrects() leaves them alone. Papers
        // typed from now on are above them.
        for (const int kind : {16, 40, 221}) m_lastCarried[kind] = lastNumber(kind);
        says("new year");
        compares();
    }

private:
    // The same separator is used to take names apart in opensNewYear() and restOfLines(), and to
    // match the rows that the books return, so it cannot be changed here alone.
    static QString key(const QStringList& parts) { return parts.join(" | "); }

    // What a row bills of each receipt: the first one first, and beyond all of them the last one.
    static double billed(const Row& row, int receipt) {
        // A row of 10 that was offered 4 from receipt 7 and 3 from receipt 9 bills 4 of the first
        // and the other 6 of the last. Corrected to 3, it bills 3 and 0. A receipt that the row
        // does not name gets 0.
        double above = 0;
        for (const auto& [number, offered] : row.receipts) {
            const bool isLast = number == row.receipts.last().first;
            const double taken = std::max(isLast ? row.count - above : std::min(row.count - above, offered), 0.0);
            if (number == receipt) return taken;
            above += offered;
        }
        return 0;
    }

    Sums owed() const {
        // Opening balance and payments are already in the sum, so only this year's purchases are
        // added, with VAT and without what went back. Two pieces at 1000 with a half returned
        // leave 1.5 * 1000 * 1.1 = 1650.
        Sums sums = m_owedBefore;
        for (const Paper& paper : m_purchases)
            for (const Row& row : paper.rows) sums[paper.supplier] += (row.count - row.back) * row.price * 1.1;
        return sums;
    }
    Sums owedInDollars() const {
        Sums sums = m_dollarsBefore;
        // What went back is a sum of its own and not worked out from the rows, because it was
        // reckoned at the rate of its day and a later correction of the rate must not change it.
        for (const Paper& paper : m_purchases) sums[paper.supplier] += paper.inDollars() - paper.dollarsBack;
        return sums;
    }
    Sums inStores() const {
        // Only purchases and their returns move the stock here. Orders, receipts and consignments
        // do not, and consigned goods count from the purchase that takes them over.
        Sums sums = m_stockBefore;
        for (const Paper& paper : m_purchases)
            for (const Row& row : paper.rows) sums[key({row.item, row.store})] += row.count - row.back;
        return sums;
    }
    Sums toCome() const {
        Sums sums;
        for (const Paper& order : m_orders)
            for (const Row& row : order.rows) sums[key({QString::number(order.number), row.item})] += row.count;
        // The whole count is taken off, even if goods went back later: a return does not open the
        // order again. Delivering more than was ordered leaves 0 and not less, so 6 delivered on
        // an order of 4 closes it.
        for (const Paper& paper : m_purchases)
            for (const Row& row : paper.rows)
                if (const auto open = sums.find(key({QString::number(row.order), row.item})); open != sums.end())
                    open->second = std::max(open->second - row.count, 0.0);
        return sums;
    }
    Sums toBill() const {
        Sums sums;
        // Unlike toCome() this may fall below zero, and isPossible() depends on that to notice
        // that more was billed than received. Stores are not told apart, so a purchase may bill
        // goods from a store other than the one on the receipt.
        for (const Paper& receipt : m_receipts) {
            const QString number = QString::number(receipt.number);
            for (const Row& row : receipt.rows) sums[key({number, row.item})] += row.count;
            for (const Paper& paper : m_purchases)
                for (const Row& row : paper.rows)
                    if (const auto rest = sums.find(key({number, row.item})); rest != sums.end())
                        rest->second -= billed(row, receipt.number);
        }
        return sums;
    }
    Sums ofOthers(bool byStore = false) const {
        Sums sums;
        // Goods given back are listed as consignments with counts below zero, so adding them takes
        // them off. Purchases count only if they were made from consigned goods, and at their full
        // count, returned or not.
        const auto add = [&](const Paper& paper, int sign) {
            for (const Row& row : paper.rows)
                sums[key({paper.supplier, row.item}) + (byStore ? " | " + row.store : QString())] += sign * row.count;
        };
        for (const Paper& paper : m_consigned) add(paper, 1);
        for (const Paper& paper : m_purchases)
            if (paper.isConsigned) add(paper, -1);
        return sums;
    }

    // By item and store. What has no room in its line is taken from the item's others, the first one first.
    Sums restOfLines(const Paper& receipt) const {
        // With 5 received in store 101 and 3 in 102, a purchase that bills 6 in 101 first leaves
        // -1 and 3. The loop below moves the missing one over, and 0 and 2 remain.
        Sums rest;
        for (const Row& row : receipt.rows) rest[key({row.item, row.store})] += row.count;
        for (const Paper& paper : m_purchases)
            for (const Row& row : paper.rows) rest[key({row.item, row.store})] -= billed(row, receipt.number);
        // It goes through a copy, because looking up a store that the receipt lacks adds an entry
        // to the map. The amounts are still read from the map itself, where earlier rounds have
        // already changed them; references into a std::map outlive such additions.
        for (const auto& [name, count] : Sums(rest))
            for (const QString& store : stores) {
                double &beyond = rest[name], &other = rest[key({name.section(" | ", 0, 0), store})];
                // Nothing is taken if the line is not below zero or the other line is empty. That
                // also covers the round in which both are the same line.
                const double taken = std::clamp(-beyond, 0.0, std::max(other, 0.0));
                beyond += taken;
                other -= taken;
            }
        return rest;
    }
    // From the stores where they lie, but no more than are left in all.
    QList<Row> consignedBy(const QString& supplier) const {
        QList<Row> rows;
        // Both sums are needed since a correction may move a purchase to another store. If 5 lie
        // in 101 and 102 stands at -1, only 4 are left in all: 101 offers min(5, 4) = 4, and 102
        // nothing.
        const Sums inAll = ofOthers(), here = ofOthers(true);
        for (const QString& item : items) {
            const auto found = inAll.find(key({supplier, item}));
            double left = found == inAll.end() ? 0 : found->second;
            for (const QString& store : stores) {
                const auto lies = here.find(key({supplier, item, store}));
                const double count = lies == here.end() ? 0 : std::min(lies->second, left);
                if (count <= 0) continue;
                // The consignment was typed without a price, so the purchase is expected to
                // propose the item's present one.
                rows << Row{item, store, count, int(prices().at(item))};
                left -= count;
            }
        }
        return rows;
    }

    // As one text with line breaks, GoogleTest shows which rows differ and not just that two lists
    // do.
    static void expectSame(const char* what, const QStringList& found, const QStringList& expected) {
        EXPECT_EQ(found.join('\n').toStdString(), expected.join('\n').toStdString()) << what;
    }
    // The newest purchase says them.
    Sums prices() const {
        // Working it out anew matters when the newest purchase is deleted or loses the item: the
        // price falls back to the purchase before it, or to the price the year began with.
        Sums prices = m_pricesBefore;
        for (const QString& item : items) {
            int newest = 0;
            for (const Paper& paper : m_purchases)
                for (const Row& row : paper.rows) {
                    if (row.item != item || paper.number < newest) continue;
                    // One purchase may have the item in both stores at two prices, and then the
                    // higher one holds. Rows at 1200 and 800 in the newest purchase give 1200, in
                    // either order.
                    prices[item] = paper.number > newest ? row.price : std::max(prices[item], double(row.price));
                    newest = paper.number;
                }
        }
        return prices;
    }

    // The statement has to return the name's parts and then the sum, sorted as the map sorts its
    // keys, since rows are compared by position. Sums within 0.005 of zero count as nothing, and
    // twelve digits hide the noise of binary fractions: 0.1 + 0.2 is written as 0.3.
    void expectBooks(const char* what, const Sums& known, const QString& statement) {
        QStringList expected;
        for (const auto& [name, sum] : known)
            if (std::abs(sum) > 0.005) expected << key({name, QString::number(sum, 'g', 12)});
        expectSame(what, she.books(statement), expected);
    }
    void compares() override {
        expectBooks("owed", owed(),
                    "Select SubjectCode,Sum(Bestankar-Bedehkar) From Documents Where SubjectCode Like '301%' Group By "
                    "SubjectCode Having Sum(Bestankar-Bedehkar)<>0 Order By 1");
        expectBooks("owed in dollars", owedInDollars(),
                    "Select SubjectCode,Round(Sum(IsNull(BestankarEx,0)-IsNull(BedehkarEx,0)),6) From Documents Where "
                    "SubjectCode Like '301%' Group By SubjectCode Having "
                    "Abs(Sum(IsNull(BestankarEx,0)-IsNull(BedehkarEx,0)))>0.005 Order By 1");
        expectBooks(
            "in the stores", inStores(),
            "Select MaterialCode,AnbarColCode,Sum(FCountSign) From FactorRow Group By MaterialCode,AnbarColCode "
            "Having Sum(FCountSign)<>0 Order By 1,2");
        // The number is sorted as text because it is text in the map's keys, where 10 comes before
        // 9. Sorted as a number, the same rows would seem to differ once there are ten papers.
        expectBooks(
            "to come", toCome(),
            "Select FactorNum,MaterialCode,Sum(Rest) From OpenOrderLines Group By FactorNum,MaterialCode Order By "
            "Cast(FactorNum As nvarchar(9)),2");
        expectBooks(
            "to bill", toBill(),
            "Select FactorNum,MaterialCode,Sum(Rest) From OpenNoteLines Group By FactorNum,MaterialCode Order By "
            "Cast(FactorNum As nvarchar(9)),2");
        expectBooks("of others", ofOthers(), "Select SubjectCode,MaterialCode,Rest From ConsignedGoods Order By 1,2");
        // M2 is the price that a purchase changes. The underscore stands for one character and so
        // finds both items.
        expectBooks("prices", prices(),
                    "Select MaterialCode,M2 From Material Where MaterialCode Like '10000_' Order By 1");
        endsIfTheBooksDiffer();
    }

    // An item once in each paper, or in both stores.
    QList<Row> someGoods() {
        // Each of the four pairs of item and store is drawn by itself, so there may be none; as a
        // paper needs a row, one fixed row then stands in.
        QList<Row> rows;
        for (const QString& item : items)
            for (const QString& store : stores)
                if (dice.percent(40))
                    rows << Row{item, store, dice.oneOf<double>({2, 3.5, 8}), 100 * dice.between(1, 9)};
        if (rows.isEmpty()) rows << Row{items[0], stores[1], 5, 300};
        return rows;
    }

    // The rows are typed with their stores, and their prices only if the window has them. The
    // paper returned has the number under which the program saved it, for the caller to put in its
    // list.
    Paper types(const QString& entry, int kind, const QList<Row>& rows, bool hasPrices) {
        Paper paper{0, dice.oneOf(suppliers), rows};
        she.opens(entry).enters({paper.supplier});
        for (const Row& row : std::as_const(paper.rows)) {
            she.enters({"@MaterialCode", row.item, "@AnbarColCode", row.store, "@FCount", QString::number(row.count)});
            if (hasPrices) she.enters({"@Fi", QString::number(row.price)});
            she.enters({"@MaterialCode"});
        }
        leaves();
        // The number is asked for only after the window is left, as the paper has none before it
        // is saved.
        paper.number = lastNumber(kind);
        says(QString("%1 %2 of %3: %4").arg(entry).arg(paper.number).arg(paper.supplier, wordsOf(paper.rows)));
        return paper;
    }
    static QString wordsOf(const QList<Row>& rows) {
        QStringList words;
        for (const Row& row : rows)
            words << QString("%1 of %2 in %3 at %4").arg(row.count).arg(row.item, row.store).arg(row.price);
        return words.join(", ");
    }

    void orders() {
        QList<Row> rows = someGoods();
        // Rows of the same item are neighbours, so four rows lose the first and the last, and one
        // of each item remains. toCome() adds up by order and item, and an item listed twice would
        // be expected twice when it is delivered.
        if (rows.size() > 1 && rows[0].item == rows[1].item) rows.removeFirst();  // each item once
        if (rows.size() > 1 && rows.last().item == rows[rows.size() - 2].item) rows.removeLast();
        m_orders << types("سفارش به تامین‌کننده", 16, rows, true);
    }
    // The drawn prices are not typed here, and the list's copies of them are not used:
    // buysReceived() takes the price from prices().
    void receives() { m_receipts << types("رسید کالا", 40, someGoods(), false); }
    void takes() { m_consigned << types("امانی از دیگران", 221, someGoods(), false); }

    // Behind F3: what it brought is as expected, the first row is changed or not, and the purchase is saved.
    void buys(const QString& entry, Paper paper) {
        // The caller has opened the window and pressed F3, and the paper holds what ought to stand
        // there now. It goes into the list only after the changes made here.
        QStringList expected, found;
        for (const Row& row : std::as_const(paper.rows))
            expected << QString("%1 | %2 | %3 | %4").arg(row.item, row.store).arg(row.count).arg(row.price);
        she.looks([&] { found = rowsOnTop({"MaterialCode", "AnbarColCode", "FCount", "Fi"}); });
        // A row without an item begins with the separator's blank. That is the empty line for
        // further goods, which no paper expects.
        found.removeIf([](const QString& row) { return row.startsWith(' '); });
        expectSame("brought by F3", found, expected);
        // Only the first row is changed; the others test that proposals are saved as they came.
        Row& first = paper.rows.first();
        if (dice.percent(30)) {
            paper.rate = dice.oneOf<int>({50, 100});
            she.enters({"@Master.ExchangeName", "دالر", QString::number(paper.rate)});
        }
        if (dice.percent(60)) {
            // It only goes down from what was offered, so no purchase begins by billing more than
            // is there.
            first.count = std::min(first.count, dice.oneOf<double>({0.5, 1, 2}));
            she.enters({"@FCount", QString::number(first.count)});
        }
        if (paper.rate > 0 && dice.percent(60)) {
            // The price follows from the dollars: 20 dollars at a rate of 50 are 1000. A price
            // typed directly keeps dollars at 0, and correctsRate() then leaves it as it is.
            first.dollars = 2 * dice.between(5, 20);
            first.price = first.dollars * paper.rate;
            she.enters({"@FiEx", QString::number(first.dollars)});
        } else if (dice.percent(50)) {
            first.price = 100 * dice.between(10, 20);
            she.enters({"@Fi", QString::number(first.price)});
        }
        leaves();
        // Purchases have the same kind whichever of the windows they were made in, which is why
        // another window can open them later.
        paper.number = lastNumber(11);
        m_purchases << paper;
        says(QString("%1 %2: %3").arg(entry).arg(paper.number).arg(wordsOf(paper.rows)));
    }

    void buysOrdered() {
        const Sums open = toCome();
        QList<Paper> left;
        for (const Paper& order : std::as_const(m_orders)) {
            Paper paper{0, order.supplier};
            for (Row row : order.rows) {
                row.order = order.number;
                // The row is a copy, so the order keeps its own count while the purchase gets what
                // is still open, at the price that was ordered. Lines delivered in full are left
                // out, and orders without open lines are not offered.
                if ((row.count = open.at(key({QString::number(order.number), row.item}))) > 0) paper.rows << row;
            }
            if (!paper.rows.isEmpty()) left << paper;
        }
        if (left.isEmpty()) return;
        Paper paper = dice.oneOf(left);
        she.opens(purchaseWindows[1])
            .presses("F3")
            .isIn("")
            .enters({QString::number(paper.rows[0].order)})
            .isIn(purchaseWindows[1]);
        buys(purchaseWindows[1], paper);
    }
    // All of his receipts, or the first one.
    void buysReceived() {
        const QString supplier = dice.oneOf(suppliers);
        const bool takesAll = dice.percent(60);
        Paper paper{0, supplier};
        for (const Paper& receipt : std::as_const(m_receipts)) {
            // Without takesAll it stops after the first receipt that gave a row. One with nothing
            // left gives none and is passed over.
            if (receipt.supplier != supplier || (!takesAll && !paper.rows.isEmpty())) continue;
            Sums rest = restOfLines(receipt);
            for (const Row& row : receipt.rows) {
                const double left = rest[key({row.item, row.store})];
                if (left <= 0) continue;
                const auto same = std::ranges::find_if(
                    paper.rows, [&](const Row& other) { return other.item == row.item && other.store == row.store; });
                // The same item in the same store becomes one row, even from several receipts: 2
                // left on the first and 3.5 on the next make a row of 5.5. The row remembers each
                // share in the order of the receipts, for billed() to divide a corrected count
                // again.
                Row& bill = same == paper.rows.end()
                                ? paper.rows.emplaceBack(row.item, row.store, 0, int(prices().at(row.item)))
                                : *same;
                bill.count += left;
                bill.receipts << std::pair(receipt.number, left);
            }
        }
        if (paper.rows.isEmpty()) return;
        she.opens(purchaseWindows[2]).enters({supplier}).presses("F3").isIn("انتخاب حواله‌ها");
        she.presses(takesAll ? "Ctrl+A Enter" : "Enter").isIn(purchaseWindows[2]);
        buys(purchaseWindows[2], paper);
    }

    void buysConsigned() {
        const QString supplier = dice.oneOf(suppliers);
        const QList<Row> rows = consignedBy(supplier);
        if (rows.isEmpty()) return;
        she.opens(purchaseWindows[3]).enters({supplier}).presses("F3");
        // The last value marks it as consigned, without which ofOthers() would not take these
        // goods off.
        buys(purchaseWindows[3], {0, supplier, rows, true});
    }

    void givesBack() {
        const QString supplier = dice.oneOf(suppliers);
        QList<Row> rows = consignedBy(supplier);
        if (rows.isEmpty()) return;
        she.opens("پس دادن امانی دیگران").enters({supplier}).presses("F3");
        // Only the first row is cut to at most 1.5; the supplier's other rows go back whole, as F3
        // brought them.
        rows.first().count = std::min(rows.first().count, 1.5);
        she.enters({"@FCount", QString::number(rows.first().count)});
        leaves();
        // With the sign turned they can be listed among the consignments and simply be added up.
        // Number 0 keeps corrects() from opening them.
        for (Row& row : rows) row.count = -row.count;
        m_consigned << Paper{0, supplier, rows};
        says("gave back to " + supplier + ": " + wordsOf(rows));
    }

    void returns() {
        QList<Paper*> open;
        for (Paper& paper : m_purchases)
            if (!paper.isAllBack()) open << &paper;
        if (open.isEmpty()) return;
        Paper& paper = *dice.oneOf(open);
        const QString entry = "برگشت از روی فاکتور خرید";
        she.opens(entry).presses("F3").isIn("").enters({QString::number(paper.number)}).isIn(entry);
        bool isFirst = true;
        for (Row& row : paper.rows) {
            double count = row.count - row.back;
            if (count <= 0) continue;
            // The window opens on the first row that still has something to return, and only this
            // one is cut. The rows behind it go back in full.
            if (std::exchange(isFirst, false)) {
                count = std::min(count, dice.oneOf<double>({0.5, 2}));
                she.enters({"@FCount", QString::number(count)});
            }
            row.back += count;
            // Half a piece at 1000 with a rate of 50 gives back 0.5 * 1000 * 1.1 / 50 = 11
            // dollars. This is fixed at today's rate.
            if (paper.rate > 0) paper.dollarsBack += count * row.price * 1.1 / paper.rate;
        }
        // Earlier returns may have been reckoned at another rate, so the parts need not add up to
        // the purchase. The last one makes them do so, and no dollars remain owed for goods that
        // are all gone.
        if (paper.isAllBack()) paper.dollarsBack = paper.inDollars();
        leaves();
        says(QString("purchase %1 went back, but for some of its first row").arg(paper.number));
    }

    // Whether nothing is taken of which there is no more.
    bool isPossible() const {
        // Callers change the list first, ask here, and put the old value back if the answer is no.
        // Orders are not asked about, since more may be delivered than was ordered.
        const auto isThere = [](const Sums& sums) {
            return std::ranges::all_of(sums, [](const auto& sum) { return sum.second >= 0; });
        };
        return isThere(toBill()) && isThere(ofOthers());
    }

    // Neither the order nor one of the receipts has its new item.
    void forgetsOrigin(Row& row) const {
        // Both sums keep a key for a line with nothing left, so contains() asks whether the paper
        // has the item at all and not whether any of it is open. One receipt with the new item is
        // enough to keep the links.
        const Sums ordered = toCome(), received = toBill();
        if (!ordered.contains(key({QString::number(row.order), row.item}))) row.order = 0;
        if (std::ranges::none_of(row.receipts, [&](const auto& receipt) {
                return received.contains(key({QString::number(receipt.first), row.item}));
            }))
            row.receipts.clear();
    }

    // Its quantity and perhaps its price, item or store; or the row goes.
    void correctsPurchase() {
        if (m_purchases.isEmpty()) return;
        Paper& paper = m_purchases[dice.below(m_purchases.size())];
        const int index = dice.below(paper.rows.size());
        Row& row = paper.rows[index];
        // It serves twice: to undo an impossible change as a whole, links to order and receipts
        // included, and to tell below which fields need typing.
        const Row before = row;
        const QString entry = dice.oneOf(purchaseWindows);
        // The last row cannot go, since the lists hold no purchase without rows, and a row with
        // returns has to stay for them.
        if (paper.rows.size() > 1 && row.back == 0 && dice.percent(15)) {
            opensLine(entry, 11, paper.number, index);
            she.presses("Ctrl+Del").reads("حذف").presses("Y");
            leaves();
            paper.rows.removeAt(index);
            return says(
                QString("purchase %1 without a row in %2: %3").arg(paper.number).arg(entry, wordsOf(paper.rows)));
        }
        if (row.back == 0 && dice.percent(25)) row.item = dice.oneOf(items);
        if (row.back == 0 && dice.percent(25)) row.store = dice.oneOf(stores);
        if (row.item != before.item) forgetsOrigin(row);
        // Starting from what went back keeps the count above it: with 2 returned, the new count is
        // 2.5, 5 or 8. Rows with returns also keep their item, store and price.
        row.count = row.back + dice.oneOf<double>({0.5, 3, 6});
        if (row.back == 0) row.price = 100 * dice.between(20, 30);
        // The purchase is opened even then, and its old count typed and saved again, which must
        // change nothing in the books.
        if (!isPossible()) row = before;
        opensLine(entry, 11, paper.number, index);
        if (row.item != before.item) she.presses("Down Up").enters({row.item});  // else it would begin a row
        if (row.store != before.store) she.enters({"@AnbarColCode", row.store});
        she.enters({"@FCount", QString::number(row.count)});
        // A price typed directly no longer depends on the rate, so its dollars are forgotten. For
        // a new item it is typed even if the figure is the same, so that the window does not
        // decide it.
        if (row.price != before.price || row.item != before.item) {
            row.dollars = 0;
            she.enters({"@Fi", QString::number(row.price)});
        }
        savesAllTheSame();
        says(QString("purchase %1 corrected in %2: %3").arg(paper.number).arg(entry, wordsOf(paper.rows)));
    }

    // Though a return has the former rate, or it takes more than later papers have left of its order.
    void savesAllTheSame() {
        she.presses("Ctrl+S");
        // Either question, both or none may come. The window on top is looked at each time, as
        // reads() on a question that was not asked would fail the test.
        for (const QString question : {"مبلغ پیشین", "افزون بر آن"}) {
            bool isAsked = false;
            she.looks([&] { isAsked = wordsIn(topWindow()).contains(question); });
            if (isAsked) she.reads(question).presses("Y");
        }
        she.presses("Esc").isInMainWindow();
    }

    // All rows with prices in dollars follow.
    void correctsRate() {
        // A row that partly went back at a price in dollars would get another price than its
        // return had, so such purchases are left out. Returned rows with a directly typed price do
        // not matter, as that price stays.
        QList<Paper*> inDollars;
        for (Paper& paper : m_purchases)
            if (paper.rate > 0 &&
                std::ranges::all_of(paper.rows, [](const Row& row) { return row.back == 0 || row.dollars == 0; }))
                inDollars << &paper;
        if (inDollars.isEmpty()) return;
        Paper& paper = *dice.oneOf(inDollars);
        paper.rate = paper.rate == 50 ? 100 : 50;
        // A row of 20 dollars goes from 1000 to 2000 when the rate goes from 50 to 100. The others
        // keep their price, and it is their worth in dollars that changes.
        for (Row& row : paper.rows)
            if (row.dollars > 0) row.price = row.dollars * paper.rate;
        const QString entry = dice.oneOf(purchaseWindows);
        opens(entry, 11, paper.number);
        she.enters({"@Master.ExchangeName", "دالر", QString::number(paper.rate)});
        savesAllTheSame();
        says(QString("purchase %1 has another rate in %2: %3").arg(paper.number).arg(entry).arg(paper.rate));
    }

    void dropsPurchase() {
        if (m_purchases.isEmpty()) return;
        const int index = dice.below(m_purchases.size());
        const Paper& paper = m_purchases[index];
        // A purchase of which something went back is kept, since its return rests on it.
        if (std::ranges::any_of(paper.rows, [](const Row& row) { return row.back > 0; })) return;
        const QString entry = dice.oneOf(purchaseWindows);
        opensLine(entry, 11, paper.number, 0);
        she.presses("Shift+Del").reads("حذف").presses("Y").presses("Esc").isInMainWindow();
        says(QString("purchase %1 deleted in %2").arg(paper.number).arg(entry));
        // The paper above is a reference into this list, so removing it has to wait until its
        // number was told.
        m_purchases.removeAt(index);
    }

    // Never below what was taken of it.
    void corrects(QList<Paper>& papers, const QString& entry, int kind) {
        // Orders, receipts and consignments are corrected alike, only in the quantity of one row.
        // If 2 of a receipt's 3.5 are billed, a new count of 1 would leave -1 to bill, so 3.5 is
        // put back and typed again.
        if (papers.isEmpty()) return;
        Paper& paper = papers[dice.below(papers.size())];
        const int index = dice.below(paper.rows.size());
        Row& row = paper.rows[index];
        // Besides papers carried from last year this stops those with number 0: a kind not yet in
        // the map reads as 0.
        if (paper.number <= m_lastCarried[kind]) return;
        const double before = std::exchange(row.count, dice.oneOf<double>({0.5, 1, 4, 9}));
        if (!isPossible()) row.count = before;
        opensLine(entry, kind, paper.number, index);
        she.enters({"@FCount", QString::number(row.count)});
        leaves();
        says(QString("%1 %2 corrected: %3").arg(entry).arg(paper.number).arg(wordsOf(paper.rows)));
    }
    void correctsOrder() { corrects(m_orders, "سفارش به تامین‌کننده", 16); }
    void correctsReceipt() { corrects(m_receipts, "رسید کالا", 40); }
    void correctsConsignment() { corrects(m_consigned, "امانی از دیگران", 221); }

    void pays() {
        const QString supplier = dice.oneOf(suppliers);
        // Multiples of 200 divided by the rate of 80 are multiples of 2.5 dollars, so the amount
        // is typed and added without rounding.
        const int amount = 200 * dice.between(1, 25);
        const bool inDollars = dice.percent(40);
        she.opens("پرداخت و هزینه").enters({supplier});
        if (inDollars) {
            she.enters({"@Master.ExchangeName", "دالر", "80", "@PriceEx", QString::number(amount / 80.)});
            m_dollarsBefore[supplier] -= amount / 80.;
        } else {
            she.enters({"@Price", QString::number(amount)});
        }
        leaves();
        // A payment is tied to no purchase, so it goes straight into the opening balance and is in
        // no list. The balance in dollars changes only if the payment was in dollars. Paying more
        // than is owed takes it below zero.
        m_owedBefore[supplier] -= amount;
        says(QString("paid %1 to %2%3").arg(amount).arg(supplier, inDollars ? " in dollars at 80" : ""));
    }

    // They hold the papers as they should stand in the current year. Deleted purchases leave the
    // list, and the new year empties the purchases and cuts down the rest.
    QList<Paper> m_orders, m_receipts, m_consigned, m_purchases;
    // Names missing here count as 0. The first prices must be the M2 that opensTheShop() enters,
    // as they hold until a purchase says otherwise.
    Sums m_owedBefore, m_dollarsBefore, m_stockBefore, m_pricesBefore{{"100001", 800}, {"100002", 500}};
    std::map<int, int> m_lastCarried;  // numbers of last year's papers, by kind
};

// It prepares what the sums above take for granted: VAT of 10 percent for their 1.1, the second
// store, and the items' first prices. Orders, receipts' links, consignments and currencies are
// switched on too, for the windows that the shop works in.
void opensTheShop(Bookkeeper& she) {
    she.isInMainWindow().books("Update Dictionary Set DicValue='10' Where DicName='VatPercent'");
    she.books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('MultiAnbar','UseDocumentLinks','UseSupplierOrders',"
        "'UseConsignment','UseCurrencies')");
    she.books("Update ExchangeBasic Set Active=1,ExchangeCodeNow=100,ExchangeCode=100 Where ExchangeName=N'دالر'");
    she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','tea','kg',800,900,'10'),"
        "('100002','rice','kg',500,900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Mehr','301'),('301002','Mah','301')");
}

// The parameter is the seed, so each run is a month of its own and can be repeated by its number.
class Suppliers : public testing::TestWithParam<int> {};

// SUITE_SUPPLIERS_PAPERS and SUITE_SUPPLIERS_SEED let it go on for longer, and otherwise.
TEST_P(Suppliers, AreOwedWhatTheirPapersSay) {
    worksInShop(opensTheShop, [](Bookkeeper& she) {
        Shop shop(she, unsigned(GetParam()));
        // The second round works on what the new year carried over, together with new papers.
        shop.worksOn(wanted("SUITE_SUPPLIERS_PAPERS", 30));
        shop.opensNewYear();
        shop.worksOn(15);
    });
}

// The end of testing::Range is left out, so seeds 1 and 2 are run unless the variable says
// otherwise.
const int firstSeed = wanted("SUITE_SUPPLIERS_SEED", 1);
INSTANTIATE_TEST_SUITE_P(Seeds, Suppliers, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
