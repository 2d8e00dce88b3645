// The keeper of goods at work while others sell, by chance and into a new year: items get other names, prices and
// codes, two entries of one become one, and new ones take codes that are free, also while a purchase, a sale or the
// till is open. What lies in the store is reckoned by what a thing is, whatever its code.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "forms/accounts/editor/CodeMove.h"
#include "toolkit/table/GridTable.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

const CodedTable items("Material", "Material");
const QStringList groups{"10", "11"};

// What the test believes about an item. compares() holds it against the books, so whatever changes
// one must change the other.
struct Thing {
    QString code, name;
    int price, stock = 0;
};
struct Stock {
    std::map<int, Thing> things = {};  // by what they are
    // When thing 4 became 2, and 2 later became 5, whatIs(4) goes from 4 to 2 to 5. Old papers and
    // the recipe can thus keep their first numbers.
    std::map<int, int> joined = {};    // what others are by now
};

struct Line {
    int thing, count;
};
struct Kind {
    QString entry, party;
    int number, sign;
};
// The first is the purchase and the second the sale, and both are also picked by their place. The
// sign tells which way the stock goes.
const QList<Kind> kinds{{"فاکتور خرید", "301001", 11, 1}, {"فاکتور فروش", "103002", 9, -1}};

// Things are numbered from 1 as adds() makes them, so the constructor must add them before it
// writes the recipe.
const int product = 1;
const QList<Line> recipe{{2, 2}, {3, 1}};

struct Paper {
    // Points into the constant list above, which outlives every paper.
    const Kind* kind;
    int number;
    QList<Line> lines;
};

class Shop : public WorkByChance {
public:
    Shop(Bookkeeper& bookkeeper, unsigned seed) : WorkByChance(bookkeeper, seed) {
        for (int thing = 0; thing < 6; ++thing) adds();
        // Going through the map while writing is possible because nobody watches here: only stock
        // changes, and no thing comes or goes.
        for (const auto& [thing, its] : m_stock.things) writes(kinds[0], {{thing, 500}});
        // The recipe is stored once, with the codes of this moment. Later moves have to carry it
        // along, since makes() types only the product.
        for (const Line& line : recipe)
            she.books(QString("Insert Into Analyze (SanadYear,FactorNum,MahsoulCode,MaterialCode,FCount) Values "
                              "(1405,0,'%1','%2',%3)")
                          .arg(of(product).code, of(line.thing).code)
                          .arg(line.count));
    }

    void worksFor(int papers) {
        doesAndCompares(papers, [&] {
            using Work = void (Shop::*)();
            (this->*dice.oneOf<Work>({&Shop::trades, &Shop::trades, &Shop::corrects, &Shop::corrects, &Shop::delivers,
                                      &Shop::bills, &Shop::makes, &Shop::touches, &Shop::counts, &Shop::keeps}))();
        });
    }

    // What the old year learns late belongs to what its things are by now.
    void goesIntoNextYear(int papers) {
        // The old year's books keep the names and codes of this moment, so work that returns there
        // needs this copy.
        const Stock before = m_stock;
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        // Papers are opened again by number in the year that she is in, so those of the old year
        // must not be corrected from here.
        m_papers.clear();
        compares();
        worksFor(papers);
        takesBack(papers / 2);
        changesTo(she, "1405");
        // Back in 1405 the test reckons with the old state, and puts that of 1406 aside until she
        // returns.
        const Stock now = std::exchange(m_stock, before);
        QList<int> late;
        for (int paper = 0; paper < 3; ++paper) {
            dice.percent(50) ? moves() : renames();
            late << anything();
            writes(kinds[0], {{late.last(), 7}});
        }
        carriesOverAgain(she).isIn("");
        if (reads("نام یکسان ندارند")) she.presses("Y");  // what was renamed there
        she.reads("1406").presses("Enter");
        changesTo(she, "1406");
        m_stock = now;
        // If thing 4 was bought late in 1405 but became 2 in 1406, the 7 pieces are looked for at
        // 2. A thing drawn twice gets 7 each time.
        for (const int thing : std::as_const(late)) of(thing).stock += 7;
        compares();
    }

private:
    // The books as they were, with the codes of that day. Work goes on from there.
    void takesBack(int papers) {
        const QTemporaryDir stick;
        const QString backup = backsUp(she, stick.path());
        // Copied together with the backup and put back together with it. The counters of things
        // and names run on, so nothing made afterwards takes a number or name used before the
        // restore.
        const Stock then = m_stock;
        const QList<Paper> written = m_papers;
        worksFor(papers);
        restores(she, backup);
        m_stock = then;
        m_papers = written;
        says("restored the backup");
        worksFor(papers);
    }

