// The connected device's events and the windows of short messages, by keys, on a scripted modem.
#include "SmsFixture.h"
#include "comm/Secrets.h"
#include "comm/sms/WebSenders.h"
#include "comm/sms/windows/BulkSender.h"
#include "comm/sms/windows/Composer.h"
#include "comm/sms/windows/Console.h"
#include "comm/sms/windows/SettingsWindow.h"
#include "session/Markers.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTabWidget>
#include <QTreeWidget>

namespace {

// Drives the message windows by keys and the connected device by lines the peer speaks, then
// checks tables, alerts, message boxes and the commands the modem received. Incoming messages go
// through arrive, which scripts the stored text and announces its place; the device then reads it
// by itself. Much of this happens while events are processed, so tests wait with eventually before
// they compare. Answers for the questions a window asks have to be set before the key that raises
// them, in the order they will come.
struct SmsWindows : SmsFixture {
    SmsWindows() { installLook(); }
    void arrive(int place) {
        const QByteArray number = QByteArray::number(place);
        // The text must be in place before the notice, because the device asks for it as soon as
        // it hears of it.
        modem.answers["AT+CMGR=" + number] = "+CMGR: 0,,36\r\n" + greetingPdu + "\r\n\r\nOK";
        modem.say("\r\n+CMTI: \"SM\"," + number + "\r\n");
    }
};

QLineEdit& field(QWidget& window, const char* name) {
    // findChild gives null for an unknown name, so the name must be one the window has set.
    return *window.findChild<QLineEdit*>(name);
}
QPlainTextEdit& memo(QWidget& window, const char* name) {
    return *window.findChild<QPlainTextEdit*>(name);
}

TEST_F(SmsWindows, AMessageAnswersTheLastQuestionOnlyWithReceptionOn) {
    companyQuery().RunSQL("Insert Into SMS_soalat(question) Values('a'),('b'),('c')");
    // Deleting follows reading, so AT+CMGD in the commands tells that the message has been dealt
    // with.
    smsDevice().AutoDeleteNewSMS = true;
    connectSmsDevice();
    arrive(1);
    ASSERT_TRUE(eventually([&] { return modem.commands.contains("AT+CMGD=1"); }));
    EXPECT_EQ(user.alerts.size(), 1);
    setSmsReception(true);
    arrive(2);
    ASSERT_TRUE(eventually([&] { return modem.commands.contains("AT+CMGD=2"); }));
    EXPECT_EQ(user.alerts.last(), " دريافت پيام جديد از 989121234567");
    // The one row belongs to the second message and carries question c with its id 3. The first
    // message raised an alert but left no answer, as reception was still off.
    EXPECT_EQ(rows("Select id,number,soal,pasokh,Zaman From SMS_pasokh"),
              QStringList("3|989121234567|c|سلام دنیا|26/04/20 09:30:00"));
}

TEST_F(SmsWindows, AnAnswerOutlivesWorkThatIsRolledBack) {
    // Turning reception on also connects the device, so no connectSmsDevice is needed.
    setSmsReception(true);
    {
        // Opens a transaction on the program's main connection and leaves the block without a
        // commit, which rolls it back. The answer arrives in between and must not vanish with that
        // work.
        const sqlserver::Transaction work(DmHesab().connection());
        arrive(1);
        ASSERT_TRUE(eventually([&] { return modem.commands.contains("AT+CMGR=1"); }));
        // Gives the device time to store the answer while the transaction is still open; otherwise
        // it might be written after the rollback and prove nothing.
        waitMilliseconds(300);
    }
    EXPECT_TRUE(eventually([] { return rows("Select pasokh From SMS_pasokh").size() == 1; }));
}

TEST_F(SmsWindows, ReceptionGoesOnWhenTheModemIsBack) {
    // Attempts on a modem that is still starting then fail after 400 milliseconds, so the next one
    // comes soon.
    waitBriefly();
    setSmsReception(true);
    modem.unplug();
    ASSERT_TRUE(eventually([] { return !smsDevice().isConnected(); }));
    // A second peer takes over the name COM4, as when the same modem is plugged in again. The
    // device has to find it without a call from the test.
    ModemPeer back("COM4");
    back.silent = true;  // as one that is still starting
    QTimer::singleShot(2000, [&] { back.silent = false; });
    ASSERT_TRUE(eventually([] { return smsDevice().isConnected(); }));
    EXPECT_EQ(user.messages, QStringList()) << "nothing takes the keyboard";
    back.answers["AT+CMGR=1"] = "+CMGR: 0,,36\r\n" + greetingPdu + "\r\n\r\nOK";
    back.say("\r\n+CMTI: \"SM\",1\r\n");
    EXPECT_TRUE(eventually([] { return rows("Select pasokh From SMS_pasokh").size() == 1; }));
}

TEST_F(SmsWindows, DeliveryReportsAreAlerts) {
    connectSmsDevice();
    // The status is the last byte of the report. 00 and 01 count as delivered, 30 and 41 as not
    // delivered.
    for (const char* status : {"00", "01", "30", "41"})
        modem.say("\r\n+CDS: 25\r\n" + deliveredPdu.left(50) + status + "\r\n");
    // Four reports make five alerts because one was there before them; the reports therefore start
    // at index 1.
    ASSERT_TRUE(eventually([&] { return user.alerts.size() == 5; }));
    EXPECT_EQ(user.alerts[1], "پيام توسط مخاطب مورد نظر دريافت گرديد989121234567  26/04/20 09:31:00");
    EXPECT_EQ(user.alerts[2], user.alerts[1]);
    EXPECT_EQ(user.alerts.filter("نگرديد").size(), 2);
}

TEST_F(SmsWindows, WhoDialledACodeAnswersEachQuestionOfTheNetworkOnce) {
    connectSmsDevice();
    modem.commands.clear();
    // The network's question comes after the OK here and before it in the next answer. Both orders
    // occur, and either must open the question once.
    modem.answers["AT+CUSD=1,\"*140#\",15"] = "OK\r\n+CUSD: 1,\"1 Balance\r\n2 Charge\",15";
    // The second question is sent as UCS2 in hex digits, marked by 72, and has to reach the user
    // as readable text.
    modem.answers["AT+CUSD=1,\"2\",15"] = "+CUSD: 1,\"" + TextToUcs2Hex("مبلغ؟").toLatin1() + "\",72\r\nOK";
    ModalAnswers answers;
    answers.then("menu", [](QWidget& window) {
        typeText("2");
        savePicture(&window, "sms-ussd");
        typeKey(Qt::Key_Return);
    });
    // Escape must drop the 5 that was typed and close the session with AT+CUSD=2, so that the
    // network isn't left waiting.
    answers.then("amount", [](QWidget&) {
        typeText("5");
        typeKey(Qt::Key_Escape);
    });
    TFrmSMS window;
    activate(&window);
    window.findChild<QTabWidget*>()->setCurrentIndex(2);
    field(window, "ussd").setText("*140#");
    window.findChild<QPushButton*>("dialUssd")->click();
    // Two questions and three commands: the code dialled, the answer 2 and the closing of the
    // session.
    ASSERT_TRUE(eventually([&] { return user.messages.size() == 2 && modem.commands.size() == 3; }));
    EXPECT_EQ(modem.commands.mid(1).join(' '), "AT+CUSD=1,\"2\",15 AT+CUSD=2");
    EXPECT_TRUE(user.messages[1].endsWith("مبلغ؟"));
}

TEST_F(SmsWindows, AnAdvertisementOfTheNetworkLeavesTheKeyboardAtTheTill) {
    connectSmsDevice();
    modem.commands.clear();
    user.alerts.clear();
    QLineEdit till;
    activate(&till);
    // Nobody has dialled, so this question must not open a window. It becomes an alert, the
    // session is closed with AT+CUSD=2, and the digits typed next still land in the till.
    modem.say("\r\n+CUSD: 1,\"1 Win a car\",15\r\n");
    ASSERT_TRUE(eventually([&] { return user.alerts.size() == 1 && modem.commands.size() == 1; }));
    typeText("6260012345678");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(till.text(), "6260012345678");
    EXPECT_EQ(user.alerts, QStringList("1 Win a car"));
    EXPECT_EQ(modem.commands.join(' '), "AT+CUSD=2");
    EXPECT_TRUE(user.messages.isEmpty());
}

TEST_F(SmsWindows, SettingsAreTestedAndSavedWithTheirSecretsOutOfTheTables) {
    modem.answers = {{"AT+CPIN?", "+CPIN: SIM PIN\r\nOK"}, {"AT+CPIN=\"1111\"", "+CME ERROR: 16"}};
    TFrmSettingSMS window;
    activate(&window);
    window.findChild<QComboBox*>("baudRate")->setCurrentText("9600");
    // F5 tests the settings as they stand in the window, before anything is saved. The modem
    // refuses 1111 and takes 4321, and neither PIN may show up in the refusal.
    for (const char* pin : {"1111", "4321"}) {
        field(window, "pin").setText(pin);
        typeKey(Qt::Key_F5);
        EXPECT_FALSE(window.refusal().contains(pin));
    }
    field(window, "edt_user").setText("shop");
    field(window, "edt_pass").setText("s3cret");
    field(window, "smsPanel/password").setText("s3cret");
    savePicture(&window, "sms-settings");
    typeKey(Qt::Key_S, Qt::ControlModifier);
    // One message for each of the two tests and one for saving.
    ASSERT_EQ(user.messages.size(), 3);
    EXPECT_TRUE(user.messages[0].contains("خطا در تنظیمات") && user.messages[1].contains("تائید میگردد"));
    // The middle cell is the PIN, which the table must hold as empty.
    EXPECT_EQ(rows("Select SMSParameter,SMSPINCode,SMSRequestDeliveryReport From VOK.dbo.SMS"),
              QStringList("COM4, 9600||True"));
    EXPECT_TRUE(rows("Select DicName From Dictionary Where DicValue='s3cret'").isEmpty());
    QFile file(dataRoot() + "/settings.ini");
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray stored = file.readAll();
    // The PIN is looked for with its equals sign, as four bare digits could also occur by chance
    // in some other value.
    EXPECT_FALSE(stored.contains("s3cret") || stored.contains("=4321"));
    EXPECT_EQ(secretSetting("smsPanel", "password"), "s3cret");
    // Loads the options again, so the password below comes from what was stored and not from the
    // window.
    DmHesab().SetOptions();
    EXPECT_EQ(providerAccount().password, "s3cret");
    EXPECT_EQ(storedModemSettings()->SMSPINCode, "4321");
}

TEST_F(SmsWindows, OnlyTheModemsOwnPageTestsIt) {
    TFrmSettingSMS window;
    activate(&window);
    // On another page F5 must do nothing at all, not even open the port.
    window.findChild<QTabWidget*>()->setCurrentIndex(1);
    typeKey(Qt::Key_F5);
    EXPECT_TRUE(user.messages.isEmpty() && modem.commands.isEmpty());
}

TEST_F(SmsWindows, TheConsoleShowsWhatTheDeviceHolds) {
    QByteArray many;
    for (int place = 1; place <= 30; ++place)
        many += "+CMGL: " + QByteArray::number(place) + ",1,,36\r\n" + greetingPdu + "\r\n";
    // Two stores can be read, SM and ME, and both answer the listing with the same 30 messages.
    modem.answers = {{"AT+CPMS=?", "+CPMS: (\"SM\",\"ME\"),(\"SM\"),(\"SM\")\r\nOK"},
                     {"AT+CMGL=4", many + "OK"},
                     {"AT+CGMI", "Acme\r\nOK"},
                     {"ATD0912;", "BUSY"}};
    TFrmSMS window;
    activate(&window);
    typeKey(Qt::Key_F5);
    EXPECT_EQ(field(window, "info").text(), "Acme");
    auto* list = window.findChild<QTreeWidget*>();
    ASSERT_EQ(list->topLevelItemCount(), 51);
    for (int page = 0; page < 5; ++page) {
        window.findChild<QTabWidget*>()->setCurrentIndex(page);
        savePicture(&window, "sms-console-" + QString::number(page));
    }
    modem.commands.clear();
    // Rows 0 to 29 are the places of SM and row 30 is place 1 of ME, so row 31 is place 2 of ME.
    // Places count within a store, so ME has to be selected before AT+CMGD=2, or the message of
    // the same place in SM would go.
    list->setCurrentItem(list->topLevelItem(31));
    window.findChild<QPushButton*>("delete")->click();
    EXPECT_EQ(modem.commands.mid(0, 2).join(' '), "AT+CPMS=\"ME\" AT+CMGD=2");
    field(window, "callNumber").setText("0912");
    window.findChild<QPushButton*>("dial")->click();
    EXPECT_TRUE(window.refusal().contains("BUSY"));
}

TEST_F(SmsWindows, WhoOnlySendsReadsNoMessages) {
    TFrmSMS window({.onlySends = true});
    activate(&window);
    EXPECT_EQ(window.findChild<QTabWidget*>()->count(), 1);
    // Connects the device, which sending needs, but must leave out the listing.
    typeKey(Qt::Key_F5);
    EXPECT_FALSE(modem.commands.join(' ').contains("AT+CMGL"));
    window.findChild<QPlainTextEdit*>("numbers")->setPlainText("09120000001");
    window.findChild<QPlainTextEdit*>("message")->setPlainText("سلام");
    typeKey(Qt::Key_F2);
    EXPECT_EQ(sentTexts(), QStringList("09120000001:سلام"));
}

TEST_F(SmsWindows, TheConsoleSendsToTickedRowsOnceConnected) {
    fillGrid();
    setCommonSmsText("سلام");
    refuseNumber("09120000003");
    // With NameSend the person's name goes in front of the common text, parted from it by a
    // carriage return.
    TFrmSMS window({.grid = &grid, .SmsMessageField = "NameSend"});
    activate(&window);
    typeKey(Qt::Key_F2);
    // F2 doesn't connect by itself; it tells that there is no connection and leaves the ticks for
    // the try after F5.
    EXPECT_TRUE(user.messages.value(0).endsWith("ارتباط برقرار نمی باشد"));
    typeKey(Qt::Key_F5);
    typeKey(Qt::Key_F2);
    EXPECT_EQ(marks(), "SSt-");
    EXPECT_EQ(sentTexts().value(0), "09120000001:N1\rسلام");
    // The window closes after the run although row 3 was refused; its tick shows who is left.
    EXPECT_FALSE(window.isVisible());
}

TEST_F(SmsWindows, TheConsoleSendsToARange) {
    connectSmsDevice();
    TFrmSMS window;
    activate(&window);
    window.findChild<QComboBox*>("kind")->setCurrentIndex(1);
    field(window, "from").setFocus();
    // Return moves on from the first number to the last and then to the text. The range runs
    // backwards, from 9 to 1, and must be refused before anything is sent.
    for (const char* number : {"09120000009", "09120000001"}) {
        typeText(number);
        typeKey(Qt::Key_Return);
    }
    typeText("hi علی");
    typeKey(Qt::Key_F2);
    EXPECT_TRUE(user.messages.value(0).endsWith("محدوده شماره تلفنها صحیح وارد نشده است"));
    field(window, "to").setText("09120000010");
    typeKey(Qt::Key_F2);
    // Both ends belong to the range, and the leading zero survives counting from 09120000009 to
    // 09120000010. The history holds one row for the whole range.
    EXPECT_EQ(sentTexts(), QStringList({"09120000009:hi علی", "09120000010:hi علی"}));
    EXPECT_EQ(history(), QStringList("09120000009-09120000010||hi علی|True"));

    // The program ended in the middle. An Arabic keyboard has written the same.
    companyQuery().RunSQL("Update HistorySMS Set Ersal=Null,Message=N'hi علي'");
    // Yes goes to the first question and No to the last, which names the unfinished range. It has
    // to be recognised although the stored text has the Arabic letter yeh where the Persian one
    // was typed.
    user.answers = {AnswerYes, AnswerNo};
    TFrmSMS again;
    activate(&again);
    again.findChild<QComboBox*>("kind")->setCurrentIndex(1);
    field(again, "from").setText("09120000009");
    field(again, "to").setText("09120000010");
    typeKey(Qt::Key_F2);
    EXPECT_TRUE(user.messages.last().contains("09120000009-09120000010"));
    EXPECT_EQ(modem.messages.size(), 2);
}

struct AfterAFailure : SmsWindows, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Kinds, AfterAFailure, testing::Values(0, 1));

