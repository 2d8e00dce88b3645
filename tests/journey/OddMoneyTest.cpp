// Money without decimals, with two and with three, by chance: prices of 0 and of billions, discounts of a fils and of
// all, another rate of VAT from one paper to the next, corrections, and debts that are paid but for the last coins.
// What each account comes to is reckoned here in thousandths.
#include "driver/ByChance.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

struct Line {
    qint64 count, price;  // in hundredths and thousandths
};

// The accounts that a paper of this kind moves. Goods and tax go to the side opposite to the
// party.
struct Kind {
    QString window;
    int kind;
    QString party, goods, discount, tax;
    int sign;  // 1: the party owes it
};

// Even kinds are returns, and writes() relies on that to type their rate. As 103002 also sells,
// his balance can fall below 0.
const QList<Kind> kinds{{"Sale invoice", 9, "103002", "601", "603", "304", 1},
                        {"Purchase invoice", 11, "301002", "701", "703", "107", -1},
                        {"Purchase invoice", 11, "103002", "701", "703", "107", -1},  // he pays with goods
                        {"Sales return", 10, "103002", "602", "603", "304", -1},
                        {"Purchase return", 12, "301002", "702", "703", "107", 1}};

// The rate is kept with each paper, since m_rate changes later while a correction still reckons
// with the rate the paper was saved with.
struct Paper {
    Kind kind;
    int number = 0, rate = 0;
    QList<Line> lines;
    qint64 discount = 0;
};

// For amounts of 0 or more: 1110 becomes 1.11, and 5 becomes 0.005. Zeros are dropped only behind
// a point, so 5000000 stays 5000.
QString written(qint64 thousandths) {
    QString text = QString::number(thousandths / 1000);
    if (thousandths % 1000) text += QString(".%1").arg(thousandths % 1000, 3, 10, QChar(u'0'));
    while (text.contains(u'.') && text.endsWith(u'0')) text.chop(1);
    return text;
}

// Does each thing twice: with keys in the program, and by its own reckoning in m_balances.
// Whatever changes a paper in the program must therefore be booked here too, or compares() fails.
class OddMoney : public WorkByChance {
public:
    OddMoney(Bookkeeper& bookkeeper, unsigned seed, int decimals)
        : WorkByChance(bookkeeper, seed), m_decimals(decimals) {
        she.isInMainWindow();
        she.books(
            QString("Update Dictionary Set DicValue='%1' Where DicName In ('RoundFactor','RoundSanad')").arg(decimals));
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,ParentCode) Values ('990001','repair','job','99')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301002','Mehr','301')");
        says(QString("%1 decimals").arg(decimals));
    }

    void works(int papers) {
        doesAndCompares(papers, [this] {
            // Without papers there is nothing to correct or delete, so one is written. Otherwise 0
            // to 5 writes, 6 and 7 correct, 8 pays and 9 deletes.
            const int what = m_papers.isEmpty() ? 0 : dice.below(10);
            if (what < 6) return writes();
            if (what < 8) return corrects();
            what == 8 ? pays() : deletes();
        });
    }

    // The lists have no other sums than the accounts. One without rows doesn't open.
    void comparesLists() {
        qint64 sold = 0, taxes = 0;
        for (const Paper& paper : std::as_const(m_papers)) {
            // Added without signs, just to tell whether the report has a row to show. What it must
            // come to is taken from the tax accounts below.
            taxes += tax(paper);
            if (paper.kind.kind == 9) sold += due(paper);
        }
        const qint64 listed = sold > 0 ? totalOf("Sales list", "C1") : 0,
                     reported = taxes > 0 ? totalOf("Tax report (VAT)", "Due") : 0;
        EXPECT_EQ(listed, sold);
        EXPECT_EQ(reported, -m_balances["304"] - m_balances["107"]);
    }

