// Random months of a shop that buys, sells, makes, counts and moves goods, with each valuation of its stock. What a
// document says that goods cost is what their value loses or gains by it; profit and loss, profit by item, the stock's
// value, the balance sheet and what the next year opens with tell the same. Some goods are sold out over New Year, and
// come back before there are others.
#include "actions/library/books/BookFaults.h"
#include "dialogs/details/CountQuestions.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <map>
#include <optional>

namespace {

// The opening books are written for this year, and the test goes through it and the next. In this
// year the VAT registration doesn't change, see worksFor().
constexpr int firstYear = 1405;
// The order matters: the first material, wood, is in both recipes and is sold out at the end of
// the year; the last, glue, is the one with packs and cartons. The last product needs the least
// and is made in takesBack().
const QStringList materials{"100001", "100002", "100003"}, products{"100011", "100012"};
const QStringList goods = materials + products;

void hasGoodsAndRecipes(Bookkeeper& she, int valuation, bool isRegistered) {
    // The valuation is the parameter of the test, with the values that are named where it is
    // instantiated at the end.
    she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='FiExecute'").arg(valuation));
    she.books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('UseProduction','UseStockCount','MultiAnbar','LimitFroosh',"
        "'UseUnits','UseBatches','UseDocumentLinks','UseConsignment','UseCurrencies','UseSupplierOrders')");
    // Suppliers add VAT in any case. Who isn't registered gets none of it back.
    she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='VatPercent'").arg(isRegistered ? 10 : 0));
    she.books(
        "Update VOK.dbo.ObjectRows Set DefaultRow='10' Where FieldName='ArzeshAfzoode' And ObjectID In (Select ObjectID From "
        "VOK.dbo.Objects Where AType In (11,12))");
    she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','wood','kg',0,90,'10'),"
        "('100002','iron','kg',0,90,'10'),('100003','glue','kg',0,90,'10'),('100011','table','pcs',0,900,'10'),"
        "('100012','chair','pcs',0,900,'10')");
    // Only this item has further units, so the purchase by pack and carton in tradesOtherwise()
    // always takes it.
    she.books("Update Material Set M10='pack',M11=4,M7='carton',M6=3 Where MaterialCode='100003'");
    // With a rate of 500, the purchase at 0.15 dollars in tradesOtherwise() costs 75 a piece, like
    // others in writes().
    she.books("Update ExchangeBasic Set Active=1,ExchangeCodeNow=500 Where ExchangeName=N'دالر'");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    // The recipes stand under the paper number 0, from where makes() reads them again. For 2.5
    // tables 7.5 of wood and 3.75 of iron are needed, for one chair 1 of wood and 0.25 of glue.
    she.books(
        "Insert Into Analyze (SanadYear,FactorNum,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) Values "
        "(1405,0,'100011','table','100001','wood',3),(1405,0,'100011','table','100002','iron',1.5),"
        "(1405,0,'100012','chair','100001','wood',1),(1405,0,'100012','chair','100003','glue',0.25)");
}

// The value of every item at the end of the given day, by the valuation that is chosen in the
// books. Two such maps, from before and after a paper, are what most checks compare.
std::map<QString, Amount> valuesAt(const QString& day) {
    std::map<QString, Amount> values;
    for (const QString& item : goods) values[item] = GetStockFifoValue(item, day, chosenPriceKind(), {}).value;
    return values;
}

// Writes papers through the windows and compares what the books say before and after them. m_day
// is the day at which values are taken, m_window the window of a paper that can still be deleted.
// Over the year the calls have to follow the order in the test, since later ones use what
// sellsOut(), comparesReports() and looksAtTheShelves() have remembered.
class Shop {
public:
    Shop(Bookkeeper& bookkeeper, int valuation, bool isRegistered, unsigned seed)
        : she(bookkeeper), m_valuation(valuation), m_isRegistered(isRegistered), m_dice(seed) {}

    void worksFor(int papers, int year) {
        m_year = year;
        // Every material is bought first, so that sales, moves and productions find something from
        // the first random paper on.
        for (const QString& item : materials) trades("فاکتور خرید", "301001", item, "40", "70");
        for (const char* store : {"101", "102"}) hands("امانی از دیگران", "301001", materials.last(), "6", store);
        fetches("خرید کالای امانی", "301001", 221);
        // Comes after the consigned goods were bought, so this wood is still unbilled when the
        // random papers begin.
        hands("امانی از دیگران", "301001", materials.first(), "4", "102");
        for (const char* day : {"%1/01/31", "%1/02/31"}) {  // else a month can pass without a profit to list
            she.looks([&] { session().WorkingDate = QString(day).arg(m_year); });
            trades("فاکتور فروش", "103002", materials.first(), "1", "900");
        }
        for (int paper = 0; paper < papers; ++paper) {
            // Days from 5 to 28 in either month, in no order: a paper is often written before
            // others that are already there. The highest day leaves room for countsOverNight(),
            // which goes on to the day after.
            const QString day = QString("%1/%2/%3")
                                    .arg(m_year)
                                    .arg(m_dice.between(1, 2), 2, 10, QChar(u'0'))
                                    .arg(m_dice.between(5, 28), 2, 10, QChar(u'0'));
            she.looks([&] { session().WorkingDate = day; });
            m_day = day;
            // Not every draw writes a paper, and some write one that can't be deleted alone. The
            // name stays empty then, and regrets() is left out.
            m_window.clear();
            if (year > firstYear && m_dice.percent(15)) changesRegistration();
            // Taken after m_day is set, as valuesNow() goes by that day. regrets() compares with
            // it once the paper is deleted.
            const auto before = valuesNow();
            writes();
            if (!m_window.isEmpty() && m_dice.percent(20)) regrets(before);
        }
    }

