// Fifty ordinary papers of people who owe or own nothing: whatever the program asks about in odd cases, nobody is asked
// here.
#include "driver/ByChance.h"

#include <gtest/gtest.h>

namespace {

// Does one kind of work after another, picked by chance, until enough papers are written. Each
// kind settles what it opens, by a key on the paper or by a second paper of the same amount, so
// customers and suppliers are back at zero whenever the books are compared. The private methods
// share the count of papers, which also numbers the cheques.
class Clerk : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    // Counts papers and not pieces of work, as one piece writes one or two. With 50 wanted and 49
    // written, a piece of two ends the day at 51.
    void works(int papers) {
        using Work = void (Clerk::*)();
        // Selling stands here twice, which gives it two places of ten and every other kind one.
        const QList<Work> all{&Clerk::sells,     &Clerk::sells, &Clerk::sellsOnAccount, &Clerk::buys,
                              &Clerk::takesBack, &Clerk::pays,  &Clerk::buysOnAccount,  &Clerk::takesCheque,
                              &Clerk::spoils,    &Clerk::orders};
        while (m_papers < papers) doesAndCompares(1, [&] { (this->*dice.oneOf(all))(); });
    }

private:
    // Any question keeps the main window away, and ends the day.
    void writes(const QString& entry, const QStringList& texts, const QString& keys = {}) {
        says(entry + ": " + texts.join(' ') + ' ' + keys);
        // The entry's name serves the menu here and the record of the journey above, so a failure
        // can be followed by hand.
        she.opens(entry).enters(texts);
        if (!keys.isEmpty()) she.presses(keys);
        leaves();
        ++m_papers;
    }
    // Two in one window.
    void writesTwo(const QString& entry, const QStringList& first, const QStringList& second,
                   const QString& keys = {}) {
        says(entry + ": " + first.join(' ') + ", " + second.join(' ') + ' ' + keys);
        she.opens(entry).enters(first);
        if (!keys.isEmpty()) she.presses(keys);
        // The second paper starts in the window of the first. Looking for the entry again makes
        // sure that saving has asked nothing.
        she.presses("Ctrl+S Ctrl+N").isIn(entry).enters(second);
        if (!keys.isEmpty()) she.presses(keys);
        leaves();
        // Added only after both are written, so the count holds finished papers.
        m_papers += 2;
    }

    // These accounts are made at the start of the test, as are the suppliers. Another code here
    // needs a row there.
    QString customer() { return dice.oneOf<QString>({"103002", "103003", "103004"}); }
    QString supplier() { return dice.oneOf<QString>({"301001", "301002"}); }
    // At most 3 of an item leave with one paper. Fifty papers take some 150 at the very worst,
    // well within the opening stock of 500, so nobody is asked about missing goods.
    QStringList goods() {
        return {"@MaterialCode", dice.oneOf<QString>({"100001", "100002", "990001"}), "@FCount",
                QString::number(dice.between(1, 3))};
    }

    void sells() {
        // Rolled once, so both invoices are settled by the same key.
        const QString way = dice.oneOf<QString>({"F4", "F5"});
        writesTwo("Sale invoice", QStringList{customer()} + goods(), QStringList{"103001"} + goods(), way);
    }
    void sellsOnAccount() {
        // Kept in a variable because each call picks anew: the money must come from the one who
        // bought.
        const QString who = customer();
        writes("Sale invoice", {who, "@MaterialCode", "100001", "@FCount", "2"});
        // Two at 100 are 200, and the 10 percent of VAT make 220. Another price or rate at the
        // start needs another amount here.
        writes("Cash received", {who, "@Price", "220"});
    }
    void buys() {
        writes("Purchase invoice", {supplier(), "@MaterialCode", "100002", "@FCount", "20", "@Fi", "70"}, "F4");
    }
    void buysOnAccount() {
        const QString who = supplier();
        writes("Purchase invoice", {who, "@MaterialCode", "100001", "@FCount", "10", "@Fi", "70"});
        // Ten at 70 are 700, with VAT 770.
        writes("Payments and expenses", {who, "@Price", "770"});
    }
    void takesBack() { writes("Sales return", {customer(), "@MaterialCode", "100001", "@FCount", "1"}, "F4"); }
    void pays() { writesTwo("Payments and expenses", {"803", "@Price", "900"}, {"804", "@Price", "300"}); }
    void takesCheque() {
        const QString who = customer();
        writes("Sale invoice", {who, "@MaterialCode", "100002", "@FCount", "3"});
        // The invoice above has already been counted, so the number grows with every cheque: 5001
        // if this is the day's first work. Three at 100 with VAT are 330.
        writes("Cheque received", {who, "@FC16", QString::number(5000 + m_papers), "1405/03/01", "@Price", "330"});
    }
    void spoils() { writes("Stock issue", {"@MaterialCode", "100001", "@FCount", "1"}); }
    void orders() { writes("Sale order", QStringList{customer()} + goods()); }

    // Lists the customers and suppliers whose sums don't cancel out. An empty list is right after
    // every piece of work, since none leaves a debt behind.
    void compares() override {
        EXPECT_EQ(
            she.books("Select SubjectCode From Documents Where SubjectCode Like '103%' Or SubjectCode Like '301%' "
                      "Group By SubjectCode Having Sum(Bedehkar-Bestankar)<>0"),
            QStringList());
        endsIfTheBooksDiffer();
    }

    int m_papers = 0;
};

TEST(OrdinaryDay, AsksNothing) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // The rate and the prices are fixed here because the amounts that the clerk types are
        // worked out from them.
        she.isInMainWindow().books(
            "Update Dictionary Set DicValue='10' Where DicName='VatPercent' "
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','pen','x',70,100,'10'),"
            "('100002','ink','x',70,100,'10'),('990001','repair','x',0,500,'99') "
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType) Values ('103002','Sara','103',2),"
            "('103003','Omid','103',2),('103004','Nina','103',2),('301001','Mill','301',2),('301002','Maker','301',2)");
        // Both goods get stock before the first sale. The repair gets none, though it's sold like
        // them.
        she.opens("Opening stock")
            .enters({"@MaterialCode", "100001", "500", "70", "@MaterialCode", "100002", "500", "70"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        // The seed decides the whole day, so a failed one can be repeated, and made longer,
        // through the environment.
        Clerk(she, unsigned(wanted("SUITE_ORDINARY_SEED", 1))).works(wanted("SUITE_ORDINARY_PAPERS", 50));
    });
}

}  // namespace
