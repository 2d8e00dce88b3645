// A shop that buys and sells in cartons, packs and loose pieces, whose sizes change while there is stock. She reckons
// with pieces herself: papers, amounts and the list of packs must say the same.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QClipboard>
#include <QTemporaryDir>

#include <cmath>
#include <map>

namespace {

// Plays a trading shop by chance and keeps a second set of accounts in pieces beside the program
// under test. PackShop draws a step, types it through the Bookkeeper, reckons the rows it expects
// and compares them with FactorRow, then compares the stock list after the step. Quantity turns
// pieces into cartons, packs and loose ones and back. The steps share m_sizes, m_stock and m_last,
// so a step that changes a paper on the screen must change these too, or later comparisons fail.
struct Size {
    double pack = 0, carton = 0;  // pieces, packs
};

// Halves and quarters only, which are exact.
struct Quantity {
    Size size;
    double cartons = 0, packs = 0, loose = 0;

    double pieces() const { return (cartons * size.carton + packs) * size.pack + loose; }
    // Fills from the largest unit down, and each line relies on pieces() of what is set so far, so
    // the order matters. With 12 in a pack and 5 packs in a carton, 140.5 pieces give 2 cartons, 1
    // pack and 8.5 loose. Without a pack size everything stays loose.
    static Quantity of(double pieces, Size size) {
        Quantity all{.size = size};
        if (size.pack * size.carton > 0) all.cartons = std::floor(pieces / (size.pack * size.carton));
        if (size.pack > 0) all.packs = std::floor((pieces - all.pieces()) / size.pack);
        all.loose = pieces - all.pieces();
        return all;
    }
    QString text() const {
        QStringList parts;
        for (const double part : {cartons, packs, loose, pieces()}) parts << QString::number(part, 'g', 12);
        return parts.join(" | ");
    }
};

class PackShop {
public:
    PackShop(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), m_dice(seed) {}

    void worksFor(int papers) {
        for (int paper = 0; paper < papers; ++paper) {
            const int kind = m_dice.below(12);
            if (kind < 3)
                trades(purchase);
            else if (kind < 6)
                trades(sale);
            else if (kind < 8)
                corrects(m_dice.percent(50) ? purchase : sale);
            else if (kind == 8)
                takesBack();
            else if (kind == 9)
                delivers();
            else if (kind == 10)
                regrets();
            else
                resizes();
            looksAtTheStock();
        }
    }

    void looksAtTheStock() {
        QStringList reckoned, listed;
        // Goods without a pack size are left out, as the list is expected to leave them out. The
        // stock is split by today's sizes, whatever sizes it was bought in.
        for (const auto& [item, pieces] : m_stock)
            if (m_sizes[item].pack > 0) reckoned << item + " | " + Quantity::of(pieces, m_sizes[item]).text();
        she.opens("موجودی به کارتن و بسته").looks([&] {
            listed = rowsOnTop({"MaterialCode", "FCountK", "FCountB", "FCountJ", "Mojodi"}).replaceInStrings(",", "");
        });
        she.presses("Esc").isInMainWindow();
        compares(reckoned, listed);
    }

private:
    struct Kind {
        const char *window, *party;
        int type, sign;
    };
    // The type is the AType under which the rows are looked up, and the key in m_last. An order
    // has sign 0 and moves no stock. A delivery shares type 9 with a sale, so each overwrites the
    // other's last paper.
    static constexpr Kind purchase{"فاکتور خرید", "301001", 11, 1}, sale{"فاکتور فروش", "103002", 9, -1},
        back{"برگشت از روی فاکتور فروش", "", 10, 1}, order{"سفارش فروش", "103002", 39, 0},
        delivery{"فاکتور از سفارش", "", 9, -1};
    using Paper = QList<std::pair<QString, Quantity>>;
    static constexpr double price = 100;

    static QString text(double number) { return QString::number(number, 'g', 12); }

