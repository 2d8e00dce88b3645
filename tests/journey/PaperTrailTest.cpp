// Months by chance, with customers and a supplier: orders are delivered in parts, invoices come back in parts and
// beside goods of none, receipts and cheques pay one, several or whichever, cheques bounce, dollars are paid at another
// rate, goods get other names and orders other customers. Cheques of both sides come back and go out again while a
// colleague corrects them. A new year comes in the middle, and is carried over again. Whatever happened, a customer's
// open invoices are what he owes, an order is open by what wasn't delivered, and the open cheques make up the balances
// of their accounts.
#include "catalog/DmHesab.h"
#include "driver/ByChance.h"
#include "driver/Years.h"
#include "posting/settling/OpenInvoices.h"
#include "posting/settling/OpenPapers.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QSet>
#include <QWidget>

#include <map>

namespace {

// One row of a paper. `count` is what the paper says, `left` what can still be delivered or come
// back of it, and the difference is what already has. For an order of 10 with 3.5 delivered they
// are 10 and 6.5.
struct Line {
    QString item;
    int price;
    double left;
    // A row starts wholly open unless a count is given.
    double count = left;
    int id = 0, ordered = 0;  // of an order's line, and of what was delivered of it
};

struct Paper {
    int number;
    QString customer;
    QList<Line> lines;
    // The number of the paper it was made from: an order for an invoice, an invoice for a return.
    // It is 0 for one typed by hand and -1 for an invoice made from notes, which correctsInvoice
    // and dropsRow leave alone.
    int order = 0;
    int besides = 0;  // what goods of no invoice that came back with it cost, with VAT
};

// The windows and kinds of its papers.
struct Trade {
    QString orders, deliveries, invoices, returns, returnPapers;
    int ordered, billed, returned;
};

// Whoever has a code under 301 is a supplier, and everyone else counts as a customer. The same
// works thus serve both sides, with other windows and other kinds of paper.
const Trade& tradeWith(const QString& party) {
    static const Trade sales{
        "سفارش فروش", "فاکتور از سفارش", "فاکتور فروش", "برگشت از روی فاکتور فروش", "برگشت از فروش", 39, 9, 10},
        purchases{"سفارش به تامین‌کننده",
                  "خرید از سفارش",
                  "فاکتور خرید",
                  "برگشت از روی فاکتور خرید",
                  "برگشت از خرید",
                  16,
                  11,
                  12};
    return party.startsWith("301") ? purchases : sales;
}

struct Cheque {
    QString number, customer, due;
    int amount;
};

// Does the works of a shop at its windows and keeps its own record of them. `compares` holds this
// record and the ledger against the program's views of what is open. A work must change the record
// just as it changes the books, or later checks fail for a reason that lies here.
class Shop : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    using Work = void (Shop::*)();

    // Each paper is one work drawn from the list, so a work that is listed twice comes twice as
    // often.
    void worksOn(int papers, const QList<Work>& works) {
        doesAndCompares(papers, [&] { (this->*dice.oneOf(works))(); });
    }

    static QList<Work> all() {
        return {&Shop::takesOrder,
                &Shop::takesOrder,
                &Shop::changesCustomer,
                &Shop::sellsForMoney,
                &Shop::takesDollars,
                &Shop::delivers,
                &Shop::delivers,
                &Shop::sells,
                &Shop::takesBack,
                &Shop::takesBack,
                &Shop::takesCash,
                &Shop::settlesAGroup,
                &Shop::takesCheque,
                &Shop::chequeFails,
                &Shop::renames,
                &Shop::givesNote,
                &Shop::givesNote,
                &Shop::billsNotes,
                &Shop::billsNotes,
                &Shop::takesFromBoth,
                &Shop::correctsCash,
                &Shop::typesAgain,
                &Shop::typesAgain,
                &Shop::correctsInvoice,
                &Shop::correctsInvoice,
                &Shop::dropsRow,
                &Shop::dropsRow,
                &Shop::correctsOrder,
                &Shop::correctsOrder,
                &Shop::correctsNote,
                &Shop::takesDollarGoodsBack,
                &Shop::changesHerMind,
                &Shop::correctsReturn,
                &Shop::correctsReturn};
    }
    // She does these in the old year too, after its orders and notes were copied into the new one.
    // None of them changes an order or a note in the record, so the copies stay true.
    static QList<Work> thatNeedNoOrder() {
        return {&Shop::sells,         &Shop::takesBack,           &Shop::takesCash,    &Shop::takesCheque,
                &Shop::settlesAGroup, &Shop::takesFromBoth,       &Shop::correctsCash, &Shop::typesAgain,
                &Shop::takesDollars,  &Shop::takesDollarGoodsBack};
    }
    // Orders and notes came along, so there is something to deliver and to bill.
    static QList<Work> inTheNewYear() {
        return thatNeedNoOrder() << &Shop::delivers << &Shop::delivers << &Shop::givesNote << &Shop::billsNotes
                                 << &Shop::chequeFails << &Shop::chequeFails << &Shop::correctsInvoice
                                 << &Shop::dropsRow;
    }

    static QList<Work> onceItIsCarriedAgain() {
        return inTheNewYear() << &Shop::takesForLastYear << &Shop::takesForLastYear << &Shop::takesForLastYear;
    }

    // Also for the old year once its cheques have been carried over: cheques are added there, but
    // none is moved.
    static QList<Work> withNewCheques() {
        return {&Shop::sells, &Shop::takesCheque, &Shop::takesCheque, &Shop::issuesCheque, &Shop::registersCheque};
    }
    static QList<Work> withCheques() {
        return withNewCheques() << &Shop::chequeFails << &Shop::collectsWhatIsCorrected
                                << &Shop::collectsWhatIsCorrected << &Shop::ourChequeMoves << &Shop::ourChequeMoves
                                << &Shop::ourChequeMoves;
    }

