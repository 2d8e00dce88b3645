// Two years of a distributor by chance: representatives sell, customers change hands, goods come back, an invoice turns
// out to be another one's, two customers were one, and the old year is corrected when the new one has begun.
// What each has sold and earned, and what his customers owe, is reckoned here, too.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <map>

namespace {

// Plays two years of trade through the program's windows and keeps books of its own beside them.
// Distributor draws a piece of work, has the Bookkeeper type it, and notes the same in the Year it
// belongs to. Every few steps compares() reckons sales, commissions and debts from these notes and
// holds them against the program's lists. The notes must follow each thing typed, in the same
// order, since who is proposed for a customer depends on what was sold before. At the change of
// years takesOver() does for the notes what the carrying over does for the books.
const QMap<QString, int> prices{{"100001", 1000}, {"100002", 500}, {"100003", 70}};

// One item on a paper. Commission is kept per piece, while the windows take it for the whole line.
struct Line {
    QString item;
    int count, commission;  // of one piece
    // What can still come back. It starts as the full count when a line is made without it:
    // Line{"100001", 5, 20} has 5 left.
    int left = count;

    int price() const { return count * prices[item]; }
};

// A sale or a return. The number is 0 until the paper is saved, because the program gives it. A
// return of no invoice keeps 0 in invoice, so corrections of a sale don't touch it.
struct Paper {
    int number;
    QString customer, agent;
    QList<Line> lines;
    int invoice = 0;  // that a return was taken from

    int sum() const {
        int sum = 0;
        for (const Line& line : lines) sum += line.price();
        return sum;
    }
};

struct Year {
    std::map<QString, QString> own, carried;  // the representative that a customer's account names; of the year before
    QList<Paper> sales, returns;              // as they were written
    std::map<QString, int> owedBefore, paid;

    // Who is proposed for a customer: the one in his account, else the one of his last sale this
    // year that names any, else the one carried over. If 103004 has none of his own and bought
    // from 002 and then from 003, it is 003. When that last sale is deleted, it is 002 again.
    QString agentOf(const QString& customer) {
        if (!own[customer].isEmpty()) return own[customer];
        // Backwards, as the latest sale decides. The index is signed, so that it can pass 0 and
        // end the loop, also when there are no sales.
        for (qsizetype index = sales.size() - 1; index >= 0; --index)
            if (sales[index].customer == customer && !sales[index].agent.isEmpty()) return sales[index].agent;
        return carried[customer];
    }
    // With 500 from the year before, 300 paid, a sale of 1000 and a return of 140, he owes 1060.
    // It gets negative when he has paid more than he bought.
    int owed(const QString& customer) {
        int sum = owedBefore[customer] - paid[customer];
        for (const Paper& sale : sales)
            if (sale.customer == customer) sum += sale.sum();
        for (const Paper& back : returns)
            if (back.customer == customer) sum -= back.sum();
        return sum;
    }
};

class Distributor {
public:
    // The same representatives that the test writes into the accounts; the other customers begin
    // without one. They are noted for 1405, the year that m_year starts with.
    Distributor(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), dice(seed) {
        now().own = {{"103002", "001"}, {"103003", "002"}};
    }

    // Makes this the current year for the books and the notes alike. Each work writes to now(), so
    // a change of m_year without the program's own change of year would part them.
    void worksFor(int steps, int year) {
        using Work = void (Distributor::*)();
        // What stands here twice is drawn twice as often.
        static const QList<Work> works{
            &Distributor::sells,         &Distributor::sells,       &Distributor::delivers,
            &Distributor::handsOver,     &Distributor::handsOver,   &Distributor::takesBack,
            &Distributor::takesBack,     &Distributor::takesAny,    &Distributor::takesCash,
            &Distributor::correctsAgent, &Distributor::deletesSale, &Distributor::correctsCount};
        m_year = year;
        she.looks([&] { session().WorkingDate = QString("%1/01/05").arg(year); });
        for (int step = 0; step < steps; ++step) {
            // A work may find no fitting sale and do nothing. Then the trace shows no text,
            // instead of that of the step before.
            m_done.clear();
            (this->*dice.oneOf(works))();
            // Set after the work, since only then is it known what was done. It goes with the
            // failures of the comparison below.
            SCOPED_TRACE(QString("step %1 of %2: %3").arg(step).arg(year).arg(m_done).toStdString());
            // After every third step and after the last: of 12 steps, those with the indices 2, 5,
            // 8 and 11.
            if (step % 3 == 2 || step + 1 == steps) compares();
            // Once books and notes differ, each later step would only repeat the failure.
            if (testing::Test::HasFailure()) return;
        }
    }

