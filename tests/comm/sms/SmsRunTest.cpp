// The sending run over both modem drivers and the connected device, each against a modem that misbehaves.
#include "comm/sms/SmsRun.h"

#include "SmsFixture.h"
#include "comm/sms/WebSenders.h"
#include "comm/sms/modem/AdvSms.h"
#include "comm/sms/modem/ModemChannels.h"
#include "comm/sms/modem/SMSTools.h"
#include "dialogs/WaitNotices.h"
#include "support/Mutations.h"
#include "support/WebPeer.h"

#include <QApplication>
#include <QLineEdit>

namespace {

// Runs sendSms for three ticked recipients and checks that the grid's marks, the history table and
// the messages at the peer agree. The recipients are collected once, in the constructor, so a test
// that changes ticks has to collect them again. Tests on EveryModem repeat over driver, queue and
// connected device, while the others take a single road, a web service or a driver object
// directly. The peer's verdict settles a message: +CMGS with OK means sent, an error means
// refused, and a bare OK or no answer after the text leaves it in doubt.
struct Sending : SmsFixture {
    Sending() {
        fillGrid();
        setCommonSmsText("سلام");
        job = {.recipients = tickedRecipients(grid, {.phone = "Mobile", .message = "Own"}), .grid = &grid};
    }
    SmsRun job;
};

// Driver and Device both go by SmsRoad::Modem; what sets them apart is whether the device was
// connected before the run.
enum Way { Driver, Queue, Device };
struct EveryModem : Sending, testing::WithParamInterface<Way> {
    SmsResult send(const std::function<void()>& misbehave = [] {}) {
        if (GetParam() == Device) connectSmsDevice();
        // Comes after connecting, so that a modem made silent here has still let the device
        // connect.
        misbehave();
        return sendSms(GetParam() == Queue ? SmsRoad::QueuedModem : SmsRoad::Modem, job);
    }
    QString dialled(int row) const {
        // The queue dials with the country code: row 2 is 989120000002 there and 09120000002 on
        // the other two ways.
        return (GetParam() == Queue ? "98912000000" : "0912000000") + QString::number(row);
    }
};
INSTANTIATE_TEST_SUITE_P(Sms, EveryModem, testing::Values(Driver, Queue, Device));

TEST_P(EveryModem, ARefusedNumberKeepsItsTickAndTheRunGoesOn) {
    refuseNumber(dialled(2));
    send();
    EXPECT_EQ(marks(), "StS-");
    EXPECT_EQ(history(),
              QStringList({"09120000001|N1|مانده|True", "09120000002|N2|سلام|False", "09120000003|N3|سلام|True"}));
    EXPECT_EQ(sentTexts().first(), dialled(1) + ":مانده");
    // The driver itself repeats a refused message up to three times, whereas the queue and the
    // device offer it once. The history keeps the number as the grid has it, whichever form was
    // dialled.
    EXPECT_EQ(sentTexts().count(dialled(2) + ":سلام"), GetParam() == Driver ? 3 : 1);
    EXPECT_TRUE(user.messages.join('|').contains("+CMS ERROR: 38"));
    EXPECT_EQ(user.waitBoxes, 0);
}

TEST_P(EveryModem, OddPiecesNoiseAndNoEchoChangeNothing) {
    job.recipients.resize(1);
    modem.echoes = false;
    // The confirmation is buried between bytes that are no text and an unasked ^RSSI line, and
    // arrives three bytes at a time, so lines have to be put together before they are judged.
    modem.verdict = [](const QByteArray&) { return "\xFF\xFEnoise\r\n^RSSI: 9\r\n+CMGS: 1\r\n\r\nOK"; };
    modem.sayInPieces(3);
    EXPECT_EQ(send().sent, 1);
    EXPECT_EQ(modem.messages.size(), 1);
}

TEST_P(EveryModem, AnOkWithoutConfirmationIsADoubt) {
    // OK without a +CMGS line proves neither success nor refusal. The run marks the row with a
    // question mark and goes on to the next, which is why all three messages reach the modem.
    modem.verdict = [](const QByteArray&) { return "OK"; };
    EXPECT_EQ(send().inDoubt, 3);
    EXPECT_EQ(marks().count(u'?'), 3);
    EXPECT_EQ(modem.messages.size(), 3);
    EXPECT_TRUE(user.messages.value(0).contains("3 پیام شاید"));
}

// Whatever it says to the second message: when it is back and the rest is sent, nobody has had his twice.
TEST_P(EveryModem, NobodyGetsAMessageTwice) {
    enum Answer { Yes, No, Twice, Never, Late };
    const QByteArray yes = "+CMGS: 7\r\n\r\nOK";
    QLineEdit field;
    for (const Answer answer : {Yes, No, Twice, Never, Late}) {
        SCOPED_TRACE(answer);
        // TS3 still holds the marks of the previous answer, yet all three must go out again: the
        // tick decides who gets a message, not the mark.
        for (int row = 1; row <= 3; ++row) grid.SetByField(u"Selected", row, "*");
        QStringList taken;
        bool isBack = false;
        modem.verdict = [&](const QByteArray& pdu) -> QByteArray {
            const QString number = DecodePUD(pdu)->number;
            // Only the second number is treated oddly, and only until isBack is set. With No, the
            // first press takes 1 and 3, row 2 keeps its tick, and the second press adds 2. With
            // Never, the first press takes 1 and 2 and stops, and the second adds 3 alone because
            // row 2 has lost its tick.
            const bool isOdd = !isBack && number.endsWith(u'2');
            if (isOdd && answer == No) return "+CMS ERROR: 38";
            taken << number.right(1);
            if (!isOdd || answer == Yes) return yes;
            // The surplus confirmation must not be counted for message 3, which still has to be
            // sent and confirmed by itself.
            if (answer == Twice) return yes + "\r\n\r\n" + yes;
            for (int count = 0; count < 2; ++count)  // the user has waited long enough
                QApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
            return "";
        };
        const auto press = [&] {
            // Ticks are read afresh for each press. When nobody is left the run is skipped, since
            // sendSms would tell the user that nobody is chosen.
            job.recipients = tickedRecipients(grid, {.phone = "Mobile", .message = "Own"});
            if (!job.recipients.isEmpty()) send();
        };
        press();
        isBack = true;
        // The confirmation turns up between the two runs. It must neither change the mark of row 2
        // nor be credited to row 3, so the marks stay S?S-.
        if (answer == Late) modem.say("\r\n" + yes + "\r\n");
        press();
        taken.sort();
        EXPECT_EQ(taken.join(u' '), "1 2 3");
        EXPECT_EQ(marks(), answer == Never || answer == Late ? "S?S-" : "SSS-");
    }
}

TEST_P(EveryModem, AMessageIsWrittenDownBeforeItGoesOut) {
    QStringList underWay;
    modem.verdict = [&](const QByteArray&) {
        // The verdict is asked when the modem has the text but hasn't answered. At that moment the
        // row must already exist with Ersal still NULL; after the run the same row says True.
        underWay = history();  // as a program that ends here leaves it
        return QByteArray();
    };
    send();
    EXPECT_EQ(underWay.last(), "09120000003|N3|سلام|");
    EXPECT_EQ(history().last(), "09120000003|N3|سلام|True");
}

TEST_P(EveryModem, SilenceEndsTheRunWithOneMessage) {
    waitBriefly();
    // Turns down the search for a modem on other ports, which the driver offers here. The queue
    // and the device ask nothing, so they show one message instead of two.
    user.answers = {AnswerNo};
    const SmsResult result = send([&] { modem.silent = true; });
    EXPECT_EQ(result.failure, silentDeviceText("COM4"));
    // The modem never took the text, so no row is in doubt and all ticks stay for another try.
    // Only the first message was written down.
    EXPECT_EQ(marks(), "ttt-");
    EXPECT_EQ(history().size(), 1);
    EXPECT_EQ(user.messages.size(), GetParam() == Driver ? 2 : 1);  // and the offer to search
}

TEST_P(EveryModem, ASecondEscapeGivesUpAMessageThatIsNotConfirmed) {
    QLineEdit field;
    modem.verdict = [&](const QByteArray&) {
        // The first Escape asks the run to stop before the next message, the second gives up
        // waiting for the one under way. Qt owns the posted events, and they are delivered while
        // send waits.
        for (int count = 0; count < 2; ++count)
            QApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
        return "";
    };
    EXPECT_TRUE(send().cancelled);
    EXPECT_EQ(marks(), "?tt-");
    EXPECT_EQ(modem.messages.size(), 1);
    ASSERT_EQ(user.messages.size(), 1);
    EXPECT_TRUE(user.messages[0].contains("متوقف شد. ممکن است"));
}

TEST_P(EveryModem, AModemPulledOutEndsTheRun) {
    // The first outcome is already settled when the modem goes, so row 1 is sent and the other two
    // keep their ticks.
    job.onOutcome = [&](const SmsRecipient&, const SmsOutcome&) { modem.unplug(); };
    EXPECT_FALSE(send().failure.isEmpty());
    EXPECT_EQ(marks(), "Stt-");
    EXPECT_EQ(user.messages.size(), 1);
}

TEST_P(EveryModem, GarbageIsNeverSuccessAndNeverACrash) {
    waitBriefly();
    // The fixed seed gives the same garbage on each run, so a failure can be repeated.
    QRandomGenerator random(5);
    const QByteArray talk =
        "+CMTI: \"SM\",3\r\n+CDS: 25\r\n" + deliveredPdu + "\r\n> \r\n+CMGR: 0,,9\r\n00\r\nRING\r\n";
    modem.verdict = [&](const QByteArray&) {
        QByteArray garbage;
        for (int round = 0; round < 40; ++round) garbage += mutated(talk, random);
        // The talk holds no +CMGS line, and the final ERROR ends the wait. Each message therefore
        // counts as refused, not as doubtful, and keeps its tick.
        return garbage + "\r\nERROR";
    };
    EXPECT_EQ(send().sent, 0);
    EXPECT_EQ(marks(), "ttt-");
}

TEST_F(Sending, TheQueueAddsTheCountryOnlyWhereItIsMissing) {
    job.recipients.resize(1);
    // A leading 0 is replaced by 98, a bare 9120000001 gets 98 in front, and a number that already
    // has it stays as it is.
    for (const char* number : {"09120000001", "9120000001", "989120000001"}) {
        job.recipients[0].number = number;
        sendSms(SmsRoad::QueuedModem, job);
        EXPECT_EQ(sentTexts().last(), "989120000001:مانده") << number;
    }
}

TEST_F(Sending, AnAnswerThatComesInMeanwhileNamesItsSenderAndStaysOnTheCard) {
    modem.answers = {{"AT+CMGR=3", "+CMGR: 0,,36\r\n" + greetingPdu + "\r\n\r\nOK"}};
    // The notice of a new message at place 3 comes in the middle of the modem's answer to the
    // sending. It has to be kept until the line is free and must not spoil the confirmation behind
    // it.
    modem.verdict = [](const QByteArray&) { return "+CMTI: \"SM\",3\r\n+CMGS: 7\r\n\r\nOK"; };
    job.recipients.resize(1);
    EXPECT_EQ(sendSms(SmsRoad::Modem, job).sent, 1);
    EXPECT_TRUE(user.messages.join('|').contains("989121234567\r\nسلام دنیا")) << user.messages.join('|').toStdString();
    // Sending alone gives no right to delete what arrived, so the card keeps the message.
    EXPECT_FALSE(modem.commands.join('|').contains("AT+CMGD"));
}

TEST_F(Sending, WhoHasSeveralNumbersGetsItOnTheFirstMobileOneByEveryRoad) {
    // The first number is a landline and is passed over. The history records the number that was
    // used, not the line as typed.
    job.recipients = {{.number = "02133445566 و 09120000001", .name = "N1", .text = "x"}};
    sendSms(SmsRoad::Modem, job);
    EXPECT_EQ(sentTexts(), QStringList("09120000001:x"));
    WebPeer service;
    service.answers = {WebPeer::result("4711")};
    setSetting("smsPanel", "address", service.address());
    sendSms(SmsRoad::Panel, job);
    EXPECT_TRUE(service.requests.value(0).body.contains(">09120000001<"));
    EXPECT_EQ(history(), QStringList({"09120000001|N1|x|True", "09120000001|N1|x|True"}));
}

TEST_F(Sending, AWebServiceGetsTheNumberInDigitsHoweverItIsWritten) {
    job.recipients.clear();
    // Spaces, Persian digits with dashes, and a missing leading zero must all end as eleven plain
    // digits; the last becomes 09120000003.
    for (const QString written : {"0912 000 0001", "۰۹۱۲-۰۰۰-۰۰۰۲", "9120000003"})
        job.recipients << SmsRecipient{written};
    WebPeer service;
    service.answers = {WebPeer::result("1"), WebPeer::result("2"), WebPeer::result("3")};
    setSetting("smsPanel", "address", service.address());
    sendSms(SmsRoad::Panel, job);
    for (int at = 0; at < 3; ++at)
        EXPECT_TRUE(service.requests.value(at).body.contains(">0912000000" + QByteArray::number(at + 1) + '<')) << at;
}

TEST_F(Sending, NobodyChosenAndAMissingPortAreTold) {
    sendSms(SmsRoad::Modem, {});
    setPortDevice("COM4", "/dev/none");
    sendSms(SmsRoad::Modem, job);
    ASSERT_EQ(user.messages.size(), 2);
    EXPECT_TRUE(user.messages[0].contains("هیچ گزینه ای"));
    EXPECT_TRUE(user.messages[1].contains("COM4 پیدا نشد"));
    // Both runs end before a message is begun, so nothing is written down.
    EXPECT_TRUE(history().isEmpty());
}

TEST_F(Sending, EscapeStopsBeforeTheNextMessageAndOtherKeysReachNoWindow) {
    QLineEdit field;
    job.onOutcome = [&](const SmsRecipient&, const SmsOutcome&) {
        // An A that got through would stand in the field as text. The Escape behind it stops the
        // run after row 1, and a single one suffices as nothing is under way then.
        QApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, Qt::Key_A, {}, "a"));
        QApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
    };
    EXPECT_TRUE(sendSms(SmsRoad::Modem, job).cancelled);
    EXPECT_EQ(marks(), "Stt-");
    EXPECT_EQ(field.text(), "");
}

