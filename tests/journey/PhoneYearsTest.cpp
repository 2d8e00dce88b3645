// Three years of a phone shop by chance. Each phone has its number: it is bought, sold, brought back, sent for repair
// or back to its maker, bought from whoever has it, or built into a car. Papers are given up, lessened or deleted,
// which only the last one of a phone may be, and the old year sells or corrects one more when the new one is at work.
// The store is counted, too, so papers share their numbers. Each phone is where its own history has it, the stock is
// what lies there, and customers owe what they have.
#include "actions/library/books/BookFaults.h"
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Years.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <map>

namespace {

// A kind of paper and when a phone may go on it. With bringsIn the phone comes from whoever its
// last paper names, so that party is given and not drawn. behind keeps the histories possible: a
// phone can't be sold twice without coming back in between.
struct Way {
    QString window;
    int kind;
    bool bringsIn;
    QList<int> behind;  // the kinds that a phone's last paper may have
};
// The numbers are those in the books' column AType, by which numberOf() and opens() look papers
// up.
constexpr int bought = 11, sold = 9, cameBack = 10, toMaker = 12, builtIn = 70, received = 122, issued = 123;
// After one of these a phone lies in the store. Stock, places and the choice for a sale all go by
// this list.
const QList<int> arrivals{bought, cameBack, received};
// The sale is there twice and so drawn in 2 of 7 cases. It must also stay the first, as
// worksLateLastYear() takes it from there. Purchases have methods of their own.
const QList<Way> ways{
    {"فاکتور فروش", sold, false, arrivals},    {"فاکتور فروش", sold, false, arrivals},
    {"برگشت از فروش", cameBack, true, {sold}}, {"برگشت از خرید", toMaker, false, arrivals},
    {"حواله انبار", issued, false, arrivals},  {"رسید انبار", received, true, {sold, issued, builtIn}},
    {"تولید کالا", builtIn, false, arrivals}};
const QString purchases = "فاکتور خرید";

// Kind, number and year together tell one paper from another, as a number alone may recur. Each
// phone on it holds its own copy, so whoever lessens a paper has to change all the copies.
struct Paper {
    QString window, party;
    int kind, number, year;
    QStringList phones;
};

// Keeps the history of each phone beside the program's books. Papers are written at the windows,
// then noted here under the number the books gave them; corrections take them off again from the
// end. The last paper of a phone thus decides where it lies, who has it and which papers may
// follow, and compares() reckons the expected books from nothing else.
class Shop {
public:
    Shop(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), dice(seed) {}

    void worksFor(int papers, int year) {
        m_year = year;
        // Bought first, so that the store has something to count and to sell.
        buys();
        for (const bool isFirst : {true, false, false}) counts(isFirst);
        for (; papers > 0 && !testing::Test::HasFailure(); --papers) {
            // Of a hundred: 4 purchases, 10 purchases from holders, 41 other papers, 30
            // corrections and 15 papers given up.
            const int chance = dice.below(100);
            chance < 4    ? buys()
            : chance < 14 ? buysBack()
            : chance < 55 ? writes()
            : chance < 85 ? corrects()
                          : givesUp();
            compares();
        }
    }

    // With phones that nobody has touched since: one is sold, or papers of theirs are corrected.
    void worksLateLastYear() {
        // Untouched means that the phone's last paper is of an earlier year.
        const auto isUntouched = [&](const QString& phone) { return m_phones.at(phone).last().year < m_year; };
        QStringList untouched, inStock;
        for (const auto& [phone, papers] : m_phones) {
            // The phones that share a paper must be untouched as well. If 1001 and 1002 were
            // bought together and 1002 was sold this year, 1001 is left out too, since its
            // purchase can't be deleted any more.
            if (!std::ranges::all_of(
                    papers, [&](const Paper& paper) { return std::ranges::all_of(paper.phones, isUntouched); }))
                continue;
            untouched << phone;
            if (arrivals.contains(papers.last().kind)) inStock << phone;
        }
        if (untouched.isEmpty()) return;
        // The name of the new year is taken before the step back: from 1406 on, next is 1406 and
        // m_year 1405. Papers noted or corrected until the step forward below then belong to the
        // old year.
        const QString next = QString::number(m_year--);
        changesTo(she, QString::number(m_year));
        m_done += "late: ";
        if (dice.percent(50) && !inStock.isEmpty())
            writes(ways.first(), {dice.oneOf(inStock)});
        else
            for (int paper = 0; paper < 4; ++paper) m_freed = untouched, corrects();
        // The new year has its opening already and must be brought in line with what the old one
        // changed.
        carriesOverAgain(she).reads(next).presses("Enter");
        changesTo(she, next);
        ++m_year;
        compares();
    }