    // Open orders go along. Papers begin anew there.
    void opensNewYear() {
        // Cheques of the register that still wait are posted first, so that their entries are in
        // the old year's books before these are carried over.
        postsRegister();
        m_there.orders = m_here.orders;
        // The new year knows only the rest. An order of 10 with 7 delivered goes on as one of 3
        // with nothing sent, which correctsOrder counts on.
        for (Paper& order : m_there.orders)
            for (Line& line : order.lines) line.count = line.left;
        m_there.notes = m_here.notes;
        carriesOver(she).reads("1406").presses("Enter");
    }

    // There are just two years, so a change is a swap of their records, and `year` must be the one
    // she isn't in. Cheques and what the rates gave are kept outside these records and stay. The
    // check follows at once, before any new work.
    void changes(const QString& year) {
        changesTo(she, year);
        std::swap(m_here, m_there);
        says("in " + year);
        compares();
    }

    void compares() override {
        QStringList expected, found;
        // One text for each open row, in the form in which `books` gives its rows, with " | "
        // between the cells.
        for (const Paper& order : std::as_const(m_here.orders))
            for (const Line& line : order.lines)
                if (line.left > 0)
                    expected << QStringLiteral("%1 | %2 | %3 | %4 | %5")
                                    .arg(order.number)
                                    .arg(order.customer, line.item)
                                    .arg(line.price)
                                    .arg(line.left);
        expected.sort();
        found = she.books(
            "Select l.FactorNum,f.SubjectCode,l.MaterialCode,r.Fi,l.Rest From OpenOrderLines l Join FactorRow r On "
            "r.FacCode=l.FacCode Join Factor f On f.FactorId=l.FactorId");
        found.sort();
        EXPECT_EQ(found, expected);

        // What each account stands at, without regard to the side. Entries whose NotUse is '1' are
        // left out, and balances up to 0.5 count as none.
        const auto balances = [&](const char* accounts) {
            return she.books(
                QStringLiteral("Select SubjectCode,Abs(Sum(Bedehkar)-Sum(Bestankar)) From Documents Where %1 And "
                               "IsNull(NotUse,'')<>'1' Group By SubjectCode Having "
                               "Abs(Sum(Bedehkar)-Sum(Bestankar))>0.5 Order By 1")
                    .arg(accounts));
        };
        // Account 104009 is left out because registersCheque puts cheques there that are in no
        // cheque paper. It is held against the register itself further down.
        EXPECT_EQ(she.books("Select FC7,Sum(Price) From ChequeRows Group By FC7 Order By 1"),
                  balances("SubjectCode>='104' And SubjectCode<'106' And SubjectCode<>'104009'"));
        EXPECT_EQ(she.books("Select FC7,Sum(Price) From ChequeRowsP Group By FC7 Order By 1"),
                  balances("SubjectCode Like '302%'"));
        // Bounced cheques lie in account 104002, with their customer in FC10. Customers whose
        // bounces add up to 0 are dropped, as they have no row on the other side.
        EXPECT_EQ(she.books("Select SubjectCode,Sum(Bounced) From BouncedCheques Group By SubjectCode "
                            "Having Sum(Bounced)<>0 Order By 1"),
                  she.books("Select FC10,Sum(Price) From ChequeRows Where FC7='104002' Group By FC10 Order By 1"));
        EXPECT_EQ(she.books("Select F11,Sum(F10) From HCheck Where F30>0 Group By F11"),
                  balances("SubjectCode='104009'"));

        // billsNotes puts a 0 here merely by asking for an item that was never noted. IsNull makes
        // the view's answer a 0 as well, where a sum of no rows would be null.
        for (const auto& [mark, rest] : m_here.notes)
            EXPECT_EQ(
                she.books(
                    "Select IsNull(Sum(l.Rest),0) From OpenNoteLines l Join Factor f On f.FactorId=l.FactorId Where "
                    "f.SubjectCode='" +
                    mark.first + "' And l.MaterialCode='" + mark.second + "'"),
                QStringList{QString::number(rest)});

        // What came back in parts, by weight and with its VAT and discount, is the whole amount.
        for (const Paper& invoice : std::as_const(m_here.invoices)) {
            // Only an invoice of which nothing is left can be checked this way. For one that came
            // back in part, its share of VAT and discount would have to be reckoned here.
            if (std::ranges::any_of(invoice.lines, [](const Line& line) { return line.left > 0; })) continue;
            const Trade& trade = tradeWith(invoice.customer);
            // Adds the amount of the invoice and takes off those of its returns, which are found
            // by FC17 in their rows. And binds before Or, so the invoice's number is asked of the
            // first kind alone.
            const QStringList rest = she.books(
                QStringLiteral("Select Sum(Case AType When %2 Then C1 Else -C1 End) From Factor Where AType=%2 "
                               "And FactorNum=%1 Or AType=%3 And FactorId In (Select r.FactorId From "
                               "FactorRow r Where r.FC17='%1')")
                    .arg(invoice.number)
                    .arg(trade.billed)
                    .arg(trade.returned));
            // Goods of no invoice make a return dearer than what it returns. Two of 100003 at 500
            // cost 1,100 with VAT, so the sum must then be -1,100 rather than 0.
            int besides = 0;
            for (const Paper& back : std::as_const(m_here.returns))
                if (back.order == invoice.number && back.customer == invoice.customer) besides += back.besides;
            EXPECT_EQ(rest, QStringList{QString::number(-besides)}) << invoice.number;
        }

        std::map<QString, double> owed;
        for (const QString& row :
             she.books("Select SubjectCode,Sum(Bedehkar)-Sum(Bestankar) From Documents Where SubjectCode Like "
                       "'103%' And SubjectCode<>'103001' And IsNull(NotUse,'')<>'1' Group By SubjectCode"))
            owed[row.section(" | ", 0, 0)] += row.section(" | ", 1).toDouble();
        // Copied before the bounced cheques are added below, because a customer's balance is
        // compared without them.
        const std::map<QString, double> booked = owed;
        for (const QString& row : she.books("Select FC10,Price From ChequePlaces Where FC7='104002'"))
            owed[row.section(" | ", 0, 0)] += row.section(" | ", 1).toDouble();
        QStringList due, aged;
        // Customers who paid too much owe nothing and have no row. Aged debts go by the ledger and
        // the bounced cheques, while the messages also take in m_ratesGave: dollars paid above an
        // invoice's rate credit the customer with more than they pay off.
        for (const auto& [code, balance] : owed) {
            if (balance > 0) aged << code + " | " + QString::number(balance, 'f', 0);
            if (const double debt = balance + m_ratesGave[code]; debt > 0)
                due << code + " | " + QString::number(debt, 'f', 0);
        }
        EXPECT_EQ(
            she.books("Select SubjectCode,Sum(C5) From AgedDebts Where SubjectCode<>'103001' Group By SubjectCode "
                      "Order By SubjectCode"),
            aged);
        if (m_rates.size() < 2) {  // of several the view knows only which was first
            EXPECT_EQ(she.books("Select SubjectCode,Balance From DebtMessages Order By SubjectCode"), due);
        }
        she.looks([&] {
            for (const auto& [code, customer] : saleInvoices(DmHesab().connection(), session().ActiveYear)) {
                Amount open;
                for (const SaleInvoice& invoice : customer.invoices) open += invoice.open;
                // Nothing can be open below 0, so a customer who paid too much has 0 here, while
                // the balance on the next line may be negative.
                EXPECT_NEAR(open.toDouble(), std::max(owed[code] + m_ratesGave[code], 0.0), 0.5) << code.toStdString();
                EXPECT_NEAR(customer.balance().toDouble(), booked.at(code) + m_ratesGave[code], 0.5)
                    << code.toStdString();
            }
        });

        const QStringList
            purchases = she.books("Select FactorNum From Factor Where AType=11 And SubjectCode='301001'"),
            credit = she.books(
                "Select IsNull(Sum(Bestankar)-Sum(Bedehkar),0) From Documents Where SubjectCode='301001' And "
                "IsNull(NotUse,'')<>'1'");
        // The supplier's purchases are checked against a limit only: together they may be open by
        // no more than the ledger owes him, give or take 0.5.
        she.looks([&] {
            const OpenPapers papers(DmHesab().connection(), session().ActiveYear, {"301001"});
            Amount open;
            for (const QString& number : purchases) open += papers.find("301001", 11, number).value();
            EXPECT_LE(open.toDouble(), std::max(credit.first().toDouble(), 0.0) + 0.5);
        });
        endsIfTheBooksDiffer();
    }

private:
    static QStringList customers() { return {"103002", "103003"}; }
    static QStringList parties() { return customers() << "301001"; }

