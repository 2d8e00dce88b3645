// The card terminal in the whole program: while the customer types his PIN, when it answers too late, when the program
// is killed at any moment, and by chance. Its other answers stand in cases/document/starter/CardPayments.cases.
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "comm/terminal/UnsavedPayments.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "driver/States.h"
#include "forms/document/CardMoney.h"
#include "forms/document/DocumentWindow.h"
#include "reports/PrintCapture.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "support/TestTerminal.h"
#include "support/Widgets.h"

#include <QPointer>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>

#include <gmock/gmock.h>

namespace {

using namespace testing;

// Pays by card at a test terminal and checks that no payment is lost, charged twice or booked on
// another's sale. Two tests let the approval come after the cashier has cancelled. Another runs
// the victim below, starts the program on the files as they stood at each write, and sees whether
// the next payment asks about the money. The last one works at random and compares after each step
// what the terminal took with the invoices and the list of unsaved payments.
constexpr char approval[] = "$POSBUY,0,AMOUNT,881", ledger[] = "taken";

// The prices 10000 and 8000 differ, so a message or a sum tells which of the two sales it belongs
// to.
void hasTerminal(Bookkeeper& she) {
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Sara','103'),('103003','Reza','103') "
        "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values ('99001','repair','x',10000,'99'),"
        "('99002','check','x',8000,'99')");
    // Changes the database only. A program that is already running is told through OptionList in
    // the tests, while the one killed and started anew reads it from here.
    she.books("Update Dictionary Set DicValue='yes' Where DicName='UseTerminal'");
}

void typesSale(Bookkeeper& she, const QString& customer, const QString& item) {
    she.enters({customer, "@MaterialCode", item, "1"});
}

// Tries up to 200 times with 50 ms between, about ten seconds. It gives up without failing, so the
// caller has to check afterwards what it waited for.
void waitsUntil(Bookkeeper& she, const std::function<bool()>& condition) {
    bool holds = false;
    for (int round = 0; round < 200 && !holds; ++round) {
        QThread::msleep(50);
        she.looks([&] { holds = condition(); });
    }
}

// The reads() at the end turns a wait that ran out into a failure.
void waitsFor(Bookkeeper& she, const QString& words) {
    waitsUntil(she, [&] { return wordsIn(topWindow()).contains(words); });
    she.reads(words);
}

TEST(CardPayments, OnlyEscCancelsAndALateApprovalBelongsToItsOwnSale) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        hasTerminal(she);
        she.looks([] {
            DmLocal().OptionList.SetByName(u"UseTerminal", "yes");
            useTestTerminal(approval, 7, "hangs late");
            // The delay has to outlast the keys and the Esc below, so that the approval arrives
            // only when the next sale is being typed.
            qputenv("TERMINAL_DELAY", "4000");
        });
        she.opens("Sale invoice");
        typesSale(she, "103002", "99001");
        she.presses("Ctrl+K").reads("Send 10,000").presses("Enter");
        waitsFor(she, "Waiting for its answer");
        // Neither Enter nor a scanned barcode may end the waiting or land in the sale underneath;
        // the cashier is told that they went nowhere.
        she.presses("Enter").notices("reached no window").types("6260000000017").presses("Enter");
        she.notices("reached no window").reads("Waiting for its answer");
        // Takes the first unsaved payment, so there has to be one: it is on the list from before
        // the answer until an invoice holds it.
        const auto isAtTerminal = [&] {
            bool is = false;
            she.looks([&] { is = PaymentInProgress::is(unsavedPayments({})[0].id); });
            return is;  // another till of the same folder asks nobody about it
        };
        EXPECT_TRUE(isAtTerminal());
        she.presses("Esc");
        waitsUntil(she, [] { return !wordsIn(topWindow()).contains("Waiting"); });
        she.isIn("Sale invoice");
        EXPECT_FALSE(isAtTerminal());
        // The unclear payment is asked about before a new one is offered. Both get an N, so
        // nothing further is sent.
        she.presses("Ctrl+K").reads("no clear answer").presses("N").reads("Send 10,000").presses("N");
        she.isIn("Sale invoice")
            .presses("Ctrl+N")
            .reads("Save it?")
            .presses("N")
            .reads("")
            .presses("Y")
            .isIn("Sale invoice");
        typesSale(she, "103003", "99002");
        waitsUntil(she, [] { return !noticeOnTop().isEmpty(); });
        // The approval comes during Reza's sale but names Sara, and his C3 stays empty. From here
        // on the terminal answers at once.
        she.notices("took 10,000 from \"Sara\"").sees("Master.C3", "").looks([] { useTestTerminal(approval); });
        // Sara's money is offered and declined for this sale, and still kept; Reza then pays his
        // own 8,000.
        she.presses("Ctrl+K").reads("took 10,000 from \"Sara\"").presses("N").reads("Send 8,000").presses("Enter");
        waitsFor(she, "881");
        she.presses("Enter").isIn("Sale invoice").presses("Ctrl+N");
        typesSale(she, "103002", "99001");
        // With Sara's sale typed again, Y puts the kept payment into it without sending anything
        // to the terminal.
        she.presses("Ctrl+K").reads("took 10,000 from \"Sara\"").presses("Y").isIn("Sale invoice").presses("Esc");
        EXPECT_THAT(she.books("Select SubjectCode,C3 From Factor Order By FactorNum"),
                    ElementsAre("103003 | 8000", "103002 | 10000"));
        // 10000 and 8000, each taken once, although the key for paying was pressed four times.
        she.looks([] { EXPECT_EQ(takenAtTerminal(), 18000); });
    });
}

