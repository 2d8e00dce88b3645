// A month each of some firms, by chance. The same flour comes twice a day, the same goods go to the same cafés once or
// twice, cars of one fleet get equal jobs, regular guests have the same lunch, goods turn up on the shelf, customers
// order what they also buy at the counter, take dresses home to try them on, and owe the school two fees of one amount:
// nobody enters anything twice, and hardly anybody is asked whether he does.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// These texts are what the methods open and check as window names. trades() also compares with
// `ordered`, so an order has to be written with this very constant to stay out of what is open.
const QString sale = "Sale invoice", purchase = "Purchase invoice", ordered = "Sale order", received = "Cash received",
              paid = "Payments and expenses";

// One row of a paper. Prices and counts are whole numbers, so that what a party owes can be added
// up as count times price without rounding.
struct Line {
    QString item;
    int count, price;
};

// The frame that the firms share. works() goes through the days and calls worksADay(), whose
// papers all end in saves(), where the questions are counted. m_open remembers what trades() left
// unpaid until settles() writes the payments.
class Firm : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    // Days are numbered from 1 and become dates of one month, so that day 3 is 1405/02/03. The
    // date is set before the day's papers are written, as the same goods on one day are what this
    // is about.
    void works(int days) {
        for (m_day = 1; m_day <= days; ++m_day) {
            she.looks([&] { session().WorkingDate = QString("1405/02/%1").arg(m_day, 2, 10, QChar('0')); });
            doesAndCompares(1, [&] { worksADay(); });
        }
        testing::Test::RecordProperty("papers", m_papers);
        testing::Test::RecordProperty("asked", int(m_asked.size()));
        // At most one question for 200 papers, besides those that m_twiceADay allows. With 150
        // papers a single question fails, as 200 is more than 150; with 400 papers two still pass.
        // The questions are printed with the failure, each with the paper that caused it.
        EXPECT_LE((m_asked.size() - m_twiceADay) * 200, m_papers) << qPrintable(m_asked.join('\n'));
    }

protected:
    virtual void worksADay() = 0;

    // The usual way to write a paper: fill in the window, press the keys if there are some, and
    // leave the rest to saves(). The keys are added to the texts so that a counted question shows
    // them too.
    void writes(const QString& entry, const QStringList& texts, const QString& keys = {}) {
        she.opens(entry).enters(texts);
        if (!keys.isEmpty()) she.presses(keys);
        saves(entry, texts + keys.split(' '));
    }

    // Expects the window of this entry to be open and filled in. The texts aren't entered here,
    // they only describe the paper in what is said and in m_asked.
    void saves(const QString& entry, const QStringList& texts) {
        says(entry + ": " + texts.join(' '));
        she.presses("Ctrl+S");
        // Saving can bring up several messages, one after another, so this goes on until none is
        // on top. Each is answered with Y, but just those about counting twice go into m_asked;
        // other questions don't weigh on the limit in works().
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) break;
            if (message->words.contains("count twice")) m_asked << entry + ' ' + texts.join(' ') + message->words;
            she.isIn({}).presses("Y");
        }
        she.isIn(entry).presses("Esc").isInMainWindow();
        ++m_papers;
    }

    // Enters the party first, then the note in the head of the paper, then item, count and price
    // of each line. Without a note that field isn't touched, so two papers with equal lines are
    // then equal in everything that is typed.
    void trades(const QString& entry, const QString& party, const QList<Line>& lines, const QString& keys = {},
                const QString& note = {}) {
        QStringList texts{party};
        if (!note.isEmpty()) texts << "@Master.FactorNote" << note;
        for (const Line& line : lines) {
            texts << "@MaterialCode" << line.item << "@FCount" << QString::number(line.count) << "@Fi"
                  << QString::number(line.price);
            // What is written without a key stays open for settles(): 10 pieces at 30 add 300 to
            // the party. A paper with F4 or F5 adds nothing, and neither does an order.
            if (keys.isEmpty() && entry != ordered) m_open[party] += line.count * line.price;
        }
        writes(entry, texts, keys);
    }

    // What stands open, whole or in two parts.
    void settles(const QString& entry, const QString& party, int parts = 1) {
        // The open sum is taken out at once, so that a second call writes nothing until there are
        // new papers. The last part gets the rest of the division: 301 in two parts is paid as 150
        // and 151. Nothing open means no paper at all.
        for (int sum = std::exchange(m_open[party], 0); sum > 0 && parts > 0; --parts) {
            writes(entry, {party, "@Price", QString::number(sum / parts)});
            sum -= sum / parts;
        }
    }

    // Takes 0 to 6, where 6 stands for the days 6, 13, 20 and 27. A run of three days never gets
    // to the weekdays 4, 5 and 6, so payments and bills of those days need a longer one.
    bool isWeekday(int day) const { return m_day % 7 == day; }

    int m_twiceADay = 0;            // customers who get several goods twice a day: they are asked about the first time
    std::map<QString, int> m_open;  // what customers and suppliers have open

