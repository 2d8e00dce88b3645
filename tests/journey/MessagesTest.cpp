// A list of customers gets its messages by a modem that fails, from keys of today and of older forms.
#include "catalog/Definition.h"
#include "comm/sms/codec/IncomingPdu.h"
#include "dialogs/keyboard/InputHold.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "session/Services.h"
#include "support/ModemPeer.h"

#include <gmock/gmock.h>
#include <QApplication>
#include <QKeyEvent>
#include <QTimer>

#include <thread>

namespace {

// Who got a message, by the last digit of his number.
class Customers {
public:
    Customers() : modem("COM4") {
        // The modem calls this with a PDU it was handed and gives back what it returns as its
        // answer. The lambda holds this, so the object must stay where it was built.
        modem.verdict = [this](const QByteArray& pdu) {
            // Noted before the answer is chosen, so a customer whose message is never confirmed
            // still counts as having got it.
            taken << DecodePUD(pdu)->number.right(1);
            for (int count = 0; count < escapes; ++count)
                QApplication::postEvent(&topWindow(), new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
            // With escapes at 0 or 1 the message is confirmed. With 2 the answer is empty, and the
            // program cannot know what became of it.
            return QByteArray(escapes > 1 ? "" : "+CMGS: 7\r\n\r\nOK");
        };
    }
    // Sorting makes the order of sending irrelevant, and emptying makes the next call tell only
    // what came since. Doubles stay in: were 3 served twice, it would read "3 3".
    QString whoGotIt() {
        taken.sort();
        return std::exchange(taken, {}).join(u' ');
    }

    ModemPeer modem;
    QStringList taken;
    int escapes = 0;  // that the user presses while a message is under way; he presses twice when no answer comes
};

class MessagesToAll : public testing::TestWithParam<bool> {};

TEST_P(MessagesToAll, NobodyGetsHisTwiceUnlessSheSaysSo) {
    const QString list = "پیامک مانده بدهی", sent = "| *", ticked = "* |";
    std::unique_ptr<Customers> customers;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        const auto escapes = [&](int count) { she.looks([&] { customers->escapes = count; }); };
        // Polls every 20 ms until no InputHold is left, so that rows and receivers are compared
        // after the sending is over.
        const auto sends = [&](const QString& keys) -> Bookkeeper& {
            she.presses(keys);
            for (bool isSending = true; isSending;) {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                she.looks([&] { isSending = InputHold::isAny(); });
            }
            return she;
        };
        const auto got = [&](const QString& who) { she.looks([&] { EXPECT_EQ(customers->whoGotIt(), who); }); };
        const auto opens = [&] {
            // The timer lets this look return first; the window is then opened from the event
            // loop.
            she.looks([] { QTimer::singleShot(0, [] { ShowObject("DebtMessages"); }); });
            she.isIn(list);
        };
        // The run with true rewrites the F5 entry to the older form before the window is opened;
        // the run with false keeps the entry as it is. Both must pass the same steps.
        if (GetParam())
            she.books(
                "Update VOK.dbo.MenuDesign Set MenuEvent='FunctionsSelect',MenuEventP2='',MenuEventP3='',"
                "MenuEventP1='SendNewSMS#Mobile;Selected;Msg#' Where ObjectID=5530 And ShortCut='F5'");
        const auto owes = [&](const QString& digit) {
            she.books(QString("Insert Into Subject (SubjectCode,SubjectName,ParentCode,SubjectType,Mobile) Values "
                              "('10300%1',N'مشتری %1','103',2,'0912000000%1') "
                              "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) "
                              "Values (1405,1,'1405/01/02','10300%1',500,0)")
                          .arg(digit));
        };
        for (const char* digit : {"2", "3", "4", "5", "9"}) owes(digit);
        she.looks([&] { customers = std::make_unique<Customers>(); });

        opens();
        she.presses("F4");
        // Customer 9 owed 500 when the list was made and has now paid 500, so he owes nothing. The
        // rows expected below are those of 2, 3, 4 and 5, and he gets no message.
        she.books(
            "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) Values "
            "(1405,2,'1405/01/03','103009',0,500)");  // at the till
        escapes(1);
        sends("F5").seesRows("Selected | TS3", {sent, ticked, ticked, ticked});
        got("2");
        escapes(2);
        // The modem took the message for 3 but gave no answer. Her row gets a question mark and
        // loses its tick, so the next F5 passes her by and serves 4 and 5.
        sends("F5").reads("مشتری 3").presses("Enter").seesRows("Selected | TS3", {sent, "| ?", ticked, ticked});
        she.picture("messages-in-doubt");
        got("3");
        escapes(0);
        sends("F5").seesRows("Selected | TS3", {sent, "| ?", sent, sent});
        got("4 5");

        she.presses("Esc").isInMainWindow();
        owes("6");
        opens();
        // In the reopened list the program asks before it repeats messages. N leaves out those
        // already served or in doubt, so just the new customer 6 gets one.
        she.presses("F4 F5").reads("مشتری 2، مشتری 3");
        she.picture("messages-again");
        sends("N").isIn(list);
        she.seesRows("Selected | TS3", {sent, "| ?", sent, sent, sent});
        got("6");
        // Ticking the doubtful row by hand brings the question again, and only Y sends 3 her
        // second message.
        she.presses("Down Space F5").reads("مشتری 3");
        sends("Y").isIn(list);
        got("3");
        she.looks([&] { customers.reset(); });
        she.presses("Esc").isInMainWindow();
    });
}

INSTANTIATE_TEST_SUITE_P(WithAnOldKey, MessagesToAll, testing::Bool());

}  // namespace