TEST_F(Sending, ALongWaitSaysThatEscapeEndsIt) {
    setSetting("Sms", "answerMilliseconds", "30000");
    modem.silent = true;
    QLineEdit field;
    QTimer watcher;
    watcher.callOnTimeout([&] {
        // Waits for the notice to show before pressing Escape. With an answer time of 30 seconds,
        // the test depends on the key to end the wait early.
        if (FrmWaitWeb().isVisible())
            QApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
    });
    watcher.start(50);
    EXPECT_FALSE(connectSmsDevice());
    EXPECT_TRUE(user.messages.value(0).contains("متوقف شد"));
    EXPECT_FALSE(FrmWaitWeb().isVisible() || smsDevice().isConnected());
}

TEST_F(Sending, ALateConfirmationIsNotTakenForTheNextMessages) {
    connectSmsDevice();
    modem.verdict = [](const QByteArray&) { return "+CMS ERROR: 38"; };
    // This stands in the line before anything is sent. If it were taken for the answer to the next
    // message, the refusal that follows would go unnoticed.
    modem.say("\r\n+CMGS: 6\r\n\r\nOK\r\n");
    EXPECT_FALSE(smsDevice().send("0912", "x").handedOver);
    EXPECT_EQ(modem.messages.size(), 1);
}