    void compares() {
        SCOPED_TRACE(m_done.toStdString());
        QStringList places;
        int inStock = 0;
        // Just the two customers are followed. Papers with the supplier find no entry here and are
        // passed over.
        std::map<QString, int> owed{{"103002", 0}, {"103003", 0}};
        for (const auto& [phone, papers] : m_phones) {
            const bool isHere = arrivals.contains(papers.last().kind);
            inStock += isHere;
            // The map runs by phone number, like the rows of the query. The party is named just
            // when the phone is out; one built into a car is out with nobody.
            places << phone + " | " + QString::number(isHere) + " | " + (isHere ? QString() : papers.last().party);
            for (const Paper& paper : papers)
                if (const auto customer = owed.find(paper.party); customer != owed.end())
                    customer->second += paper.kind == sold       ? 1000
                                        : paper.kind == cameBack ? -1000
                                        : paper.kind == bought   ? -400
                                                                 : 0;
        }
        EXPECT_EQ(she.books("Select SerialNo,Mojodi,Case Mojodi When 0 Then SubjectCode End From SerialPlaces "
                            "Order By SerialNo")
                      .join('\n')
                      .toStdString(),
                  places.join('\n').toStdString());
        EXPECT_EQ(she.books("Select IsNull(Sum(FCountSign),0) From FactorRow Where MaterialCode='100001'"),
                  QStringList(QString::number(inStock)));
        for (const auto& [customer, amount] : owed)
            EXPECT_EQ(she.books("Select IsNull(Sum(Bedehkar-Bestankar),0) From Documents Where SubjectCode='" +
                                customer + "' And IsNull(NotUse,'')<>'1'"),
                      QStringList(QString::number(amount)));
    }

private:
    QStringList phonesBehind(const Way& way) {
        QStringList phones;
        for (const auto& [phone, papers] : m_phones)
            if (way.behind.contains(papers.last().kind)) phones << phone;
        // One or two phones, or none if no history allows this paper. Callers have to expect an
        // empty list.
        return dice.shuffled(phones).mid(0, dice.between(1, 2));
    }

    // By a range and, where numbers are missing in it, one after the other.
    void buys() {
        const int range = dice.between(1, 2), single = dice.below(2);
        she.opens(purchases)
            .enters({"301001", "@MaterialCode", "100001", "@FCount", QString::number(range + single), "@Fi", "900", ""})
            .presses("Ctrl+S Esc")
            .isInMainWindow();
        Paper paper{purchases, "301001", bought, numberOf(bought), m_year, {}};
        const int first = m_next;
        // One number is left out between the range and the single phone. From 1001 on with a range
        // of two and one single, the phones are 1001, 1002 and 1004, and the next purchase starts
        // at 1005.
        for (int phone = 0; phone < range; ++phone) paper.phones << QString::number(m_next++);
        ++m_next;
        for (int phone = 0; phone < single; ++phone) paper.phones << QString::number(m_next++);
        she.opens(purchases).presses("Ctrl+End").enters({"@MaterialCode"}).presses("Alt+U");
        she.isIn("ثبت سریال").enters({QString::number(first)});
        // The last number of the range, which is the first again if it has just one phone. The
        // single one is typed afterwards in the window that follows.
        she.isIn("ثبت سریال").enters({QString::number(first + range - 1)}).isIn("ثبت شماره");
        she.enters(paper.phones.mid(range)).presses("Ctrl+S Esc").isIn(purchases).presses("Esc").isInMainWindow();
        notes(paper);
    }

    // The seller is whoever the last paper names, a customer or the maker, and the phone keeps its
    // number. One built into a car isn't taken, as nobody is named for it.
    void buysBack() {
        const QStringList phones =
            phonesBehind({.window = purchases, .kind = bought, .bringsIn = true, .behind = {sold, toMaker, issued}});
        if (phones.isEmpty()) return;
        const QString phone = phones.first(), party = m_phones.at(phone).last().party;
        she.opens(purchases)
            .enters({party, "@MaterialCode", "100001", "@FCount", "1", "@Fi", "400", ""})
            .presses("Ctrl+S Esc")
            .isInMainWindow();
        she.opens(purchases).presses("Ctrl+End").enters({"@MaterialCode"}).presses("Ctrl+U").isIn("ثبت شماره");
        she.enters({phone}).presses("Ctrl+S Esc").isIn(purchases).presses("Esc").isInMainWindow();
        notes({purchases, party, bought, numberOf(bought), m_year, {phone}});
    }

    // As many as the books have. The next sheets of the day take the place of the first one.
    void counts(bool isFirst) {
        she.opens("انبارگردانی").presses("F3");
        // Counting what the books already have must change nothing, so no paper is noted and
        // compares() expects the same stock. The rows are filled in the order of their codes.
        for (const QString& stock : she.books("Select Sum(FCountSign) From FactorRow Group By MaterialCode Having "
                                              "Sum(FCountSign)<>0 Order By MaterialCode"))
            she.enters({"@Eini", stock});
        she.presses("Ctrl+S");
        if (!isFirst) she.reads("برگهٔ دیگری").presses("Y");
        she.presses("Esc").isInMainWindow();
    }