    // One customer was entered twice. The account that stays has its own representative.
    void mergesTwins() {
        const QString twin = "103004", stays = "103002";
        she.opens("حساب‌ها").presses("Enter Enter").goesTo("SubjectCode", "103").presses("Enter");
        she.goesTo("SubjectCode", twin).presses("F9 Up Up Enter").isIn("انتقال").enters({stays});
        she.reads("تکراری").presses("Y").isIn("حساب‌ها").presses("Esc").isInMainWindow();
        // From now on nobody sells to the twin, and his papers and payments count for the account
        // that stays. The papers keep their representatives. What was owed from the year before
        // isn't moved, so this belongs in the first year, which has none.
        m_customers.removeOne(twin);
        for (QList<Paper>* papers : {&now().sales, &now().returns})
            for (Paper& paper : *papers)
                if (paper.customer == twin) paper.customer = stays;
        now().paid[stays] += now().paid[twin];
        compares();
    }

    // The year's end as the next one takes it over, also when it was corrected since.
    void takesOver() {
        // Making the next year's entry doesn't move the old one: a std::map keeps its references
        // valid while it grows.
        Year &old = now(), &next = m_years[m_year + 1];
        // Only the first time. Later the new year may have hand-overs of its own, which a second
        // taking over must not undo.
        if (next.own.empty()) next.own = old.own;
        for (const QString& customer : m_customers) {
            // Written anew each time, so that corrections of the old year arrive in the new one.
            next.owedBefore[customer] = old.owed(customer);
            // Needed only for a customer without a representative of his own: if 003 sold to him
            // last, the new year begins with 003. For the others it stays empty.
            next.carried[customer] = old.own[customer].isEmpty() ? old.agentOf(customer) : QString();
        }
    }

private:
    Year& now() { return m_years[m_year]; }

    // The number of the paper just saved is the highest of its kind, so this has to be asked right
    // after saving. The callers use 9 for sales, 10 for returns and 39 for orders.
    int lastNumber(int kind) {
        return she.books(QString("Select Max(FactorNum) From Factor Where SType=1 And AType=%1").arg(kind))
            .first()
            .toInt();
    }

    QList<Line> lines() {
        QList<Line> lines;
        // Taken from a shuffled list, so no item stands on a paper twice.
        for (const QString& item : dice.shuffled(prices.keys()).first(dice.between(1, 2)))
            lines << Line{item, dice.between(1, 9), dice.below(4) * 10};
        return lines;
    }

    void types(const QList<Line>& lines, bool withCommission = true) {
        for (const Line& line : lines) {
            she.enters({"@MaterialCode", line.item, "@FCount", QString::number(line.count)});
            // The window takes the commission of the whole line: 4 pieces at 20 are typed as 80.
            if (withCommission) she.enters({"@Pursant", QString::number(line.count * line.commission)});
        }
    }

    // The customer's own is proposed, and another one typed now and then.
    QString names(const QString& customer) {
        she.enters({customer});
        // Mostly the proposal is left as it is, so the notes have to foretell it. That works only
        // while the new sale isn't among them yet.
        if (dice.percent(70)) return now().agentOf(customer);
        const QString agent = dice.oneOf(m_agents);
        she.enters({"@Master.VizitorCode", agent});
        return agent;
    }

    void saves() { she.presses("Ctrl+S Esc").isInMainWindow(); }

    void sells() {
        Paper sale{0, dice.oneOf(m_customers), {}, lines()};
        she.opens("فاکتور فروش");
        sale.agent = names(sale.customer);
        types(sale.lines);
        saves();
        sale.number = lastNumber(9);
        // Noted only now that it is saved: from here on it counts for the next proposal.
        now().sales << sale;
        m_done = QString("%1 sells %2 to %3").arg(sale.agent).arg(sale.number).arg(sale.customer);
    }

    // Who took the order has sold it, whoever looks after the customer when it is delivered.
    void delivers() {
        Paper sale{0, dice.oneOf(m_customers), {}, lines()};
        she.opens("سفارش فروش");
        sale.agent = names(sale.customer);
        // The order gets no commissions; they are typed when it becomes an invoice.
        types(sale.lines, false);
        saves();
        // Somebody is handed over between order and delivery, now and then this very customer.
        // This also sets m_done, which is why the text below is added to it.
        handsOver();
        she.opens("فاکتور از سفارش").presses("F3").isIn("").enters({QString::number(lastNumber(39))});
        she.isIn("فاکتور از سفارش");
        // An order that names nobody gets its representative at delivery. If 103004 was handed to
        // 002 in between, the sale is 002's.
        if (sale.agent.isEmpty()) sale.agent = now().agentOf(sale.customer);
        for (const Line& line : sale.lines) she.enters({"@Pursant", QString::number(line.count * line.commission)});
        saves();
        sale.number = lastNumber(9);
        now().sales << sale;
        m_done += QString(", %1 delivers %2 to %3").arg(sale.agent).arg(sale.number).arg(sale.customer);
    }

