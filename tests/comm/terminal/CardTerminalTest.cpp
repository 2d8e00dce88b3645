/*
 * Puts the card payment code in front of a test library and checks what each answer becomes.
 * useTestTerminal sets the answer, the result code and the mode the library works in, and
 * lastLibraryRequest shows the arguments that reached it. The tests go from cutting up one answer,
 * over the interface class and its handlers, to the outcome of a whole payment and the list of
 * payments noted as unsaved. The fixture moves the data root to a temporary folder first, because
 * settings and notes are kept between calls.
 */
#include "comm/terminal/CardPayment.h"
#include "comm/terminal/UnsavedPayments.h"
#include "session/Markers.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/Mutations.h"
#include "support/SerialPeer.h"
#include "support/TestTerminal.h"
#include "support/Widgets.h"
#include "toolkit/values/ConversionError.h"

#include <QDir>
#include <QTemporaryDir>
#include <QThread>

#include <gmock/gmock.h>

using namespace testing;

namespace {

// The amount is filled up with zeros to twelve digits: 25000 reads 000000025000.
constexpr char approval[] = "$POSBUY,0,000000025000,881,12,20260101,7,8,603799******1234,1";

struct CardTerminal : Test {
    // The members exist before this body runs, so the folder has its path by now.
    CardTerminal() { setDataRoot(folder.path()); }
    QTemporaryDir folder;
    FakeServices windows;
};

}  // namespace

TEST_F(CardTerminal, AnswersAreCutIntoFields) {
    const TPosEventArgs payment(rtPayment, QString(approval) + ",b,p"), bill(rtBillPayment, "$POSBIL,51,,,,,,,,,b,p");
    EXPECT_TRUE(payment.IsValid());
    EXPECT_EQ(
        payment.ToString(),
        "Response = $POSBUY;ErrorCode = 0;ErrorMsg = تراکنش موفق;PaymentAmount = 000000025000;RRN = 881;Stan = 12;"
        "DateTime = 20260101;MerchantId = 7;TerminalId = 8;CardNumber = 603799******1234;MessageId = 1");
    // The text has an eleventh field, b, but only a bill payment takes it as BillId.
    EXPECT_EQ(payment.BillId, "");
    EXPECT_FALSE(TPosEventArgs(rtBillPayment, approval).IsValid());
    EXPECT_EQ(bill.ErrorMsg(), "موجودي کافي نمي باشد");
    // Empty fields keep their place: RRN comes out empty, and b and p still land in the last two.
    EXPECT_EQ(bill.RRN + bill.BillId + bill.PaymentId, "bp");
    EXPECT_EQ(TPosEventArgs(rtPayment, "$POSBUY,99").ErrorMsg(), "تراکنش ناموفق");
    // An empty code must not pass for 0, the code of success.
    EXPECT_THROW(TPosEventArgs(rtPayment, "$POSBUY,").ErrorMsg(), ConversionError);
}

TEST_F(CardTerminal, TheLibraryGetsItsArgumentsInOrder) {
    // This has to come before useTestTerminal, while no library can be found.
    EXPECT_THAT([] { TPosInterface(); }, ThrowsMessage<DeviceError>(StartsWith("PcPos.dll dll file not found\n")));
    useTestTerminal("$POSBIL,0,,,,,,,,,b,p");
    TPosInterface terminal;
    // Address and port must both be set before a payment; until then it throws.
    EXPECT_THROW(terminal.DoPayment(1, {}, {}, 1), DeviceError);
    terminal.IPAddress = "10.0.0.9";
    EXPECT_THROW(terminal.DoPayment(1, {}, {}, 1), DeviceError);
    terminal.PortNo = 17000;
    EXPECT_EQ(terminal.DoPayment(500, "s", "i", 9), 0);  // without a handler the answer is dropped
    // The fourteen digits are matched by their form alone. The bars are escaped because a bare one
    // means "or" in the pattern.
    EXPECT_THAT(lastLibraryRequest(), MatchesRegex(R"(1\|500\|s\|i\|[0-9]{14}\|10.0.0.9\|17000\|9)"));
    QString bill;
    terminal.OnBillPaymentResponse = [&](const TPosEventArgs& answer) { bill = answer.BillId; };
    terminal.DoBillPayment("p", "b", 9);
    EXPECT_EQ(lastLibraryRequest(), "2|p|b|10.0.0.9");
    EXPECT_EQ(bill, "b");
}

TEST_F(CardTerminal, AnAnswerForAnInterfaceThatIsGoneIsDropped) {
    useTestTerminal(approval, 0, "late");
    std::atomic<int> answers = 0;
    {
        TPosInterface terminal;
        terminal.IPAddress = "a";
        terminal.PortNo = 1;
        terminal.OnPaymentResponse = [&](const TPosEventArgs&) { ++answers; };
        terminal.DoPayment(1, {}, {}, 1);
    }
    // The answer may have come before the interface went, so the count is compared with itself and
    // not with 0.
    const int before = answers;
    QThread::msleep(250);
    EXPECT_EQ(answers, before);
}

