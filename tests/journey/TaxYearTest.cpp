// A year of VAT by chance: goods and services are sold, bought and taken back, some papers are late, others get another
// day or are deleted. In July the rate changes, and the options name other accounts. What is handed in for each quarter
// is reckoned here, too: the report, the lists with each of their papers, and at the end vouchers without gaps.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// An Accountant writes, moves and deletes papers at the program and keeps a list of what the books
// should then hold. compares() holds that list against the VAT entries, and handsIn() reckons from
// it the report and the lists of a quarter. The list belongs to the test, so the second
// Accountant, who works after the change of rate and accounts, goes on with the papers of the
// first.
struct Kind {
    const char *window, *party, *list;  // the list that has each of its papers
    int number;
    bool isCharged;
};
// What is taken back stands on the other side: a return from a sale is deductible like a purchase,
// a return to a supplier is charged like a sale. Returns have no list of their own, so handsIn()
// sees them in the report only.
constexpr Kind sale{"فاکتور فروش", "103002", "فهرست فروش", 9, true},
    saleReturn{"برگشت از فروش", "103002", nullptr, 10, false},
    purchase{"فاکتور خرید", "301001", "فهرست خرید", 11, false},
    purchaseReturn{"برگشت از خرید", "301001", nullptr, 12, true};

struct Paper {
    Kind kind;
    QString day;
    int number, amount, discount, rate;

    // Cut off to whole units by the integer division: 1999 * 9 / 100 is 179.
    int vat() const { return (amount - discount) * rate / 100; }
    // Counted from 0: "1405/07/15" gives (7 - 1) / 3 = 2.
    int quarter() const { return (day.mid(5, 2).toInt() - 1) / 3; }
};

class Accountant : WorkByChance {
public:
    Accountant(Bookkeeper& bookkeeper, unsigned seed, QList<Paper>& papers)
        : WorkByChance(bookkeeper, seed), m_papers(papers) {}

    // Earlier quarters are handed in again each time, because late papers, moves and deletions
    // reach back into them. The rate must be the one in the options at the time; only new papers
    // take it.
    void worksIn(int quarter, int papers, int rate) {
        m_quarter = quarter;
        m_rate = rate;
        she.looks([&] { session().WorkingDate = anyDay(quarter); });
        doesAndCompares(papers, [&] {
            const int chance = dice.below(10);
            chance < 6 || m_papers.isEmpty() ? writes() : chance < 8 ? movesToAnotherDay() : deletes();
        });
        for (int each = 0; each <= quarter; ++each) handsIn(each);
        endsIfTheBooksDiffer();
    }

    void putsVouchersInOrder() {
        she.chooses("شماره‌گذاری اسناد به ترتیب تاریخ")
            .reads("پشتیبان")
            .presses("Y")
            .isInMainWindow();
        EXPECT_EQ(she.books("Select Count(*) From Documents a Join Documents b On b.SanadNum=a.SanadNum+1 And "
                            "b.SanadDate<a.SanadDate"),
                  QStringList("0"));
        // Five vouchers numbered 1 to 5 give 5 - 5; with 3 left out and 6 used it would be 6 - 5.
        EXPECT_EQ(she.books("Select Max(SanadNum)-Count(Distinct SanadNum) From Documents"), QStringList("0"));
        compares();
    }

private:
    // Days 1, 15 and 29 are in each month of the solar year, even in the last. Quarter 2 gives
    // months 7 to 9.
    QString anyDay(int quarter) {
        return QString("1405/%1/%2")
            .arg(quarter * 3 + dice.between(1, 3), 2, 10, QChar(u'0'))
            .arg(dice.oneOf<int>({1, 15, 29}), 2, 10, QChar(u'0'));
    }

    Bookkeeper& dates(const QString& day) { return she.clicks("Master.FactorDate").enters({QString(day).remove('/')}); }