TEST_F(Sending, EveryWebRoadMarksOnlyWhatItsServiceTook) {
    // In both lists the first answer accepts, the second refuses and the third leaves the outcome
    // open, so all three roads can share one expectation.
    const QList<QByteArray> codes{WebPeer::result("4711"), WebPeer::result("-4"), WebPeer::result("no code")},
        batches{WebPeer::http("CHECK_OK"), WebPeer::http("<![CDATA[no credit]]>"), WebPeer::http({}, 500)};
    saveProviderAccount({"shop", "s3cret", "3000"});
    for (const auto& [road, group] :
         {std::pair{SmsRoad::Provider, "smsProvider"}, {SmsRoad::Panel, "smsPanel"}, {SmsRoad::Batch, "smsBatch"}}) {
        SCOPED_TRACE(group);
        companyQuery().RunSQL("Delete From HistorySMS");
        // Only row 1 needs resetting: row 2 kept its tick when refused and row 3 keeps its
        // question mark. The job still holds all three recipients, whatever is ticked.
        grid.SetByField(u"Selected", 1, "*");
        grid.SetByField(u"TS3", 1, "");
        EXPECT_FALSE(sendSms(road, job).failure.isEmpty());  // no address yet
        WebPeer service;
        service.answers = road == SmsRoad::Batch ? batches : codes;
        service.pieceSize = 40;
        setSetting(group, "address", service.address());
        EXPECT_FALSE(sendSms(road, job).failure.isEmpty());
        EXPECT_EQ(marks(), "St?-");  // the last answer says nothing about the message
        // Three rows, not six: the attempt without an address has written nothing.
        EXPECT_EQ(history().join(u' '), "09120000001|N1|مانده|True 09120000002|N2|سلام|False 09120000003|N3|سلام|");
        EXPECT_EQ(service.requests.value(0).body.contains(">s3cret<"), road == SmsRoad::Provider);
    }
}

