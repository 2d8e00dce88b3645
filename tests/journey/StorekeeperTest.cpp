// A storekeeper notes what comes and goes, and an accountant enters the invoices, each at a program of his own and in
// any order, bills mostly some days later. Both papers move the stock, so whoever writes the second one for the same
// goods is asked: he leaves it, she deletes his. Samples, repairs and breakage have no invoice, and nobody is asked
// about them.
#include "driver/ByChance.h"
#include "driver/Colleague.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

struct Way {
    QString invoice, note;
    int noteKind, sign;
    QStringList parties;
};
const Way in{"فاکتور خرید", "رسید انبار", 122, 1, {"301001", "301002"}},
    out{"فاکتور فروش", "حواله انبار", 123, -1, {"103001", "103002"}};
const QStringList items{"100001", "100002"};

struct Goods {
    const Way* way;
    QString party, item;
    int count;
    int note = 0;  // the storekeeper's paper
};

class Store : public WorkByChance {
public:
    Store(Bookkeeper& accountant, Colleague& storekeeper, unsigned seed)
        : WorkByChance(accountant, seed), he(storekeeper) {}

    void works(int papers) {
        doesAndCompares(papers, [this] {
            if (dice.percent(20)) {
                notes(moved(), false);  // a sample
            } else if (m_unbilled.size() < 4 && dice.percent(60)) {
                m_unbilled.push_back(notes(moved(), false));
            } else if (m_unbilled.empty() || dice.percent(30)) {
                const Goods goods = moved();
                bills(goods);
                if (dice.percent(50)) notes(goods, true);
            } else {
                bills(m_unbilled.front());
                m_unbilled.erase(m_unbilled.begin());
            }
        });
    }

private:
    Goods moved() {
        const Way& way = dice.percent(50) ? in : out;
        const Goods goods{&way, dice.oneOf(way.parties), dice.oneOf(items), ++m_count};
        m_shelf[goods.item] += way.sign * goods.count;
        return goods;
    }

    // He reads a question, and leaves with what it proposes.
    Goods notes(Goods goods, bool isBilled) {
        he.chooses(goods.way->note);
        he.presses("Shift+Tab Shift+Tab Shift+Tab");  // from the goods back to the party
        he.enters({goods.party, "@MaterialCode", goods.item, "@FCount", QString::number(goods.count), "@MaterialCode"});
        he.presses("Ctrl+S");
        he.leaves();
        he.finishes();
        if (!isBilled) goods.note = lastNumber(goods.way->noteKind);
        tells("notes", goods);
        return goods;
    }

    void bills(const Goods& goods) {
        she.opens(goods.way->invoice)
            .enters({goods.party, "@MaterialCode", goods.item, "@FCount", QString::number(goods.count), "@Fi", "5"})
            .presses("Ctrl+S");
        if (goods.note != 0) she.reads("دو بار").presses("Y").isIn(goods.way->invoice);
        she.presses("Esc").isInMainWindow();
        tells("bills", goods);
        if (goods.note == 0) return;
        opens(goods.way->note, goods.way->noteKind, goods.note);
        she.presses("Shift+Del").reads("حذف").presses("Y").isIn(goods.way->note).presses("Esc").isInMainWindow();
    }

    void tells(const QString& what, const Goods& goods) {
        says(QString("%1 %2 x %3 of %4").arg(what).arg(goods.way->sign * goods.count).arg(goods.item, goods.party));
    }

    void compares() override {
        for (const auto& [item, count] : m_shelf)
            EXPECT_EQ(she.books("Select Sum(FCountSign) From FactorRow Where MaterialCode='" + item + "'")[0].toInt(),
                      count)
                << qPrintable(item);
        endsIfTheBooksDiffer();
    }

    Colleague& he;
    std::vector<Goods> m_unbilled;
    std::map<QString, int> m_shelf{{items[0], 9000}, {items[1], 9000}};
    int m_count = 0;  // no two deliveries are alike
};

}  // namespace

TEST(Storekeeper, AndAccountantMoveTheSameGoodsOnce) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),"
            "('301001','Mill','301'),('301002','Maker','301') "
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
            "('100001','pen','x',5,5,'10'),('100002','ink','x',5,5,'10') "
            "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign) Values "
            "(1405,23,14,'101','100001',9000,9000),(1405,23,14,'101','100002',9000,9000)");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Colleague he(folder.path(), WholeProgram::owner);
        Store(she, he, unsigned(wanted("SUITE_STORE_SEED", 1))).works(wanted("SUITE_STORE_PAPERS", 12));
    });
}