    QString nameOf(const QString& customer) {
        return she.books("Select SubjectName From Subject Where SubjectCode='" + customer + "'").first();
    }

    // One item may stand on two lines, at two prices.
    QList<Line> lines() {
        // Prices run from 133 to 433. correctsInvoice types 533 to 933, so the first corrected
        // price of a row always differs.
        QList<Line> lines;
        for (int count = dice.between(1, 3); count > 0; --count) {
            lines << Line{dice.oneOf<QString>({"100001", "100002"}), 100 * dice.between(1, 4) + 33,
                          dice.oneOf<double>({2.0, 3.5, 7.0, 10.0})};
            // One count serves all papers, so a row is found again by its id even where the same
            // item stands on two rows.
            lines.last().id = m_nextLine++;
        }
        return lines;
    }

    void types(const QList<Line>& lines) {
        for (const Line& line : lines)
            she.enters({"@MaterialCode", line.item, "@FCount", QString::number(line.left), "@Fi",
                        QString::number(line.price), "@MaterialCode"});
    }

    void takesOrder() {
        Paper order{0, dice.oneOf(parties()), lines()};
        she.opens(tradeWith(order.customer).orders).enters({order.customer});
        types(order.lines);
        leaves();
        order.number = lastNumber(tradeWith(order.customer).ordered);
        m_here.orders << order;
        says(QStringLiteral("order %1 of %2").arg(order.number).arg(order.customer));
    }

    void sells() {
        Paper invoice{0, dice.oneOf(parties()), lines()};
        she.opens(tradeWith(invoice.customer).invoices).enters({invoice.customer});
        types(invoice.lines);
        // The discount isn't in the record. It shows once all of the invoice has come back, since
        // the amounts must then cancel out with it included.
        if (dice.percent(50)) she.presses("F8").enters({"37"});  // a discount
        leaves();
        invoice.number = lastNumber(tradeWith(invoice.customer).billed);
        m_here.invoices << invoice;
        says(QStringLiteral("invoice %1 of %2").arg(invoice.number).arg(invoice.customer));
    }

    // F3 asks for the number in a window of its own, and the entry must be in front again before
    // anything else is typed.
    void fetches(const QString& entry, int number) {
        she.presses("F3").isIn("").enters({QString::number(number)}).isIn(entry);
    }

    // All that is left of it, or less of one line.
    Paper takesFrom(Paper& source, const QString& entry) {
        // Makes an invoice from an order or a return from an invoice. It lowers `left` in the
        // source and answers with the new paper, whose rows name theirs by id. An answer without
        // rows means that the paper was deleted again, so callers must look at the rows before
        // they ask for its number.
        she.opens(entry);
        fetches(entry, source.number);
        Paper taken{0, source.customer, {}, source.number};
        bool isFirst = true;
        for (Line& line : source.lines) {
            if (line.left <= 0) continue;
            double count = line.left;
            // Only the first open row may be taken in part, and exchange sees to it that the dice
            // are thrown for no other.
            if (std::exchange(isFirst, false) && dice.percent(60)) {
                count = std::min(line.left, dice.oneOf<double>({0.5, 1, 1.5}));
                she.enters({"@FCount", QString::number(count)});
            }
            taken.lines << Line{
                .item = line.item, .price = line.price, .left = count, .id = m_nextLine++, .ordered = line.id};
            line.left -= count;
        }
        if (entry == tradeWith(source.customer).returns && dice.percent(30)) {
            const Line other{"100003", 100 * dice.between(1, 90), double(dice.between(1, 3))};
            she.enters({"@MaterialCode"});
            // One step down for each fetched row leads to the empty one behind them.
            for (qsizetype row = 0; row < taken.lines.size(); ++row) she.presses("Down");
            types({other});
            // The 1.1 is the VAT of 10 that opensTheShop sets, and the 0.5 rounds to whole rials:
            // 3 at 700 make 2,310.
            taken.besides = int(other.price * other.count * 1.1 + 0.5);
        }
        leaves();
        if (dice.percent(80)) return taken;

        // The deletion must give back what the rows took. Each of them was just copied from a row
        // of the source, so the search always finds it and its answer can be used without a check.
        she.opens(entry).presses("Ctrl+End Shift+Del").reads("حذف").presses("Y").presses("Esc").isInMainWindow();
        for (const Line& back : std::as_const(taken.lines))
            std::ranges::find(source.lines, back.ordered, &Line::id)->left += back.left;
        says("made and deleted:");
        return {};
    }