TEST_F(Sending, ThePortSearchFindsTheModem) {
    waitBriefly();
    modem.silent = true;
    setPortDevice("COM1", "/dev/none");
    SerialPeer printer("COM2");
    ModemPeer other("COM3");
    QString log;
    // COM4 is silent and COM1 has no device. No answer is scripted, so the search goes ahead and
    // ends at COM3, which gets the message in place of the chosen port.
    const auto channel = modemChannel({.name = "COM4"}, {.log = [&](const QString& text) { log += text; }});
    EXPECT_TRUE(channel->send("0912", "x").handedOver);
    EXPECT_EQ(other.messages.size(), 1);
    EXPECT_EQ(user.messages.size(), 1);
    EXPECT_TRUE(log.contains("Test COM1 is not Active") && log.contains("Test COM3 is Active"));
}

TEST_F(Sending, AMessageOfUnknownFateIsNotSentAgain) {
    waitBriefly();
    modem.verdict = [](const QByteArray&) { return ""; };
    // A refusal may be repeated, but here the modem took the text and said nothing. The driver
    // throws instead of trying again or searching other ports, since either could deliver the
    // message twice.
    EXPECT_THROW(modemChannel({.name = "COM4"})->send("0912", "x"), DeviceError);
    EXPECT_EQ(modem.messages.size(), 1);
    EXPECT_TRUE(user.messages.isEmpty());
}