private:
    // Of hundred-thousandths: without decimals the rest is cut off, else it is rounded.
    qint64 inMoney(qint64 amount) const {
        // The unit is the smallest coin: 100000, 1000 or 100 for 0, 2 or 3 decimals. So 277500
        // comes to 2000, 2780 or 2775 thousandths.
        qint64 unit = 100000;
        for (int decimal = 0; decimal < m_decimals; ++decimal) unit /= 10;
        return (m_decimals == 0 ? amount / unit : (amount + unit / 2) / unit) * unit / 100;
    }
    // Each line is rounded before it is added. With two decimals, two lines of 2.775 are 5.56 and
    // not 5.55.
    qint64 sum(const Paper& paper) const {
        qint64 sum = 0;
        for (const Line& line : paper.lines) sum += inMoney(line.count * line.price);
        return sum;
    }
    // Thousandths times percent are hundred-thousandths again: 9 % of 10 is 10000 * 9 = 90000, or
    // 0.9, of which nothing is left without decimals.
    qint64 tax(const Paper& paper) const { return inMoney((sum(paper) - paper.discount) * paper.rate); }
    qint64 due(const Paper& paper) const { return sum(paper) - paper.discount + tax(paper); }

    // Books a paper with times 1 and takes it back with -1. The four amounts cancel out: a sale of
    // 100 less 10 at 9 % gives 98100 to the party, -100000 to goods, 10000 to discount and -8100
    // to tax.
    void books(const Paper& paper, int times) {
        const int sign = paper.kind.sign * times;
        const bool isOurs = paper.kind.kind == 9 || paper.kind.kind == 12;  // gives the discount as it is owed the sum
        m_balances[paper.kind.party] += sign * due(paper);
        m_balances[paper.kind.goods] -= sign * sum(paper);
        m_balances[paper.kind.discount] += (isOurs ? 1 : -1) * times * paper.discount;
        m_balances[paper.kind.tax] -= sign * tax(paper);
    }

    // A chance amount from 0 to the limit in whole coins. With two decimals, money(900) is one of
    // 0, 10, 20 up to 900; without decimals it is 0, as 900 is less than one coin.
    qint64 money(qint64 below) {
        qint64 unit = 1000;
        for (int decimal = 0; decimal < m_decimals; ++decimal) unit /= 10;
        return below < unit ? 0 : dice.below(below / unit + 1) * unit;
    }

    Line anyLine() {
        // The price 1.115 needs three decimals, so 1.11 takes its place elsewhere.
        const qint64 price = dice.oneOf<qint64>({0, 5000, 7500, m_decimals == 3 ? 1115 : 1110, 999990, 9765432190000});
        return {price > 1000000000 ? dice.between(1, 3) * 100 : dice.oneOf<qint64>({100, 300, 700, 33, 250, 100000}),
                price};
    }

    // The lines must be final before this, as the discount is capped at their sum. More would make
    // the taxed amount negative.
    void typesDiscount(Paper& paper) {
        const qint64 all = sum(paper);
        paper.discount =
            std::min(all, dice.oneOf<qint64>({0, money(5000), money(std::min<qint64>(all, 1000000)), all}));
        she.presses("F8").enters({written(paper.discount)});
    }

    void writes() {
        // The new rate goes into the settings before the window opens, so that this paper is the
        // first to have it.
        if (dice.percent(30)) {
            m_rate = dice.oneOf<int>({0, 5, 9, 15});
            she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='VatPercent'").arg(m_rate));
        }
        Paper paper{.kind = dice.oneOf(kinds), .rate = m_rate, .lines = {}};
        she.opens(paper.kind.window).enters({paper.kind.party});
        for (int lines = dice.between(1, 3); lines > 0; --lines) {
            const Line& line = paper.lines.emplace_back(anyLine());
            // The count goes from hundredths to the thousandths that written() expects: 250
            // becomes 2500 and is typed as 2.5.
            she.enters({"@MaterialCode", "990001", "@FCount", written(line.count * 10), "@Fi", written(line.price)});
        }
        typesDiscount(paper);
        // What comes back has the rate of its last bill, unless another one is typed.
        if (paper.kind.kind % 2 == 0) she.clicks("Master.ArzeshAfzoode").enters({QString::number(m_rate)});
        she.sees("Master.C1", written(due(paper)));
        leaves();
        // The number is known only after the save; corrects() and deletes() find the paper by it.
        paper.number = lastNumber(paper.kind.kind);
        says(QString("%1 %2 of %3 at %4 %")
                 .arg(paper.kind.window)
                 .arg(paper.number)
                 .arg(written(due(paper)))
                 .arg(m_rate));
        books(paper, 1);
        m_papers << paper;
    }

    void corrects() {
        Paper& paper = m_papers[dice.below(m_papers.size())];
        // Taken back while the paper still has its old lines and discount; afterwards those
        // amounts couldn't be reckoned any more.
        books(paper, -1);
        opens(paper.kind.window, paper.kind.kind, paper.number);
        paper.lines[0] = anyLine();
        she.enters({"@FCount", written(paper.lines[0].count * 10), "@Fi", written(paper.lines[0].price)});
        // Typed anew, because the old discount may be more than the new sum.
        typesDiscount(paper);
        leaves();
        says(QString("%1 %2 is %3 now").arg(paper.kind.window).arg(paper.number).arg(written(due(paper))));
        books(paper, 1);
    }

    void deletes() {
        // Taken out of the list, so that no later step picks it, but kept as a copy for the
        // booking below.
        const Paper paper = m_papers.takeAt(dice.below(m_papers.size()));
        opens(paper.kind.window, paper.kind.kind, paper.number);
        she.presses("Shift+Del").reads("?").presses("Y Esc").isInMainWindow();
        says(QString("%1 %2 is deleted").arg(paper.kind.window).arg(paper.number));
        books(paper, -1);
    }

    // The last coins are given to him.
    void pays() {
        // Of 98.1 owed he may pay 97.75 and be let off 0.35. The debt is gone either way, with 819
        // bearing the rest. If he owes nothing, or is owed something himself, nothing is entered.
        const qint64 owed = m_balances["103002"], given = std::min(owed, money(900));
        if (owed <= 0) return;
        she.opens("Cash received").enters({"103002", "@Price", written(owed - given)});
        if (given > 0) she.enters({"@FC7", "819", "@Price", written(given)});
        leaves();
        says(QString("he pays %1, %2 less").arg(written(owed - given), written(given)));
        m_balances["103002"] = 0;
        m_balances["110001"] += owed - given;
        m_balances["819"] += given;
    }

    // Both sides are sorted by account and leave out those that come to 0, so the lists can be
    // compared as they are. The query turns its sums into thousandths.
    void compares() override {
        QStringList expected;
        for (const auto& [account, balance] : m_balances)
            if (balance != 0) expected << QString("%1 | %2").arg(account).arg(balance);
        EXPECT_EQ(
            she.books(
                "Select SubjectCode,Cast(Round(Sum(Bedehkar-Bestankar)*1000,0) As bigint) From Documents Group By "
                "SubjectCode Having Abs(Sum(Bedehkar-Bestankar))>0.0001 Order By SubjectCode"),
            expected);
        endsIfTheBooksDiffer();
    }

    qint64 totalOf(const QString& list, const QString& column) {
        QStringList amounts;
        she.chooses(list).isIn(list).presses("Ctrl+Enter").isIn(list).looks([&] { amounts = rowsOnTop({column}); });
        she.presses("Esc").isInMainWindow();
        qint64 total = 0;
        for (QString amount : amounts) total += qRound64(amount.remove(u',').toDouble() * 1000);
        return total;
    }

    int m_decimals, m_rate = 0;
    QList<Paper> m_papers;
    // By account, in thousandths: above 0 is a debit, below 0 a credit.
    std::map<QString, qint64> m_balances;
};

// Runs the same seed once for each number of decimals, each time with a bookkeeper of its own.
// Number of papers and seed can be set from outside, to go on longer or by other chances.
TEST(OddMoney, ComesToTheSameInAllAccounts) {
    const int papers = wanted("SUITE_MONEY_PAPERS", 8);
    const unsigned seed = unsigned(wanted("SUITE_MONEY_SEED", 1));
    for (const int decimals : {0, 2, 3})
        Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
            OddMoney money(she, seed, decimals);
            money.works(papers);
            money.comparesLists();
        });
}

}  // namespace