    void trades(const Kind& kind) {
        Paper paper;
        she.opens(kind.window).enters({kind.party});
        for (const QString& item : m_dice.shuffled(m_sizes.keys())) {
            // A sale or order row draws at most 1 carton, 4 packs and 7.5 loose. With the largest
            // sizes that resizes() gives, 24 and 10, this is 240 + 96 + 7.5 = 343.5 pieces, well
            // below 800.
            if (paper.size() == 3 || (kind.sign <= 0 && m_stock[item] < 800)) continue;
            paper.append({item, types(item, int(paper.size()) + 1, kind.sign > 0 ? 9 : 2)});
        }
        // Reached while no item has 800 pieces, as before the first purchases. Nothing is saved,
        // so m_stock and m_last stay as they are.
        if (paper.isEmpty()) return void(she.presses("Esc").reads("").presses("Y").isInMainWindow());
        saves(kind, paper);
    }

    void compares(const QStringList& reckoned, const QStringList& told) {
        EXPECT_EQ(reckoned.join(u'\n').toStdString(), told.join(u'\n').toStdString())
            << "behind\n"
            << m_did.join(u'\n').toStdString();
    }

    // In each way that a quantity can be typed.
    Quantity types(const QString& item, int row, int most) {
        // Braces evaluate from left to right, so the draws keep their order and a seed repeats the
        // same quantities.
        Quantity typed{m_sizes[item], double(m_dice.below(most)), m_dice.below(9) / 2.0, m_dice.between(1, 30) / 4.0};
        // Taken before the zeros below: packs and cartons are typed even for goods that have none,
        // and are expected to count for nothing.
        const QString cartons = text(typed.cartons), packs = text(typed.packs), loose = text(typed.loose);
        const int way = m_dice.below(5);
        m_did << QString("%1 by way %2: %3 %4 %5").arg(item).arg(way).arg(cartons, packs, loose);
        if (typed.size.pack == 0) typed.packs = 0;
        if (typed.size.pack * typed.size.carton == 0) typed.cartons = 0;
        she.clicks("MaterialCode", row).types(item);
        switch (way) {
            case 0:
                she.presses("Enter").enters({"@FCountK", cartons, packs, loose, ""});
                break;
            case 1:
                for (const auto& [field, value] : m_dice.shuffled<std::pair<const char*, QString>>(
                         {{"FCountK", cartons}, {"FCountB", packs}, {"FCountJ", loose}}))
                    she.clicks(field, row).types(value);
                break;
            case 2:
                she.clicks("FCountK", row).looks([&] {
                    QApplication::clipboard()->setText(QStringList{cartons, packs, loose}.join(u'\t'));
                });
                she.presses("Ctrl+V");
                placesAll();
                break;
            case 3:
                she.clicks("FCount", row).types(text(typed.pieces()));
                // A total typed as one number is expected to stay in loose pieces. With sizes 12
                // and 5, 1 carton, 2 packs and 3 loose are typed as 87 and kept as 0, 0 and 87.
                typed = {typed.size, 0, 0, typed.pieces()};
                break;
            default:  // packs take the place of a quantity
                she.clicks("FCount", row).types("5").clicks("FCountB", row).types("3");
                // Three packs of 12 make 36 and the 5 typed before is gone. Without a pack size
                // the 3 counts for nothing and the 5 remains.
                typed = typed.size.pack > 0 ? Quantity{typed.size, 0, 3, 0} : Quantity{typed.size, 0, 0, 5};
        }
        she.clicks("Fi", row).types(text(price));
        return typed;
    }

    // What may also be a quantity, a price and an amount is asked for, column by column.
    void placesAll() {
        bool isAsked = false;
        she.looks([&] { isAsked = topWindow().objectName() == u"ListPreview"; });
        if (isAsked) she.isIn({}).presses("Down Enter Down Enter Down Enter");
    }