private:
    void compares() override { endsIfTheBooksDiffer(); }

    int m_day = 1, m_papers = 0;
    QStringList m_asked;
};

class Bakery : public Firm {
public:
    // The café 103003 gets two equal deliveries every day, see worksADay(). One question about
    // that is accepted, and works() takes it off before it compares.
    Bakery(Bookkeeper& bookkeeper, unsigned seed) : Firm(bookkeeper, seed) { m_twiceADay = 1; }

private:
    // The two sales to 103003 are equal on purpose, and on most days the flour comes a second time
    // with the same count and price. These are the papers that look like a mistake and are none.
    void worksADay() override {
        const QList<Line> flour{{"100001", 10, 30}}, bread{{"100002", 40, 5}, {"100003", 20, 8}};
        trades(purchase, "301001", flour);
        trades(sale, "103002", bread, "F4");
        trades(sale, "103003", bread);
        trades(sale, "103003", bread);
        trades(sale, "103001", {{"100002", dice.between(90, 99), 5}}, "F4");
        if (dice.percent(80)) trades(purchase, "301001", flour);
        if (dice.percent(40)) trades(purchase, "301002", {{"100001", dice.between(1, 3), 30}, {"100003", 2, 7}}, "F4");
        if (dice.percent(30)) trades(sale, "103002", {{"100003", 10, 8}}, "F4");
        // Comes after the day's sales, so these are paid as well. Bread for 360 twice a day makes
        // 4320 by the sixth day.
        if (isWeekday(6)) settles(received, "103003");
        if (isWeekday(6)) settles(paid, "301001");
    }
};

class Garage : public Firm {
    using Firm::Firm;

    void worksADay() override {
        // Each part is a purchase of its own at the same price, so one day can have several equal
        // ones. The bill number moves on only when a note is written, and then tells the papers
        // apart.
        for (int part = dice.between(1, 4); part > 0; --part)
            trades(purchase, "301001", {{dice.oneOf<QString>({"100001", "100002"}), 1, 90}},
                   dice.percent(50) ? "F4" : "", dice.percent(40) ? QString("bill %1").arg(m_bill++) : QString());
        for (int job = dice.between(2, 5); job > 0; --job) {
            const QString customer = dice.oneOf<QString>({"103002", "103003", "103004", "103005", "103006", "103007"});
            // The key is drawn before the sale, because it decides whether the job stays open.
            // Only then can the customer pay, and he pays all that he still owes, from earlier
            // days too.
            const QString key = dice.oneOf<QString>({"F4", "F5", ""});
            trades(sale, customer, {{"990001", dice.between(1, 3), 60}, {"100001", 1, 120}}, key);
            if (key.isEmpty() && dice.percent(70)) settles(received, customer, dice.between(1, 2));
        }
        // The jobs have the same goods, counts and prices. At most the note tells them apart, and
        // with four car numbers even that can come twice on a day.
        for (int car = dice.between(0, 3); car > 0; --car)  // of one fleet
            trades(sale, "103009", {{"990001", 1, 60}, {"100001", 5, 12}, {"100002", 1, 20}}, {},
                   dice.percent(50) ? QString("car %1").arg(340 + dice.between(1, 4)) : QString());
        // This goes past settles(), as nothing is open: the customer 103008 has bought nothing,
        // and m_open stays as it is.
        if (dice.percent(10)) writes(received, {"103008", "@Price", "500"});  // ahead, for a larger job
        if (dice.percent(20))
            writes("Stock receipt", {"@MaterialCode", "100002", "@FCount", QString::number(dice.between(1, 2))});
        if (isWeekday(5)) settles(paid, "301001");
    }