    // Later than all random papers, which end with the 28th, or the 29th after a count over night.
    void sellsOut() {
        she.looks([&] { session().WorkingDate = m_day = QString("%1/02/29").arg(m_year); });
        m_soldOut.clear();
        for (const QString& item : QStringList{materials.first()} + products) {
            // "9" is no date but sorts behind all of them, so the whole stock counts and not just
            // that of a day.
            const std::map<QString, Amount> there{{"101", held(item, "9", "101")}, {"102", held(item, "9", "102")}};
            // Goods that never came, or of which a store has less than none, can't be sold down to
            // zero.
            if (!cameBefore(item) || std::ranges::any_of(there, [](const auto& its) { return its.second < Amount(); }))
                continue;
            // A sale for each store, as the goods have to leave the store that they are in. A
            // store without any is passed over.
            for (const auto& [store, count] : there) {
                if (count.isZero()) continue;
                begins("فاکتور فروش").enters({"103002", "@MaterialCode", item, "@AnbarColCode", store});
                she.enters({"@FCount", count.text(), "@Fi", "900", "@MaterialCode"});
                leaves();
            }
            if (held(item).isZero()) m_soldOut << item;  // none are with customers
        }
    }

    // They are worth what they cost last year, and so is what is made of them.
    void takesBack() {
        // The year is raised while the papers of the new one are written, and put back at the end,
        // where worksFor() sets it anyway.
        she.looks([&] { session().WorkingDate = m_day = QString("%1/01/03").arg(++m_year); });
        for (const QString& item : std::as_const(m_soldOut)) {
            const Amount before = valuesNow()[item];
            trades("برگشت از فروش", "103002", item, "2", "900");
            // Two pieces that come back have to add twice the cost that stands with the item. With
            // a cost of 75 the value grows by 150, even though they return at a price of 900.
            const Amount cost = amountOrZero(she.books("Select M2 From Material Where MaterialCode='" + item + "'")[0]);
            EXPECT_GT(cost, Amount()) << item.toStdString();
            expectNear(valuesNow()[item] - before, cost * Amount(2), item.toUtf8());
        }
        // A chair takes the wood that has just come back, so its cost has to carry on into the
        // product. makes() checks that, or writes nothing if the materials are missing.
        makes(products.last(), "1");
        --m_year;
    }

    // Of both months and of the whole year, in the windows.
    void comparesReports() {
        // Has to come first, as the profit and the balance sheet are read from the ledger, and
        // would lack the carriers' bills.
        carriersAreOwed();
        const QString firstMonth = QString("%1/01/31").arg(m_year), nextMonth = QString("%1/02/01").arg(m_year);
        // The first period has an open start and the second an open end. They meet between the
        // months, so that what closes one has to open the other, and the second has to close like
        // the whole year.
        const Amount before = comparesPeriod({}, firstMonth).closing;
        const Period second = comparesPeriod(nextMonth, {});
        expectNear(second.opening, before, "stock between the months");
        const Period year = comparesPeriod({}, {});
        const Amount value = year.closing;
        expectNear(second.closing, value, "closing stock of the second month");
        Amount inStores;
        // All stores that had movements, also those beyond 101 and 102. The store is the third
        // field of the filter, which is why two empty ones come before it.
        for (const QString& store :
             she.books(QString("Select Distinct AnbarColCode From FactorRow Where FCountSign<>0 And SanadYear=%1")
                           .arg(m_year)))
            inStores += totalOf("ارزش موجودی", "Arzesh", {"", "", store});
        expectNear(inStores, value, "all stores");
        // Kept for seesTheOldYearsStock(), which looks at it from within the next year.
        m_closing = value;
        comparesBalance(value, year.result);
        comparesPieces();
        const std::optional<Amount> tax = taxInLedger();
        // Who isn't registered and never was can't have any VAT in the ledger. After a change the
        // older papers still have theirs, so the ledger may have some either way.
        EXPECT_TRUE(m_isRegistered || m_hasChanged || !tax);
        if (tax) expectNear(totalOf("گزارش مالیات ارزش افزوده", "Due"), *tax, "VAT");
    }

    // Called when the next year is open. What the old one closed with has to stand there as
    // opening stock, though nothing was carried over by hand.
    void seesTheOldYearsStock() { expectNear(profitAndLoss().at(openingStock), m_closing, "opening stock"); }

    // Whoever it is of. Over New Year nothing was moved.
    void looksAtTheShelves() {
        // Adds what papers have moved and what is unbilled, so goods of notes and on consignment
        // are there too. The pieces are kept as text, by store and item, and typed like that in
        // countsAllStores(). This needs the old year in m_year, and runs before the books are
        // carried over.
        m_shelves.clear();
        for (const QString& line : she.books(
                 QString("Select AnbarColCode,MaterialCode,Round(Sum(Pieces),3) From (Select AnbarColCode,MaterialCode,"
                         "FCountSign As Pieces From FactorRow Where SanadYear=%1 Union All Select "
                         "AnbarColCode,MaterialCode,Moved From UnbilledGoods Where SanadYear=%1) g Where AnbarColCode "
                         "In ('101','102') Group By AnbarColCode,MaterialCode")
                     .arg(m_year)))
            m_shelves[line.section(" | ", 0, 0)][line.section(" | ", 1, 1)] = line.section(" | ", 2);
    }