// He cancels, presses the key again, and the approval comes while he reads the question.
TEST(CardPayments, AnApprovalWhileTheCashierDeniesItIsAskedAboutAnew) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        hasTerminal(she);
        int before = 0;
        she.looks([&] {
            DmLocal().OptionList.SetByName(u"UseTerminal", "yes");
            useTestTerminal(approval, 7, "hangs late");
            qputenv("TERMINAL_DELAY", "2000");
            // The terminal's sum may hold what other tests took, so only the growth from here on
            // counts.
            before = takenAtTerminal();
        });
        she.opens("Sale invoice");
        typesSale(she, "103002", "99001");
        she.presses("Ctrl+K").reads("Send 10,000").presses("Enter");
        waitsFor(she, "Waiting for its answer");
        she.presses("Esc");
        waitsUntil(she, [] { return !wordsIn(topWindow()).contains("Waiting"); });
        she.isIn("Sale invoice").presses("Ctrl+K").reads("no clear answer");
        // Turns true when the approval arrives, while the question about the unclear answer is
        // still open.
        waitsUntil(she, [] { return unsavedPayments({})[0].isCertain; });
        she.notices("took 10,000 from \"Sara\"");
        // The N answers a question that the approval has overtaken. It must not discard the
        // payment, so the same key leads to a second question that names the customer.
        she.presses("N").reads("took 10,000 from \"Sara\"").presses("Y").isIn("Sale invoice").presses("Esc");
        EXPECT_THAT(she.books("Select C1,C3 From Factor"), ElementsAre("10000 | 10000"));
        she.looks([&] { EXPECT_EQ(takenAtTerminal() - before, 10000); });
    });
}

// Disabled, so an ordinary run passes it by; the next test has it started by its name.
TEST(PaymentVictim, DISABLED_Victim) {
    Bookkeeper::works(whereVictimWorks(), [](Bookkeeper& she) {
        she.looks([] {
            useTestTerminal(approval);
            // The ledger lies in the data folder and is thus part of each recorded state: it tells
            // later what the terminal had taken by then.
            qputenv("TERMINAL_LEDGER", (dataRoot() + '/' + ledger).toUtf8());
        });
        she.opens("فاکتور فروش");
        typesSale(she, "103002", "99001");
        // Watching starts only now, just before Enter sends the payment, so the writes made while
        // opening and typing give no states.
        she.presses("Ctrl+K").reads("10,000").looks(watchWrites);
        she.presses("Enter");
        waitsFor(she, "881");
        she.presses("Enter").isIn("فاکتور فروش").looks(endWatch);
    });
}