    void handsOver() {
        // The empty one means that the customer belongs to nobody from now on.
        const QString customer = dice.oneOf(m_customers), agent = dice.oneOf(m_agents + QStringList{""});
        she.chooses("مشتریان هر بازاریاب").isIn("مشتریان").goesTo("SubjectCode", customer).enters({"@S18"});
        if (agent.isEmpty())
            she.presses("Delete Enter");
        else
            she.enters({agent});
        saves();
        // Holds for later papers. Those already written keep the representative they name.
        now().own[customer] = agent;
        m_done = customer + " goes to " + agent;
    }

    // Null when no sale fits, and then the caller does nothing. The pointer leads into the list of
    // sales, so it is good only until one is added or removed.
    Paper* anySale(const std::function<bool(const Paper&)>& isMeant) {
        QList<Paper*> sales;
        for (Paper& sale : now().sales)
            if (isMeant(sale)) sales << &sale;
        return dice.oneOf(sales);
    }
    bool hasReturns(const Paper& sale) {
        return std::ranges::any_of(now().returns, [&](const Paper& back) { return back.invoice == sale.number; });
    }

    void takesBack() {
        // Only a sale of which something is still with the customer.
        Paper* sale = anySale([](const Paper& one) {
            return std::ranges::any_of(one.lines, [](const Line& line) { return line.left > 0; });
        });
        if (!sale) return;
        she.opens("برگشت از روی فاکتور فروش").presses("F3").isIn("").enters({QString::number(sale->number)});
        she.isIn("برگشت از روی فاکتور فروش");
        // The return counts for the one who sold, whoever looks after the customer today.
        Paper back{0, sale->customer, sale->agent, {}, sale->number};
        for (Line& line : sale->lines) {
            // Nothing is typed for a line that came back whole: the window has to offer only the
            // lines with something left, in the order of the invoice.
            if (line.left == 0) continue;
            const int count = dice.between(1, line.left);
            she.enters({"@FCount", QString::number(count)});
            // Of 5 sold and 2 returned, 3 can still come back later.
            line.left -= count;
            // No commission is typed here; the program has to reckon its share. Of 5 pieces at 20
            // each, 2 that come back take 40 off.
            back.lines << Line{line.item, count, line.commission};
        }
        saves();
        back.number = lastNumber(10);
        now().returns << back;
        m_done = QString("return %1 of %2").arg(back.number).arg(sale->number);
    }

    // Goods of no invoice, in the window of returns.
    void takesAny() {
        Paper back{0, dice.oneOf(m_customers), {}, lines()};
        she.opens("برگشت از فروش");
        back.agent = names(back.customer);
        types(back.lines);
        saves();
        back.number = lastNumber(10);
        now().returns << back;
        m_done = QString("return %1 of %2").arg(back.number).arg(back.customer);
    }

    void takesCash() {
        const QString customer = dice.oneOf(m_customers);
        // Not bound to what he owes. Who pays too much drops out of the list of debts.
        const int amount = dice.between(1, 9) * 300;
        she.opens("دریافت نقد").enters({customer, "@Price", QString::number(amount)});
        saves();
        now().paid[customer] += amount;
        m_done = customer + " pays";
    }

    Bookkeeper& opensSale(const Paper& sale) {
        she.opens("فاکتور فروش").presses("Ctrl+End");
        const auto isLater = [&](const Paper& other) { return other.number > sale.number; };
        // From the last invoice back, one step for each later one. Deleted sales aren't counted,
        // as they are gone from the notes, too: among 1, 2 and 4 it takes two steps to 1. The
        // number is checked before anything is changed.
        for (auto later = std::ranges::count_if(now().sales, isLater); later > 0; --later) she.presses("Ctrl+PgUp");
        return she.sees("Master.FactorNum", QString::number(sale.number));
    }