    void countsAllStores() {
        she.looks([&] {
            // The day before takesBack(), so that the returned goods don't come into this count.
            session().WorkingDate = QString("%1/01/02").arg(m_year + 1);
            // finds() sets the answer to no for its counts, so it is set again here each year.
            countQuestionsAnswer() = [] { return true; };
        });
        for (const auto& [store, pieces] : m_shelves) {
            QStringList items;
            she.opens("انبارگردانی").enters({"@Master.F1", store}).presses("F3");
            // The sheet lists the items itself, and what is typed has to follow its order and not
            // that of m_shelves.
            she.looks([&] { items = rowsOnTop({"MaterialCode"}); });
            qsizetype counted = 0;
            for (const QString& item : items) {
                // An item on the sheet that never moved in this store is counted as none. Where
                // less than none is left the field stays empty, and the row isn't expected in the
                // books.
                const QString there = pieces.contains(item) ? pieces.at(item) : QString("0");
                const bool isOwed = there.startsWith(u'-');  // made from goods that came later
                she.enters({"@Eini", isOwed ? QString() : there});
                counted += !isOwed;
            }
            leaves();
            // Each counted item has two rows, and their quantities come to zero, since what is on
            // the shelf is what the new year opened with. Three counted items give "6 | 0".
            EXPECT_EQ(
                she.books(
                    "Select Count(*),Sum(FCount) From FactorRow Where AType In (122,123) And FC7='1' And SanadYear=" +
                    QString::number(m_year + 1) + " And AnbarColCode='" + store + "'"),
                QStringList(QString("%1 | 0").arg(2 * counted)))
                << store.toStdString();
        }
    }

private:
    // Numbers of lines in the profit and loss report, by which profitAndLoss() keys its result.
    enum Line { openingStock = 5, closingStock = 11, grossProfit = 13, netProfit = 18 };
    struct Period {
        Amount opening, closing, result;
    };

    // Compares three reports of one period: the value of the stock at its end, the profit by item,
    // and profit and loss. An empty date leaves that side open. The figures are returned, so that
    // the caller can compare periods with each other.
    Period comparesPeriod(const QString& from, const QString& to) {
        SCOPED_TRACE((from + " to " + to).toStdString());
        const Amount value = totalOf("ارزش موجودی", "Arzesh", {to}), profit = totalOf("سود کالاها", "S1", {from, to});
        const std::map<int, Amount> lines = profitAndLoss({from, to});
        // The rows that were listed last, here those of the profit by item, are printed if a
        // comparison fails.
        SCOPED_TRACE(m_listed.join(u'\n').toStdString());
        // The closing stock stands in profit and loss with the opposite sign, as it lowers the
        // cost of what was sold.
        expectNear(-lines.at(closingStock), value, "closing stock");
        expectNear(lines.at(grossProfit), profit, "gross profit");
        return {lines.at(openingStock), value, lines.at(netProfit)};
    }

    // For figures that different reports round in their own ways. The difference may be 5 whatever
    // the size; where papers must not change a value, the maps are compared exactly instead.
    static void expectNear(Amount one, Amount other, const char* what) {
        EXPECT_NEAR(one.toDouble(), other.toDouble(), 5) << what;
    }

    std::map<int, Amount> profitAndLoss(const QStringList& period = {}) {
        QStringList rows;
        she.opens("سود و زیان").isIn("").enters(period).presses("Ctrl+Enter").isIn("سود و زیان").looks([&] {
            rows = rowsOnTop({"Line", "Mondeh"});
        });
        she.presses("Esc").isInMainWindow();
        std::map<int, Amount> lines;
        for (const QString& row : rows) lines[row.section(" | ", 0, 0).toInt()] = amountOrZero(row.section(" | ", 1));
        return lines;
    }

    // Both sides come to the same, by their lines as by their totals.
    void comparesBalance(Amount stock, Amount result) {
        // Numbers of lines in the balance sheet. Those at 9 and 14 are the totals of the two
        // sides.
        constexpr int stockLine = 8, assets = 9, resultLine = 13, otherSide = 14;
        QStringList rows;
        she.opens("ترازنامه").isIn("").enters({QString("%1/12/29").arg(m_year)}).presses("Ctrl+Enter").isIn("ترازنامه");
        she.looks([&] { rows = rowsOnTop({"Line", "Mondeh"}); });
        she.presses("Esc").isInMainWindow();
        SCOPED_TRACE(rows.join(u'\n').toStdString());
        std::map<int, Amount> lines;
        Amount side;
        // Goes down the report and adds up the rows until a total comes, which has to be the sum
        // of what stood above it. Then the sum starts again for the other side, so the order of
        // the rows matters.
        for (const QString& row : rows) {
            const int line = row.section(" | ", 0, 0).toInt();
            const Amount amount = amountOrZero(row.section(" | ", 1));
            if (line == assets || line == otherSide) {
                EXPECT_EQ(side, amount);
                side = {};
            } else {
                side += amount;
            }
            // Added and not set, so that several rows with one number count together.
            lines[line] += amount;
        }
        EXPECT_EQ(lines[assets], lines[otherSide]);
        // Exact, as both reports read the same ledger. The stock in the next line is compared with
        // the valuation and may differ a little.
        EXPECT_EQ(lines[resultLine], result);
        expectNear(lines[stockLine], stock, "stock in the balance sheet");
    }

    // The VAT that is owed, credit less debit, without entries that aren't in use or open the
    // year. The Having clause drops the row when there are none, so that no VAT at all differs
    // from VAT that comes to zero.
    std::optional<Amount> taxInLedger() {
        const QStringList tax =
            she.books(QString("Select Sum(IsNull(Bestankar,0)-IsNull(Bedehkar,0)) From Documents Where SubjectCode In "
                              "('304','107') And IsNull(NotUse,'')<>'1' And IsNull(AvalDoreh,'')='' And SanadYear=%1 "
                              "Having Count(*)>0")
                          .arg(m_year));
        return tax.isEmpty() ? std::nullopt : std::optional(amountOrZero(tax[0]));
    }