TEST_P(AfterAFailure, TheConsoleGoesOnWithThoseWhoGotNothing) {
    connectSmsDevice();
    fillGrid();
    TFrmSMS window({.grid = &grid, .SmsNumberList = "09120000001;09120000002;09120000003", .SmsRowList = "1;2;3"});
    activate(&window);
    auto* kind = window.findChild<QComboBox*>("kind");
    // The parameter picks one of the last two kinds. Range, number list and rows all name the same
    // three persons, so both kinds share the expectations.
    kind->setCurrentIndex(kind->count() - 2 + GetParam());
    field(window, "from").setText("09120000001");
    field(window, "to").setText("09120000003");
    memo(window, "message").setPlainText("hi");
    modem.verdict = [&](const QByteArray&) {
        // The second text has reached the modem but can't be confirmed any more. Number 1 is done,
        // 2 is in doubt and 3 was never tried, so only 3 stays in the list for the next F2, while
        // 2 is named to the user.
        if (modem.messages.size() == 2) modem.unplug();
        return QByteArray();
    };
    typeKey(Qt::Key_F2);
    ASSERT_TRUE(window.isVisible());
    EXPECT_EQ(memo(window, "numbers").toPlainText(), "09120000003");
    EXPECT_TRUE(window.refusal().contains("09120000002")) << "he may have got it";
}