    void compares() override {
        QStringList reckoned;
        for (const auto& [thing, its] : m_stock.things)
            reckoned << QString("%1 | %2 | %3 | %4").arg(its.code, its.name).arg(its.price).arg(its.stock);
        // The map is ordered by thing, the query by code.
        reckoned.sort();
        // Only names like T001 are asked for, which leaves out the groups. An entry that was
        // joined to another must be gone from here, too.
        const QStringList stored = she.books(
            "Select m.MaterialCode,m.MaterialName,m.M3,(Select IsNull(Sum(r.FCountSign),0) From FactorRow r Where "
            "r.MaterialCode=m.MaterialCode) From Material m Where m.MaterialName Like 'T[0-9]%' Order By m.MaterialCode");
        EXPECT_EQ(stored.join('\n').toStdString(), reckoned.join('\n').toStdString());
        endsIfTheBooksDiffer();
    }

    int whatIs(int thing) const { return m_stock.joined.contains(thing) ? whatIs(m_stock.joined.at(thing)) : thing; }
    // Goes through whatIs(), so stock, code and name are those of the thing that it has become.
    Thing& of(int thing) { return m_stock.things.at(whatIs(thing)); }
    QList<int> all(bool inStock) const {
        QList<int> all;
        for (const auto& [thing, its] : m_stock.things)
            if (!inStock || its.stock > 40) all << thing;
        return all;
    }
    int anything() { return dice.oneOf(all(false)); }

    // Behind the back of whoever has a paper open.
    void keeps() {
        using Work = void (Shop::*)();
        (this->*dice.oneOf<Work>({&Shop::renames, &Shop::moves, &Shop::moves, &Shop::adds, &Shop::joins}))();
    }

    void adds() { adds(nextCode()); }
    void adds(const QString& code) {
        const QString name = newName();
        she.books(QString("Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode,MaterialType) Values "
                          "('%1','%2','pcs',70,90,'%3',1)")
                      .arg(code, name, code.left(2)));
        // The price is the M3 of the row above, as compares() reads that column.
        m_stock.things[++m_known] = {code, name, 90};
        says(name + " is new and has " + code);
    }
    QString nextCode() {
        // Any group may be drawn, so a move can also take a thing from one group to the other.
        const QString group = dice.oneOf(groups);
        QString piece;
        she.looks([&] { piece = items.nextChild(group, 1).piece; });
        return group + piece;
    }

    void renames() {
        Thing& thing = of(anything());
        says(thing.name + " is called");
        thing.name = newName();
        thing.price = dice.between(50, 150);
        she.books(QString("Update Material Set MaterialName='%1',M3=%2 Where MaterialCode='%3'")
                      .arg(thing.name)
                      .arg(thing.price)
                      .arg(thing.code));
        says("  " + thing.name);
    }

    // The new code may be free, as for a move, or belong to another entry, as when two are joined.
    // In both cases the program must see no obstacle before the code is moved.
    void givesCode(const QString& from, const QString& to) {
        she.looks([&] {
            const CodeMove move{items, from, to};
            EXPECT_EQ(obstacleTo(move).toStdString(), "");
            moveCode(move);
        });
    }

    void moves() { moves(of(anything())); }
    void moves(Thing& thing) {
        const QString code = nextCode();
        givesCode(thing.code, code);
        says(thing.name + " moves from " + thing.code + " to " + code);
        thing.code = code;
    }

    // Something new gets the code that she has on her screen.
    void keepsOrReplaces(int thing) {
        if (dice.percent(50)) return keeps();
        // Copied before the move, which changes the thing's own code. Afterwards the code on her
        // screen belongs to something new, and saving must not take the one for the other.
        const QString code = of(thing).code;
        moves(of(thing));
        adds(code);
    }

    // The emptied entry goes.
    void joins() {
        const int one = anything(), other = anything();
        // The product stays itself and at least four things remain. Materials of the recipe may be
        // joined, even to each other.
        if (one == other || one == product || other == product || m_stock.things.size() < 5) return;
        const Thing gone = m_stock.things.at(one);
        givesCode(gone.code, m_stock.things.at(other).code);
        she.books("Delete From Material Where MaterialCode='" + gone.code + "'");
        // The stock is added before the thing is erased and its new number noted, so that of()
        // finds the sum under either number.
        m_stock.things.at(other).stock += gone.stock;
        m_stock.things.erase(one);
        m_stock.joined[one] = other;
        says(gone.name + " is one with " + m_stock.things.at(other).name);
    }

