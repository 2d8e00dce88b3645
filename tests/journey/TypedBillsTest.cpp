// An accountant's year by chance. Bills, takings, returns and machines are typed into vouchers, often two of them in
// one, and each quarter's VAT is settled there, too. What the report says of a quarter must be what its vouchers have
// moved on the two accounts of VAT, without what settles it and what the books began with.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

namespace {

struct Line {
    const char* account;
    int tenths;  // of the price before VAT; debits are above 0
};
struct Affair {
    enum Vat { IsUsual, GoesBack, IsSettled };  // GoesBack: off the account that had it

    const char* name;
    QList<Line> lines;
    Vat vat = IsUsual;
    bool isAlone = false;  // beside other lines, nobody could tell what its VAT is
};

const QList<Affair> affairs{
    {"takings", {{"110001", 11}, {"601", -10}, {"304", -1}}},
    {"sale on account", {{"103002", 11}, {"601", -10}, {"304", -1}}},
    {"old van sold", {{"102002", 11}, {"202", -10}, {"304", -1}}},
    {"goods", {{"701", 10}, {"107", 1}, {"301001", -11}}},
    {"freight", {{"704", 10}, {"107", 1}, {"110001", -11}}},
    {"telephone", {{"804", 10}, {"107", 1}, {"102002", -11}}},
    {"machine", {{"201", 10}, {"107", 1}, {"301001", -11}}},
    {"plumber, paid by the owner", {{"807", 10}, {"107", 1}, {"501", -11}}},
    {"plumber's bill, reversed", {{"501", 11}, {"807", -10}, {"107", -1}}, Affair::GoesBack, true},
    {"last year's bill", {{"503", 10}, {"107", 1}, {"301001", -11}}},
    {"new capital", {{"102002", 10}, {"501", -10}}},
    {"wages", {{"801", 10}, {"108", -10}}},
    {"depreciation", {{"812", 10}, {"209", -10}}},
    {"goods of a customer back", {{"602", 10}, {"304", 1}, {"103002", -11}}, Affair::GoesBack},
    {"discount", {{"603", 10}, {"304", 1}, {"103002", -11}}, Affair::GoesBack},
    {"bad debt", {{"814", 10}, {"304", 1}, {"103002", -11}}, Affair::GoesBack},
    {"goods back to the supplier", {{"301001", 11}, {"702", -10}, {"107", -1}}, Affair::GoesBack},
    {"machine back to its maker", {{"301001", 11}, {"201", -10}, {"107", -1}}, Affair::GoesBack},
    {"not accepted by the office", {{"811", 1}, {"107", -1}}, Affair::GoesBack},
    {"settled", {{"304", 3}, {"107", -1}, {"305", -2}}, Affair::IsSettled},
    {"settled and paid", {{"304", 3}, {"107", -1}, {"102002", -2}}, Affair::IsSettled},
    {"settled by the office, less the bank's fee", {{"102002", 8}, {"808", 1}, {"107", -9}}, Affair::IsSettled, true},
};

class Accountant : WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void opensTheBooks() {
        she.looks([] { session().WorkingDate = "1405/01/01"; });
        types({{"opening", {{"107", 40}, {"110001", 300}, {"304", -70}, {"501", -270}}}});
        she.looks([] { session().WorkingDate = "1405/02/01"; });
        types({{"opening", {{"107", 3}, {"950", -3}}}});  // found later
    }

    void worksIn(int quarter, int vouchers) {
        m_quarter = quarter;
        doesAndCompares(vouchers, [&] {
            she.looks([&] {
                session().WorkingDate = QString("1405/%1/%2")
                                            .arg(quarter * 3 + dice.between(1, 3), 2, 10, QChar(u'0'))
                                            .arg(dice.between(2, 29), 2, 10, QChar(u'0'));
            });
            QList<Affair> both{dice.oneOf(affairs)};
            if (const Affair other = dice.oneOf(affairs); dice.percent(50) && maySharePaper(both[0], other))
                both << other;
            types(both);
        });
    }

private:
    // Which of its lines goes back, and which is settled, a voucher with both doesn't say.
    static bool maySharePaper(const Affair& one, const Affair& other) {
        if (one.isAlone || other.isAlone) return false;
        return std::max(one.vat, other.vat) != Affair::IsSettled || std::min(one.vat, other.vat) == Affair::IsUsual;
    }

    void types(const QList<Affair>& both) {
        she.opens("سند حسابداری");
        for (const Affair& affair : both) {
            const int tenth = dice.between(1, 99);
            says(QString("%1: %2").arg(affair.name).arg(tenth * 10));
            for (const auto& [account, tenths] : affair.lines)
                she.enters({"@SubjectCode", account, "@DocNote", affair.name, tenths > 0 ? "@Bedehkar" : "@Bestankar",
                            QString::number(std::abs(tenths) * tenth)});
        }
        says("");
        leaves();
    }

    void compares() override {
        const QString first = QString("1405/%1/01").arg(m_quarter * 3 + 1, 2, 10, QChar(u'0')),
                      last = QString("1405/%1/29").arg(m_quarter * 3 + 3, 2, 10, QChar(u'0'));
        const QString moved =
            she.books(QString("Select IsNull(Sum(Bestankar),0),IsNull(Sum(Bedehkar),0) From Documents "
                              "Where SubjectCode In ('304','107') And SanadDate Between '%1' And '%2' "
                              "And DocNote Not Like 'settled%' And DocNote<>'opening'")
                          .arg(first, last))[0];
        if (moved == "0 | 0") return;  // the list doesn't open
        QStringList rows;
        she.opens("گزارش مالیات ارزش افزوده")
            .isIn("")
            .enters({first, last})
            .presses("Ctrl+Enter")
            .isIn("گزارش مالیات ارزش افزوده");
        she.looks([&] { rows = rowsOnTop({"SumBes", "SumBed"}).replaceInStrings(",", ""); });
        she.presses("Esc").isInMainWindow();
        EXPECT_EQ(rows.join('\n').toStdString(), moved.toStdString());
        endsIfTheBooksDiffer();
    }

    int m_quarter = 0;
};

// SUITE_BILLS_VOUCHERS and SUITE_BILLS_SEED let it go on for longer, and otherwise.
TEST(TypedBills, HaveTheirVatInTheReport) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        Accountant accountant(she, unsigned(wanted("SUITE_BILLS_SEED", 1)));
        accountant.opensTheBooks();
        for (int quarter = 0; quarter < 4; ++quarter) accountant.worksIn(quarter, wanted("SUITE_BILLS_VOUCHERS", 6));
    });
}

}  // namespace