TEST_F(Sending, OnlyTheRefusedPartGoesOutAgain) {
    modem.verdict = [&](const QByteArray&) { return modem.messages.size() == 2 ? QByteArray("ERROR") : QByteArray(); };
    EXPECT_TRUE(modemChannel({.name = "COM4"})->send("1234567", QString(67, u'ک')).handedOver);
    // The two lengths differ by 130 bytes, or 65 characters of two bytes, so the 67 letters went
    // out as 66 and 1. The second part is refused and goes out again with its 21 bytes, without
    // the first.
    EXPECT_EQ(modem.commands.join(' '), "AT+CMGF=0 AT+CMGS=151 AT+CMGS=21 AT+CMGF=0 AT+CMGS=21");
}

TEST_F(Sending, TextModeTakesPlainTextsOnly) {
    const auto channel = modemChannel({.name = "COM4"}, {.textMode = true});
    // OK and ERROR look like final results of the modem; as texts they must not be mistaken for
    // its answer.
    for (const QString text : {"x", "OK", "ERROR\nagain"}) EXPECT_TRUE(channel->send("+98912", text).handedOver);
    // Byte 1A ends the text in this mode, and the modem would run the rest as a command. The
    // literal is in two pieces because a hex escape takes in all hex digits after it, here the A
    // of ATD1.
    for (const QString text : {"سلام",
                               "a\x1A"
                               "ATD1;\r"})
        EXPECT_FALSE(channel->send("+98912", text).handedOver);
    EXPECT_EQ(modem.messages.join('|'), "x|OK|ERROR\nagain");
    EXPECT_EQ(modem.commands.value(1), "AT+CMGS=\"+98912\"");
}