    void saves(const Kind& kind, const Paper& paper) {
        she.presses("Ctrl+S Esc").isInMainWindow();
        QStringList rows;
        for (const auto& [item, quantity] : paper) {
            rows << QString("%1 | %2 | %3 | %4")
                        .arg(item, quantity.text(), text(quantity.size.pack), text(price * quantity.pieces()));
            // Adds the whole paper, so whoever saves a changed paper again must first take its old
            // pieces off, as corrects() does.
            m_stock[item] += kind.sign * quantity.pieces();
        }
        // Reads back the highest number of this type, so the paper just saved must be the newest
        // of its kind. Rows come by FacCode and must match the order in which they were typed.
        compares(rows, she.books(QString("Select MaterialCode,FCountK,FCountB,FCountJ,FCount,Nesbat,Price From "
                                         "FactorRow Where AType=%1 And FactorNum=(Select Max(FactorNum) From Factor "
                                         "Where AType=%1) Order By FacCode")
                                     .arg(kind.type)));
        m_last[kind.type] = paper;
    }

    // Whatever its packs hold today, the paper keeps its own, if there were some.
    void corrects(const Kind& kind) {
        Paper paper = m_last[kind.type];
        if (paper.isEmpty()) return;
        she.opens(kind.window).presses("Ctrl+End");
        // Done with the old quantities, before the first row changes. A purchase corrected from 36
        // to 48.5 pieces loses 36 here and gains 48.5 in saves().
        for (const auto& [item, quantity] : paper) m_stock[item] -= kind.sign * quantity.pieces();
        Quantity& first = paper[0].second;
        // A row that had no pack size takes today's. Its cartons and packs are zero then, so its
        // pieces stay the same.
        if (first.size.pack == 0) first.size = m_sizes[paper[0].first];
        const double loose = first.loose + 0.5;
        m_did << "corrected: " + text(loose);
        she.clicks("FCountJ", 1).types(text(loose));
        first.loose = loose;
        if (first.size.pack > 0) she.clicks("FCountB", 1).types(text(++first.packs));
        saves(kind, paper);
    }

    // All but some loose pieces.
    void takesBack() {
        // Emptied at once, so that the same sale is not corrected, deleted or taken back again
        // afterwards.
        Paper paper = std::exchange(m_last[sale.type], {});
        if (paper.isEmpty()) return;
        she.opens(back.window)
            .presses("F3")
            .isIn("")
            .enters(she.books("Select Max(FactorNum) From Factor Where AType=9"));
        she.isIn(back.window);
        // The copied rows are expected in the largest units of the sale's own sizes: 87 loose
        // pieces come back as 1 carton, 2 packs and 3 loose.
        for (auto& [item, quantity] : paper) quantity = Quantity::of(quantity.pieces(), quantity.size);
        Quantity& first = paper[0].second;
        if (first.loose > 0.25) {
            first.loose -= 0.25;
            she.clicks("FCountJ", 1).types(text(first.loose));
        }
        m_did << "taken back";
        saves(back, paper);
    }

    // An order in two parts. The second one comes in packs of what is left.
    void delivers() {
        // Enough of one item makes sure that the order gets a row, which ordered[0] needs below.
        if (m_stock["100001"] < 800) return;
        trades(order);
        const Paper ordered = std::exchange(m_last[order.type], {});
        const auto& [item, quantity] = ordered[0];
        // Of 87 pieces, 43.25 come first and 43.75 later. In packs of 12 the rest is 3 packs and
        // 7.75 loose.
        const double half = std::floor(quantity.pieces() / 2) + 0.25;
        for (const bool isRest : {false, true}) {
            she.opens(delivery.window)
                .presses("F3")
                .isIn("")
                .enters(she.books("Select Max(FactorNum) From Factor Where AType=39"));
            she.isIn(delivery.window);
            // The first delivery brings the other rows in full, so just the first row has
            // something left for the second.
            Paper paper = isRest ? Paper{ordered[0]} : ordered;
            for (auto& [each, all] : paper) all = Quantity::of(all.pieces(), all.size);
            if (isRest) {
                paper[0].second = Quantity::of(quantity.pieces() - half, quantity.size);
            } else {
                paper[0].second = {quantity.size, 0, 0, half};
                she.clicks("FCount", 1).types(text(half));
            }
            m_did << "delivered";
            saves(delivery, paper);
        }
        // saves() has put the delivery under the sale's type. Without this, corrects(),
        // takesBack() or regrets() would take it for a plain sale.
        m_last[sale.type] = {};
    }