    Paper* anyOf(QList<Paper>& papers) {
        // The answer points into the list itself, so that works change the record through it, and
        // it holds only until something is added to that list. Callers must check it for null,
        // which means that nothing is open.
        QList<Paper*> open;
        for (Paper& paper : papers)
            if (std::ranges::any_of(paper.lines, [](const Line& line) { return line.left > 0; })) open << &paper;
        return dice.oneOf(open);
    }

    void delivers() {
        Paper* order = anyOf(m_here.orders);
        if (!order) return;
        Paper invoice = takesFrom(*order, tradeWith(order->customer).deliveries);
        if (invoice.lines.isEmpty()) return;
        invoice.number = lastNumber(tradeWith(invoice.customer).billed);
        m_here.invoices << invoice;
        says(QStringLiteral("invoice %1 from order %2").arg(invoice.number).arg(order->number));
    }

    void takesBack() {
        Paper* invoice = anyOf(m_here.invoices);
        if (!invoice) return;
        Paper back = takesFrom(*invoice, tradeWith(invoice->customer).returns);
        if (back.lines.isEmpty()) return;
        back.number = lastNumber(tradeWith(invoice->customer).returned);
        m_here.returns << back;
        says(QStringLiteral("return of invoice %1, and of others for %2").arg(invoice->number).arg(back.besides));
    }

    void correctsReturn() {
        if (m_here.returns.isEmpty()) return;
        Paper& back = m_here.returns[dice.below(m_here.returns.size())];
        const Trade& trade = tradeWith(back.customer);
        const int index = dice.below(back.lines.size());
        Line& line = back.lines[index];
        // A sale and a purchase may have the same number, so the customer has to match as well.
        const auto invoice = std::ranges::find_if(m_here.invoices, [&](const Paper& one) {
            return one.number == back.order && one.customer == back.customer;
        });
        if (invoice == m_here.invoices.end()) return;
        const auto from = std::ranges::find(invoice->lines, line.ordered, &Line::id);
        if (from == invoice->lines.end()) return;
        // At most what came back already and what is still out. Of 7 sold with 2 back that is 5 +
        // 2, so a draw of 100 becomes 7, and `left` of the invoice falls by 5 to 0.
        const double count = std::min(from->left + line.count, dice.oneOf<double>({0.5, 1, 1.5, 100}));
        opensLine(trade.returnPapers, trade.returned, back.number, index);
        she.enters({"@FCount", QString::number(count)}).presses("Ctrl+S Esc").isInMainWindow();
        from->left -= count - line.count;
        line.count = count;
        says(QStringLiteral("return %1 of invoice %2: %3 is now %4")
                 .arg(back.number)
                 .arg(back.order)
                 .arg(line.item)
                 .arg(count));
    }

    // The first row of the last invoice is deleted, and typed again behind the others.
    void typesAgain() {
        if (m_here.invoices.isEmpty()) return;
        Paper& invoice = m_here.invoices.last();
        const Trade& trade = tradeWith(invoice.customer);
        // changesHerMind leaves an invoice outside the list too, and in both cases the last one in
        // the window would be the wrong one to change.
        if (invoice.number != lastNumber(trade.billed)) return;  // one for dollars
        const QStringList rows =
            she.books(QStringLiteral("Select MaterialCode,FCount,Fi From FactorRow Where SType=1 And "
                                     "AType=%1 And FactorNum=%2 Order By FacCode")
                          .arg(trade.billed)
                          .arg(invoice.number));
        const QStringList cells = rows.first().split(" | ");
        she.opens(trade.invoices).presses("Ctrl+End").enters({"@MaterialCode"});
        she.presses("Ctrl+Del").reads("حذف").presses("Y");
        // Of three rows two are left after the deletion, and two steps from the first lead behind
        // them to an empty one.
        for (qsizetype row = 1; row < rows.size(); ++row) she.presses("Down");
        she.enters({"@MaterialCode", cells[0], "@FCount", cells[1], "@Fi", cells[2], "@MaterialCode"});
        leaves();
        // The record must keep the order of the rows on the paper, because opensLine is given
        // their places.
        std::ranges::rotate(invoice.lines, invoice.lines.begin() + 1);
        says(QStringLiteral("typed a row of invoice %1 again").arg(invoice.number));
    }

    // What an invoice's line delivers of its order; none if it came from none.
    Line* orderedLine(const Paper& invoice, const Line& line) {
        // The id tells which row it is. The customer isn't compared, since changesCustomer may
        // have given the order to another one after the delivery.
        for (Paper& order : m_here.orders)
            for (Line& each : order.lines)
                if (order.number == invoice.order && each.id == line.ordered) return &each;
        return nullptr;
    }