    void buildsIn(const QStringList& phones) { she.presses("F3").enters(QStringList{"@MaterialCode"} + phones); }

    // Whoever brings another customer's phone is asked for.
    void scans(const Way& way, const QString& party, const QStringList& phones) {
        she.opens(way.window);
        if (way.kind == builtIn) {
            she.enters({"100002", QString::number(phones.size())});
            // A second round scans the same phones again. The paper must still have each of them
            // once, as notes() records it.
            for (int times = dice.between(1, 2); times > 0; --times) buildsIn(phones);
            return;
        }
        if (!party.isEmpty()) she.clicks("Master.SubjectCode").enters({party});
        she.enters({"@MaterialCode"});
        for (const QString& phone : phones) {
            she.enters({phone});
            // This comes up when givesUp() brings phones of two customers together; writes() has
            // sorted the others out before.
            if (way.kind == cameBack && m_phones.at(phone).last().party != party)
                she.reads("خریده است").presses("Y").isIn(way.window);
        }
    }

    QString partyOf(const Way& way, const QString& phone) {
        if (way.kind == toMaker) return "301001";
        if (way.kind == builtIn) return {};
        return way.bringsIn ? m_phones.at(phone).last().party : dice.oneOf(QStringList{"103002", "103003"});
    }

    void writes(const Way& way, QStringList phones) {
        if (phones.isEmpty()) return;
        const QString party = partyOf(way, phones.first());
        // One paper has one party, that of the first phone, so phones from somebody else stay
        // behind. The first one always remains.
        phones.removeIf([&](const QString& phone) { return way.bringsIn && m_phones.at(phone).last().party != party; });
        scans(way, party, phones);
        she.presses("Ctrl+S Esc").isInMainWindow();
        notes({way.window, party, way.kind, numberOf(way.kind), m_year, phones});
    }

    void writes() {
        const Way way = dice.oneOf(ways);
        writes(way, phonesBehind(way));
    }

    void givesUp() {
        const Way way = dice.oneOf(ways);
        const QStringList phones = phonesBehind(way);
        if (phones.isEmpty()) return;
        scans(way, partyOf(way, phones.first()), phones);
        she.presses("Esc");
        leavesAll(she);
        m_done += "gave up " + QString::number(way.kind) + ": " + phones.join(' ') + '\n';
        // Nothing was saved, so nothing is noted. The phones were on an open paper a moment ago,
        // and the correction that follows at once shows whether they are held as before.
        m_freed = phones;
        corrects();
    }

    // A paper as a whole, or one of its phones. Those that another one has just let go are tried first: what held them
    // before must hold them again.
    void corrects() {
        QList<Paper> papers;
        // A paper with two phones is in this list twice and so is drawn more often.
        for (const auto& [phone, own] : m_phones)
            for (const Paper& paper : own)
                if (paper.year == m_year && (m_freed.isEmpty() || m_freed.contains(phone))) papers << paper;
        m_freed.clear();
        if (papers.isEmpty()) return;
        const Paper paper = dice.oneOf(papers);
        // Purchases go as a whole, since their phones came by range.
        const bool isWhole = paper.kind == bought || paper.phones.size() == 1 || dice.percent(50);
        const QStringList leaving = isWhole ? paper.phones : QStringList(dice.oneOf(paper.phones));
        // All that leave must have this paper as their last. A purchase of 1001 and 1002 can't be
        // deleted while 1002 is sold, even if 1001 still lies in the store.
        const bool mayGo = std::ranges::all_of(leaving, [&](const QString& phone) {
            const Paper& last = m_phones.at(phone).last();
            return last.kind == paper.kind && last.number == paper.number && last.year == paper.year;
        });
        m_done += QString("%1 %2/%3 without %4\n")
                      .arg(mayGo ? "corrected" : "not corrected")
                      .arg(paper.kind)
                      .arg(paper.number)
                      .arg(isWhole ? "all" : leaving.first());
        SCOPED_TRACE(m_done.toStdString());
        opens(paper);
        if (!isWhole && paper.kind == builtIn) {
            // A built-in paper is lessened by a smaller quantity and a new round of scanning; the
            // others lose the row of the phone.
            QStringList rest = paper.phones;
            rest.removeOne(leaving.first());
            she.enters({"@Master.C4", QString::number(rest.size())});
            buildsIn(rest);
            she.presses("Ctrl+S");
        } else if (!isWhole) {
            she.enters({"@MaterialCode"});
            for (qsizetype row = paper.phones.indexOf(leaving.first()); row > 0; --row) she.presses("Down");
            she.presses("Ctrl+Del").reads("حذف").presses("Y").presses("Ctrl+S");
        } else {
            she.presses("Shift+Del");
        }
        bool isRefused = false;
        // A message that asks nothing is taken as the refusal. It is noted inside the look and
        // judged afterwards.
        she.looks([&] {
            const auto message = messageOnTop();
            isRefused = message && !message->isQuestion;
        });
        EXPECT_EQ(isRefused, !mayGo);
        leavesAll(she);
        if (isRefused) return;
        m_freed = leaving;
        // Taking off the end is right because nothing later stands on these phones: otherwise the
        // program had to refuse.
        for (const QString& phone : leaving) m_phones.at(phone).removeLast();
        // A phone whose purchase is gone leaves the map. No history in it is ever empty, which all
        // the calls of last() count on.
        std::erase_if(m_phones, [](const auto& phone) { return phone.second.isEmpty(); });
        // Phones that stay on the lessened paper have their own copies, which must forget the ones
        // that left. worksLateLastYear() looks up each phone named there and would fail on one no
        // longer in the map.
        for (auto& [phone, own] : m_phones)
            for (Paper& other : own)
                if (other.kind == paper.kind && other.number == paper.number && other.year == paper.year)
                    other.phones.removeIf([&](const QString& gone) { return leaving.contains(gone); });
    }

