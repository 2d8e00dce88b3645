// Pairs of years by chance: in the old one papers were typed twice, wrong, in the wrong store or not at all, and some
// of its invoices arrive before their goods, or long after. The new year's counts find that out before somebody
// corrects it and carries the old year over again. What lies on the shelves stays what the books have, each time.
#include "dialogs/details/CountQuestions.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// worksIn1405 casts a number below 8 to this, so a value added here is drawn only if that 8 grows
// too.
enum class Mistake { None, TypedTwice, Forgotten, TypedWrong, OtherStore, InvoiceFirst, InvoiceLate, NoteForgotten };

struct Thing {
    Mistake mistake;
    int sold, paper = 0;  // the one that is to be corrected
    // Pieces that really lie in each store, whatever was typed about them.
    std::map<QString, int> shelves = {};
};

// Each has one who buys nothing else.
QString customerOf(const QString& item) {
    // Takes the last two digits, 100001 giving 103101, so up to a hundred things have customers of
    // their own. Billing a late note relies on that, as it selects all notes of the customer.
    return "1031" + item.right(2);
}

// Keeps what lies on the shelves apart from what is typed. worksIn1405 makes the things and their
// mistakes, countsIn1406 moves goods and types in counts, and corrects1405 changes papers only,
// never the shelves. compares then asks whether the books of 1406 still come to the shelves, so it
// belongs after a change to that year.
class Shop : public WorkByChance {
public:
    Shop(Bookkeeper& bookkeeper, unsigned seed, QStringList stores)
        : WorkByChance(bookkeeper, seed), m_stores(std::move(stores)) {}

    void worksIn1405(int things) {
        worksOn("1405/11/10");
        for (int thing = 0; thing < things; ++thing) {
            Mistake mistake = Mistake(dice.below(8));
            // With a single store the first is also the last, and the sale would be right after
            // all.
            if (m_stores.size() == 1 && mistake == Mistake::OtherStore) mistake = Mistake::None;
            m_things[QString::number(100001 + thing)] = {mistake, dice.between(3, 9)};
        }
        for (const QString& store : std::as_const(m_stores)) {
            const int bought = store == m_stores.first() ? 100 : 90;  // two equal bills of a day would be asked about
            she.opens("فاکتور خرید").enters({"301001"});
            for (auto& [item, thing] : m_things) {
                writes(item, store, bought);
                thing.shelves[store] = bought;
            }
            leaves();
        }
        for (auto& [item, thing] : m_things) {
            const bool isWrong = thing.mistake == Mistake::TypedWrong;
            if (thing.mistake == Mistake::InvoiceLate) {
                delivers(item, thing.sold);
            } else if (thing.mistake != Mistake::Forgotten && thing.mistake != Mistake::NoteForgotten)
                sells(item, thing.mistake == Mistake::OtherStore ? m_stores.last() : m_stores.first(),
                      thing.sold + (isWrong ? 2 : 0));
            if (thing.mistake == Mistake::TypedTwice) sells(item, m_stores.first(), thing.sold);
            // Taken after the second sale, so for a paper typed twice it is the copy that gets
            // deleted. Where no invoice was typed the number belongs to another thing, and
            // corrects1405 doesn't use it.
            thing.paper = lastNumber(9);
            // The goods left the first store once, whatever the papers say: with 5 sold and typed
            // twice, 95 of 100 lie there while the books have 90.
            thing.shelves[m_stores.first()] -= thing.sold;
            says(QString("%1: sold %2, mistake %3").arg(item).arg(thing.sold).arg(int(thing.mistake)));
        }
    }