TEST_F(SmsWindows, TheBulkSenderTriesEachNumberThreeTimes) {
    saveModemSettings({});
    refuseNumber("0912");
    TFrmNewSMS window;
    activate(&window);
    typeText("فروش ویژه از فردا آغاز می‌شود");
    // The empty line is no number and must not count as one that failed.
    memo(window, "numbers").setPlainText("0911\n0912\n\n0913\n");
    typeKey(Qt::Key_F2);
    EXPECT_EQ(memo(window, "sent").toPlainText(), "0911\n0913");
    EXPECT_EQ(memo(window, "unsent").toPlainText(), "0912");
    // What failed stays in the list, ready for another F2; what was sent leaves it.
    EXPECT_EQ(memo(window, "numbers").toPlainText(), "0912");
    EXPECT_EQ(modem.messages.size(), 2 + 3 * 3);  // the driver gives up after three refusals
    savePicture(&window, "sms-bulk");

    // The list is pasted once more, with a new number that stands there twice.
    modem.messages.clear();
    // The second answer refuses to send again to 0911 and 0913, which already had this text.
    // +98914 and 0914 are the same number, so a single message goes out.
    user.answers = {AnswerYes, AnswerNo};
    memo(window, "numbers").setPlainText("0911\n+98914\n0913\n0914");
    typeKey(Qt::Key_F2);
    EXPECT_TRUE(user.messages.last().contains("0911، 0913"));
    EXPECT_EQ(modem.messages.size(), 1);
    EXPECT_EQ(memo(window, "numbers").toPlainText(), "");
}