TEST_F(CardTerminal, OnlyAnApprovalOfTheAmountIsApproved) {
    // A success for another amount, such as 2500 where 25000 was asked, an answer of the other
    // kind or one without a code is neither an approval nor a refusal, but Unknown.
    const struct {
        const char* answer;
        int result;
        const char* mode;
        CardOutcome::Kind outcome;
    } cases[] = {
        {approval, 0, "", CardOutcome::Approved},
        {approval, 0, "late", CardOutcome::Approved},
        {"$POSBUY,55", 0, "", CardOutcome::Refused},
        {"", 9, "", CardOutcome::Refused},
        {"", 6, "", CardOutcome::Unknown},
        {"$POSBUY,400", 0, "", CardOutcome::Unknown},
        {"$POSBUY,0,2500,1", 0, "", CardOutcome::Unknown},
        {"$POSBIL,0,25000", 0, "", CardOutcome::Unknown},
        {"$POSBUY,,25000", 0, "", CardOutcome::Unknown},
        {"", 0, "", CardOutcome::Unknown},
    };
    for (const auto& one : cases) {
        useTestTerminal(one.answer, one.result, one.mode);
        EXPECT_EQ(payByCard(25000, 300).kind, one.outcome) << one.answer << ' ' << one.result;
    }
    QRandomGenerator random(104);
    // The amount asked for is far from the approval's 25000, so no damaged copy of it may count as
    // approved. The fixed seed makes a failure repeatable.
    for (int round = 0; round < 20000; ++round)
        ASSERT_NE(outcomeOf({rtPayment, mutated(approval, random)}, 999999937).kind, CardOutcome::Approved);
}

TEST_F(CardTerminal, EscCancelsALibraryThatWaits) {
    useTestTerminal("$POSBUY,5", 7, "hangs");
    ModalAnswers modal;
    // Queued beforehand, because payByCard doesn't return while its window is open.
    modal.then("the payment", [](QWidget& window) {
        savePicture(&window, "card-payment");
        typeKey(Qt::Key_Escape);
        EXPECT_TRUE(eventually([&] { return !window.isVisible(); }));
    });
    EXPECT_EQ(payByCard(25000).note, "از انجام تراکنش صرف نظر شد");
}

TEST_F(CardTerminal, APaymentBeforeTheHolidaysIsNamedBehindThem) {
    const QString before = QDateTime::currentDateTime().addDays(-4).toString(Qt::ISODateWithMs);
    setSetting("cardTerminal", "unsaved", "10000 " + before + " Sara;8000* " + before + " Ali");
    // Two are stored, but only the one without a star is listed.
    ASSERT_EQ(unsavedPayments({}).size(), 1);
    UnsavedPayment payment = unsavedPayments({})[0];
    EXPECT_EQ(payment.payer, "Sara");
    payment.wasNamed = true;
    changeNoted(payment);
    ASSERT_EQ(unsavedPayments({}).size(), 1) << "the next of that amount may be his";
    // The id is the time as it was stored, and marking the payment as named leaves it alone.
    EXPECT_EQ(unsavedPayments({})[0].id, before);
}

// Threads in place of two programs.
TEST_F(CardTerminal, TwoTillsOfOneFolderLoseNoPayment) {
    // If one till wrote over the other's note, fewer than 50 would be left.
    constexpr int each = 25;
    const auto pays = [](const char* till) {
        for (int payment = 0; payment < each; ++payment) notePayment(Amount(1000), till);
    };
    std::thread other(pays, "Ali");
    pays("Sara");
    other.join();
    EXPECT_EQ(unsavedPayments({}).size(), 2 * each);
}

TEST_F(CardTerminal, APlugInRunsInTheProgramsFolder) {
    useTestTerminal("");
    // No library is set under this name yet, so this call ends in the first message. The next one
    // finds the library but not the procedure.
    RunDllProcedure("ProjectFax.dll", "open_sendfax");
    setSetting("libraries", "ProjectFax.dll", testLibrary);
    RunDllProcedure("ProjectFax.dll", "other");
    EXPECT_THAT(windows.messages,
                ElementsAre(Truly([](const QString& text) { return text.contains("dll file not found"); }),
                            Truly([](const QString& text) { return text.endsWith("dll . : other"); })));
    const QString before = QDir::currentPath();
    // canonicalPath gives an empty text for a folder that doesn't exist, so the folder is made
    // first.
    QDir().mkpath(programFilesRoot());
    RunDllProcedure("ProjectFax.dll", "open_sendfax");
    EXPECT_EQ(lastLibraryRequest(), "fax in " + QDir(programFilesRoot()).canonicalPath().toStdString());
    EXPECT_EQ(QDir::currentPath(), before);
}