    int m_bill = 4711;
};

class Canteen : public Firm {
    using Firm::Firm;

    void worksADay() override {
        // A guest can have up to three meals a day, and there are just two sizes, worth 13 or 18.
        // Equal papers of one guest on one day are therefore common.
        for (const QString guest : {"103002", "103003", "103004", "103005"})
            for (int meal = dice.between(0, 3); meal > 0; --meal)
                trades(sale, guest, {{"100002", dice.between(1, 2), 5}, {"100003", 1, 8}},
                       dice.percent(50) ? "F4" : "");
        trades(sale, "103006",
               {{"100002", dice.between(18, 24), 5}, {"100003", dice.between(18, 24), 8}});  // an office
        // The same purchase for 310 every day, which stays open until weekday 4. On the fourth day
        // 1240 are paid.
        trades(purchase, "301002", {{"100002", 50, 3}, {"100003", 40, 4}});
        // The office bought at least 18 pieces of 100003 just before, so a return of 7 at most is
        // always covered by the same day's sale.
        if (dice.percent(30)) trades("Sales return", "103006", {{"100003", dice.between(1, 7), 8}});
        if (isWeekday(4)) settles(received, "103002");
        if (isWeekday(4)) settles(paid, "301002");
    }
};

class Wholesaler : public Firm {
    using Firm::Firm;

    void worksADay() override {
        for (const QString shop : {"103002", "103003", "103004"}) {
            // The standing order is the same for every shop and day, worth 1020. Some of it is
            // then sold again as a single line, with the count that it had in the whole order.
            const QList<Line> order{{"100001", 12, 40}, {"100002", 6, 50}, {"100003", 24, 10}};
            trades(sale, shop, order, shop == "103002" ? "F5" : "");
            if (dice.percent(20))
                trades(sale, shop, {order[dice.below(3)]}, shop == "103002" ? "F5" : "");  // some more
            // On this weekday the same lines are written as a sale and as an order. trades()
            // leaves the order out of what the shop owes.
            if (isWeekday(2)) trades(ordered, shop, order);
            if (dice.percent(10)) writes("Stock issue", {"@MaterialCode", "100003", "@FCount", "1"});
            if (dice.percent(5))  // a carton turns up
                writes("Stock receipt", {"@MaterialCode", "100003", "@FCount", dice.oneOf<QString>({"1", "6", "24"})});
            // The shop 103002 gets its goods with F5 throughout, so nothing is open there and no
            // payment is written for it.
            if (isWeekday(3)) settles(received, shop, dice.between(1, 2));
        }
        // Two equal deliveries a week, of 4680 each. Their running number in the note is what
        // differs.
        if (isWeekday(1) || isWeekday(4))
            trades(purchase, "301001", {{"100001", 90, 25}, {"100002", 45, 30}, {"100003", 180, 6}}, {},
                   QString("delivery %1").arg(++m_delivery));
        if (isWeekday(2)) settles(paid, "301001", 2);
    }

    int m_delivery = 0;
};

// Each customer orders, gets goods with notes, or buys some at the counter, mostly sent to him.
class PrintShop : public Firm {
    using Firm::Firm;

