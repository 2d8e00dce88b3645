// Who has only a mouse gets as far as with the keys.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QMouseEvent>

#include <gtest/gtest.h>

#include <numeric>

namespace {

// Posts the four events that Qt sends for a real double click, the second press being the
// MouseButtonDblClick. On a release no button is held any more, hence NoButton. The event queue
// owns the events and deletes them.
void doubleClick(QWidget& part, const QPoint& place) {
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick,
                                    QEvent::MouseButtonRelease})
        QApplication::postEvent(
            &part, new QMouseEvent(type, place, part.mapToGlobal(QPointF(place)), Qt::LeftButton,
                                   type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier));
}

TEST(MouseOnLists, ADoubleClickOnARowOfAListOpensItsDocument) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        she.opens("Purchase invoice")
            .enters({"103001", "@MaterialCode", "100001", "10", "700", ""})
            .presses("Ctrl+S Esc");
        she.opens("Purchases list").presses("Ctrl+Enter").isIn("Purchases list");
        she.looks([] {
            auto* grid = topWindow().findChild<TZyStringGrid*>();
            // cellRect counts in the coordinates of the viewport, so the clicks must go to the
            // viewport and not to the grid.
            doubleClick(*grid->viewport(), grid->cellRect(2, 1).center());
        });
        she.isIn("Purchase invoice").sees("Master.FactorNum", "1").presses("Esc").isIn("Purchases list").presses("Esc");
    });
}

// One window, in which she clicks where she wants to type, and on the keys below. Each paper is known by its party and
// sum.
class Clicks {
public:
    Clicks(Bookkeeper& bookkeeper, Dice& chance, const QString& entry)
        : she(bookkeeper), dice(chance), window(entry), isSale(entry.startsWith("Sale")) {}

    // Returns one line per paper, such as "103002 | 65" for Reza with rows of 40 and 25. The line
    // is added after the corrections, so it holds the last party and sum, and a correction must
    // not add a paper.
    QStringList writes(int count) {
        she.opens(window);
        for (int paper = 0; paper < count; ++paper) {
            begins();
            for (int correction = dice.below(3); correction > 0; --correction) corrects();
            papers << party + " | " + QString::number(std::accumulate(rows.begin(), rows.end(), 0));
        }
        she.clicks("Esc").isInMainWindow();
        return papers;
    }

private:
    // A different party is enough to begin another paper; the same one needs Ctrl+N. At the first
    // paper party is still empty, so no party equals it. The rows are emptied before takes fills
    // them, or old sums would be counted again.
    void begins() {
        const QString next = dice.oneOf(people.keys());
        if (next == party) she.clicks("Ctrl+N");  // nobody could tell that it is another paper
        names(next);
        rows = {};
        takes(1);
        if (dice.percent(30)) takes(2);
        she.clicks("Ctrl+S");
    }

    // Either the party changes or a row does. With nothing but the name changed, the program asks
    // whether the saved paper should be for the new party, and Yes keeps it one paper.
    void corrects() {
        if (dice.percent(50)) {
            QStringList others = people.keys();
            // Without the present party the draw always brings a real change, and so the question
            // that is waited for.
            others.removeOne(party);
            names(dice.oneOf(others));
            // names has already set party, so the question is expected with the new name: from
            // 103002 to 103003 it asks for Sara.
            she.clicks("Ctrl+S").reads("Should it be for " + people.value(party)).clicks("Yes").isIn(window);
        } else {
            // With one row the choice is to overwrite it or add a second; with two it is to
            // overwrite either. No row is skipped, and there are never more than two.
            takes(dice.between(1, std::min(2, int(rows.size()) + 1)));
            she.clicks("Ctrl+S");
        }
    }

    void names(const QString& whom) {
        // The party is typed as code or as name, and both must lead to the same account. The click
        // into the first row leaves the field, as Tab would with the keys.
        she.clicks("Master.SubjectCode")
            .types(dice.percent(50) ? whom : people.value(whom))
            .clicks(isSale ? "MaterialCode" : "Price", 1);
        party = whom;
    }

    void takes(int row) {
        // Grows the list when the row is new and never shortens it, so correcting row 1 keeps the
        // sum of row 2.
        rows.resize(std::max(int(rows.size()), row));
        const int ofPaper = isSale ? 0 : 100 * int(papers.size());  // else equal payments seem to be one, entered twice
        // A draw of 37 on the third payment gives 237, as two papers are finished. A correction
        // still counts the same finished papers and stays in the same hundred.
        rows[row - 1] = ofPaper + dice.between(1, 90);
        // Row 1 gets 10001 and row 2 gets 10002, both booked with M3 of 1. So the count typed for
        // a sale can stand for its sum.
        if (isSale) she.clicks("MaterialCode", row).types("1000" + QString::number(row));
        she.clicks(isSale ? "FCount" : "Price", row).types(QString::number(rows[row - 1]));
    }

    Bookkeeper& she;
    Dice& dice;
    const QString window;
    const bool isSale;
    const QMap<QString, QString> people{{"103002", "Reza"}, {"103003", "Sara"}, {"103004", "Nina"}};
    QStringList papers;
    QString party;
    QList<int> rows;
};

class Mouse : public testing::TestWithParam<int> {};

TEST_P(Mouse, BringsEachPaperIntoTheBooksOnce) {
    QApplication::setDoubleClickInterval(0);  // she has looked at the rows before she clicks there
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('103003','Sara','103'),"
            "('103004','Nina','103')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('10001','bread',1,'10'),('10002','milk',1,'10')");
        // Gives both goods a stock of 9999 to sell from. The rows name no FactorId, so the join at
        // the end leaves them out.
        she.books(
            "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign) Values "
            "(1405,1,11,'101','10001',9999,9999),(1405,1,11,'101','10002',9999,9999)");
        Dice dice{unsigned(GetParam())};
        QStringList papers;
        // The three windows share one dice and one list, so the seed settles the whole run and the
        // papers stand in the order of writing.
        for (const char* window : {"Cash received", "Sale invoice", "Payments and expenses"})
            papers << Clicks(she, dice, window).writes(wanted("SUITE_MOUSE_PAPERS", 6));
        // Ordered by FactorId, the books must hold the same papers in the same order. A lost
        // paper, one saved twice or a wrong party or sum makes the lists differ.
        EXPECT_EQ(papers,
                  she.books("Select h.SubjectCode,Sum(r.Price) From Factor h Join FactorRow r On r.FactorId=h.FactorId "
                            "Group By h.FactorId,h.SubjectCode Order By h.FactorId"));
    });
}

// SUITE_MOUSE_PAPERS and SUITE_MOUSE_SEED let it go on for longer, and otherwise.
const int firstSeed = wanted("SUITE_MOUSE_SEED", 1);
// Range leaves out its end, so the default of 1 gives the seeds 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Seeds, Mouse, testing::Range(firstSeed, firstSeed + 3));

}  // namespace