TEST_F(SmsWindows, EachNumberOfALineGetsTheMessage) {
    saveModemSettings({});
    TFrmNewSMS window;
    activate(&window);
    typeText("Sale");
    memo(window, "numbers")
        .setPlainText("0912 000 0001، 0912-000-0002 / +7 9120000009\n09120000003\t09120000004 +989120000003");
    typeKey(Qt::Key_F2);
    EXPECT_EQ(sentTexts(),
              QStringList({"09120000001:Sale", "09120000002:Sale", "09120000003:Sale", "09120000004:Sale"}));
}

TEST_F(SmsWindows, TheConsoleSendsToEachNumberOfATypedLineButOnceToAPerson) {
    connectSmsDevice();
    fillGrid();
    // Both numbers belong to row 1, so that person gets the message on the first one only. The
    // line added below belongs to no row, and there each number counts as a person.
    TFrmSMS window({.grid = &grid, .SmsNumberList = "09120000001 / 09120000002", .SmsRowList = "1"});
    activate(&window);
    auto* kind = window.findChild<QComboBox*>("kind");
    kind->setCurrentIndex(kind->count() - 2);
    memo(window, "message").setPlainText("hi");
    memo(window, "numbers").appendPlainText("09120000003, 0912 000 0004");
    typeKey(Qt::Key_F2);
    EXPECT_EQ(sentTexts(), QStringList({"09120000001:hi", "09120000003:hi", "09120000004:hi"}));
}