    QString newName() { return QString("T%1").arg(++m_names, 3, 10, QChar(u'0')); }

    // Only looks whether the words are there, so a question that may or may not come doesn't fail
    // the test.
    bool reads(const QString& words) {
        bool isThere = false;
        she.looks([&] { isThere = wordsIn(topWindow()).contains(words); });
        if (isThere) she.reads(words);
        return isThere;
    }

    // False: the paper has a code that isn't the thing's any more.
    bool saved() {
        she.presses("Ctrl+S");
        // What a correction adds has moved behind the counts, too.
        while (reads("تعداد وارد شده از موجودی") || reads("در برگهٔ دیگری") || reads("تازه پس از آن شمارش"))
            she.presses("Y");
        if (reads("در جای دیگری تغییر کرده")) return she.presses("N"), false;
        if (reads("دیگر وجود ندارد") || reads("اکنون از آنِ")) return she.presses("Enter"), false;
        return true;
    }

    // After a refused save the paper still has changes, and Esc asks about them before it closes.
    void leaves(const QString& entry) {
        she.isIn(entry).presses("Esc");
        if (reads("ذخیره نشده")) she.presses("Y");
        she.isInMainWindow();
    }

    void writes(const Kind& kind, const QList<Line>& lines, bool isWatched = false) {
        she.opens(kind.entry).enters({kind.party});
        for (const Line& line : lines)
            she.enters({"@MaterialCode", of(line.thing).code, "@FCount", QString::number(line.count)});
        she.enters({"@MaterialCode"});
        // The codes are typed but not yet saved: this is the moment at which the keeper gets in
        // between.
        if (isWatched) keepsOrReplaces(lines.first().thing);
        while (!saved()) {  // the cursor is there
            int row = 0;
            she.isIn(kind.entry).looks([&] { row = gridOnTop().currentRow(); });
            // Rows count from 1 and lines from 0: a refusal in row 2 gets the present code of
            // lines[1]. With more than one outdated line, each turn puts one right.
            she.enters({of(lines[row - 1].thing).code});
        }
        leaves(kind.entry);
        // Reckoned only after the save, when a thing may have been joined to another while the
        // paper was open.
        for (const Line& line : lines) of(line.thing).stock += kind.sign * line.count;
        m_papers << Paper{&kind, lastNumber(kind.number), lines};
        says(kind.entry + QString(" %1").arg(m_papers.last().number));
        for (const Line& line : lines) says(QString("  %1 of %2").arg(line.count).arg(of(line.thing).name));
    }

    QList<Line> anyLines(const Kind& kind) {
        QList<Line> lines;
        // The first thing is taken in any case, each further one in 40 of 100. Purchases bring 51
        // to 59 pieces and sales take 1 to 9, so the store doesn't run dry.
        for (const int thing : dice.shuffled(all(kind.sign < 0)))
            if (lines.isEmpty() || dice.percent(40))
                lines << Line{thing, dice.between(1, 9) + (kind.sign > 0 ? 50 : 0)};
        return lines;
    }

    void trades() {
        const Kind& kind = kinds[dice.below(kinds.size())];
        writes(kind, anyLines(kind), true);
    }

    // If the keeper was quicker, she is told, and opens it again.
    void corrects() {
        if (m_papers.isEmpty()) return;
        Paper& paper = m_papers[dice.below(m_papers.size())];
        const int index = dice.below(paper.lines.size());
        Line& line = paper.lines[index];
        const int count = line.count + dice.between(1, 3);
        says(
            QString("%1 %2 has %3 of %4").arg(paper.kind->entry).arg(paper.number).arg(count).arg(of(line.thing).name));
        // The keeper gets in between on the first try at most, so the second one can be stored and
        // the loop ends.
        for (bool isStored = false, isWatched = dice.percent(60); !isStored; isWatched = false) {
            she.books("Update Factor Set TimeEdit=''");  // she isn't as quick as a second
            opens(paper.kind->entry, paper.kind->number, paper.number);
            she.clicks("FCount", index + 1).enters({QString::number(count)});
            if (isWatched) keepsOrReplaces(line.thing);
            isStored = saved();
            leaves(paper.kind->entry);
        }
        // Only the difference moves stock: a sale that goes from 5 to 7 takes 2 more. The exchange
        // gives the old count and keeps the new one for the next correction.
        of(line.thing).stock += paper.kind->sign * (count - std::exchange(line.count, count));
    }