    // Orders and delivery notes are collected here and billed later. Of the orders the four latest
    // stay open, and older ones are billed first; notes wait for weekday 5.
    void worksADay() override {
        for (const QString customer : {"103002", "103003", "103004", "103005", "103006"}) {
            if (dice.percent(40)) {
                trades(ordered, customer, goods());
                // The number is counted along and typed in when the order is billed. That holds as
                // long as orders are written nowhere else, since they have to be numbered from 1
                // in the order in which they are written.
                m_orders << QString::number(++m_lastOrder);
            }
            if (dice.percent(40)) trades(sale, customer, goods(), dice.percent(50) ? "F4" : "");
            if (dice.percent(30)) {
                QStringList texts{customer};
                for (const Line& line : goods())
                    texts << "@MaterialCode" << line.item << "@FCount" << QString::number(line.count);
                writes("Delivery note", texts);
                // A set, as a customer with several notes gets one invoice for all of them.
                m_delivered << customer;
            }
        }
        while (m_orders.size() > 4) billsOrder(m_orders.takeFirst());
        if (isWeekday(5))
            for (const QString& customer : std::exchange(m_delivered, {})) billsNotes(customer);
    }

    // One or two kinds of goods, perhaps with the parcel. The second kind is drawn from 100018 to
    // 100025 and the first from 100010 to 100017, so a paper never has the same item in two lines.
    QList<Line> goods() {
        QList<Line> lines;
        for (int kinds = dice.below(2); kinds >= 0; --kinds)
            lines << Line{QString::number(100010 + 8 * kinds + dice.below(8)), dice.oneOf<int>({1, 2, 5, 10}), 60};
        if (dice.percent(60)) lines << Line{"990001", 1, 15};  // the parcel
        return lines;
    }

    // The order's number goes into the window that F3 brings up, and the lines come from the
    // order. saves() gets the number just to name the paper.
    void billsOrder(const QString& number) {
        she.opens("Invoice from an order").presses("F3").isIn({}).enters({number});
        saves("Invoice from an order", {"order", number});
    }

    void billsNotes(const QString& customer) {
        // Ctrl+A takes all of the customer's open notes, so none is left over for the next week.
        she.opens("Invoice from delivery notes").enters({customer}).presses("F3").isIn({}).presses("Ctrl+A Enter");
        she.isIn("Invoice from delivery notes");
        saves("Invoice from delivery notes", {customer});
    }

    int m_lastOrder = 0;
    QStringList m_orders;
    QSet<QString> m_delivered;
};

// Customers try dresses on at home, keep some of them, and buy others at the counter meanwhile.
class Boutique : public Firm {
    using Firm::Firm;

    void worksADay() override {
        for (const QString customer : {"103002", "103003", "103004", "103005", "103006", "103007"}) {
            // A dress that the customer has at home isn't sold to him at the counter as well, or
            // it would be unclear which of the two he pays for later.
            if (const QString other = dress(); dice.percent(30) && !m_atHome[customer].contains(other))
                trades(sale, customer, {{other, 1, 90}}, "F4");
            // Who has dresses at home keeps them for now, or settles both: the first is sold to
            // him and the second comes back. There are always two, as they are given out in pairs
            // below, so both indexes exist. New ones go out on a later day at the earliest.
            if (!m_atHome[customer].isEmpty()) {
                if (dice.percent(50)) continue;
                const QStringList dresses = m_atHome.take(customer);
                consigns("ConsignmentSale", "Sale from consignment", customer, {dresses[0]}, {"@Fi", "90"});
                consigns("ConsignmentBack", "Back from consignment", customer, {dresses[1]});
            } else if (dice.percent(40)) {
                const QStringList dresses{dress(), dress()};
                consigns("ConsignmentOut", "Given on consignment", customer, dresses);
                m_atHome[customer] = dresses;
            }
        }
    }

    // `form` is what opens the window and `title` what it has to be called then. The price is
    // added to every dress, and is given only for the sale.
    void consigns(const QString& form, const QString& title, const QString& customer, const QStringList& dresses,
                  const QStringList& price = {}) {
        QStringList texts{customer};
        for (const QString& each : dresses) texts << QStringList{"@MaterialCode", each, "@FCount", "1"} + price;
        opensForm(she, form);
        she.isIn(title).enters(texts);
        saves(title, texts);
    }