    // Older papers keep their VAT where it is, also when they are corrected, and what goes back follows them.
    void changesRegistration() {
        m_isRegistered = !m_isRegistered;
        // Stays set for good, because VAT from before the change remains in the books. The check
        // in comparesReports() is looser from then on.
        m_hasChanged = true;
        she.books(
            QString("Update Dictionary Set DicValue='%1' Where DicName='VatPercent'").arg(m_isRegistered ? 10 : 0));
    }

    // Opens a list through its filter, adds up one column and closes it again. The filter's texts
    // go into the fields in their order, and how many are needed differs from list to list.
    Amount totalOf(const QString& list, const QString& column, const QStringList& filter = {}) {
        she.opens(list).isIn("").enters(filter).presses("Ctrl+Enter").isIn(list);
        return totalOnTop(column);
    }

    // For a list that is already open. It leaves the rows in m_listed for the messages, until the
    // next list is read.
    Amount totalOnTop(const QString& column) {
        she.looks([&] { m_listed = rowsOnTop({"MaterialCode", column}); });
        she.presses("Esc").isInMainWindow();
        Amount total;
        for (const QString& row : m_listed) total += amountOrZero(row.section(" | ", 1));
        return total;
    }

    // Counts pieces instead of values: what came less what went in the item ledger, the list of
    // values, and the stock by store. The last has no filter window before it, so it is opened
    // here and not by totalOf().
    void comparesPieces() {
        const Amount pieces = totalOf("ارزش موجودی", "Mojodi");
        expectNear(totalOf("گردش کالا", "Bedehkar") - totalOf("گردش کالا", "Bestankar"), pieces, "item ledger");
        she.opens("موجودی انبارها").isIn("موجودی انبارها");
        expectNear(totalOnTop("Mojodi"), pieces, "stock by store");
    }

    void writes() {
        // `item` is something that is bought, `any` can be a product as well. Purchases take the
        // first and sales the second.
        const QString item = m_dice.oneOf(materials), any = m_dice.oneOf(goods);
        const QString few = m_dice.oneOf<QString>({"1", "2.5", "7"}),
                      many = m_dice.oneOf<QString>({"10", "33.3", "60"}),
                      cost = m_dice.oneOf<QString>({"60", "75", "100.5", "300"});
        if (m_dice.percent(50)) return tradesOtherwise(item, any, few, many, cost);
        // Kinds 0 and 1 buy, 2 takes back from a customer, 3 counts, 4 sells, 5 gives back to the
        // supplier, 6 moves, and 7 and 8 produce. Kinds 2 and 3 fall through to the move at the
        // end if the item never came.
        const int kind = m_dice.below(9);
        if (kind < 2) return trades("فاکتور خرید", "301001", item, many, cost);
        // Of goods that never came nobody knows the cost, and a list of profits leaves them out.
        if (kind == 2 && cameBefore(any)) return trades("برگشت از فروش", "103002", any, few, "900");
        if (kind == 3 && m_dice.percent(30)) return countsOverNight(item, few);
        if (kind == 3 && cameBefore(any)) {
            counts(any, few);
            if (m_dice.percent(50)) return;
            counts(any, few);  // on a second sheet, which alone can't be regretted
            return m_window.clear();
        }
        if (kind > 6) return makes(m_dice.oneOf(products), few);
        // Looks at the whole stock of store 101 and not at that of the day, since papers are
        // written out of order. A sale needs `any`, the others `item`.
        const bool areThere = held(kind == 4 ? any : item, "9", "101") >= amountOrZero(few);
        if (!areThere) return;  // else the window asks
        if (kind == 4) return trades("فاکتور فروش", "103002", any, few, "900");
        if (kind == 5) return trades("برگشت از خرید", "301001", item, few, cost);
        moves(item, few);
    }