    // What came back of it counts for him, too.
    void correctsAgent() {
        Paper* sale = anySale([](const Paper&) { return true; });
        if (!sale) return;
        const QString agent = dice.oneOf(m_agents);
        opensSale(*sale).enters({"@Master.VizitorCode", agent});
        saves();
        // This can also change whom the program proposes next, if it is the customer's last sale
        // and his account names nobody.
        sale->agent = agent;
        for (Paper& back : now().returns)
            if (back.invoice == sale->number) back.agent = agent;
        m_done = QString("%1 was sold by %2").arg(sale->number).arg(agent);
    }

    void correctsCount() {
        // Only without returns, since the count is drawn anew and might fall below what has come
        // back.
        Paper* sale = anySale([&](const Paper& one) { return !hasReturns(one); });
        if (!sale) return;
        Line& line = sale->lines.first();
        // Nothing was returned, so all of the new count is left. The commission is typed again, as
        // it is that of the whole line.
        line.left = line.count = dice.between(1, 9);
        opensSale(*sale).enters(
            {"@FCount", QString::number(line.count), "@Pursant", QString::number(line.count * line.commission)});
        saves();
        m_done = QString("%1 has other goods").arg(sale->number);
    }

    void deletesSale() {
        // A sale with returns stays, for they refer to its number.
        const Paper* sale = anySale([&](const Paper& one) { return !hasReturns(one); });
        if (!sale) return;
        opensSale(*sale).presses("Shift+Del").reads("حذف").presses("Y").isIn("فاکتور فروش").presses("Esc");
        she.isInMainWindow();
        m_done = QString("%1 is deleted").arg(sale->number);
        // The number is copied, because removing moves the sales that the pointer leads to. The
        // pointer is of no use after this.
        now().sales.removeIf([number = sale->number](const Paper& one) { return one.number == number; });
    }

    void lists(const QString& entry, const QString& keys, const QString& fields, QStringList rows) {
        // With nothing expected the list isn't opened at all.
        if (rows.isEmpty()) return;
        QStringList listed;
        she.opens(entry);
        // The keys lead from the list to a second window, so it takes two Esc to get back.
        if (!keys.isEmpty()) she.presses(keys).isIn("بازاریاب");
        // The commas within numbers are taken out, since the expected ones are written without.
        she.looks([&] { listed = rowsOnTop(fields.split(" | ")).replaceInStrings(u",", u""); });
        she.presses(keys.isEmpty() ? "Esc" : "Esc Esc").isInMainWindow();
        // Both sides are sorted: the lists have to agree in their rows, not in their order.
        listed.sort();
        rows.sort();
        EXPECT_EQ(listed.join(u'\n').toStdString(), rows.join(u'\n').toStdString()) << fields.toStdString();
    }

    // Reckons everything from the papers again, rather than keeping sums, so that corrections and
    // deletions need no care of their own.
    void compares() {
        struct Sums {
            int sales, sold, returns, back, commission;
        };
        struct Goods {
            int count, price, commission;
        };
        std::map<QString, Sums> agents;
        std::map<QString, Goods> goods;
        // A sale adds and a return takes away. With 5 pieces at 1000 sold and 2 returned, at a
        // commission of 20, sold is 5000, back 2000, and the commission 60. Sales and returns are
        // also counted apart, while goods show only the difference.
        const auto add = [&](const Paper& paper, int sign) {
            // Papers without a representative are in none of the lists by seller.
            if (paper.agent.isEmpty()) return;
            Sums& sums = agents[paper.agent];
            (sign > 0 ? sums.sales : sums.returns) += 1;
            (sign > 0 ? sums.sold : sums.back) += paper.sum();
            for (const Line& line : paper.lines) {
                Goods& its = goods[paper.agent + " | " + line.item];
                its.count += sign * line.count;
                its.price += sign * line.price();
                its.commission += sign * line.count * line.commission;
                sums.commission += sign * line.count * line.commission;
            }
        };
        for (const Paper& sale : now().sales) add(sale, 1);
        for (const Paper& back : now().returns) add(back, -1);

        QStringList sales, items, debts, balances;
        for (const auto& [agent, its] : agents)
            sales << QString("%1 | %2 | %3 | %4 | %5 | %6 | %7")
                         .arg(agent)
                         .arg(its.sales)
                         .arg(its.sold)
                         .arg(its.returns)
                         .arg(its.back)
                         .arg(its.sold - its.back)
                         .arg(its.commission);
        for (const auto& [key, its] : goods)
            items << QString("%1 | %2 | %3 | %4").arg(key).arg(its.count).arg(its.price).arg(its.commission);
        std::map<QString, int> owedToAgents;
        for (const QString& customer : m_customers) {
            const int owed = now().owed(customer);
            const QString agent = now().agentOf(customer);
            // Listed are only customers who owe something and have a representative. Who has paid
            // too much doesn't lessen the sum of the others.
            if (owed <= 0 || agent.isEmpty()) continue;
            debts << QString("%1 | %2 | %3").arg(customer, agent).arg(owed);
            owedToAgents[agent] += owed;
        }
        for (const auto& [agent, owed] : owedToAgents) balances << QString("%1 | %2").arg(agent).arg(owed);

        lists("فروش و پورسانت", "", "VizitorCode | TeddFrosh | SumFactor | MarjooTed | Marjoo | C1 | VizitorPrice",
              sales);
        lists("کالاهای بازاریابان", "", "VizitorCode | MaterialCode | FCount | Price | VizitorPrice", items);
        lists("بدهی مشتریان بازاریابان", "", "SubjectCode | VizitorCode | BedRes", debts);
        // The same list, summed up by F5 for each representative.
        lists("بدهی مشتریان بازاریابان", "F5", "VizitorCode | BedRes", balances);
    }