    // An order or a note waits while the keeper works.
    void delivers() {
        goesOn("سفارش فروش", "فاکتور از سفارش", [&] { she.isIn("").enters({QString::number(lastNumber(39))}); });
    }
    void bills() {
        goesOn("حواله تحویل", "فاکتور از حواله‌ها",
               [&] { she.isIn("انتخاب حواله‌ها").presses("Ctrl+A Enter"); });
    }
    void goesOn(const QString& entry, const QString& next, const std::function<void()>& chooses) {
        const QList<Line> lines = anyLines(kinds[1]);
        she.opens(entry).enters({kinds[1].party});
        for (const Line& line : lines)
            she.enters({"@MaterialCode", of(line.thing).code, "@FCount", QString::number(line.count)});
        she.enters({"@MaterialCode"}).presses("Ctrl+S Esc").isInMainWindow();
        // The order or note is stored by now, so its codes have to change in the books. That is
        // why the bill made from it must save without a refusal.
        keeps();
        she.opens(next);
        if (next != u"فاکتور از سفارش") she.enters({kinds[1].party});
        she.presses("F3");
        chooses();
        she.isIn(next);
        EXPECT_TRUE(saved());
        leaves(next);
        // Taken off once for both papers: the bill that follows a note must not move the goods
        // again.
        for (const Line& line : lines) of(line.thing).stock -= line.count;
        says(next);
    }

    void makes() {
        she.opens("تولید کالا").enters({of(product).code, "3"}).presses("F3");
        EXPECT_TRUE(saved());
        leaves("تولید کالا");
        of(product).stock += 3;
        // For 3 products, 6 pieces of thing 2 and 3 of thing 3 are used. If those two are one by
        // now, it loses all 9.
        for (const Line& line : recipe) of(line.thing).stock -= 3 * line.count;
        says("made 3 of " + of(product).name);
    }

    // The till has its buttons since the morning.
    void touches() {
        const QString entry = "فروش لمسی";
        she.opens(entry);
        const int thing = dice.oneOf(all(true));
        // A copy with the old name, since the button still bears that while the keeper may have
        // changed the thing.
        const Thing before = of(thing);
        if (!before.code.startsWith(groups[0])) she.clicks("Lights");
        keepsOrReplaces(thing);
        // Its entry was joined to another and deleted, so there is nothing left to sell behind
        // that button.
        if (whatIs(thing) != thing) return leaves(entry);
        // The button is found by its old name, but the row must show the present code and price.
        she.clicks(before.name).sees("MaterialCode", of(thing).code).sees("Fi", QString::number(of(thing).price));
        she.presses("Ctrl+S");
        leaves(entry);
        --of(thing).stock;
        says("touched " + before.name);
    }

    void counts() {
        const QString entry = "انبارگردانی";
        she.opens(entry).presses("F3").isIn(entry);
        QStringList codes;
        she.looks([&] { codes = rowsOnTop({"MaterialCode"}); });
        for (const QString& code : codes) {
            const auto counted =
                std::ranges::find(m_stock.things, code, [](const auto& each) { return each.second.code; });
            if (counted == m_stock.things.end()) throw std::runtime_error("nobody knows " + code.toStdString());
            // Up to 2 pieces are missing at each item. The lowered stock is both what the test
            // keeps and what she types, row by row in the order of the codes.
            she.types(QString::number(counted->second.stock -= dice.below(3))).presses("Down");
        }
        EXPECT_TRUE(saved());
        leaves(entry);
        says("counted all");
    }

    Stock m_stock;
    QList<Paper> m_papers;
    int m_known = 0, m_names = 0;
};

// SUITE_KEEPER_PAPERS and SUITE_KEEPER_SEED let it go on for longer, and otherwise.
TEST(GoodsKeeper, WorksWhileOthersSell) {
    const int papers = wanted("SUITE_KEEPER_PAPERS", 12), seed = wanted("SUITE_KEEPER_SEED", 1);
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('UseStockCount','UseDocumentLinks','UseProduction')");
        // The second group, whose name touches() clicks when the item's code doesn't begin with
        // 10.
        she.books("Insert Into Material (MaterialCode,MaterialName,M1,ParentCode) Values ('11','Lights','','0')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),"
            "('301001','Mehr','301')");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Shop shop(she, unsigned(seed));
        shop.worksFor(papers);
        shop.goesIntoNextYear(papers / 2);
    });
}

}  // namespace