    // By notes, on consignment, in cartons and dollars, with dates and discounts, from an invoice, and by other names.
    void tradesOtherwise(const QString& item, const QString& any, const QString& few, const QString& many,
                         const QString& cost) {
        // Worked out before the draw, for the cases that take goods out of store 101. Cases 17 and
        // 18, and 20 and 21, share their code and so come twice as often.
        const bool areThere = held(any, "9", "101") >= amountOrZero(few);
        switch (m_dice.below(23)) {
            case 0:
                return changesNothing([&] { hands("رسید کالا", "301001", item, many); });
            case 1:
                return changesNothing([&] { hands("حواله تحویل", "103002", any, few); });
            case 2:
                // Goods that only lie with a customer are still the shop's, so the value has to
                // stay the same. The same holds for receipts, delivery notes and goods of others,
                // until they are billed.
                if (areThere) changesNothing([&] { hands("امانی به مشتری", "103002", any, few, {}); });
                return;
            case 3:
                return changesNothing(
                    [&] { hands("امانی از دیگران", "301001", item, many, m_dice.oneOf<QString>({"101", "102"})); });
            case 4:
                return bills("خرید از رسید کالا", "301001", 40);
            case 5:
                return bills("فاکتور از حواله‌ها", "103002", 28);
            case 6:
                return fetches("فروش کالای امانی", "103002", 42);
            case 7:
                return changesNothing([&] { fetches("برگشت امانی از مشتری", "103002", 42); });
            case 8:
                return fetches("خرید کالای امانی", "301001", 221);
            case 9:
                return changesNothing([&] { fetches("پس دادن امانی دیگران", "301001", 221); });
            case 10:
                // One pack and two cartons of glue, with an expiry date and a batch, where other
                // purchases give a plain count.
                begins("فاکتور خرید").enters({"301001", "@MaterialCode", "100003", "@FCountK", "1", "@FCountB", "2"});
                she.enters({"@Fi", cost, "@FC8", "14060801", "B-1", "@MaterialCode"});
                return leaves();
            case 11:
                begins("فاکتور خرید").enters({"301001", "@Master.ExchangeName", "دالر", "500", "@MaterialCode", item});
                she.enters({"@FCount", many, "@FiEx", "0.15", "@MaterialCode"});
                return leaves();
            case 12:
                // Two rows, so that the 45 from F8 has to be spread over more than one item.
                begins("فاکتور خرید").enters({"301001", "@MaterialCode", item, "@FCount", many, "@Fi", cost});
                she.enters({"@MaterialCode", "100003", "@FCount", few, "@Fi", "50", "@MaterialCode"}).presses("F8");
                she.enters({"45"});
                return leaves();
            case 13:
                return returns(m_dice.percent(50));
            case 14:
                return corrects("فاکتور خرید", 11, "8", cost);
            case 15:
                return corrects("فاکتور فروش", 9, "-0.5", "950");
            case 16:
                // The one sale out of the second store; its stock is checked there, as `areThere`
                // is about store 101.
                if (held(any, "9", "102") < amountOrZero(few)) return;
                begins("فاکتور فروش").enters({"103002", "@MaterialCode", any, "@AnbarColCode", "102", "@FCount", few});
                she.enters({"@Fi", "900", "@MaterialCode"});
                return leaves();
            case 17:
            case 18:
                // The goods have to be there on that very day, too, and not just after later
                // purchases, for they leave and come back within it.
                if (areThere && cameBefore(any) && held(any, m_day, "101") >= amountOrZero(few))
                    changesNothing([&] { lends(any, few); });
                return;
            case 19:
                begins("فاکتور خرید").enters({"301001", "@MaterialCode", item, "@FCount", many, "@Fi", cost});
                // A purchase with a carrier's cost from the start. In cases 20 and 21 the cost is
                // added to an older one.
                she.clicks("Master.Hazineh").enters({"333"});
                return leaves();
            case 20:
            case 21:
                return carrierSendsHisBill(few);
            default:
                // Changes nothing but the name: rows of older papers go on under the new one, and
                // the reports still have to agree.
                she.books("Update Material Set MaterialName=MaterialName+'s' Where MaterialCode='" + any + "'");
        }
    }

    // To a fair, from where the goods come back, perhaps into the other store.
    void lends(const QString& item, const QString& count) {
        // Out by one paper and back by another on the same day. The price of 5000 is far from any
        // cost in this shop, and the caller expects the value to stay, so it must not count.
        begins("حواله انبار").enters({"@MaterialCode", item, "@FCount", count, "@MaterialCode"});
        leaves();
        begins("رسید انبار").enters({"@MaterialCode", item, "@AnbarColCode", m_dice.oneOf<QString>({"101", "102"})});
        she.enters({"@FCount", count, "@Fi", "5000", "@MaterialCode"});
        leaves();
        m_window.clear();  // the second paper alone can't be regretted
    }

    // More was bought than she typed, or less sold, at another price.
    void corrects(const QString& entry, int kind, const QString& more, const QString& price) {
        // The first row of the latest paper of this kind. Its other fields are joined to one text
        // that has to be empty: "40 | " is corrected, while "40 | 12" refers to another paper and
        // is left alone.
        const QStringList last =
            she.books(QString("Select Top 1 r.FCount,IsNull(r.FC17,'')+IsNull(r.FC20,'')+IsNull(h.F2,'') "
                              "From FactorRow r Join Factor h On h.FactorId=r.FactorId Where "
                              "r.SType=1 And r.AType=%1 And r.SanadYear=%2 Order By r.FactorNum "
                              "Desc,r.FacCode")
                          .arg(kind)
                          .arg(m_year));
        if (last.isEmpty() || !last[0].endsWith(" | ")) return;
        const Amount count = amountOrZero(last[0].section(" | ", 0, 0)) + amountOrZero(more);
        // A sale of 0.5 less 0.5 would leave nothing to sell, so it isn't corrected.
        if (count <= Amount()) return;
        // Opened without begins(), so m_window stays empty. Otherwise regrets() would delete the
        // whole older paper and not the correction.
        she.opens(entry).presses("Ctrl+End").enters({"@MaterialCode", "@FCount", count.text(), "@Fi", price});
        leaves();
    }

    // For any purchase of the year, perhaps once more, when half of the goods are sold.
    void carrierSendsHisBill(const QString& amount) {
        const QString purchases = QString("From Factor Where SType=1 And AType=11 And SanadYear=%1").arg(m_year);
        she.opens("فاکتور خرید").presses("Ctrl+End");
        // From the last purchase back by up to one less than there are, so with five of them four
        // steps reach the first. There is always one, as worksFor() begins with purchases.
        for (int back = m_dice.below(she.books("Select Count(*) " + purchases)[0].toInt()); back > 0; --back)
            she.presses("Ctrl+PgUp");
        she.clicks("Master.Hazineh").enters({amount + "00"});
        leaves();
    }

    // Each on the day of his purchase, so that both are of one month.
    void carriersAreOwed() {
        const QString ofYear = QString("SanadYear=%1 And ").arg(m_year);
        // The entries of an earlier call go first, so that they aren't there twice.
        she.books("Delete From Documents Where " + ofYear + "DocNote='carrier'");
        // Each text gives account, debit and credit: the cost is debited to 704 and credited to
        // 309, so the ledger stays balanced.
        for (const char* line : {"'704',Hazineh,0", "'309',0,Hazineh"})
            she.books(
                QString("Insert Into Documents (SanadYear,SanadNum,SanadDate,DocNote,SubjectCode,Bedehkar,Bestankar) "
                        "Select SanadYear,SanadNum,FactorDate,'carrier',%1 From Factor Where %2Hazineh<>0")
                    .arg(line, ofYear));
    }

