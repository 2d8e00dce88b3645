/*
 * Sends lists of texts to a played handheld over a serial line and checks the bytes that arrive.
 * The peer collects fixed-size records, which expectSound verifies, while the fake services
 * collect the messages shown to the user. Other tests let the peer fall silent or pull its cable,
 * and expect false together with a message. CallTexts is tested apart from this, on a stream of
 * caller texts alone.
 */
#include "comm/serial/RecordSender.h"

#include "comm/serial/CallerLine.h"
#include "session/Markers.h"
#include "support/FakeServices.h"
#include "support/HandheldPeer.h"
#include "support/ModalAnswers.h"
#include "support/Mutations.h"
#include "support/Widgets.h"

#include <QTemporaryDir>
#include <QWidget>

#include <gtest/gtest.h>

namespace {

// As a base class this is built before the members of RecordSender, so the data root is set before
// the services and the peer come to life.
struct DataFolder {
    DataFolder() { setDataRoot(folder.path()); }
    QTemporaryDir folder;
};

struct RecordSender : testing::Test, DataFolder {
    // Checks the framing of a whole transfer. Records are marked F and the last one E; bytes 201
    // and 202 hold the index, low byte first, and byte 203 the sum of the 203 bytes before it,
    // modulo 256.
    void expectSound(int records) const {
        ASSERT_TRUE(peer.gotAll(records)) << peer.heard().size();
        EXPECT_TRUE(peer.heard().startsWith("SX"));
        for (int index = 0; index < records; ++index) {
            const QByteArray record = peer.record(index);
            int sum = 0;
            // char may be signed, so each byte is made unsigned before it is added.
            for (const char byte : record.first(203)) sum += uchar(byte);
            EXPECT_EQ(record[0], index + 1 < records ? 'F' : 'E');
            EXPECT_EQ(uchar(record[201]) + 256 * uchar(record[202]), index);
            EXPECT_EQ(uchar(record[203]), sum % 256);
        }
    }

    FakeServices windows;
    HandheldPeer peer{"COM4"};
};

}  // namespace

TEST_F(RecordSender, AHandheldGetsTheHeaderAndEveryRecord) {
    // One text needs conversion and one is longer than the 200 bytes a record has room for. More
    // than 255 records are needed to see the high byte of the index at work.
    QStringList records{"علی", QString(230, u'x')};
    while (records.size() < 257) records << QString::number(records.size());
    EXPECT_TRUE(sendRecords(handheldDevice, "COM4", records));
    // 257 texts plus the header before them and the closing record after them.
    expectSound(259);
    EXPECT_EQ(peer.record(0).mid(1, 8), QByteArray("\0\0\0\0\1\1\0\0", 8));
    // The closing record repeats the content of the first; only its mark, index and sum differ.
    EXPECT_EQ(peer.record(258).mid(1, 200), peer.record(0).mid(1, 200));
    // The Persian text arrives with one byte for each letter.
    EXPECT_EQ(peer.text(1), "\xDA\xE1\xED");
    EXPECT_EQ(peer.text(2), QByteArray(200, 'x'));
    EXPECT_EQ(peer.text(257), "256");
    EXPECT_TRUE(windows.messages.join("").endsWith("تعداد رکورد: 257"));
}

TEST_F(RecordSender, AMeterReaderMayAnswerAnythingInAnyPieces) {
    peer.greeting = "\xff";
    peer.answer = QByteArray("\0\xfe?", 3);
    peer.sayInPieces(1);
    EXPECT_TRUE(sendRecords(meterReaderDevice, "COM4", {"a", "b", "c"}));
    // No header this time: three texts and the closing record, which repeats the first one, hence
    // aca below.
    expectSound(4);
    EXPECT_EQ(peer.text(0) + peer.text(2) + peer.text(3), "aca");
}

// The peer stops answering, so the transfer gives up after 700 ms without an answer, and the
// message tells how many records had gone through by then.
TEST_F(RecordSender, SilenceEndsItWithTheCountSoFar) {
    peer.patience = 2;
    EXPECT_FALSE(sendRecords({.answerWithinMs = 700}, "COM4", {"a", "b", "c"}));
    ASSERT_EQ(windows.messages.size(), 1);
    EXPECT_TRUE(windows.messages[0].contains(silentDeviceText("COM4")));
    EXPECT_TRUE(windows.messages[0].endsWith("تعداد رکورد: 1"));
    EXPECT_TRUE(peer.gotAll(1));
}

TEST_F(RecordSender, APulledCableAndAMissingPortAreTold) {
    peer.patience = 3;
    ModalAnswers modal;
    modal.then("the transfer", [this](QWidget& window) {
        // Record 0 is the header, so the cable is pulled only after the first text has arrived, in
        // the middle of the transfer.
        ASSERT_TRUE(eventually([this] { return peer.text(1) == "a"; }));
        EXPECT_EQ(window.windowTitle(), "نام دستگاه: HT-630");
        savePicture(&window, "handheld");
        peer.unplug();
        // The window has to close by itself once the line is lost.
        EXPECT_TRUE(eventually([&] { return !window.isVisible(); }));
    });
    EXPECT_FALSE(sendRecords(handheldDevice, "COM4", {"a", "b", "c"}));
    EXPECT_FALSE(sendRecords(handheldDevice, "/dev/none", {"a"}));
    ASSERT_EQ(windows.messages.size(), 2);
    EXPECT_TRUE(windows.messages[0].contains("قطع شد"));
    EXPECT_TRUE(windows.messages[1].contains("خطا در برقراری ارتباط با دستگاه"));
}

TEST(CallTexts, CallsAreTheSameInWhateverPiecesTheyCome) {
    // Only the number and the Dialed text are calls. The hook notices are dropped, and the last
    // piece is not reported because its closing @ never comes.
    const QByteArray stream = "\r\n\xFF\xFEL1:09121234567@\r\nL1:OffHook@L2:Dialed:0211@L1:onhook@L1:12";
    for (int size = 1; size <= stream.size(); ++size) {
        CallTexts texts;
        QStringList calls;
        for (int at = 0; at < stream.size(); at += size) calls << texts.take(stream.mid(at, size));
        ASSERT_EQ(calls, (QStringList{"09121234567", "Dialed:0211"})) << size;
    }
    // The fixed seed makes each run use the same damaged streams.
    QRandomGenerator random(141);
    // One object takes all rounds, so what a damaged stream leaves behind runs into the next one,
    // and calls must still stay short and free of line breaks.
    CallTexts texts;
    for (int round = 0; round < 20000; ++round)
        for (const QString& call : texts.take(mutated(stream, random)))
            ASSERT_TRUE(call.size() <= 60 && !call.contains(u'\n'));
}
