// Deliveries by chance, scanned from the pallet while the supplier's bill lies beside it: goods in several batches,
// some of them free or at a second price, saved on the way and scanned on. Each line of the bill must stand in the
// books as it was printed.
#include "driver/ByChance.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

const QString purchase = "Purchase invoice";

struct Item {
    QString code, barcode;
    int listed;  // what it cost last
};

struct Line {
    qsizetype item;
    int count, price;
    QString expires, batch;
    bool isFinished;  // something was typed, or it is saved: later scans are other lines
};

class Storekeeper : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void takes(int deliveries) {
        doesAndCompares(deliveries, [this] { takesOne(); });
    }

private:
    void takesOne() {
        m_lines.clear();
        she.opens(purchase).enters({"301002", "@MaterialCode"});
        for (int lines = dice.between(2, 6); lines > 0; --lines) {
            scans();
            if (dice.percent(85)) continue;
            she.presses("Ctrl+S").isIn(purchase);
            says("  saved on the way");
            for (Line& line : m_lines) line.isFinished = true;
            readsPrices();
        }
        leaves();
        says("  saved");
        readsPrices();
    }

    void scans() {
        const qsizetype which = dice.below(m_items.size());
        const Item& item = m_items[which];
        const auto open =
            std::ranges::find_if(m_lines, [&](const Line& line) { return line.item == which && !line.isFinished; });
        const int pieces = dice.between(1, 3);
        for (int piece = 0; piece < pieces; ++piece) she.enters({item.barcode});
        says(QString("  %1 x %2").arg(pieces).arg(item.code));
        if (open != m_lines.end()) return void(open->count += pieces);  // more of the same from the next box

        // A further crate costs what the one above it does, unless that was free.
        const auto above = std::find_if(m_lines.rbegin(), m_lines.rend(),
                                        [&](const Line& line) { return line.item == which && line.price != 0; });
        Line line{which, pieces, above == m_lines.rend() ? item.listed : above->price, {}, {}, false};
        if (dice.percent(70)) she.enters({QString::number(line.count = dice.between(2, 48))}), line.isFinished = true;
        const int price = dice.percent(20) ? 0 : dice.between(90, 120);
        if (dice.percent(60)) she.enters({"@Fi", QString::number(line.price = price)}), line.isFinished = true;
        if (dice.percent(50)) {
            line.expires = QString("1406/%1/15").arg(dice.between(1, 12), 2, 10, QChar(u'0'));
            line.batch = QString("B%1").arg(dice.between(1, 99));
            she.enters({"@FC8", QString(line.expires).remove(u'/'), line.batch});
            line.isFinished = true;
        }
        says(QString("    %1 at %2, %3 %4").arg(line.count).arg(line.price).arg(line.expires, line.batch));
        m_lines << line;
    }

    void readsPrices() {
        for (Item& item : m_items)
            item.listed =
                she.books("Select Cast(M2 As int) From Material Where MaterialCode='" + item.code + "'")[0].toInt();
    }

    void compares() override {
        QStringList printed;
        for (const Line& line : m_lines)
            printed << QString("%1 | %2 | %3 | %4 | %5")
                           .arg(m_items[line.item].code)
                           .arg(line.count)
                           .arg(line.price)
                           .arg(line.expires, line.batch);
        EXPECT_EQ(she.books(QString("Select MaterialCode,FCount,Fi,FC8,FC7 From FactorRow Where AType=11 And "
                                    "FactorNum=%1 Order By FacCode")
                                .arg(lastNumber(11))),
                  printed);
        endsIfTheBooksDiffer();
    }

    QList<Item> m_items{
        {"100001", "4006381333931", 100}, {"100002", "6260000000017", 100}, {"100003", "12345670", 100}};
    QList<Line> m_lines;
};

TEST(ScannedDeliveries, StandInTheBooksAsOnTheBill) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseBatches'");
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301002','Wholesale','301')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode,Mokhafaf1) Values "
            "('100001','aspirin','pcs',100,150,'10','4006381333931'),('100002','milk','pcs',100,150,'10','6260000000017'),"
            "('100003','bread','pcs',100,150,'10','12345670')");
        Storekeeper(she, unsigned(wanted("SUITE_DELIVERY_SEED", 1))).takes(wanted("SUITE_DELIVERIES", 20));
    });
}

}  // namespace