    // For papers that move goods or note something without touching their worth. The comparison is
    // exact. The paper must not change m_day, or the two maps would be of different days.
    void changesNothing(const std::function<void()>& paper) {
        const auto before = valuesNow();
        paper();
        EXPECT_EQ(valuesNow(), before) << m_window.toStdString();
    }

    // Without a store: the window has it above the rows.
    void hands(const QString& entry, const QString& party, const QString& item, const QString& count,
               const QString& store = "101") {
        begins(entry).enters({party, "@MaterialCode", item});
        if (!store.isEmpty()) she.enters({"@AnbarColCode", store});
        she.enters({"@FCount", count, "@MaterialCode"});
        leaves();
    }

    void bills(const QString& entry, const QString& party, int notes) {
        // What is still unbilled, by item. The invoice is written with all open notes, so the sums
        // count and not the single notes.
        const QStringList open =
            she.books(QString("Select MaterialCode,Sum(Rest) From OpenNoteLines Where AType=%1 And "
                              "SanadYear=%2 Group By MaterialCode")
                          .arg(notes)
                          .arg(m_year));
        // Receipts, kind 40, bring goods and need no check. For delivery notes, everything has to
        // be there in store 101.
        const auto isThere = [&](const QString& line) {
            return notes == 40 || held(line.section(" | ", 0, 0), "9", "101") >= amountOrZero(line.section(" | ", 1));
        };
        if (open.isEmpty() || !std::ranges::all_of(open, isThere)) return;
        begins(entry)
            .enters({party})
            .presses("F3")
            .isIn("انتخاب حواله‌ها")
            .presses("Ctrl+A Enter")
            .isIn(entry);
        // Half of the time less is billed than was noted, and the rest stays open for a later
        // invoice.
        if (m_dice.percent(50)) she.enters({"@FCount", "0.5"});
        leaves();
    }

    void fetches(const QString& entry, const QString& party, int consigned) {
        // Of 42 and 221 the number chooses the view to look into. Without any consigned goods F3
        // would have nothing to fetch, so no window is opened.
        const char* view = consigned == 42 ? "ConsignedWithCustomers" : "ConsignedByOthers";
        if (she.books(QString("Select Count(*) From %1 Where SanadYear=%2").arg(view).arg(m_year))[0] == "0") return;
        begins(entry).enters({party}).presses("F3");
        if (m_dice.percent(50)) she.enters({"@FCount", "0.5"});
        leaves();
    }

    void returns(bool isSale) {
        // Invoices up to this day that nothing came back from yet. A return has the kind of its
        // invoice plus one, 10 or 12, and names the invoice in FC17. So no invoice is returned
        // twice, and no more comes back than was sold or bought.
        const QStringList numbers = she.books(
            QString(
                "Select Distinct r.FactorNum From FactorRow r Where r.SType=1 And r.AType=%1 And r.SanadYear=%2 And "
                "r.FactorDate<='%3' And Not Exists (Select b.FacCode From FactorRow b Where b.AType=%1+1 And "
                "b.FC17=Cast(r.FactorNum As nvarchar(20)) And b.SanadYear=r.SanadYear)")
                .arg(isSale ? 9 : 11)
                .arg(m_year)
                .arg(m_day));
        if (numbers.isEmpty()) return;
        const QString entry = isSale ? "برگشت از روی فاکتور فروش" : "برگشت از روی فاکتور خرید";
        begins(entry).presses("F3").isIn("").enters({m_dice.oneOf(numbers)}).isIn(entry).enters({"@FCount", "0.5"});
        leaves();
    }

    // A paper that was entered by mistake leaves nothing behind.
    void regrets(const std::map<QString, Amount>& before) {
        // Deletes the last paper of the window, which has to be the one just written. Methods that
        // write two papers that belong together clear m_window for this reason. The value of every
        // item has to be exactly as before.
        SCOPED_TRACE((m_day + u' ' + m_window).toStdString());
        she.opens(m_window).presses("Ctrl+End Shift+Del").reads("حذف").presses("Y").isIn(m_window).presses("Esc");
        she.isInMainWindow();
        EXPECT_EQ(valuesNow(), before);
    }

    // Asks for arrivals up to m_day, in any year. What has come only later has no cost yet on this
    // day.
    bool cameBefore(const QString& item) {
        return she.books(QString("Select Count(*) From FactorRow Where AType In (11,14,113) And MaterialCode='%1' And "
                                 "FactorDate<='%2'")
                             .arg(item, m_day))[0] != "0";
    }

    // What is sold or comes back on the same day does so behind the productions and counts, at another cost then.
    bool othersFollow() {
        return she.books("Select Count(*) From FactorRow Where AType In (9,10,12) And FactorDate='" + m_day + "'")[0] !=
               "0";
    }

    // Goods of earlier papers that had moved only after a count of this day or a later one, as she has said.
    Amount cameAfterCounts(const QString& item) {
        return amountOrZero(
            she.books(QString("Select IsNull(Sum(FCountSign),0) From FactorRow Where MaterialCode='%1' And "
                              "FactorDate<='%2' And AnbarColCode='101' And FactorId In (Select FactorId From Factor "
                              "Where MovedAfter>='%2')")
                          .arg(item, m_day))[0]);
    }