TEST_F(Sending, TheDriverReadsDeletesAndAsksForTheBalance) {
    AtLine line;
    line.open({.name = "COM4"});
    TSMSTools driver(line);
    QStringList received;
    QList<int> deleted;
    driver.OnReceiveSMS = [&](const QString& text) { received << driver.SMSInfo.MobileNumber + u':' + text; };
    driver.OnDeleteAllSMS = [&](int next) { deleted << next; };
    modem.answers = {{"AT+CMGR=3", "+CMGR: \"REC UNREAD\",\"+98912\",,\"26/04/20,09:30:00+14\"\r\nOK\r\n\r\nOK"},
                     {"AT+CMGR=4", "+CMGR: 0,,36\r\n" + greetingPdu + "\r\n\r\nOK"},
                     {"AT+CUSD=1,\"*140#\"", "OK\r\n+CUSD: 0,\"Credit 21300 Rial\r\nuntil 1405/02/01 ok\",15"}};
    driver.Start();
    // The SIM notice is ignored. Place 5 has no scripted answer, so its reading fails, and it is
    // not deleted as 3 and 4 are.
    modem.say("\r\n+CMTI: \"SM\",3\r\n+CMTI: \"SIM\",9\r\n+CMTI: \"SM\",4\r\n+CMTI: \"SM\",5\r\n");
    ASSERT_TRUE(eventually([&] { return received.size() == 3 && line.isIdle(); }));
    EXPECT_EQ(modem.commands.mid(4).join(' '), "AT+CMGD=3 AT+CMGD=4");
    driver.SendCharge("*140#");
    driver.DeleteAllSMS();
    ASSERT_TRUE(eventually([&] { return line.isIdle(); }));
    // The first message consists of the word OK, which must not end the reading early. Lines that
    // begin with a colon came while MobileNumber was empty.
    EXPECT_EQ(received, QStringList({"98912:OK", "989121234567:سلام دنیا", ":Error on Receive SMS",
                                     ":Charge=21300,Date=1405/02/01"}));
    EXPECT_EQ(deleted.size(), 15);
    EXPECT_EQ(modem.commands.last(), "AT+CMGD=15");
}

TEST_F(Sending, TheQueueSendsReadsAndHearsOfDelivery) {
    TAdvSms driver;
    driver.PortName = "COM4";
    driver.BaudRate = "9600";
    driver.AutoResive = driver.AutoDelete = true;
    QStringList events;
    driver.OnFinishSend = [&] { events << "sent"; };
    driver.OnDelivery = [&] { events << "delivered"; };
    driver.OnFinish = [&] { events << "finished"; };
    driver.OnRecive = [&](const TSms& sms) { events << sms.Text + u' ' + sms.SmsDate + u' ' + sms.SmsTime; };
    modem.answers = {{"AT+CMGR=12", "+CMGR: 0,,36\r\n" + greetingPdu + "\r\n\r\nOK"}};
    driver.SendSMS({.Text = "ک", .PhoneNum = "989121234567", .Delivary = true});
    // Changing to text mode without a delivery report makes the queue send AT+CMGF and AT+CNMI
    // again before the second message.
    driver.SendSMS({.TextMode = true, .Text = " hi ", .PhoneNum = "0912"});
    driver.ReadSMS(16);
    // The queue works while events are processed. The notices may only come once it has finished,
    // or the order of events below would not be fixed.
    ASSERT_TRUE(eventually([&] { return events.size() == 3; }));
    modem.say("\r\n+CDS: 25\r\n" + deliveredPdu + "\r\n+CMTI: \"SM\",12\r\n");
    ASSERT_TRUE(eventually([&] { return events.size() == 6; }));
    EXPECT_EQ(events.join(u'|'), "sent|sent|finished|delivered|سلام دنیا 26/04/20 09:30:00|finished");
    EXPECT_EQ(modem.commands.join(' '),
              "AT+CNMI=2,1,2,1,0 AT+CMGF=0 AT+CMGS=16 AT+CMGF=1 AT+CNMI=2,1,1,0,0 AT+CMGS=0912 AT+CMGR=12 AT+CMGD=12");
}

}  // namespace