    void opens(const Paper& paper) {
        she.opens(paper.window).presses("Ctrl+End");
        // Counts the later papers instead of subtracting numbers, as deleted ones may leave gaps:
        // with 3, 4 and 6 in the books, 4 is one step back from the end.
        const int later = she.books(QString("Select Count(*) From Factor Where AType=%1 And FactorNum>%2")
                                        .arg(paper.kind)
                                        .arg(paper.number))[0]
                              .toInt();
        for (int step = 0; step < later; ++step) she.presses("Ctrl+PgUp");
    }

    // Holds for the paper just saved, so it has to be asked before another one of the kind is
    // written.
    int numberOf(int kind) {
        return she.books(QString("Select Max(FactorNum) From Factor Where AType=%1").arg(kind))[0].toInt();
    }

    void notes(const Paper& paper) {
        for (const QString& phone : paper.phones) m_phones[phone] << paper;
        m_done += QString("%1/%2 %3: %4\n").arg(paper.kind).arg(paper.number).arg(paper.party, paper.phones.join(' '));
    }

    Bookkeeper& she;
    Dice dice;
    std::map<QString, QList<Paper>> m_phones;  // with all their papers
    // Phones that a paper has just let go. corrects() prefers their papers, and takes any of the
    // year if this is empty.
    QStringList m_freed;
    // m_year is the year in which she works at the moment, which for late papers is the one
    // before.
    int m_year = 0, m_next = 1001;
    QString m_done;
};

class PhoneYears : public testing::TestWithParam<int> {};

// SUITE_PHONE_PAPERS and SUITE_PHONE_SEED let it go on for longer, and otherwise.
TEST_P(PhoneYears, EachPhoneIsWhereItsPapersHaveIt) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('SerialQue','UseProduction','UseStockCount')");
        // The tests type no price on a sale, and compares() reckons with 1000 for it, the figure
        // given for the phone here.
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M2,M3,ParentCode) Values ('100001','phone',900,1000,'10'),"
            "('100002','car',0,9000,'10')");
        // One phone for each car, which is why scans() enters as many cars as it has phones.
        she.books(
            "Insert Into Analyze (SanadYear,FactorNum,MahsoulCode,MahsoulName,MaterialCode,MaterialName,FCount) Values "
            "(1405,0,'100002','car','100001','phone',1)");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('103003','Mina','103'),"
            "('301001','Mehr','301')");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        Shop shop(she, unsigned(GetParam()));
        for (int year = 1405; year < 1408 && !testing::Test::HasFailure(); ++year) {
            if (year > 1405) {
                const QString next = QString::number(year);
                carriesOver(she).reads(next).presses("Enter");
                changesTo(she, next);
                // Before any new paper: the opening alone must already have the phones, the stock
                // and the debts right.
                shop.compares();
            }
            shop.worksFor(wanted("SUITE_PHONE_PAPERS", 12), year);
            // From the second year on, as the first has none before it.
            if (year > 1405) shop.worksLateLastYear();
        }
        she.looks([] { EXPECT_EQ(bookFaults(), QStringList()); });
    });
}

const int firstSeed = wanted("SUITE_PHONE_SEED", 1);
// The end of the range isn't included, so two seeds run: with 1 as the first they are 1 and 2.
INSTANTIATE_TEST_SUITE_P(Seeds, PhoneYears, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