    // Without a day or store it counts everything: "9" sorts behind all dates and "%" matches
    // every store. It can be negative, when goods were sold or used on a day before others came.
    Amount held(const QString& item, const QString& until = "9", const QString& store = "%") {
        return amountOrZero(
            she.books(QString("Select IsNull(Sum(FCountSign),0) From FactorRow Where MaterialCode='%1' And "
                              "FactorDate<='%2' And AnbarColCode Like '%3'")
                          .arg(item, until, store))[0]);
    }

    // Remembers the window for regrets(). Who opens an older paper or a production uses
    // she.opens() instead.
    Bookkeeper& begins(const QString& window) { return she.opens(m_window = window); }
    // As she writes a paper, whatever its day: what was counted before is right, and the goods moved after it. The same
    // quantity comes more than once, some of a corrected purchase came back, and an item is counted on a second sheet.
    void leaves() {
        // Parts of the questions that may come up here. Other words end the loop without an
        // answer, so an unexpected question isn't confirmed along with them.
        static const QStringList expected{"شمرده شده", "دو بار به حساب", "با مبلغ پیشین", "برگهٔ دیگری"};
        she.presses("Ctrl+S");
        // The questions can follow one another, so the top window is read again after each answer,
        // until it has none of these texts.
        for (QString words;;) {
            she.looks([&] { words = wordsIn(topWindow()); });
            const auto asked =
                std::ranges::find_if(expected, [&](const QString& text) { return words.contains(text); });
            if (asked == expected.end()) break;
            she.reads(*asked).presses("Y");
        }
        she.presses("Esc").isInMainWindow();
    }

    void trades(const QString& entry, const QString& party, const QString& item, const QString& count,
                const QString& price) {
        begins(entry).enters({party, "@MaterialCode", item, "@FCount", count, "@Fi", price, "@MaterialCode"});
        leaves();
    }

    // The value is that of all stores together, so a move leaves it exactly as it was.
    void moves(const QString& item, const QString& count) {
        const auto before = valuesNow();
        begins("انتقال بین انبارها").enters({"101", "102", "@MaterialCode", item, "@FCount", count, "@MaterialCode"});
        leaves();
        EXPECT_EQ(valuesNow(), before);
    }

    // A few less than the books have, or many more.
    void counts(const QString& item, const QString& few) {
        const auto before = valuesNow();
        // If less than none is there on this day, the missing goods have no settled price yet
        // under the moving average.
        const bool isOwed = held(item, m_day) < Amount();  // at an average that isn't known yet, see makes()
        // With 2.5 the count is 2.5 below the books or 50 above them.
        const Amount difference = m_dice.percent(50) ? amountOrZero(few) * Amount(20) : -amountOrZero(few);
        begins("انبارگردانی").enters({"@MaterialCode", item});
        // The books of store 101 can have less than the difference, or less than none, but nobody
        // counts fewer than zero.
        finds(std::max(held(item, m_day, "101") + difference, Amount()));
        // What the sheet itself says that the difference is worth: found goods count up, missing
        // ones down. The newest paper is the sheet, as it was saved just now.
        const Amount found = amountOrZero(
            she.books("Select IsNull(Sum(Case AType When 122 Then Price Else -Price End),0) From FactorRow "
                      "Where AType In (122,123) And FactorId=(Select Max(FactorId) From Factor)")[0]);
        // Nothing is compared when the sheet has no value, as for a count that agrees with the
        // books. With the moving average, sales and returns of the same day and goods still owed
        // would change the price behind the count.
        if (!found.isZero() && (m_valuation != 3 || (!othersFollow() && !isOwed)))
            expectNear(valuesNow()[item] - before.at(item), found, "missing or found goods");
    }

    void finds(Amount count) {
        // All goods of notes are billed already, says she, and others had moved before she counted.
        she.looks([] { countQuestionsAnswer() = [] { return false; }; });
        she.enters({"@Eini", count.text()});
        leaves();
    }

    // On a sheet of the evening before, when more has come already. What other papers say of the next day is still to
    // come.
    void countsOverNight(const QString& item, const QString& few) {
        // The sheet is saved without any counts, to be filled in on the next day.
        begins("انبارگردانی").presses("F3");
        leaves();
        // The 10 are those of the purchase that follows, which have come when she counts. With 40
        // in the books and 2.5 missing, `there` is 50 and the count 47.5.
        const Amount there = held(item, m_day, "101") - cameAfterCounts(item) + Amount(10),
                     count = std::max(there - amountOrZero(few), Amount());
        // Day 09 becomes 10, and 28 becomes 29, which both months have. From here on the values
        // are those of the next day.
        m_day = m_day.chopped(2) + QString::number(m_day.right(2).toInt() + 1).rightJustified(2, '0');
        she.looks([&] { session().WorkingDate = m_day; });
        trades("فاکتور خرید", "301001", item, "10", "80");
        const Amount inBooks = held(item, m_day, "101");
        she.opens("انبارگردانی").presses("Ctrl+End").enters({"@MaterialCode"});
        // The sheet lists many items, so the cursor goes down as many rows as there are above the
        // one that is counted.
        qsizetype above = 0;
        she.looks([&] { above = rowsOnTop({"MaterialCode"}).indexOf(item); });
        for (; above > 0; --above) she.presses("Down");
        finds(count);
        const QString laterCounts = "Select Count(*) From FactorRow Where Eini<>0 And MaterialCode='" + item +
                                    "' And FactorDate='" + m_day + "'";
        // The difference between count and shelf goes into the books, unless the item was already
        // counted on the next day. Then that count decides, and this one changes nothing after it.
        const Amount changed = she.books(laterCounts)[0] == "0" ? count - there : Amount();  // a later count holds
        // Compared with what the books had, since other papers of the next day may be in them that
        // weren't on the shelf yet. In the example above, 50 in the books become 47.5.
        EXPECT_EQ(held(item, m_day, "101").text(), (inBooks + changed).text());
        m_window.clear();  // the sheet alone can't be regretted
    }