    void countsIn1406() {
        losesAndFinds();
        counts("1406/01/05");
        // These 20 come after the first count, which therefore can't include them, and their
        // invoice is typed only in corrects1405. A second count does find them.
        for (auto& [item, thing] : m_things)
            if (thing.mistake == Mistake::InvoiceFirst) thing.shelves[m_stores.first()] += 20;
        worksOn("1406/01/20");
        for (auto& [item, thing] : m_things) {
            if (!dice.percent(30)) continue;
            // Sales after the count have to remain on top of it when the old year is carried over
            // again.
            sells(item, m_stores.first(), 2);
            thing.shelves[m_stores.first()] -= 2;
        }
        // Half of the shops count once only, so both ways of learning about the 20 pieces are
        // tried: from a later count, or from the invoice alone.
        if (dice.percent(50)) return;
        losesAndFinds();
        counts("1406/02/05");
    }

    // Works late in the old year, after the papers it corrects. Each mistake has a chance of 70 in
    // 100 to be put right in a call, so some wait for the second call and a few stay to the end.
    void corrects1405() {
        worksOn("1405/12/28");
        for (auto& [item, thing] : m_things) {
            if (thing.mistake == Mistake::None || dice.percent(30)) continue;
            if (thing.mistake == Mistake::Forgotten) sells(item, m_stores.first(), thing.sold);
            if (thing.mistake == Mistake::NoteForgotten) delivers(item, thing.sold);
            if (thing.mistake == Mistake::InvoiceFirst) {
                she.opens("فاکتور خرید").enters({"301001"});
                // As many as countsIn1406 put on the shelf; the two numbers must stay equal.
                writes(item, m_stores.first(), 20);
                leaves();
            }
            if (thing.mistake == Mistake::InvoiceLate) {
                she.opens("فاکتور از حواله‌ها").enters({customerOf(item)}).presses("F3");
                she.isIn("انتخاب حواله‌ها")
                    .presses("Ctrl+A Enter")
                    .isIn("فاکتور از حواله‌ها");
                leaves();
            }
            if (thing.mistake == Mistake::TypedTwice) {
                opens("فاکتور فروش", 9, thing.paper);
                she.presses("Shift+Del").reads("حذف").presses("Y Esc").isInMainWindow();
            }
            if (thing.mistake == Mistake::TypedWrong) {
                opens("فاکتور فروش", 9, thing.paper);
                she.enters({"@FCount", QString::number(thing.sold)});
                leaves();
            }
            if (thing.mistake == Mistake::OtherStore) {
                opens("فاکتور فروش", 9, thing.paper);
                she.enters({"@AnbarColCode", m_stores.first()});
                leaves();
            }
            // Keeps the next call from correcting it again, and tells compares that the 20 pieces
            // are now in the books.
            thing.mistake = Mistake::None;
            says("corrected " + item);
        }
    }

    // What is still to be corrected is in no count's way, but for goods whose invoice isn't entered yet.
    void compares() override {
        for (const auto& [item, thing] : m_things)
            for (const auto& [store, pieces] : thing.shelves) {
                const bool isUnknown = thing.mistake == Mistake::InvoiceFirst && !m_isCountedAgain;
                EXPECT_EQ(
                    she.books(QString("Select Sum(Pieces) From (Select MaterialCode,AnbarColCode,FCountSign As Pieces "
                                      "From FactorRow Union All Select MaterialCode,AnbarColCode,Moved From "
                                      "UnbilledGoods) g Where MaterialCode='%1' And AnbarColCode='%2'")
                                  .arg(item, store))[0]
                        .toInt(),
                    pieces - (isUnknown && store == m_stores.first() ? 20 : 0))
                    << item.toStdString() << " in " << store.toStdString();
            }
        endsIfTheBooksDiffer();
    }

private:
    // The date holds for all papers until the next call, so each stretch of work sets its own
    // first.
    void worksOn(const char* day) {
        she.looks([=] { session().WorkingDate = day; });
    }

    void writes(const QString& item, const QString& store, int count, bool isPriced = true) {
        she.enters({"@MaterialCode", item});
        if (m_stores.size() > 1) she.enters({"@AnbarColCode", store});
        she.enters({"@FCount", QString::number(count)});
        if (isPriced) she.enters({"@Fi", "70"});
        she.enters({"@MaterialCode"});
    }