// The books say what the terminal took, or the next payment asks about the difference.
TEST(CardPayments, AKillAtAnyWriteLosesNone) {
    const QTemporaryDir place;
    const QString folder = place.filePath("data");
    QDir().mkpath(folder);
    // Prepares the folder once, with customers, goods and the option, before the victim works on
    // it.
    Bookkeeper::works({folder}, hasTerminal);
    std::vector<Files> states;
    eachState("PaymentVictim.DISABLED_Victim", folder, [&](int, Files files) {
        std::erase_if(files, [](const auto& file) { return file.first.endsWith(".lock"); });  // Qt waits 30 s for it
        states.push_back(std::move(files));
    });
    int asked = 0, booked = 0;
    for (const Files& files : states) {
        const auto taken = files.find(ledger);
        // The ledger may be absent or still empty, which means that the kill came before the
        // terminal took anything.
        const bool wasTaken = taken != files.end() && taken->second.startsWith("10000");
        write(files, folder);
        Bookkeeper::works({folder}, [&](Bookkeeper& she) {
            const bool isBooked = she.books("Select Count(*) From Factor Where C3=10000").value(0) == "1";
            // Whatever the moment of the kill, an invoice never claims money that the terminal
            // didn't take.
            EXPECT_TRUE(wasTaken || !isBooked);
            // In some states a message comes before the form opens. It is closed only if it is
            // there, as the Return would otherwise go into the form.
            she.chooses("فاکتور فروش").looks([&] {
                if (wordsIn(topWindow()).contains("فاقد سند")) typeKey(Qt::Key_Return);
            });
            she.isIn("فاکتور فروش");
            typesSale(she, "103003", "99002");
            bool asks = false;
            // The new sale costs 8,000, so 10,000 can only mean the payment of the killed program.
            she.presses("Ctrl+K").reads("").looks([&] { asks = wordsIn(topWindow()).contains("10,000"); });
            // Taken but not booked: it must ask. Booked: it must not. Neither taken nor booked:
            // both are right, since the program can't know whether its request had reached the
            // terminal.
            EXPECT_TRUE(asks == (wasTaken && !isBooked) || (!wasTaken && !isBooked));
            asked += asks;
            booked += isBooked;
            she.presses("N");
            // Both questions get an N, so this round takes no money and only looks at what the
            // kill left.
            if (asks) she.reads("8,000").presses("N");
            she.isIn("فاکتور فروش").presses("Esc").reads("ذخیره نشده").presses("Y").isInMainWindow();
        });
    }
    std::printf("%zu states: %d asked, %d booked\n", states.size(), asked, booked);
    // Shows that the kills fell on both sides of the booking; otherwise one half of the condition
    // would never have been tried.
    EXPECT_TRUE(asked > 0 && booked > 0);
}

// Answers by chance, and knows what the terminal has given back.
struct AnyCashier : MessageBoxes {
    // Takes the place of the program's message boxes for as long as it lives and puts the former
    // ones back at its end. The seed makes the answers of a run repeatable.
    explicit AnyCashier(unsigned seed) : chance(seed), before(std::exchange(services().messages, this)) {}
    ~AnyCashier() override { services().messages = before; }

    int show(const QString&, const QString& notes, BoxIcon, BoxButtons buttons, int) override {
        said << notes;
        if (buttons == BoxButtons::One) return AnswerYes;
        static const QRegularExpression back("Did the terminal give ([0-9,]+) back");
        // Yes three times out of four, and without exception where something is to be discarded or
        // deleted, so that the run gets on to new sales.
        const bool yes = chance.bounded(4) > 0 || notes.contains("Discard") || notes.contains("Delete");
        // Counts only when the answer is yes: "10,000" becomes 10000, which the terminal's sum
        // must then be reduced by.
        if (const auto match = back.match(notes); yes && match.hasMatch())
            givenBack += match.captured(1).remove(u',').toInt();
        return yes ? AnswerYes : AnswerNo;
    }

    QRandomGenerator chance;
    MessageBoxes* before;
    QStringList said;
    int givenBack = 0;
};

// In the books, and in the list of those that the next payment names.
int knownPayments() {
    Amount all;
    QStringList ids;
    for (const QString& column : companyQuery().ExecSQL("Select CardPaid From Factor Where CardPaid>''", "CardPaid")) {
        for (const CardMoney::Payment& payment : CardMoney::read(column).payments) ids << payment.id;
        all += CardMoney::read(column).sum();
    }
    // A payment may stand in an invoice and still be on the list. Its id makes sure that it is
    // counted once.
    for (const UnsavedPayment& payment : unsavedPayments({}))
        if (!ids.contains(payment.id)) all += payment.amount;
    return all.text().toInt();
}

class AnyCard : public TestWithParam<unsigned> {};

