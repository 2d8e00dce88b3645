// The codec against an outside one, by texts; and against input that is no message.
#include "comm/sms/codec/IncomingPdu.h"
#include "comm/sms/codec/OutgoingPdu.h"
#include "comm/sms/codec/SmsText.h"
#include "support/ModemPeer.h"
#include "support/Mutations.h"
#include "support/QtPrinters.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

#include <gtest/gtest.h>

namespace {

// Has an outside codec do the work named by the second argument, with JSON on standard input and
// output. The answer must have one entry for each input; otherwise the script's error text is
// thrown.
QJsonArray gammu(const QString& work, const QJsonArray& input) {
    QProcess python;
    python.start("/usr/bin/python3", {SUITE_SOURCE_DIR "/tests/comm/sms/outside_codec.py", work});
    python.write(QJsonDocument(input).toJson());
    // Closing the channel tells the script that its input is complete.
    python.closeWriteChannel();
    python.waitForFinished(-1);
    const QJsonArray output = QJsonDocument::fromJson(python.readAllStandardOutput()).array();
    if (output.size() != input.size()) throw std::runtime_error(python.readAllStandardError().toStdString());
    return output;
}

QJsonArray decodedOutside(const QList<Pdu>& parts) {
    QJsonArray pdus;
    for (const Pdu& pdu : parts) {
        // The length leaves out the service centre, whose own size is the first byte. For a PDU of
        // 24 bytes that starts with 07 it is 24 - 1 - 7 = 16.
        EXPECT_EQ(pdu.length, pdu.hex.size() / 2 - 1 - pdu.hex.left(2).toInt(nullptr, 16));
        pdus << QString::fromLatin1(pdu.hex);
    }
    return gammu("decode", pdus);
}

// Joins the decoded parts and compares them with the text. Parts of a longer message must be
// numbered from 1, know their total and share one reference, by which a phone puts them together.
void expectWhole(const QList<Pdu>& parts, const QString& text, int count, const QString& number) {
    ASSERT_EQ(parts.size(), count);
    const QJsonArray decoded = decodedOutside(parts);
    QString joined;
    for (int index = 0; index < count; ++index) {
        const QJsonValue part = decoded[index];
        joined += part["text"].toString();
        EXPECT_EQ(part["number"].toString(), number);
        // A single message is not asked for part numbers.
        if (count == 1) continue;
        EXPECT_EQ(part["part"].toInt(), index + 1);
        EXPECT_EQ(part["parts"].toInt(), count);
        EXPECT_EQ(part["reference"].toInt(), decoded[0]["reference"].toInt());
    }
    EXPECT_EQ(joined, text);
}

// The 32 letters are repeated 8 times, so at most 256 can be asked for.
QString persian(int letters) {
    return QString("ابپتثجچحخدذرزژسشصضطظعغفقکگلمنوهی").repeated(8).left(letters);
}

// Each part carries a joining header of 7 bytes, even a single one, which leaves 133 of 140 bytes:
// 66 letters of two bytes. So 200 letters need four parts, as three hold only 198.
TEST(SmsCodec, LongTextsAreCutAt66Letters) {
    for (const auto& [letters, parts] : {std::pair{66, 1}, {67, 2}, {70, 2}, {71, 2}, {200, 4}})
        expectWhole(BuildPduParts("+989121234567", persian(letters)), persian(letters), parts, "+989121234567");
    expectWhole(BuildPduParts("۰۹۱۲ 123-4567", "ک"), "ک", 1, "09121234567");
    expectWhole(BuildPduParts("9121234567", "ک"), "ک", 1, "09121234567");
    // Seven digits take 4 bytes and eleven take 6, which is the whole difference between 153 and
    // 151.
    EXPECT_EQ(BuildPduParts("09121234567", persian(67))[0].length, 153);
    EXPECT_EQ(BuildPduParts("1234567", persian(67))[0].length, 151);
    EXPECT_TRUE(BuildPduParts("1234567", "ک")[0].hex.startsWith("0071000791214365F70008FF09060804"));
    // The emoji is two code units and would make 67 with the 65 letters, so it moves to the next
    // part undivided.
    EXPECT_EQ(cutUcs2(persian(65) + "😀", 66), QStringList({persian(65), "😀"}));
}

// Without a joining header the full 140 bytes hold 70 letters. What goes beyond is cut off, not
// sent in a second part.
TEST(SmsCodec, ASinglePduHoldsTheFirst70Letters) {
    for (const int letters : {66, 67, 70, 71, 200})
        expectWhole(singlePdu({}, "989121234567", persian(letters), false), persian(letters).left(70), 1,
                    "+989121234567");
    const QList<Pdu> withCentre = singlePdu("+989350001400", "989121234567", "ک", true);
    EXPECT_EQ(withCentre[0].hex, "079189390500410031000C918919123254760008000206A9");
    EXPECT_EQ(decodedOutside(withCentre).at(0)["centre"].toString(), "+989350001400");
}

// The count text gives parts, free places and coding. 161 letters need two parts of 153, leaving
// 145 free. The signs {, € and } take two places each, and such a pair may not be split, so one
// place at the end of the first part is lost and 138 remain of 306.
TEST(SmsCodec, TheDeviceUsesTheCheapestCoding) {
    const QString latin = QString("Invoice 12 @ 5$ is due. ").repeated(9);
    for (const auto& [text, parts, count] : {std::tuple{latin.left(160), 1, "1,0,GSM"},
                                             {latin.left(161), 2, "2,145,GSM"},
                                             {latin.left(152) + "{€} and more", 2, "2,138,GSM"},
                                             {persian(70), 1, "1,0,UCS2"},
                                             {persian(200), 3, "3,1,UCS2"}}) {
        expectWhole(textPdus("09121234567", text, {}), text, parts, "09121234567");
        EXPECT_EQ(CountSMSText(text), count);
    }
    EXPECT_EQ(CountSMSText(""), "0,160,GSM");
    // The default of -1 tells a missing class from class 0, the one of a flash message.
    EXPECT_EQ(decodedOutside(textPdus("0912", "now", {.IsFlashSMS = true})).at(0)["class"].toInt(-1), 0);
    const QString push = decodedOutside(wapPushPdus("0912", "shop", "https://a.example", {})).at(0)["text"].toString();
    EXPECT_TRUE(QByteArray::fromHex(push.toLatin1()).contains("https://a.example"));
}

// Blanks and signs within a number are dropped, and so is the 0 after a country code. Among
// several numbers the mobile one is taken, wherever it stands; a list of others gives an empty
// text, as there is no telling which to dial.
TEST(SmsCodec, ANumberIsFoundHoweverItIsWritten) {
    const std::pair<const char*, const char*> numbers[] = {
        {"098 912 123 4567", "989121234567"},
        {"+98 (0)912 1234567", "+989121234567"},
        {"0098 0912 1234567", "00989121234567"},
        {"0980 912 1234", "09809121234"},
        {"02133445566 و ۰۹۱۲-۱۲۳ ۴۵۶۷", "09121234567"},
        {"0351 6223344 / 09121234567، 09351234567", "09121234567"},
        {"09121234567 09351234567", "09121234567"},
        {"33445566 0216677889", ""},
        {"021334455 / 021334466", ""},
    };
    for (const auto& [written, dialled] : numbers) EXPECT_EQ(dialNumber(written), dialled) << written;
}

TEST(SmsCodec, WhatCannotBeSentGivesNoPdu) {
    // An empty list is the sign of failure here: no digits, foreign characters or 21 digits all
    // end without a PDU.
    for (const QString number : {"", "+", "12a", "1\"\rATD5;", "123456789012345678901"})
        EXPECT_TRUE(BuildPduParts(number, "text").isEmpty()) << number.toStdString();
    EXPECT_TRUE(BuildPduParts("0912", "").isEmpty());
    // The number of parts has to fit in one byte, so one letter more than 255 full parts is
    // refused.
    EXPECT_TRUE(BuildPduParts("0912", QString(66 * 255 + 1, u'a')).isEmpty());
}

// The outside codec encodes and DecodePUD reads, so a mistake shared by both directions of the own
// codec would still be noticed.
TEST(SmsCodec, IncomingMessagesAreRead) {
    const auto request = [](const QString& text, bool wide, const QString& number) {
        return QJsonObject{{"text", text}, {"wide", wide}, {"number", number}};
    };
    const QJsonArray requests{request(persian(1), true, "+989121234567"),
                              request(persian(70), true, "09121234567"),
                              request("1234567", false, "3000"),
                              request("a@b_c {€} ü", false, "Bank"),
                              request(QString(160, u'x'), false, "+98912"),
                              request(QString(160, u'x') + "yz", false, "1")};
    const QJsonArray pdus = gammu("encode", requests);
    // The sixth message has two parts and is checked separately below.
    for (int index = 0; index < 5; ++index) {
        const auto message = DecodePUD(pdus[index].toString().toLatin1());
        ASSERT_TRUE(message) << index;
        EXPECT_EQ(message->text, requests[index]["text"].toString());
        EXPECT_EQ(message->number, requests[index]["number"].toString().remove(u'+'));
        EXPECT_EQ(message->centre, "9891100500");
        EXPECT_EQ(message->time, "26/04/20 09:30:05");
    }
    // 162 letters are cut after 153, so the last part holds the remaining seven x and yz, and its
    // joining mark ends in part 2 of 2.
    const ShortMessage lastPart = DecodePUD(pdus[5].toString().toLatin1()).value();
    EXPECT_EQ(lastPart.text, "xxxxxxxyz");
    EXPECT_TRUE(lastPart.concatenated.endsWith(",2,2"));
}

TEST(SmsCodec, DamagedMessagesNeverCrash) {
    // Cut short at any place, the message must give no result instead of half a text.
    for (qsizetype size = 0; size < greetingPdu.size(); ++size) EXPECT_FALSE(DecodePUD(greetingPdu.left(size))) << size;
    QRandomGenerator random(11);
    const QList<QByteArray> seeds{greetingPdu, deliveredPdu, textPdus("0912", QString(200, u'a'), {})[1].hex};
    // Counts the damaged messages that could still be read. If nearly all were refused at the
    // first check, the rounds would not reach the deeper code, hence the lower bound at the end.
    int readable = 0;
    for (int round = 0; round < 30000; ++round) {
        const QByteArray& seed = seeds[round % 3];
        readable += DecodePUD(mutated(QByteArray::fromHex(seed), random).toHex()).has_value();
        // The results of this call and the next are not looked at; they only have to return.
        storedMessages(mutated("+CMGL: 1,0,,30\n" + seed + "\n+CMGR: \"REC READ\",\"+98\",,\"26/04\"\n06270628", random)
                           .split('\n'));
        ussdText(mutated("+CUSD: 1,\"06270628\",72", random));
    }
    EXPECT_GT(readable, 1000);
}

}  // namespace