    void writes() {
        Paper paper{dice.oneOf<Kind>({sale, sale, saleReturn, purchase, purchaseReturn}), {}, 0, 0, 0, m_rate};
        // One paper in five may be late: its day is drawn from the first quarter up to this one,
        // but its rate is the present one. A paper of quarter 0 written in quarter 2 is reckoned
        // at 9.
        paper.day = anyDay(dice.percent(80) ? m_quarter : dice.between(0, m_quarter));
        she.opens(paper.kind.window);
        dates(paper.day).clicks("Master.SubjectCode").enters({paper.kind.party});
        for (int row = dice.between(1, 3); row > 0; --row) {
            const int count = dice.between(1, 9), price = dice.between(50, 1999);
            she.enters({"@MaterialCode", "990001", "@FCount", QString::number(count), "@Fi", QString::number(price)});
            paper.amount += count * price;
        }
        if (dice.percent(40)) {
            paper.discount = dice.between(1, 40);
            she.presses("F8").enters({QString::number(paper.discount)});
        }
        leaves();
        // Asked after leaves(), when the paper just written is the last of its kind.
        paper.number = lastNumber(paper.kind.number);
        says(QString("%1 %2 on %3").arg(paper.kind.window).arg(paper.number).arg(paper.day));
        m_papers << paper;
    }

    Paper& opensAny() {
        Paper& paper = m_papers[dice.below(m_papers.size())];
        says(QString("%1 %2").arg(paper.kind.window).arg(paper.number));
        opens(paper.kind.window, paper.kind.number, paper.number);
        return paper;
    }

    void movesToAnotherDay() {
        Paper& paper = opensAny();
        const QString day = anyDay(dice.between(0, m_quarter));
        says("is of " + day);
        dates(day).presses("Ctrl+S");
        // Another month may be the next paper's, which a correction denies. Within the month only the voucher is asked
        // about.
        if (day.left(7) != paper.day.left(7))
            she.reads("برگه بعدی").presses("N").isIn(paper.kind.window);
        else if (day != paper.day)
            she.reads("سند جدید").presses("Y").isIn(paper.kind.window);
        she.presses("Esc").isInMainWindow();
        // Only the day changes. The paper keeps its rate, so one of spring that is moved in autumn
        // still counts at 10.
        paper.day = day;
    }

    void deletes() {
        // A copy, unlike in movesToAnotherDay(): removeIf() shifts the elements while it still
        // compares with this one.
        const Paper paper = opensAny();
        says("is deleted");
        she.presses("Shift+Del").reads("حذف").presses("Y").isIn(paper.kind.window).presses("Esc").isInMainWindow();
        m_papers.removeIf(
            [&](const Paper& one) { return one.kind.number == paper.kind.number && one.number == paper.number; });
    }

    void compares() override {
        QStringList reckoned;
        for (const Paper& paper : std::as_const(m_papers))
            reckoned << QString("%1 | %2 | %3").arg(paper.kind.number).arg(paper.day).arg(paper.vat());
        reckoned.sort();
        // Asks for the accounts of both halves of the year, 398 and 198 being those set in July.
        // The two sides are added, so this checks the amount and not its side, which is left to
        // the report.
        QStringList booked = she.books(
            "Select d.AType,d.SanadDate,d.Bedehkar+d.Bestankar From Documents d Where d.SubjectCode In "
            "('304','107','398','198')");
        booked.sort();
        EXPECT_EQ(reckoned.join('\n').toStdString(), booked.join('\n').toStdString());
        endsIfTheBooksDiffer();
    }