// F2 opens a list elsewhere, and Esc leaves one.
TEST_F(SmsWindows, NothingIsSentOrDroppedUnasked) {
    saveModemSettings({});
    TFrmNewSMS window;
    activate(&window);
    typeText("Sale");
    memo(window, "numbers").setPlainText("0911\n0913");
    // The answers go to F2, to Escape with unsent numbers, and to the second F2, in that order.
    user.answers = {AnswerNo, AnswerNo, AnswerYes};
    typeKey(Qt::Key_F2);
    // The question tells how many will get the message.
    EXPECT_TRUE(user.messages.value(0).contains("2"));
    EXPECT_TRUE(modem.messages.isEmpty());
    typeKey(Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible());
    typeKey(Qt::Key_F2);
    EXPECT_EQ(modem.messages.size(), 2);
    typeKey(Qt::Key_Escape);  // all is sent
    EXPECT_FALSE(window.isVisible());
    // The last Escape found nothing left to send, so it closed the window without a fourth
    // question.
    EXPECT_EQ(user.messages.size(), 3);
}

TEST_F(SmsWindows, TheComposerKeepsItsTextAndTheSurveysQuestion) {
    // The session is shared with other tests, so both values are put back when the test ends. The
    // next line has to name QString because a literal alone would not match the type of the
    // variable.
    const QScopedValueRollback language(session().CurrentLanguageId, 2);
    const QScopedValueRollback<QString> direction(session().BiDiModeText, "LeftToRight");
    // The second window must open with the Happy saved by the first and the cursor behind it, so
    // that typing a question mark gives Happy?.
    for (const char* typed : {"Happy", "?"}) {
        TFrmSetMessage window;
        window.FlagMsg = true;
        activate(&window);
        typeText(typed);
        savePicture(&window, "sms-composer-english");
        typeKey(Qt::Key_S, Qt::ControlModifier);
    }
    EXPECT_EQ(commonSmsText(), "Happy?");
    // One row: saving again changes the survey's question instead of adding another.
    EXPECT_EQ(rows("Select question From SMS_soalat"), QStringList("Happy?"));
    // A text handed to the window takes the place of the stored common text.
    TFrmSetMessage given("own");
    EXPECT_EQ(memo(given, "message").toPlainText(), "own");
}

}  // namespace