TEST_P(AnyCard, IsChargedWhatTheBooksSay) {
    // All 200 steps run inside a single looks(), which therefore needs more patience than a usual
    // one.
    Bookkeeper::works({.language = 2, .patience = std::chrono::minutes(4)}, [](Bookkeeper& she) {
        hasTerminal(she);
        she.looks([] { DmLocal().OptionList.SetByName(u"UseTerminal", "yes"); });
        // Seeds 1 and 3 use the ordinary invoice, 2 and 4 the touch window.
        she.opens(GetParam() % 2 ? "Sale invoice" : "Touch sale").looks([] {
            AnyCashier cashier(GetParam());
            PrintCapture printer;
            // Error windows don't come through AnyCashier and would wait for a key forever; the
            // timer closes them while the steps are running.
            QTimer closesErrors;
            closesErrors.callOnTimeout([] { return wordsIn(topWindow()).startsWith("Error") && topWindow().close(); });
            closesErrors.start(20);
            DocumentWindow& sale = *DocumentWindow::topmost();
            TFormInfo& form = sale.FormInfo;
            useTestTerminal(approval);
            const int before = takenAtTerminal();
            const auto any = [&](const QStringList& texts) { return texts[cashier.chance.bounded(texts.size())]; };
            const auto presses = [&](int key, Qt::KeyboardModifiers held = {}) {
                // An earlier step may have left another window active, and the key would go there.
                activate(&sale);
                typeKey(key, held);
            };
            // Writes the row straight into the grid and then runs the event for the price, as the
            // grid isn't typed into here.
            const auto costs = [&](const QString& price) {
                form.Grid->SetByField(u"MaterialCode", 1, "99001");
                form.Grid->SetByField(u"MaterialName", 1, "repair");
                form.Grid->SetByField(u"FCount", 1, "1");
                form.Grid->SetByField(u"Fi", 1, price);
                form.Grid->placeCursor(1, 1);
                sale.runEvent({"ReferenceGo", "Reference", "1", "Price"});
            };
            QStringList done;
            for (int step = 0; step < 200; ++step) {
                const int work = cashier.chance.bounded(11);
                done << QString::number(work);
                // The first step starts a sale whatever number was drawn, so that the later ones
                // have something to work on. The list of steps still shows the drawn number.
                if (work == 0 || step == 0) {
                    presses(Qt::Key_N, Qt::ControlModifier);
                    form.SetValue("Master.SubjectCode", any({"103001", "103002", "103003"}));
                    costs(any({"8000", "10000", "11900"}));
                    form.SetValue("Master.C3", any({"3000", "", ""}));
                } else if (work == 1) {
                    costs(any({"8000", "10000", "11900"}));
                } else if (work == 2 || work == 3) {
                    presses(work == 2 ? Qt::Key_F4 : Qt::Key_F5);
                    presses(Qt::Key_S, Qt::ControlModifier);
                } else if (work == 4) {
                    presses(Qt::Key_PageUp, Qt::ControlModifier);
                } else if (work == 5) {
                    presses(Qt::Key_Delete, Qt::ShiftModifier);
                } else if (work == 6) {
                    presses(Qt::Key_S, Qt::ControlModifier);
                } else if (work == 7) {  // paid, and the books don't take it
                    // The trigger refuses the invoice after the terminal has approved. The payment
                    // must then remain on the list of unsaved ones, or the sums below differ. It
                    // is dropped at once so that later steps can save.
                    companyQuery().RunSQL("Create Trigger Refuses On Factor For Insert As RaisError('no room',16,1)");
                    presses(Qt::Key_K, Qt::ControlModifier);
                    companyQuery().RunSQL("Drop Trigger Refuses");
                } else {
                    // Numbers 8 to 10 all come here, so paying is the most frequent step. Two
                    // answers in three are approvals.
                    useTestTerminal(any({approval, approval, "$POSBUY,51"}).toUtf8(), 0, any({"", "twice"}).toUtf8());
                    presses(Qt::Key_K, Qt::ControlModifier);
                }
                // Checked after each step, so the last number in the printed list is the one that
                // broke the balance. With 18000 taken and 8000 given back, 10000 must be known.
                ASSERT_EQ(takenAtTerminal() - before - cashier.givenBack, knownPayments())
                    << done.join(u' ').toStdString() << '\n'
                    << cashier.said.mid(std::max<qsizetype>(0, cashier.said.size() - 6)).join(u'\n').toStdString();
                // In each invoice C2, C3 and C5 have to add up to C1, and C2 may not fall below
                // zero.
                ASSERT_EQ(inBooks("Select FactorNum From Factor Where C1<>C2+C3+C5 Or C2<0"), QStringList());
                // The C3 of all invoices must equal the balance of account 102002, so a changed or
                // deleted invoice has to take its document along.
                ASSERT_EQ(
                    inBooks("Select IsNull((Select Sum(C3) From Factor),0)-IsNull((Select Sum(Bedehkar-Bestankar) "
                            "From Documents Where SubjectCode='102002'),0)"),
                    QStringList("0"));
            }
            std::printf("%d taken, %d given back\n", takenAtTerminal() - before, cashier.givenBack);
        });
        she.looks([] {
            // Closing may raise questions too, and the cashier of the steps is gone by now.
            AnyCashier leaves(1);
            // Tries again after an answer that kept the window open. The QPointer turns null if
            // closing deletes the window, which ends the loop as well.
            for (QPointer sale = DocumentWindow::topmost(); sale && sale->isVisible();) sale->close();
        });
        she.notices("").isInMainWindow();  // there may be one: "nothing to sell yet"
    });
}

// Range leaves out its end, so the seeds are 1 to 4.
INSTANTIATE_TEST_SUITE_P(Seeds, AnyCard, Range(1U, 5U));

}  // namespace