    Bookkeeper& she;
    Dice dice;
    QStringList m_customers{"103002", "103003", "103004", "1030050001"};  // the last one below a group
    const QStringList m_agents{"001", "002", "003"};
    int m_year = 1405;
    std::map<int, Year> m_years;
    QString m_done;
};

// SUITE_AGENT_STEPS and SUITE_AGENT_SEED let it go on for longer, and otherwise.
TEST(AgentYears, SalesCommissionsAndDebtsAreAsReckoned) {
    const int steps = wanted("SUITE_AGENT_STEPS", 12), seed = wanted("SUITE_AGENT_SEED", 1);
    const QTemporaryDir folder;
    // The books are filled in a run of their own, so that the next run on this folder finds the
    // settings and accounts when it starts.
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName In ('UseAgents','UseDocumentLinks')");
        she.books(
            "Insert Into Seller (SellerCode,SellerName,SellerType,ParentCode) Values ('001','Reza',1,'0'),"
            "('002','Sara',1,'0'),('003','Sara A.',1,'0')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType,Nsub,S18) Values "
            "('103002','Noor','103',2,0,'001'),('103003','Corner shop','103',2,0,'002'),"
            "('103004','Bazaar','103',2,0,''),('103005','North','103',2,1,''),"
            "('1030050001','Village shop','103005',3,0,'')");
        // The underscore stands for one character, so 103 itself is left out.
        she.books("Update Subject Set CLevel0='1',CLevel1='103',CLevel2=SubjectCode Where SubjectCode Like '103_%'");
        for (const auto& [item, price] : prices.asKeyValueRange()) {
            she.books(
                QString(
                    "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('%1','%1','kg',%2,'10')")
                    .arg(item)
                    .arg(price));
            // A stock far beyond what the steps can sell, so that no sale runs short of goods.
            she.books(
                QString("Insert Into FactorRow (SanadYear,SType,AType,FactorDate,MaterialCode,AnbarColCode,FCount,"
                        "FCountSign) Values (1405,23,14,'1405/01/01','%1','101',99999,99999)")
                    .arg(item));
        }
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Distributor distributor(she, unsigned(seed));
        distributor.worksFor(steps, 1405);
        // Odd seeds merge the two customers, and even ones keep them apart.
        if (seed % 2 == 1) distributor.mergesTwins();
        distributor.worksFor(steps / 2, 1405);
        carriesOver(she).reads("1406").presses("Enter");
        // While m_year is still 1405, since the notes are carried from that year to the one after
        // it.
        distributor.takesOver();
        changesTo(she, "1406");
        distributor.worksFor(steps, 1406);
        changesTo(she, "1405");
        // The old year is worked on once more, after the new one has its own papers. This also
        // turns m_year back, as the second taking over needs it.
        distributor.worksFor(steps / 2, 1405);
        carriesOverAgain(she);
        bool isOrderOpen = false;  // again, since its invoice was corrected; its number is taken there
        she.looks([&] { isOrderOpen = wordsIn(topWindow()).contains("سفارش‌ها"); });
        if (isOrderOpen) she.isIn("").presses("Enter");
        she.reads("1406").presses("Enter");
        // Brings the new balances to 1406 and leaves its own papers and hand-overs as they are.
        // The last steps then compare the new year with the corrected one behind it.
        distributor.takesOver();
        changesTo(she, "1406");
        distributor.worksFor(steps / 2, 1406);
    });
}

}  // namespace