    void regrets() {
        if (m_last[sale.type].isEmpty()) return;
        // Ctrl+End is expected to reach this sale, which holds because m_last keeps a sale only
        // while no later paper of type 9 was made.
        for (const auto& [item, quantity] : std::exchange(m_last[sale.type], {})) m_stock[item] += quantity.pieces();
        she.opens(sale.window).presses("Ctrl+End Shift+Del").reads("حذف").presses("Y").presses("Esc");
        she.isInMainWindow();
        m_did << "deleted";
    }

    void resizes() {
        const QString item = m_dice.oneOf(m_sizes.keys());
        // Rows are counted from 1 in the order of the codes, which is how QMap sorts its keys.
        const int row = int(m_sizes.keys().indexOf(item)) + 1;
        Size size{m_dice.oneOf<double>({0, 6, 10, 7.5, 24}), m_dice.oneOf<double>({0, 4, 10})};
        m_did << QString("%1 has %2 %3 now").arg(item, text(size.pack), text(size.carton));
        she.opens("اندازه بسته و کارتن کالاها").clicks("M11", row).types(text(size.pack));
        she.clicks("M6", row).types(text(size.carton)).presses("Enter Ctrl+S Esc").isInMainWindow();
        if (size.carton > 0 && size.pack == 0) size.pack = 1;  // it holds pieces
        // Stock needs no change, since it is held in pieces. Papers in m_last carry their own copy
        // of the old size.
        m_sizes[item] = size;
    }

    Bookkeeper& she;
    Dice m_dice;
    // Must agree with M11 and M6 of the goods that the test inserts below.
    QMap<QString, Size> m_sizes{{"100001", {12, 5}}, {"100002", {}}, {"100003", {2.5, 40}}, {"100004", {24, 0}}};
    std::map<QString, double> m_stock{{"100001", 0}, {"100002", 0}, {"100003", 0}, {"100004", 0}};  // pieces
    std::map<int, Paper> m_last;                                                                    // by its kind
    QStringList m_did;
};

class Packs : public testing::TestWithParam<int> {};

TEST_P(Packs, AreThePiecesThatSheCounts) {
    QApplication::setDoubleClickInterval(0);  // she has looked at the rows before she clicks there
    const QTemporaryDir folder;
    // Switches and goods are written in a run of their own, so the second run on the same folder
    // starts with them.
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName In ('UseUnits','UseDocumentLinks')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,ParentCode,M1,M10,M11,M7,M6) Values "
            "('100001','tea','10','pcs','pack',12,'carton',5),('100002','nail','10','pcs','',0,'',0),"
            "('100003','rice','10','kg','bag',2.5,'pallet',40),('100004','soap','10','pcs','box',24,'',0)");
    });
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        const int papers = wanted("SUITE_PACK_PAPERS", 12);
        PackShop shop(she, unsigned(GetParam()));
        shop.worksFor(papers);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // The shop's own stock is untouched by the change of year, so the new year must open with
        // the same pieces.
        shop.looksAtTheStock();
    });
}

// SUITE_PACK_PAPERS and SUITE_PACK_SEED let it go on for longer, and otherwise.
const int firstSeed = wanted("SUITE_PACK_SEED", 1);
// The end of the range is left out: from seed 1 the test runs with 1 and 2.
INSTANTIATE_TEST_SUITE_P(Seeds, Packs, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
