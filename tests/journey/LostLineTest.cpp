// The line to an office's server breaks at each statement of a save, one after the other: before the statement comes,
// or before its answer does. Afterwards the work is there once, or the user was told, looks, and does it again.
// ./test tries a few of the statements, SUITE_EVERY_STATEMENT=1 all.
#include "driver/Screen.h"
#include "driver/Work.h"
#include "forms/frame/FormFrame.h"
#include "support/network/NetworkOffice.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

void saves(Bookkeeper& she) {
    she.presses("Ctrl+S");
}

// The question has to be on the screen before Y answers it.
void deletes(Bookkeeper& she) {
    she.presses("Shift+Del").reads("حذف شود").presses("Y");
}

void typesSale(Bookkeeper& she) {
    she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "100001", "4", "", ""});
}

void typesCash(Bookkeeper& she) {
    she.opens("دریافت نقد").enters({"103002", "@Price", "300"});
}

// Makes typed work into work that is already saved and closed. As a template it is a plain
// function, which fits the same place in the table as hasNothing.
template <void (*types)(Bookkeeper&)>
void has(Bookkeeper& she) {
    types(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

void hasNothing(Bookkeeper&) {}

// In each row stand the name, what the books need beforehand, the steps up to the filled window,
// and the keys that write. The name becomes part of the test's name, so it must be unique and of
// letters and digits only.
const Work works[] = {
    {"Sale", hasNothing, typesSale, saves},
    {"CashReceipt", hasNothing, typesCash, saves},
    {"GroupReceipt", hasNothing,
     [](Bookkeeper& she) {
         she.opens("دریافت گروهی")
             .enters({"@SubjectCode", "103001", "@Price", "500000", "@SubjectCode", "103002", "@Price", "70000"});
     },
     saves},
    {"Voucher", hasNothing,
     [](Bookkeeper& she) {
         she.opens("سند حسابداری")
             .enters({"@SubjectCode", "103001", "rent", "500", "@SubjectCode", "601", "rent", "@Bestankar", "500"});
     },
     saves},
    {"Payroll", hasNothing,
     [](Bookkeeper& she) { she.opens("لیست حقوق ماهانه").enters({"", "108", "240000000", "10000000"}); }, saves},
    {"Customer", hasNothing,
     [](Bookkeeper& she) {
         she.opens("حساب‌ها").presses("Enter Enter").goesTo("SubjectCode", "103");
         she.presses("Enter Ins").isIn("مشخصات حساب").enters({"New", "0912"});
     },
     saves},
    {"CorrectedSale", has<typesSale>,
     [](Bookkeeper& she) { she.opens("فاکتور فروش").presses("Ctrl+End").enters({"@FCount", "5"}); }, saves},
    {"DeletedSale", has<typesSale>, [](Bookkeeper& she) { she.opens("فاکتور فروش").presses("Ctrl+End"); }, deletes},
    {"Settling",
     [](Bookkeeper& she) {
         // The invoice and the cash are of the same customer, 103002, whose account is then
         // settled.
         has<typesSale>(she);
         has<typesCash>(she);
     },
     [](Bookkeeper& she) { she.opens("تسویه فاکتورها").enters({"103002", "@Tick"}).presses("Down").enters({"1"}); },
     saves},
    {"OpeningBalances", hasNothing,
     [](Bookkeeper& she) { she.opens("مانده‌های اول دوره").enters({"103002", "700"}); }, saves},
};

// Everything is in a fixed order, so two states can be compared as lists. A sale of 4 whose row
// was written twice shows 2 rows and a sum of 8 in place of 1 and 4. The count at the end also
// sees rows whose invoice is missing, which the first query can't.
QStringList found(Bookkeeper& she) {
    return she.books(
               "Select SType,AType,FactorNum,SubjectCode,C1,(Select Count(*) From FactorRow r Where "
               "r.FactorId=f.FactorId),(Select Sum(FCount) From FactorRow r Where r.FactorId=f.FactorId) From Factor f "
               "Order By SType,AType,FactorNum") +
           she.books(
               "Select SubjectCode,Bedehkar,Bestankar,Tick,AvalDoreh From Documents Order By SubjectCode,Bedehkar,"
               "Bestankar") +
           she.books("Select SubjectCode,SubjectName From Subject Where ParentCode='103' Order By SubjectCode") +
           she.books("Select 'rows',Count(*) From FactorRow");
}

constexpr char supplier[] = "301001";

// All but the purchase of what is sold.
void isEmptied(Bookkeeper& she) {
    // IsNull matters: a null is neither in nor not in the list for SQL, so documents without a
    // RasidNum would stay. Sanads come after Documents, because only those left without documents
    // go. Customers up to 103002 remain, since the works use them.
    she.books(
        sql("Delete From Documents Where IsNull(RasidNum,0) Not In (Select RasidNum From Factor Where SubjectCode=%s) "
            "Delete From Sanads Where SanadNum Not In (Select SanadNum From Documents) "
            "Delete From FactorRow Where FactorId Not In (Select FactorId From Factor Where SubjectCode=%s) "
            "Delete From Factor Where SubjectCode<>%s Delete From Warning "
            "Delete From Subject Where ParentCode='103' And SubjectCode>'103002'",
            supplier, supplier, supplier));
}

void typesPurchase(Bookkeeper& she) {
    she.opens("فاکتور خرید").enters({supplier, "@MaterialCode", "100001", "90", "700", ""});
}

const QWidget* windowOnTop(Bookkeeper& she) {
    const QWidget* window = nullptr;
    she.looks([&] { window = &topWindow(); });
    return window;
}

// Reads and answers messages until one of these windows is on top. Others close on the way.
QString readsUntil(Bookkeeper& she, const QList<const QWidget*>& windows) {
    QString words;
    // The limit keeps a message that returns again and again from holding up the test for ever.
    for (int steps = 0; steps < 20; ++steps) {
        if (windows.contains(windowOnTop(she))) return words;
        QString shown;
        she.looks([&] {
            // Only messages add words. A form that is closed on the way leaves them empty, and
            // empty words mean that the user was told nothing.
            if (!dynamic_cast<FormFrame*>(&topWindow())) shown = wordsIn(topWindow());
        });
        words += shown;
        // A Persian question mark makes it a question, answered with yes; anything else is closed.
        she.isIn("").presses(shown.contains(u'؟') ? "Y" : "Esc");
    }
    she.isInMainWindow();
    return words;
}

class LostLine : public testing::TestWithParam<Work> {};

// The work is written once with a whole line, which gives the number of statements and the books
// to expect. Then it starts again from the same books for each cut, and after any repeat the books
// must equal the expected ones.
TEST_P(LostLine, LeavesTheWorkDoneOnceOrToldOf) {
    using Cut = ServerPeer::Cut;
    const Work& work = GetParam();
    const bool tryAll = qEnvironmentVariableIsSet("SUITE_EVERY_STATEMENT");
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in cuts its line";
    const QString folder = office.newInstallation();
    QString place;  // where the line broke
    // The purchase is made in a session of its own, so the stock is there before any statement is
    // counted.
    Bookkeeper::works({folder}, [&](Bookkeeper& she) {
        switchesTradesOn(she);
        has<typesPurchase>(she);
    });
    Bookkeeper::works({folder}, [&](Bookkeeper& she) {
        const QWidget* const start = windowOnTop(she.isInMainWindow());
        // Returns the books as they are just before the writing, with the window already filled.
        const auto prepares = [&] {
            isEmptied(she);
            work.before(she);
            const QStringList before = found(she);
            work.leadsTo(she);
            return before;
        };
        prepares();
        const QWidget* own = windowOnTop(she);
        const qsizetype sent = office.standIn()->batches().size();
        work.writes(she);
        // What the server received during the undisturbed writing gives the range of statements to
        // cut.
        const int statements = int(office.standIn()->batches().size() - sent);
        readsUntil(she, {start});
        const QStringList after = found(she);

        int told = 0, done = 0;
        // A step of 13 tries 1, 14, 27 and 40 out of 40 statements.
        for (const Cut cut : {Cut::Before, Cut::After})
            for (int statement = 1; statement <= statements; statement += tryAll ? 1 : 13) {
                place = QString("%1 %2: ").arg(cut == Cut::Before ? "before" : "behind").arg(statement);
                const QStringList before = prepares();
                // If the work changed nothing, the comparisons below would prove nothing.
                ASSERT_NE(before, after);
                own = windowOnTop(she);
                office.standIn()->cutLineAt({}, cut, statement);
                work.writes(she);
                const QString words = readsUntil(she, {start, own});
                // A cut that wasn't reached would otherwise hit the queries that follow.
                office.standIn()->cutLineAt({}, Cut::No);  // it took fewer statements this time
                place += office.standIn()->lastCut().left(150) + u'\n' + words;
                QStringList now = found(she);
                words.isEmpty() ? ++done : ++told;
                // After a message the save is repeated from the same window even if the books
                // already have the work, since a user can't know that. It must not be there twice
                // then.
                const bool repeats = !words.isEmpty() && work.writes == saves && windowOnTop(she) == own;
                if (now != after || repeats) {
                    EXPECT_TRUE(now == after || !words.isEmpty()) << now.join(u'\n').toStdString();
                    // If the window closed, the work has to be entered again from the start.
                    if (windowOnTop(she) != own) {
                        readsUntil(she, {start});
                        work.leadsTo(she);
                        own = windowOnTop(she);
                    }
                    work.writes(she.isIn(""));
                    readsUntil(she, {start, own});
                    now = found(she);
                }
                EXPECT_EQ(now.join(u'\n').toStdString(), after.join(u'\n').toStdString());
                readsUntil(she, {start});
                // Closing the window must neither write the work again nor take it back.
                EXPECT_EQ(found(she), now) << "while the window closed";
                // Stops at the first failure, so that place still names the break that caused it.
                if (HasFailure()) return;
            }
        std::printf("%s, %d statements: %d times done, %d times told\n", work.name, statements, done, told);
    });
    if (HasFailure()) std::printf("The line broke %s\n", qPrintable(place));
}

INSTANTIATE_TEST_SUITE_P(Of, LostLine, testing::ValuesIn(works), [](const auto& work) { return work.param.name; });

}  // namespace