    // 100010 to 100049, the forty items that asksHardlyEver() puts into the books.
    QString dress() { return QString::number(100010 + dice.below(40)); }

    QHash<QString, QStringList> m_atHome;
};

// Fees are charged in lists, below the account that they are for. Two have the same amount, and one is due each day.
class School : public Firm {
    using Firm::Firm;

    void worksADay() override {
        const QStringList pupils{"103002", "103003", "103004", "103005", "103006", "103007"};
        // Lunch is charged daily, and on weekday 1 the bus costs the same 30. Who then pays his 60
        // in two parts writes two equal payments on one day.
        charges("612", pupils, 30);
        if (isWeekday(1)) charges("613", pupils.mid(dice.below(3)), 30);
        if (isWeekday(2)) charges("613", {dice.oneOf(pupils)}, 90);
        for (const QString& pupil : pupils)
            if (dice.percent(40)) settles(received, pupil, dice.between(1, 2));
    }

    // The account stands in the head and the pupils in the rows. The fees are added to m_open
    // here, as this paper doesn't go through trades(), and settles() would find nothing to pay
    // otherwise.
    void charges(const QString& account, const QStringList& pupils, int fee) {
        QStringList texts{account};
        for (const QString& pupil : pupils) {
            texts << "@FC7" << pupil << "@Price" << QString::number(fee);
            m_open[pupil] += fee;
        }
        writes(received, texts);
    }
};

template <class OneFirm>
void asksHardlyEver() {
    // Outlives both sessions below: the first fills the books in this folder, the second opens
    // them again and works.
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.isInMainWindow().books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('UseDocumentLinks','UseConsignment')");
        // Forty goods with 900 pieces each, for the print shop and the boutique.
        for (int item = 100010; item < 100050; ++item)
            she.books(
                QString("Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values "
                        "('%1','dress %1','x',60,'10') "
                        "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign) "
                        "Values (1405,23,14,'101','%1',900,900)")
                    .arg(item));
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('612','Lunch','6'),('613','Bus','6')");
        // The parties and goods that the firms use by their codes. The stock of 90000 is far more
        // than the sales of a month take, while the work 990001 gets none.
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('100001','flour','x',60,'10'),"
            "('100002','bread','x',60,'10'),('100003','cake','x',60,'10'),('990001','work','h',15,'99') "
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType) Values ('301001','Mill','301',2),"
            "('301002','Dairy','301',2),('103002','Anna','103',2),('103003','Ben','103',2),('103004','Clara','103',2),"
            "('103005','Dan','103',2),('103006','Eva','103',2),('103007','Finn','103',2),('103008','Greta','103',2),('103009','Hanna','103',2) "
            "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign) Values "
            "(1405,23,14,'101','100001',90000,90000),(1405,23,14,'101','100002',90000,90000),"
            "(1405,23,14,'101','100003',90000,90000)");
    });
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        // More days bring the weekdays that three don't reach, and another seed brings other
        // papers.
        OneFirm(she, unsigned(wanted("SUITE_ORDERS_SEED", 1))).works(wanted("SUITE_ORDERS_DAYS", 3));
    });
}

TEST(StandingOrders, OfABakeryArentAskedAbout) {
    asksHardlyEver<Bakery>();
}
TEST(StandingOrders, OfAGarageArentAskedAbout) {
    asksHardlyEver<Garage>();
}
TEST(StandingOrders, OfACanteenArentAskedAbout) {
    asksHardlyEver<Canteen>();
}
TEST(StandingOrders, OfAWholesalerArentAskedAbout) {
    asksHardlyEver<Wholesaler>();
}
TEST(StandingOrders, OfAPrintShopArentAskedAbout) {
    asksHardlyEver<PrintShop>();
}
TEST(StandingOrders, OfABoutiqueArentAskedAbout) {
    asksHardlyEver<Boutique>();
}
TEST(StandingOrders, OfASchoolArentAskedAbout) {
    asksHardlyEver<School>();
}

}  // namespace