    // Its quantity, and its price while nothing came back of it.
    void correctsInvoice() {
        if (m_here.invoices.isEmpty()) return;
        Paper& invoice = m_here.invoices[dice.below(m_here.invoices.size())];
        if (invoice.order < 0) return;
        const Trade& trade = tradeWith(invoice.customer);
        const int index = dice.below(invoice.lines.size());
        Line& line = invoice.lines[index];
        Line* const order = orderedLine(invoice, line);
        // Not below what came back, and not above what the order allows. If 3.5 of 10 ordered were
        // delivered, the limit is 3.5 + 6.5, and a draw of 8 puts 8 on the invoice and leaves 2
        // open in the order. Without an order the limit is 20.
        const double back = line.count - line.left, most = order ? line.count + order->left : 20,
                     count = std::min(most, back + dice.oneOf<double>({0.5, 1, 3.5, 8}));
        opensLine(trade.invoices, trade.billed, invoice.number, index);
        she.enters({"@FCount", QString::number(count)});
        if (back == 0 && dice.percent(40)) {
            const int price = 100 * dice.between(5, 9) + 33;
            line.price = price;
            she.enters({"@Fi", QString::number(price)});
        }
        leaves();
        if (order) order->left -= count - line.count;
        line.left = count - back;
        line.count = count;
        says(QStringLiteral("invoice %1: %2 has now %3 for %4")
                 .arg(invoice.number)
                 .arg(line.item)
                 .arg(count)
                 .arg(line.price));
    }

    void dropsRow() {
        if (m_here.invoices.isEmpty()) return;
        Paper& invoice = m_here.invoices[dice.below(m_here.invoices.size())];
        const int index = dice.below(invoice.lines.size());
        const Line line = invoice.lines[index];
        // An invoice keeps at least one row, and a row of which something came back must stay, as
        // the return refers to it.
        if (invoice.order < 0 || invoice.lines.size() < 2 || line.left < line.count) return;
        const Trade& trade = tradeWith(invoice.customer);
        opensLine(trade.invoices, trade.billed, invoice.number, index);
        she.presses("Ctrl+Del").reads("حذف").presses("Y").presses("Ctrl+S Esc").isInMainWindow();
        if (Line* const order = orderedLine(invoice, line)) order->left += line.count;
        invoice.lines.removeAt(index);
        says(QStringLiteral("invoice %1 without %2 for %3").arg(invoice.number).arg(line.item).arg(line.price));
    }

    // Never below what was delivered.
    void correctsOrder() {
        if (m_here.orders.isEmpty()) return;
        Paper& order = m_here.orders[dice.below(m_here.orders.size())];
        const Trade& trade = tradeWith(order.customer);
        const int index = dice.below(order.lines.size());
        Line& line = order.lines[index];
        // A draw of 0 closes the row at what was sent.
        const double sent = line.count - line.left, count = sent + dice.oneOf<double>({0, 0.5, 4});
        // With nothing sent and a draw of 0 the row would order nothing, so it is left as it is.
        if (count <= 0) return;
        opensLine(trade.orders, trade.ordered, order.number, index);
        she.enters({"@FCount", QString::number(count)}).presses("Ctrl+S Esc").isInMainWindow();
        line.left = count - sent;
        line.count = count;
        says(QStringLiteral("order %1: %2 for %3 has now %4")
                 .arg(order.number)
                 .arg(line.item)
                 .arg(line.price)
                 .arg(count));
    }

    QString invoiceOf(const QString& customer) {
        // The list has an entry from the start, so there is something to draw even for a customer
        // without invoices.
        QStringList numbers{""};
        for (const Paper& invoice : std::as_const(m_here.invoices))
            if (invoice.customer == customer) numbers << QString::number(invoice.number);
        return dice.oneOf(numbers);
    }

    void takesCash() {
        const QString customer = dice.oneOf(customers()), invoice = invoiceOf(customer);
        she.opens("دریافت نقد")
            .enters({customer, "@Price", QString::number(dice.between(1, 40) * 100), "@FC5", invoice});
        leaves();
        // Remembers that the last receipt is a plain one, which correctsCash may then change.
        m_here.lastCash = customer;
        says("cash of " + customer + " for invoice " + invoice);
    }

    void correctsCash() {
        if (m_here.lastCash.isEmpty()) return;
        she.opens("دریافت نقد").presses("Ctrl+End");
        if (dice.percent(30)) {
            she.presses("Shift+Del").reads("حذف").presses("Y");
            // The receipt that is last now may be one for dollars, so none is corrected until
            // another plain one is taken.
            m_here.lastCash.clear();
        } else {
            she.enters({"@Price", QString::number(dice.between(1, 40) * 100)}).presses("Ctrl+S");
        }
        she.presses("Esc").isInMainWindow();
        says("corrected the last cash");
    }

    void takesFromBoth() {
        she.opens("دریافت گروهی");
        for (const QString& customer : customers())
            she.enters({"@SubjectCode", customer, "@Price", QString::number(dice.between(1, 9) * 100), "@SubjectCode"});
        leaves();
        says("cash of both");
    }

    void givesNote() {
        const QString customer = dice.oneOf(customers());
        she.opens("حواله تحویل").enters({customer});
        for (const Line& line : lines()) {
            she.enters({"@MaterialCode", line.item, "@FCount", QString::number(line.left), "@MaterialCode"});
            m_here.notes[{customer, line.item}] += line.left;
        }
        leaves();
        says("note for " + customer);
    }

    void correctsNote() {
        // The record keeps only sums by customer and item, so the last note and its first row are
        // looked up in the books.
        const QStringList last = she.books(
            "Select Top 1 f.SubjectCode,r.MaterialCode,r.FCount From FactorRow r Join Factor f On "
            "f.FactorId=r.FactorId Where r.AType=28 Order By f.FactorNum Desc,r.FacCode");
        if (last.isEmpty()) return;
        const QStringList cells = last.first().split(" | ");
        she.opens("حواله تحویل").presses("Ctrl+End").enters({"@FCount", QString::number(cells[2].toDouble() + 1.5)});
        leaves();
        m_here.notes[{cells[0], cells[1]}] += 1.5;
        says("more on the last note of " + cells[0]);
    }