    // Types the paper and leaves shelves alone; the caller changes them, because what is typed may
    // be wrong on purpose.
    void sells(const QString& item, const QString& store, int count) {
        she.opens("فاکتور فروش").enters({customerOf(item)});
        writes(item, store, count);
        leaves();
    }

    void delivers(const QString& item, int count) {
        she.opens("حواله تحویل").enters({customerOf(item)});
        writes(item, m_stores.first(), count, false);
        leaves();
    }

    void losesAndFinds() {
        // At most one piece more or less, in the first store only. It comes before a count, so the
        // count has differences to find.
        for (auto& [item, thing] : m_things) thing.shelves[m_stores.first()] += dice.between(-1, 1);
    }

    void counts(const char* day) {
        worksOn(day);
        // Answers yes to whatever the count asks, so that no question stops the typing.
        she.looks([] { countQuestionsAnswer() = [] { return true; }; });
        for (const QString& store : std::as_const(m_stores)) {
            QStringList items;
            she.opens("انبارگردانی");
            if (m_stores.size() > 1) she.enters({"@Master.F1", store});
            she.presses("F3").looks([&] { items = rowsOnTop({"MaterialCode"}); });
            // Types in the order in which the window lists the goods. at() throws for goods or
            // stores that the shop doesn't know, where operator[] would quietly count 0.
            for (const QString& item : std::as_const(items))
                she.enters({"@Eini", QString::number(m_things.at(item).shelves.at(store))});
            leaves();
        }
        says(QString("counted on ") + day);
        // Compares as text: 1406/02/05 is greater than its own beginning 1406/02, while 1406/01/05
        // is smaller. The day of a second count must therefore lie in the second month or later.
        m_isCountedAgain = QString(day) > "1406/02";
    }

    const QStringList m_stores;
    std::map<QString, Thing> m_things;
    bool m_isCountedAgain = false;
};

// Makes the goods, customers, seller and second store by the same codes that Shop types, so both
// must be given the same number of things.
void hasGoods(Bookkeeper& she, int things, bool hasDepot) {
    she.books("Update Dictionary Set DicValue='yes' Where DicName In ('UseStockCount','UseDocumentLinks')");
    she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Mehr','301')");
    for (int thing = 0; thing < things; ++thing) {
        const QString item = QString::number(100001 + thing);
        she.books("Insert Into Material (MaterialCode,MaterialName,M2,M3,ParentCode) Values ('" + item + "','lamp " +
                  item + "',70,90,'10')");
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('" + customerOf(item) + "','Reza " +
                  item + "','103')");
    }
    if (!hasDepot) return;
    she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
    she.books("Update Dictionary Set DicValue='yes' Where DicName='MultiAnbar'");
}

class CountedYears : public testing::TestWithParam<int> {};

// SUITE_STOCK_GOODS and SUITE_STOCK_SEED let it have more of them, and others.
TEST_P(CountedYears, HaveWhatLiesOnTheShelvesWhateverIsCorrectedInTheOldOne) {
    const int things = wanted("SUITE_STOCK_GOODS", 8);
    // The seed also decides about the depot: even ones have two stores, odd ones a single store.
    const bool hasDepot = GetParam() % 2 == 0;
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) { hasGoods(she, things, hasDepot); });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Shop shop(she, unsigned(GetParam()), hasDepot ? QStringList{"101", "102"} : QStringList{"101"});
        shop.worksIn1405(things);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        shop.countsIn1406();
        // Before anything is corrected, to show that the counts alone bring the books to the
        // shelves.
        shop.compares();
        for (int time = 0; time < 2; ++time) {
            changesTo(she, "1405");
            shop.corrects1405();
            carriesOverAgain(she).reads("1406").presses("Enter");
            changesTo(she, "1406");
            shop.compares();
        }
    });
}

const int firstSeed = wanted("SUITE_STOCK_SEED", 3);
// Two seeds in a row, 3 and 4 unless told otherwise, so one shop with a depot and one without are
// run wherever they start.
INSTANTIATE_TEST_SUITE_P(Seeds, CountedYears, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