    // The materials' value goes into the product; at the last price that may change what is there of it already.
    void makes(const QString& product, const QString& count) {
        // Without enough of every material in store 101 nothing is written. Seven tables need 21
        // of wood and 10.5 of iron.
        for (const QString& need :
             she.books("Select MaterialCode,FCount From Analyze Where FactorNum=0 And MahsoulCode='" + product + "'"))
            if (held(need.section(" | ", 0, 0), "9", "101") <
                amountOrZero(need.section(" | ", 1)) * amountOrZero(count))
                return;
        SCOPED_TRACE((m_day + u' ' + product + u' ' + count).toStdString());
        const auto before = valuesNow();
        // Its first arrival prices what was sold or found before.
        const bool isFirst = !held(product, m_day).isZero() && (before.at(product) <= Amount() || !cameBefore(product));
        // Opened without begins(), so a production is never deleted by regrets().
        she.opens("تولید کالا");
        if (m_dice.percent(30)) she.presses("Up").enters({"102"});
        she.enters({product, count}).presses("F3");
        leaves();
        const auto after = valuesNow();
        Amount lost;
        bool isOwed = false;
        // All materials are added up and not just those of the recipe: the others have to
        // contribute nothing. One that is below zero on this day makes the average uncertain, and
        // the checks below take that into account.
        for (const QString& item : materials) {
            lost += before.at(item) - after.at(item);
            isOwed |= held(item, m_day) < Amount();
        }
        const QString cost = "Select SumFactor From Factor Where FactorId=(Select Max(FactorId) From Factor)";
        // A sale or return on the same day is valued after the production, so the difference
        // between the two maps would have its change in it too.
        const bool isLast = !othersFollow();
        // The average of what hasn't come yet isn't known on that day.
        if (isLast && (m_valuation != 3 || !isOwed)) expectNear(lost, amountOrZero(she.books(cost)[0]), "materials");
        // What the materials lose, the product gains. That doesn't hold for valuation 9, where a
        // new price also counts for older pieces, nor for a first arrival, which prices pieces
        // already sold.
        if (m_valuation != 9 && !isFirst && !isOwed && isLast)
            expectNear(after.at(product) - before.at(product), lost, "product");
        // Opens the production again and saves it as it is. Its cost must not be worked out
        // differently the second time, so all values have to be the same.
        she.opens("تولید کالا").presses("Ctrl+End");
        leaves();
        EXPECT_EQ(valuesNow(), after) << "saved untouched";
    }

    // Goes by m_day, so a map from before can only be compared as long as that day stays.
    std::map<QString, Amount> valuesNow() {
        std::map<QString, Amount> values;
        she.looks([&] { values = valuesAt(m_day); });
        return values;
    }

    Bookkeeper& she;
    const int m_valuation;
    // The registration as it is now. m_hasChanged says that it was once another, and is never
    // reset.
    bool m_isRegistered, m_hasChanged = false;
    Dice m_dice;
    int m_year = 0;
    QString m_day, m_window;  // of the paper that was written last
    QStringList m_listed, m_soldOut;
    Amount m_closing;                                         // of the year before
    std::map<QString, std::map<QString, QString>> m_shelves;  // pieces by store and item
};

// The parameter is the valuation of the stock, which the setup writes into the books.
class StockYears : public testing::TestWithParam<int> {};

// SUITE_STOCK_PAPERS and SUITE_STOCK_SEED let it go on for longer, and otherwise.
TEST_P(StockYears, TellTheSameOfTheStockEverywhere) {
    const int papers = wanted("SUITE_STOCK_PAPERS", 10), seed = wanted("SUITE_STOCK_SEED", 1);
    // The start depends on both numbers, so that other seeds turn it round: with seed 1, valuation
    // 0 begins registered, as 1 is odd, and 3 and 9 begin without.
    const bool isRegistered = (seed + GetParam()) % 2 == 1;
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) { hasGoodsAndRecipes(she, GetParam(), isRegistered); });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        // A currency is active since the setup, and the rates of the day come up first. They are
        // saved as they are, to get to the main window.
        she.isIn("نرخ امروز ارزها").presses("Ctrl+S Esc").isInMainWindow();
        Shop shop(she, GetParam(), isRegistered, unsigned(seed));
        // Two years, so that the second works on stock that was carried over, and can change the
        // registration.
        for (int year = firstYear; year < firstYear + 2; ++year) {
            shop.worksFor(papers, year);
            shop.sellsOut();
            shop.comparesReports();
            // The last look at the old year. Its stock is counted again in the new one, before
            // takesBack() moves anything there.
            shop.looksAtTheShelves();
            const QString next = QString::number(year + 1);
            // The new year is made first and then entered. The three calls below already write and
            // read in it, while m_year is still the old one.
            carriesOver(she).reads(next).presses("Enter");
            changesTo(she, next);
            shop.seesTheOldYearsStock();
            shop.countsAllStores();
            shop.takesBack();
        }
        // After both years, the books as a whole must have no faults, besides the reports
        // agreeing.
        she.looks([] { EXPECT_EQ(bookFaults(), QStringList()); });
    });
}

// Each valuation is a suite of its own, so that its name shows in the results and it can be run
// alone. makes() and counts() compare with 3 and 9, so these numbers can't change here only.
INSTANTIATE_TEST_SUITE_P(FirstInFirstOut, StockYears, testing::Values(0));
INSTANTIATE_TEST_SUITE_P(MovingAverage, StockYears, testing::Values(3));
INSTANTIATE_TEST_SUITE_P(LastPurchase, StockYears, testing::Values(9));

}  // namespace