    // One row an item; of the first one sometimes less.
    void billsNotes() {
        const QString customer = dice.oneOf(customers());
        if (m_here.notes[{customer, "100001"}] + m_here.notes[{customer, "100002"}] <= 0) return;
        she.opens("فاکتور از حواله‌ها")
            .enters({customer})
            .presses("F3")
            .isIn("انتخاب حواله‌ها")
            .presses("Ctrl+A Enter");
        she.isIn("فاکتور از حواله‌ها");
        if (dice.percent(60)) she.enters({"@FCount", "0.5"});
        leaves();
        Paper invoice{lastNumber(9), customer, {}, -1};
        // Notes are typed without prices, so the rows are read back from the saved invoice, with
        // the prices it got there. What it bills is then taken off the notes.
        for (const QString& row :
             she.books(QStringLiteral("Select MaterialCode,Fi,FCount From FactorRow Where SType=1 And AType=9 And "
                                      "FactorNum=%1 Order By FacCode")
                           .arg(invoice.number))) {
            const QStringList cells = row.split(" | ");
            invoice.lines << Line{cells[0], cells[1].toInt(), cells[2].toDouble()};
            invoice.lines.last().id = m_nextLine++;
            m_here.notes[{customer, cells[0]}] -= cells[2].toDouble();
        }
        m_here.invoices << invoice;
        says(QStringLiteral("invoice %1 of notes").arg(invoice.number));
    }

    void takesCheque() {
        // Numbers run on through customers' cheques, our own and those of the register, so each
        // number belongs to one cheque.
        const Cheque cheque{QString::number(m_nextCheque++), dice.oneOf(customers()),
                            dice.oneOf<QString>({"1405/11/10", "1405/12/28", "1406/02/10"}), dice.between(1, 40) * 100};
        const QString invoice = invoiceOf(cheque.customer);
        she.opens("دریافت چک")
            .enters({cheque.customer, "@FC16", cheque.number, cheque.due, "@Price", QString::number(cheque.amount),
                     "@FC5", invoice});
        leaves();
        m_cheques << cheque;
        says("cheque " + cheque.number + " of " + cheque.customer + " for invoice " + invoice);
    }

    // Some of them had been passed on, some are given back to who wrote them.
    void chequeFails() {
        if (m_cheques.isEmpty()) return;
        // The cheque leaves the record at once, since each way below ends with a bounce.
        const Cheque cheque = m_cheques.takeAt(dice.below(m_cheques.size()));
        // Of 100 cheques about 40 are passed on first, 24 are collected first and 36 bounce
        // straight away.
        if (dice.percent(40)) {
            she.opens("خرج چک")
                .enters({"301001", "@Master.ChequeNo", cheque.number})
                .presses("Ctrl+S Esc")
                .isInMainWindow();
            says("passed on cheque " + cheque.number);
            compares();
        } else if (dice.percent(40)) {
            she.opens("وصول چک").enters({cheque.number}).presses("Ctrl+S Esc").isInMainWindow();
            says("collected cheque " + cheque.number);
            compares();
        }
        she.opens("برگشت خوردن چک").enters({cheque.number}).presses("Ctrl+S Esc").isInMainWindow();
        says("bounced cheque " + cheque.number);
        compares();
        // Half of them stay bounced, and `compares` then adds them to what the customer owes.
        if (dice.percent(50)) return;
        she.opens("پس دادن چک")
            .enters({cheque.customer, "@Master.ChequeNo", cheque.number})
            .presses("Ctrl+S Esc")
            .isInMainWindow();
        says("cheque given back " + cheque.number);
    }

    // What she reads back is what she collects then.
    void collectsWhatIsCorrected() {
        if (m_cheques.isEmpty()) return;
        const int index = dice.below(m_cheques.size());
        const QString number = m_cheques[index].number;
        const QStringList receipt = she.books(
            "Select h.RasidNum From FactorRow r Join Factor h On h.FactorId=r.FactorId "
            "Where r.SType=3 And r.AType=1 And r.FC16='" +
            number + "'");
        if (receipt.isEmpty()) return;  // last year's
        she.opens("وصول چک").enters({number});
        // The amount changes while the window already has the cheque. All the places that hold it
        // rise by 100 together, debit and credit alike, so that the books still agree with one
        // another and only the open window is behind.
        she.books(QStringLiteral("Update Documents Set Bedehkar=Bedehkar+100 Where RasidNum=%1 And Bedehkar>0 "
                                 "Update Documents Set Bestankar=Bestankar+100 Where RasidNum=%1 And Bestankar>0 "
                                 "Update FactorRow Set Price=Price+100 Where SType=3 And AType=1 And FC16='%2' "
                                 "Update Factor Set C1=C1+100 Where RasidNum=%1")
                      .arg(receipt.first(), number));
        // The first save is answered with the cheque's number instead of going through. The cheque
        // stays in m_cheques after this, to be collected below or moved by a later work.
        she.presses("Ctrl+S").reads(number).presses("Enter").isIn("وصول چک").presses("Esc").reads("ذخیره").presses("Y");
        says("corrected cheque " + number);
        compares();
        if (dice.percent(50)) return;
        she.isInMainWindow().opens("وصول چک").enters({number}).presses("Ctrl+S Esc").isInMainWindow();
        m_cheques.removeAt(index);
        says("collected it");
    }

    void issuesCheque() {
        m_issued << Cheque{QString::number(m_nextCheque++), "301001", dice.oneOf<QString>({"1405/12/28", "1406/02/10"}),
                           dice.between(1, 40) * 100};
        issues(m_issued.last()).presses("Esc").isInMainWindow();
        says("issued cheque " + m_issued.last().number);
    }

    Bookkeeper& issues(const Cheque& cheque) {
        // Stops right after the save, because the callers expect different answers: none for a new
        // number, a question for one that was issued before.
        return she.opens("صدور چک")
            .enters({cheque.customer, "@FC16", cheque.number, cheque.due, "@Price", QString::number(cheque.amount)})
            .presses("Ctrl+S");
    }

    // The bank pays it, or the supplier gives it back and gets it again.
    void ourChequeMoves() {
        if (m_issued.isEmpty()) return;
        const int index = dice.below(m_issued.size());
        const Cheque cheque = m_issued[index];
        const bool isPaid = dice.percent(40);
        she.opens("پاس شدن چک ما");
        // The window starts on paying, which needs the number alone. Two steps up lead to giving
        // back, which asks for the supplier first.
        if (!isPaid) she.presses("Up Up").enters({cheque.customer, "@Master.ChequeNo"});
        she.enters({cheque.number}).presses("Ctrl+S Esc").isInMainWindow();
        says((isPaid ? "paid cheque " : "got back cheque ") + cheque.number);
        // A paid cheque makes no more moves and leaves the record. One that is issued again stays
        // for further rounds.
        if (isPaid) return m_issued.removeAt(index);
        compares();
        // The number is in the books already, so the program asks, and Y issues it nonetheless.
        issues(cheque).reads("ثبت شده").presses("Y").isIn("صدور چک").presses("Esc").isInMainWindow();
        says("issued it again");
    }

