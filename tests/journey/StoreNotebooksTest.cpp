// Notebooks of a shop, a van and a depot by chance, typed into windows that stay open: the store is named once above
// the rows, in front of the party or behind some rows, and some rows name another one. Papers are typed on, begun anew,
// looked up for one more row or a correction, also while another store is named above them, and moved to another store.
// What went out of each store or came in is reckoned apart.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// The first store is the one a new paper starts in unless begins() is given another. The test adds
// only 102 and 103 to the store table.
const QStringList stores{"101", "102", "103"}, goods{"100001", "100002", "100003"};

// The sign is 1 where a row adds its count to the store and -1 where it takes it out. The type is
// the AType by which compares() finds the rows. At least two parties are needed, since begins()
// leaves out that of the shown paper.
struct Kind {
    QString form;
    int type, sign;
    QStringList parties;
};

struct Row {
    QString store, item;
    int count;
};

// The store is the one named above the rows; a row keeps its own, which may differ.
struct Paper {
    QString party, store;
    QList<Row> rows = {};
};

// Whatever is typed into the window is also done to papers, so that compares() can reckon the
// expected books without asking the program. A step that changes only one of the two makes every
// later comparison fail.
class Clerk : public WorkByChance {
public:
    Clerk(Bookkeeper& bookkeeper, unsigned seed, const Kind& ofPapers)
        : WorkByChance(bookkeeper, seed), kind(ofPapers) {}

    // One paper is begun before the steps by chance, because each of them may use papers[shown].
    void types(int count) {
        opensForm(she, kind.form);
        begins("the first one");
        doesAndCompares(count, [this] { typesNext(); });
        leavesAll(she);
    }

private:
    void typesNext() {
        const int way = dice.below(100);
        if (way < 10) {
            leavesAll(she);
            opensForm(she, kind.form);
            begins("in a new window");
        } else if (way < 35) {
            she.presses("Ctrl+N").isIn({});
            begins("anew");
        } else if (way < 55) {
            begins("typed on");
        } else if (way < 70) {
            const QString store = dice.oneOf(stores);
            // The click returns to the party, which begins() types first. The store is handed over
            // too, or the paper would be reckoned in 101.
            she.clicks("Master.F10").enters({store}).clicks("Master.SubjectCode");
            begins("typed on, the store first", store);
        } else if (way < 78) {
            if (dice.percent(70)) looksUp();
            // No row has an empty store, so only the store above changes and all rows keep theirs.
            if (dice.percent(50)) names(papers[shown], dice.oneOf(stores), {});
            correctsRow(dice.below(int(papers[shown].rows.size())));
            saves("corrected");
        } else if (way < 90) {
            if (dice.percent(70)) looksUp();
            // What is saved stays where its rows show it.
            if (dice.percent(50)) names(papers[shown], dice.oneOf(stores), {});
            // Rows are counted from 1 in the window, so the size is the last row, and Down leads
            // to the one below it.
            she.clicks("MaterialCode", int(papers[shown].rows.size())).presses("Down");
            typesRow(papers[shown]);
            saves("gets one more row");
        } else {
            if (dice.percent(50)) looksUp();
            const QList<Row>& rows = papers[shown].rows;
            const auto isWithFirst = [&](const Row& row) { return row.store == rows[0].store; };
            const bool isWhole = std::ranges::all_of(rows, isWithFirst);
            // Rows that all share a store move together, even if another is named above: 102, 102
            // under 101 become 103, 103 when 103 is named. Otherwise only those of the store above
            // move: 101, 102 under 101 become 103, 102. This must be a copy, as names() overwrites
            // the rows while comparing with it.
            const QString before = isWhole ? rows[0].store : papers[shown].store;
            names(papers[shown], dice.oneOf(stores), before);
            saves("goes to another store");
        }
    }

    void begins(const QString& how, const QString& store = stores[0]) {
        QStringList parties = kind.parties;
        if (!papers.isEmpty()) parties.removeOne(papers[shown].party);  // nobody could tell that it is another paper
        Paper paper{dice.oneOf(parties), store};
        she.enters({paper.party});
        if (dice.percent(40)) names(paper, dice.oneOf(stores), paper.store);
        for (int rows = dice.between(1, 4); rows > 0; --rows) typesRow(paper);
        // Rows typed so far follow if they have the store above; those naming another one stay.
        if (dice.percent(15)) names(paper, dice.oneOf(stores), paper.store);
        // The size before appending is the index of the new paper, which saves() reads.
        shown = papers.size();
        papers << paper;
        saves(how);
    }