    void lists(const QString& list, int quarter, const QStringList& columns, QStringList reckoned) {
        if (reckoned.isEmpty()) return;
        QStringList listed;
        const QString first = QString("1405/%1/01").arg(quarter * 3 + 1, 2, 10, QChar(u'0')),
                      last = QString("1405/%1/").arg(quarter * 3 + 3, 2, 10, QChar(u'0'));
        // Months 3 and 6 have 31 days, month 9 has 30 and month 12 of this year 29: quarter 3 runs
        // from 1405/10/01 to 1405/12/29.
        she.opens(list).isIn("").enters({first, last + (quarter < 2 ? "31" : quarter < 3 ? "30" : "29")});
        she.presses("Ctrl+Enter").isIn(list).looks([&] { listed = rowsOnTop(columns).replaceInStrings(",", ""); });
        she.presses("Esc").isInMainWindow();
        reckoned.sort();
        listed.sort();
        EXPECT_EQ(reckoned.join('\n').toStdString(), listed.join('\n').toStdString())
            << list.toStdString() << " of quarter " << quarter + 1;
    }

    void handsIn(int quarter) {
        std::map<int, int> charged, deductible;
        std::map<QString, QStringList> papers;
        for (const Paper& paper : std::as_const(m_papers)) {
            if (paper.quarter() != quarter) continue;
            (paper.kind.isCharged ? charged : deductible)[paper.kind.number] += paper.vat();
            if (paper.kind.list)
                papers[paper.kind.list] << QString("%1 | %2 | %3 | %4 | %5")
                                               .arg(paper.number)
                                               .arg(paper.day)
                                               .arg(paper.amount)
                                               .arg(paper.discount)
                                               .arg(paper.vat());
        }
        QStringList sums;
        // Charged sums stand in SumBes, deductible ones in SumBed, and the other is 0: sales with
        // VAT of 120 and 179 give "9 | 299 | 0".
        for (const auto& [kind, sum] : charged) sums << QString("%1 | %2 | 0").arg(kind).arg(sum);
        for (const auto& [kind, sum] : deductible) sums << QString("%1 | 0 | %2").arg(kind).arg(sum);
        lists("گزارش مالیات ارزش افزوده", quarter, {"AType", "SumBes", "SumBed"}, sums);
        for (const auto& [list, rows] : papers)
            lists(list, quarter, {"FactorNum", "FactorDate", "SumFactor", "T0", "SumArzesh"}, rows);
    }

    QList<Paper>& m_papers;
    int m_quarter = 0, m_rate = 10;
};

// SUITE_TAX_PAPERS and SUITE_TAX_SEED let it go on for longer, and otherwise.
TEST(TaxYear, EachQuarterIsHandedInAsItsPapersAre) {
    const QTemporaryDir folder;
    const unsigned seed = unsigned(wanted("SUITE_TAX_SEED", 1));
    const int papers = wanted("SUITE_TAX_PAPERS", 6);
    QList<Paper> written;
    const auto startsWith = [&](const QStringList& statements) {
        // Each run opens the same folder, so the books go on. The statements get a run of their
        // own, and the next one starts with them in place.
        Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
            for (const QString& statement : statements) she.books(statement);
        });
    };
    startsWith({"Update Dictionary Set DicValue='10' Where DicName='VatPercent'",
                "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
                "('990001','repair','pcs',100,100,'99')",
                "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),"
                "('301001','Mehr','301'),('398','VAT owed','3'),('198','VAT paid','1')"});
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Accountant accountant(she, seed, written);
        for (const int quarter : {0, 1}) accountant.worksIn(quarter, papers, 10);
    });
    // From here on worksIn() must be given 9. The two accounts were inserted at the start.
    startsWith({"Update Dictionary Set DicValue='9' Where DicName='VatPercent'",
                "Update Dictionary Set DicValue='398' Where DicName='VatSale'",
                "Update Dictionary Set DicValue='198' Where DicName='VatBuy'"});
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        // Another seed, so that the second half does not repeat the draws of the first; the same
        // list, so that it can still move and delete the earlier papers.
        Accountant accountant(she, seed + 1000, written);
        for (const int quarter : {2, 3}) accountant.worksIn(quarter, papers, 9);
        accountant.putsVouchersInOrder();
    });
}

}  // namespace