    // Its own account takes these, since the cheque papers know nothing of them.
    void registersCheque() {
        QString today;
        she.looks([&] { today = session().WorkingDate; });
        she.opens("دفتر چک").presses("Ctrl+N").isIn("چک‌های جدید دفتر چک");
        she.enters({QString::number(m_nextCheque++), "1406/05/10", QString::number(dice.between(1, 40) * 100), "950",
                    "@F14", today, "@F11", "104009"});
        she.presses("Ctrl+S Esc").isIn("دفتر چک").presses("Esc").isInMainWindow();
        says("registered a cheque");
        // A cheque that isn't posted now goes with the next posting, since postsRegister takes all
        // at once.
        if (dice.percent(70)) postsRegister();
    }

    void postsRegister() {
        // opensNewYear comes here in trails without registersCheque too, where the register is
        // empty and there is nothing to post.
        if (she.books("Select IDMCheck From MCheck").isEmpty()) return;
        she.opens("دفتر چک").presses("Ctrl+A F5 Esc").isInMainWindow();
        says("posted the register");
    }

    void sellsForMoney() {
        const int rate = dice.oneOf<int>({500'000, 500'000, 600'000});
        m_rates << rate;
        const QString customer = dice.oneOf(customers());
        she.opens("فاکتور فروش")
            .enters({customer, "@Master.ExchangeName", "دالر", QString::number(rate), "@MaterialCode", "100001",
                     "@FCount", "10", "@FiEx", "10"});
        leaves();
        // Here `price` is the rate and `left` the dollars still owed: 10 pieces at 10 dollars with
        // VAT make 110. They have a list of their own because the other works take `left` for a
        // quantity of goods.
        m_here.forDollars << Paper{lastNumber(9), customer, {{"", rate, 110}}};
        says(QStringLiteral("invoice %1 in dollars").arg(m_here.forDollars.last().number));
    }

    void takesDollars() {
        Paper* invoice = anyOf(m_here.forDollars);
        if (!invoice) return;
        const int rate = dice.oneOf<int>({480'000, 500'000, 530'000});
        const double paid = std::min(invoice->lines[0].left, dice.oneOf<double>({30, 50, 100}));
        she.opens("دریافت نقد")
            .enters({invoice->customer, "@Master.ExchangeName", "دالر", QString::number(rate), "@PriceEx",
                     QString::number(paid), "@FC5", QString::number(invoice->number)});
        leaves();
        invoice->lines[0].left -= paid;
        // correctsCash types a plain price, which doesn't belong on a receipt for dollars.
        m_here.lastCash.clear();
        // 50 dollars at 530,000 on an invoice at 500,000 credit 1,500,000 more than they pay off.
        // A lower rate than the invoice's makes this negative.
        m_ratesGave[invoice->customer] += paid * (rate - invoice->lines[0].price);
        says(QStringLiteral("%1 dollars at %2 for invoice %3").arg(paid).arg(rate).arg(invoice->number));
    }

    // Each once, in its currency.
    void takesForLastYear() {
        // Pays one carried invoice at a time and does nothing once all of them have been paid.
        for (const QString& row : she.books("Select SubjectCode,InvoiceNum,Amount,AmountEx From CarriedInvoice")) {
            const QStringList cells = row.split(" | ");
            if (m_paidLater.contains(cells[1])) continue;
            m_paidLater << cells[1];
            const double dollars = cells[3].toDouble();
            she.opens("دریافت نقد").enters({cells[0]});
            if (dollars >= 1) {
                // Whole dollars, at most 20 and never more than is open: 15.5 gives 15.
                const double paid = std::floor(std::min(dollars, 20.0)), rate = 530'000;
                she.enters({"@Master.ExchangeName", "دالر", QString::number(rate), "@PriceEx", QString::number(paid)});
                // The invoice's rate is its amount over its dollars. With 55,000,000 for 110 it is
                // 500,000, so 20 dollars at 530,000 credit 600,000 more than they pay off.
                m_ratesGave[cells[0]] += paid * (rate - cells[2].toDouble() / dollars);
            } else {
                she.enters({"@Price", "300"});
            }
            she.enters({"@FC5", cells[1]}).presses("Ctrl+S Esc").isInMainWindow();
            m_here.lastCash.clear();
            says("paid for " + row);
            return;
        }
    }

    void takesDollarGoodsBack() {
        Paper* invoice = anyOf(m_here.forDollars);
        if (!invoice || invoice->lines[0].left < 30) return;
        const QString entry = tradeWith(invoice->customer).returns;
        she.opens(entry);
        fetches(entry, invoice->number);
        she.enters({"@FCount", "1"}).presses("Ctrl+S Esc").isInMainWindow();
        // One of the ten pieces costs 10 dollars and 1 of VAT, so 11 dollars are no longer owed.
        invoice->lines[0].left -= 11;
        says(QStringLiteral("return of 11 dollars of invoice %1").arg(invoice->number));
    }

    // The wrong order first, then another one in its place.
    void changesHerMind() {
        // Both may be the same order. If anything is open, both are found, so testing the first is
        // enough.
        Paper *wrong = anyOf(m_here.orders), *order = anyOf(m_here.orders);
        if (!wrong || tradeWith(wrong->customer).billed != tradeWith(order->customer).billed) return;
        const Trade& trade = tradeWith(order->customer);
        she.opens(trade.deliveries);
        fetches(trade.deliveries, wrong->number);
        // Fetching anew asks about the unsaved rows. Those of `wrong` were never saved, so its
        // record stays as it was.
        she.presses("F3").reads("ذخیره نشده").presses("Y").isIn("").enters({QString::number(order->number)});
        she.isIn(trade.deliveries).presses("Ctrl+S Esc").isInMainWindow();
        // The whole order is delivered. Its invoice isn't put into the record, so no later work
        // corrects it or takes it back.
        for (Line& line : order->lines) line.left = std::min(line.left, 0.0);
        says(QStringLiteral("invoice of order %1, not %2").arg(order->number).arg(wrong->number));
    }

    void settlesAGroup() {
        const QString customer = dice.oneOf(customers());
        QStringList papers = she.books("Select DocNote From SettlingLines Where SubjectCode='" + customer +
                                       "' And (AType=9 And SType=1 Or IsNull(Tick,'')='' And AType=1)");
        if (papers.size() < 2) return;
        papers = dice.shuffled(papers).first(2);
        she.opens("تسویه فاکتورها").enters({customer});
        const QString group = QString::number(dice.between(1, 3));
        for (const QString& paper : std::as_const(papers)) she.goesTo("DocNote", paper).enters({"@Tick3", group});
        leaves();
        says("group " + group + " of " + papers.join(" and "));
    }

    void renames() {
        const QString name = QStringLiteral("name %1").arg(m_nextName++);
        // The name is changed straight in the books. The record and the checks go by codes, so a
        // new name must make no difference to them.
        if (dice.percent(50))
            she.books("Update Material Set MaterialName='" + name + "' Where MaterialCode='100001'");
        else
            she.books("Update Subject Set SubjectName='" + name + "' Where SubjectCode='103002'");
        says("new " + name);
    }

    void changesCustomer() {
        if (m_here.orders.isEmpty()) return;
        // If the last order in the record is a customer's, it is also the last one in the window
        // for sales. Invoices already made from it keep their customer, since each paper has its
        // own copy.
        Paper& order = m_here.orders.last();
        if (!customers().contains(order.customer)) return;
        order.customer = order.customer == "103002" ? "103003" : "103002";
        she.opens("سفارش فروش")
            .presses("Ctrl+End Up")
            .enters({"", order.customer})
            .presses("Ctrl+S Esc")
            .isInMainWindow();
        says(QStringLiteral("order %1 is another's").arg(order.number));
    }

    struct Papers {  // of one year
        QList<Paper> orders, invoices, returns, forDollars;
        std::map<std::pair<QString, QString>, double> notes;  // what each customer got of each item without an invoice
        QString lastCash;                                     // "" if it was dollars
    };
    Papers m_here, m_there;
    QList<Cheque> m_cheques, m_issued;
    QSet<int> m_rates;
    QStringList m_paidLater;
    std::map<QString, double> m_ratesGave;  // what customers' dollars were worth beyond the invoices' rate
    // Rows count from 1 because `ordered` uses 0 for a row that was made from no other.
    int m_nextCheque = 551, m_nextName = 1, m_nextLine = 1;
};

void opensTheShop(Bookkeeper& she) {
    // The works count on this VAT: the 1.1 in takesFrom and the 110 and 11 dollars of the currency
    // invoices.
    she.isInMainWindow().books("Update Dictionary Set DicValue='10' Where DicName='VatPercent'");
    she.isInMainWindow().books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('UseSettling','UseCurrencies','UseDocumentLinks','UseSupplierOrders')");
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','tea','kg',80,100,'10'),"
        "('100002','rice','kg',50,90,'10'),('100003','pot','',50,90,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode,Mobile) Values ('103002','Reza','103','1'),('103003','Mina','103','2'),"
        "('301001','Mehr','301',''),('104009','Register','104','')");
    // Each of the three items begins the year with 9,999 pieces at 50, which makes 499,950.
    she.books(
        "Insert Into FactorRow (SanadYear,SType,AType,FactorNum,FactorDate,AnbarColCode,MaterialCode,FCount,FCountSign,Fi,Price) "
        "Select 1405,1,114,1,'1405/01/01','101',MaterialCode,9999,9999,50,499950 From Material Where MaterialCode Like '10000_'");
    she.books(
        "Update ExchangeBasic Set Active=1,ExchangeCodeNow=500000,ExchangeCode=500000 Where ExchangeName=N'دالر'");
}

class PaperTrail : public testing::TestWithParam<int> {};

// SUITE_TRAIL_PAPERS and SUITE_TRAIL_SEED let it go on for longer, and otherwise.
TEST_P(PaperTrail, WhatIsOpenIsWhatIsOwed) {
    worksInShop(opensTheShop, [](Bookkeeper& she) {
        Shop shop(she, unsigned(GetParam()));
        shop.worksOn(wanted("SUITE_TRAIL_PAPERS", 50), Shop::all());
        shop.opensNewYear();
        shop.changes("1406");
        shop.worksOn(12, Shop::inTheNewYear());
        shop.changes("1405");
        shop.worksOn(8, Shop::thatNeedNoOrder());
        // The record isn't copied a second time. That is right only because the works done in 1405
        // since the first time leave its orders and notes alone.
        carriesOverAgain(she).reads("1406").presses("Enter");
        shop.changes("1406");
        shop.worksOn(8, Shop::onceItIsCarriedAgain());
    });
}

TEST_P(PaperTrail, OpenChequesMakeUpTheirAccounts) {
    worksInShop(opensTheShop, [](Bookkeeper& she) {
        Shop shop(she, unsigned(GetParam()));
        shop.worksOn(wanted("SUITE_TRAIL_PAPERS", 25), Shop::withCheques());
        shop.opensNewYear();
        shop.changes("1406");
        shop.worksOn(8, Shop::withCheques());
        shop.changes("1405");
        shop.worksOn(6, Shop::withNewCheques());
        carriesOverAgain(she).reads("1406").presses("Enter");
        shop.changes("1406");
        shop.worksOn(10, Shop::withCheques());
    });
}

// Range leaves out its end, so the seeds are this one and the next, 1 and 2 if nothing else is
// wanted.
const int firstSeed = wanted("SUITE_TRAIL_SEED", 1);
INSTANTIATE_TEST_SUITE_P(Seeds, PaperTrail, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
