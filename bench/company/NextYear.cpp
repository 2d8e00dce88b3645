// The new year takes its opening from last year's books, whenever these have changed. Whoever opens it waits for that.
#include "Office.h"

#include "admin/years/NewYear.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "shell/company/OpeningOfYear.h"
#include "support/Marks.h"

namespace {

// A trial may scale the book down, but never below the 10,000 lines of smallBook.
const int rounds = scaled(3), oldBook = std::max(scaled(300'000), smallBook);
const QString nextBooks = QStringLiteral("VOKSimple1406"), menu = QStringLiteral("TradeMenu");

// Both marks open an Office of the same size and so share one copy of the books. Whichever runs
// second finds the new year's books there and leaves at once, since they can be made only once in
// that copy.
void openNextYear() {
    if (DmLocal().server().hasCatalog(nextBooks)) return;
    const QString script =
        mainQuery().ExecSQLScaler("Select MenuEventP1 From MenuDesign Where MenuEvent='NewSal'", "MenuEventP1");
    openYear({{nextBooks, session().ActiveCompanyTitle, "1406"}, "1406/01/01", script});
    mainQuery().RunSQL(  // a start that offers two years opens neither
        "Update MenuProgram Set ComActive=0 Where YearName='1406'");
}

// Runs the work with the new year's books open, and returns to the old ones.
void inNextYear(const std::function<void()>& work) {
    // Only the name of the old books is remembered. The year goes back to a fixed 1405, so this
    // must be called while that year's books are open.
    const QString old = DmHesab().ServerDatabase;
    DmHesab().OpenDataBase(nextBooks);
    session().ActiveYear = QStringLiteral("1406");
    work();
    DmHesab().OpenDataBase(old);
    session().ActiveYear = QStringLiteral("1405");
}

double lookingAtAnUnchangedYear() {
    Office office(oldBook);
    openNextYear();
    Stopwatch bare, looking;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        // An empty answer from followLastYear means that nothing had to be taken over. Switching
        // the books stays outside the lap.
        inNextYear([&] { looking.time([] { require(followLastYear(menu).isEmpty(), "the opening was renewed"); }); });
    }
    return compared("an unchanged last year", looking, bare);
}

double followingOneBankCharge() {
    Office office(oldBook);
    openNextYear();
    Stopwatch bare, following;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        // Added outside the lap, and before inNextYear, while the connection is still on the old
        // books. Its two lines balance, 5 against 5, yet they move the totals of accounts 801 and
        // 102001. Each round needs a new charge, because the round before has already brought the
        // opening up to date.
        DmHesab().connection().run(
            "Insert Into Documents(SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) "
            "Values(1405,1,'1405/12/29','801',5,0),(1405,1,'1405/12/29','102001',0,5)");
        inNextYear([&] { following.time([] { require(!followLastYear(menu).isEmpty(), "the opening stayed"); }); });
    }
    return compared("a bank charge of last year", following, bare);
}

const Mark marks[] = {
    {"opening a year whose last one is large and unchanged / one bare grouped sum", 5, lookingAtAnUnchangedYear},
    {"opening a year when a large last one got a bank charge / one bare grouped sum", 150, followingOneBankCharge},
};

}  // namespace