    void names(Paper& paper, const QString& store, const QString& followsFrom) {
        she.clicks("Master.F10").enters({store});
        for (Row& row : paper.rows)
            if (row.store == followsFrom) row.store = store;
        // This comes after the loop because followsFrom may refer to this very field.
        paper.store = store;
    }

    void typesRow(Paper& paper) {
        Row row{paper.store, dice.oneOf(goods), dice.between(1, 900)};
        she.enters({"@MaterialCode", row.item});
        if (dice.percent(20)) she.enters({"@AnbarColCode", row.store = dice.oneOf(stores)});
        she.enters({"@FCount", QString::number(row.count)});
        paper.rows << row;
    }

    void correctsRow(int index) {
        Row& row = papers[shown].rows[index];
        if (dice.percent(50))
            she.clicks("AnbarColCode", index + 1).enters({row.store = dice.oneOf(stores)});
        else
            she.clicks("FCount", index + 1).enters({QString::number(row.count = dice.between(1, 900))});
    }

    void looksUp() {
        she.presses("Ctrl+End").isIn({});
        shown = papers.size() - 1;
        // Stops at the first paper: with two papers and three steps back, only one key is pressed.
        for (int back = dice.below(4); back > 0 && shown > 0; --back, --shown) she.presses("Ctrl+PgUp").isIn({});
    }

    void saves(const QString& how) {
        she.presses("Ctrl+S").isIn({});
        says(QString("%1 %2, %3: %4, %5")
                 .arg(kind.form)
                 .arg(shown + 1)
                 .arg(how, papers[shown].party, papers[shown].store));
        for (const Row& row : std::as_const(papers[shown].rows))
            says(QString("    %1 | %2 | %3").arg(row.store, row.item).arg(row.count));
    }

    void compares() override {
        // Counts are at least 1 and share one sign, so no sum is zero and each place has a line in
        // the books. Two sales of 5 and 7 of 100001 from 101 give "101 | 100001 | -12". The map's
        // order matches the query's, as the codes have equal lengths.
        std::map<QString, int> moved;
        for (const Paper& paper : std::as_const(papers))
            for (const Row& row : paper.rows) moved[row.store + " | " + row.item] += kind.sign * row.count;
        QStringList reckoned;
        for (const auto& [place, count] : moved) reckoned << place + " | " + QString::number(count);
        EXPECT_EQ(
            she.books(QString("Select AnbarColCode,MaterialCode,Cast(Sum(FCountSign) As int) From FactorRow Where "
                              "AType=%1 Group By AnbarColCode,MaterialCode Order By 1,2")
                          .arg(kind.type)),
            reckoned);
        endsIfTheBooksDiffer();
    }

    // Only a reference, so the list of kinds must outlive the clerk.
    const Kind& kind;
    QList<Paper> papers;  // in the order of their numbers
    qsizetype shown = 0;
};

// SUITE_NOTEBOOK_PAPERS and SUITE_NOTEBOOK_SEED make more papers, and others.
TEST(StoreNotebooks, MoveTheGoodsOfTheirStore) {
    const QList<Kind> kinds{{"PurchaseInvoice", 11, 1, {"301002", "301003", "301004"}},
                            {"SaleInvoice", 9, -1, {"103002", "103003", "103004"}}};
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='MultiAnbar'");
        she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','Van'),('103','Depot')");
        for (const Kind& kind : kinds)
            for (const QString& party : kind.parties)
                she.books(
                    QString("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','Party %1','%2')")
                        .arg(party, party.left(3)));
        for (const QString& item : goods) {
            she.books(QString("Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
                              "('%1','item %1','pcs',20,30,'10')")
                          .arg(item));
            // The opening stock has type 14, which neither comparison selects.
            for (const QString& store : stores)
                she.books(
                    QString("Insert Into FactorRow (SanadYear,SType,AType,FactorDate,AnbarColCode,MaterialCode,FCount,"
                            "FCountSign,Fi,Price) Values (1405,23,14,'1405/01/01','%1','%2',1000000,1000000,20,0)")
                        .arg(store, item));
        }
        const unsigned seed(wanted("SUITE_NOTEBOOK_SEED", 1));
        for (const Kind& kind : kinds) Clerk(she, seed, kind).types(wanted("SUITE_NOTEBOOK_PAPERS", 30));
    });
}

}  // namespace
