/*
 * Runs the SMS channels, the provider's service class and the remote SQL service against a local
 * HTTP peer, and checks both the request that went out and how the answer is read. The fixture
 * points three groups of SMS settings at the peer with the same user, password and sender. A test
 * queues its answers in the peer, makes the call and then looks at the last request through head()
 * and sent(). The password holds markup characters, so missing escaping shows in sent(), and its
 * ending is what the tests look for in stored settings and error messages.
 */
#include "comm/Secrets.h"
#include "comm/UnknownFate.h"
#include "comm/sms/SendSoap.h"
#include "comm/web/RemoteSql.h"
#include "comm/web/Soap.h"
#include "session/Markers.h"
#include "session/SettingsFile.h"
#include "support/Mutations.h"
#include "support/OwnCertificate.h"
#include "support/WebPeer.h"

#include <QTemporaryDir>
#include <QXmlStreamReader>

#include <gmock/gmock.h>

using namespace testing;

namespace {

// "name=text" for each element without children, "name@attribute=value" for attributes.
std::string contentOf(const QByteArray& document) {
    QStringList items;
    QString text;
    // Set by a start tag and cleared by the first end tag after it, so a parent's end tag finds it
    // false. From <a><b>1</b></a> only "b=1" is listed.
    bool leaf = false;
    QXmlStreamReader xml(document);
    while (xml.readNext() != QXmlStreamReader::EndDocument) {
        // After an error the reader doesn't reach EndDocument, so without this the loop wouldn't
        // end.
        if (xml.hasError()) return "not well-formed: " + document.toStdString();
        // The text of one element can come in several pieces, for instance around a CDATA section.
        if (xml.isCharacters()) text += xml.text();
        if (xml.isEndElement() && std::exchange(leaf, false)) items << xml.name().toString() + u'=' + text;
        if (!xml.isStartElement()) continue;
        leaf = true;
        text.clear();
        for (const auto& attribute : xml.attributes())
            items << xml.name().toString() + u'@' + attribute.name().toString() + u'=' + attribute.value().toString();
    }
    return items.join(u'|').toStdString();
}

struct WebServices : Test {
    WebServices() {
        // The data root comes first, so that the settings below land in the temporary folder.
        setDataRoot(folder.path());
        for (const char* group : {"smsProvider", "smsPanel", "smsBatch"}) {
            setSetting(group, "address", peer.address());
            setSetting(group, "namespace", "urn:sms/");
            setSetting(group, "user", "shop");
            setSetting(group, "password", "s<e&cret");
            setSetting(group, "sender", "03000");
        }
    }
    // Both helpers need a request to have arrived: last() must not be called on an empty list.
    std::string head() const { return peer.requests.last().head.toStdString(); }
    std::string sent() const { return contentOf(peer.requests.last().body); }

    QTemporaryDir folder;
    WebPeer peer;
};

}  // namespace

TEST_F(WebServices, PanelAndProviderGetEscapedValuesInTheirOwnOrder) {
    // One answer for each of the three calls below, in their order.
    peer.answers = {WebPeer::result("5123456789012"), WebPeer::result("77"), WebPeer::result(" 1200 ")};
    peer.pieceSize = 7;
    const SmsOutcome outcome = smsPanelChannel()->send("0912", "سلام </text>&\r\n\x01!");
    EXPECT_TRUE(outcome.handedOver);
    EXPECT_TRUE(outcome.note.endsWith("RecId=5123456789012"));
    EXPECT_THAT(head(), AllOf(StartsWith("POST /post/send.asmx "), HasSubstr("\"urn:sms/SendSimpleSMS2\"")));
    // The control character \x01 is dropped, since XML 1.0 can't carry it. An XML reader turns a
    // bare \r\n into \n, so \r comes back only because it was sent as a character reference.
    EXPECT_EQ(sent(), "username=shop|password=s<e&cret|to=0912|from=03000|text=سلام </text>&\r\n!|isflash=false");

    // A path in the address takes the place of the channel's own, and the query ?wsdl isn't sent
    // with the request.
    setSetting("smsProvider", "address", peer.address() + "/APPs/SMS/WebService.php?wsdl");
    setSetting("smsProvider", "domain", "d");
    // The account handed over is used here, not the user "shop" of the settings.
    EXPECT_TRUE(smsProviderChannel({"u", "p", "5"})->send("0912", "hi").handedOver);
    EXPECT_THAT(head(), StartsWith("POST /APPs/SMS/WebService.php "));
    EXPECT_EQ(sent(), "domain=d|username=u|password=p|from=5|to=0912|text=hi|isflash=false");
    EXPECT_EQ(SendSoap({"u", "p", "5"}).getCredit(), "1200");
    EXPECT_EQ(sent(), "domain=d|username=u|password=p");
}

TEST_F(WebServices, TheProvidersOtherOperations) {
    const SendSoap service({"u", "p", "5"});
    // Five answers for the five calls below, in that order. The last isn't a number.
    peer.answers = {WebPeer::result("2"), WebPeer::result(" 14 "), WebPeer::result("901"),
                    WebPeer::result("<MessagesBL><MsgID>5123456789012</MsgID><Body>بله &amp; نه</Body>"
                                    "<SendDate>2026-04-20T09:30:00</SendDate><IsRead>true</IsRead></MessagesBL>"
                                    "<MessagesBL><Tariff>1.5</Tariff><Udh/></MessagesBL>"),
                    WebPeer::result("many")};
    EXPECT_EQ(service.GetDelivery(5123456789012), 2);
    EXPECT_EQ(sent(), "recId=5123456789012");
    EXPECT_EQ(service.GetInboxCount(false), 14);
    EXPECT_EQ(sent(), "username=u|password=p|isRead=false");
    // 12600 seconds are three and a half hours, hence +03:30 in the request.
    const QDateTime when({2026, 4, 20}, {9, 30}, Qt::OffsetFromUTC, 12600);
    EXPECT_EQ(service.ScheduleSms("0912", "hi", SmsShow::Flash, when, PeriodType::Monthly), 901);
    EXPECT_EQ(sent(),
              "username=u|password=p|to=0912|from=5|text=hi|isflash=true|"
              "scheduleDateTime=2026-04-20T09:30:00+03:30|period=Monthly");

    const QList<MessagesBL> messages = service.getMessages(1, "3000", 0, 10);
    EXPECT_EQ(sent(), "username=u|password=p|location=1|from=3000|index=0|count=10");
    ASSERT_EQ(messages.size(), 2);
    EXPECT_EQ(messages[0].MsgID, 5123456789012);
    EXPECT_EQ(messages[0].Body, "بله & نه");
    EXPECT_EQ(messages[0].SendDate.time(), QTime(9, 30));
    // The second message has no IsRead element and counts as unread.
    EXPECT_TRUE(messages[0].IsRead && !messages[1].IsRead);
    EXPECT_EQ(messages[1].Tariff, 1.5);
    // The answer "many" must end in an error and not be taken for a count of 0.
    EXPECT_THROW(service.GetInboxCount(true), DeviceError);
}

TEST_F(WebServices, FlashMessagesSaySo) {
    // Only the requests matter here. The batch channel gets an answer in the panel's form, and its
    // outcome is ignored.
    peer.lastingAnswer = WebPeer::result("1");
    smsPanelChannel(SmsShow::Flash)->send("0912", "x");
    EXPECT_THAT(sent(), EndsWith("isflash=true"));
    smsBatchChannel(SmsShow::Flash)->send("0912", "x");
    EXPECT_THAT(sent(), HasSubstr("msgClass=0"));
}

TEST_F(WebServices, ACertificateCountsOnlyWhenItIsTrustedAndNamesTheHost) {
    const OwnCertificate certificate;
    WebPeer secure(certificate.server());
    secure.lastingAnswer = WebPeer::result("7");
    const auto sendTo = [&](const QString& host) {
        // The scheme goes and the port stays. An address without a scheme is taken as https, so
        // this leads to the secure peer.
        setSetting("smsPanel", "address", secure.address().replace("http://127.0.0.1", host));
        return smsPanelChannel()->send("0912", "x").handedOver;
    };

    // The order counts: first the certificate isn't trusted, then it is trusted but doesn't name
    // localhost, and last both conditions hold.
    EXPECT_THAT([&] { sendTo("127.0.0.1"); }, ThrowsMessage<DeviceError>(HasSubstr("گواهی")));
    certificate.trust();
    EXPECT_THAT([&] { sendTo("localhost"); }, ThrowsMessage<DeviceError>(HasSubstr("گواهی")));
    // Neither failure got as far as a request, so the password wasn't sent.
    EXPECT_TRUE(secure.requests.isEmpty());
    EXPECT_TRUE(sendTo("127.0.0.1"));
}

TEST_F(WebServices, APasswordIsSealedAndUselessWithoutItsKey) {
    const QByteArray home = qgetenv("XDG_CONFIG_HOME");
    // Puts the variable back even if the test is left early, since the whole process shares it.
    const auto restore = qScopeGuard([&] { qputenv("XDG_CONFIG_HOME", home); });
    qputenv("XDG_CONFIG_HOME", folder.filePath("one").toUtf8());
    // The fixture stored the password as a plain setting. Both reads must give it back, though
    // afterwards the stored text shows it neither as it is nor in hex.
    for (int round = 0; round < 2; ++round) EXPECT_EQ(secretSetting("smsPanel", "password"), "s<e&cret");
    const QString stored = setting("smsPanel", "password");
    EXPECT_FALSE(stored.contains("cret") || stored.contains(QByteArray("cret").toHex()));
    const QFile key(folder.filePath("one/business-suite/secrets.key"));
    EXPECT_TRUE(key.exists() && !key.permissions().testAnyFlags(QFile::ReadGroup | QFile::ReadOther));

    // Another configuration folder means another key. What is sealed from here on can be read
    // again, but the panel's password, sealed under the first key, comes back empty, and not as
    // the default "first" either.
    qputenv("XDG_CONFIG_HOME", folder.filePath("other").toUtf8());
    setSecretSetting("smsBatch", "password", "رمز");
    EXPECT_EQ(secretSetting("smsBatch", "password"), "رمز");
    EXPECT_EQ(secretSetting("smsPanel", "password", "first"), "");
}

TEST_F(WebServices, ARefusalIsAnOutcome) {
    // An empty result has a note of its own. Like the codes, it doesn't count as handed over.
    for (const auto& [code, note] : {std::pair{"-4", "اعتبار کافی نیست"},
                                     {"-1", "خطا در ارسال"},
                                     {"-6", "شماره گیرنده صحیح نمی باشد"},
                                     {"", "نتيجه اي دريافت نشد"}}) {
        peer.answers = {WebPeer::result(code)};
        const SmsOutcome outcome = smsPanelChannel()->send("0912", "x");
        EXPECT_FALSE(outcome.handedOver) << code;
        EXPECT_EQ(outcome.note, note);
    }
}

TEST_F(WebServices, AMessageThatMayHaveLeftIsInDoubt) {
    const auto fateOf = [&](const QByteArray& answer) -> std::string {
        peer.answers = {answer};
        // UnknownFate is caught first because it is a DeviceError too: the next test catches the
        // same html answer as one.
        try {
            const SmsOutcome outcome = smsPanelChannel()->send("0912", "x");
            return outcome.inDoubt ? "in doubt" : outcome.handedOver ? "sent" : "refused";
        } catch (const UnknownFate&) {
            return "in doubt, and down";
        } catch (const DeviceError&) {
            return "down";
        }
    };
    EXPECT_EQ(fateOf(WebPeer::result("-5")), "in doubt") << "sent once it is approved";
    EXPECT_EQ(fateOf(WebPeer::result("")), "in doubt");
    EXPECT_EQ(fateOf(WebPeer::result("-4")), "refused");
    // These answers don't tell whether the message was taken before things went wrong, so sending
    // it again could deliver it twice.
    for (const int status : {200, 500, 502, 504})
        EXPECT_EQ(fateOf(WebPeer::http("<html>1</html>", status)), "in doubt, and down") << status;
    for (const int status : {401, 404, 503}) EXPECT_EQ(fateOf(WebPeer::http("no", status)), "down") << status;
    // A SOAP fault is a clear no, even with the status 500 that leaves a doubt when the body is
    // mere html.
    EXPECT_EQ(fateOf(WebPeer::http(WebPeer::envelope("<soap:Fault/>"), 500)), "down");
}

TEST_F(WebServices, FaultsGarbageAndSilenceEndTheChannelAndNameNoPassword) {
    // Stands where the redirect points. Status 307 asks for the same request to be repeated there,
    // body and password included, so it must stay without requests.
    WebPeer elsewhere;
    setSetting("web", "timeLimit", "1500");
    // The fault repeats the password, which must not get into the message. The length 14 is given
    // because the rubbish starts with a zero byte, where a plain C string would end. The x's make
    // a body of 5 MiB.
    for (const QByteArray& answer :
         {WebPeer::http(WebPeer::envelope("<soap:Fault><faultstring>s&lt;e&amp;cret?</faultstring></soap:Fault>"), 500),
          WebPeer::http("<html>1</html>"), WebPeer::result("1").chopped(20), WebPeer::result("done"),
          QByteArray("\x00\xff rubbish\r\n\r\n", 14), WebPeer::http(QByteArray(5 << 20, 'x')),
          "HTTP/1.1 307 X\r\nContent-Length: 0\r\nLocation: " + elsewhere.address().toUtf8() + "/\r\n\r\n"}) {
        peer.answers = {answer};
        EXPECT_THAT(
            [] { smsPanelChannel()->send("0912", "x"); },
            ThrowsMessage<DeviceError>(AllOf(HasSubstr("خطا در ارتباط با سرويس دهنده"), Not(HasSubstr("cret")))))
            << answer.left(60).toStdString();
    }
    EXPECT_TRUE(elsewhere.requests.isEmpty());
    // The queue is empty now, so the peer stays silent and the shorter limit ends the wait, with a
    // message of its own.
    setSetting("web", "timeLimit", "200");
    EXPECT_THAT([] { smsPanelChannel()->send("0912", "x"); }, ThrowsMessage<DeviceError>(HasSubstr("به‌موقع")));
}

TEST_F(WebServices, AddressesAreSecureUnlessTheySayOtherwise) {
    // Blanks around the address go, a missing scheme becomes https, and the given path fills in
    // for a missing one. The next line keeps both its http and its own path.
    EXPECT_EQ(serviceAddress(" sms.example:8443 ", "/a"), QUrl("https://sms.example:8443/a"));
    EXPECT_EQ(serviceAddress("http://sms.example/b", "/a"), QUrl("http://sms.example/b"));
    for (const char* bad : {"", "file:///etc/passwd", "ftp://sms.example"})
        EXPECT_THROW(serviceAddress(bad), DeviceError) << bad;
}

TEST_F(WebServices, BatchDocuments) {
    setSetting("smsBatch", "company", "Co");
    peer.answers = {WebPeer::http("<r>CHECK_OK</r>"), WebPeer::http("<r><![CDATA[no credit]]></r>"),
                    WebPeer::http({}, 401)};
    const auto channel = smsBatchChannel();
    // The text holds "]]>", which would end a CDATA section if it were written into one as it is.
    // In the request, line ends become \n, the blanks at the end are gone, and the sender 03000
    // has become 983000.
    EXPECT_TRUE(channel->send("+98912", "a<b ]]> c\r\nd  \r\n").handedOver);
    EXPECT_THAT(head(), AllOf(StartsWith("POST /CPSMSService/Access "), HasSubstr("Basic c2hvcDpzPGUmY3JldA==")));
    // contentOf doesn't list the document type, so it is looked up in the second line of the body.
    EXPECT_TRUE(peer.requests.last().body.split('\n').value(1).startsWith("<!DOCTYPE smsBatch PUBLIC"));
    EXPECT_THAT(sent(), AllOf(StartsWith("smsBatch@company=Co|smsBatch@batchID=Co+20"),
                              EndsWith("binary=false|sms@dcs=0|destAddr=98912|origAddr=983000|message=a<b ]]> c\nd")));

    const SmsOutcome refused = channel->send("0912", "سل1");
    EXPECT_FALSE(refused.handedOver);
    EXPECT_EQ(refused.note, "no credit");
    // Text beyond ASCII goes out as four hex digits for each character: 0633, 0644 and, for the
    // digit 1, 0031.
    EXPECT_THAT(sent(), AllOf(HasSubstr("binary=true|sms@dcs=8"), EndsWith("message=063306440031")));
    // Status 401 is an error of the service and not a refusal of this one message, so it throws.
    EXPECT_THROW(channel->send("0912", "x"), DeviceError);

    // Whatever is written before 912 (+, 00, 98 or 0, also combined) is reduced to a single 98.
    for (const char* number : {"912", " 0912", "98912", "+98912", "098912", "0098912", "00980912"})
        EXPECT_EQ(NormalizeIranMobile(number), "98912") << number;
}

TEST_F(WebServices, RemoteSqlGoesToTheSecondOfFourLines) {
    EXPECT_THROW(GetVelmoraWebService(), DeviceError);
    // Three lines and a final line break aren't enough; a text on the fourth line, as set below,
    // is needed.
    setMarker(Marker::WebService, "wsdl\r\n" + peer.address() + "/soap\r\nservice\r\n");
    EXPECT_THROW(GetVelmoraWebService(), DeviceError);
    setMarker(Marker::WebService, "wsdl\r\n" + peer.address() + "/soap\r\nservice\r\nport");
    peer.answers = {WebPeer::result("ok")};
    EXPECT_EQ(GetVelmoraWebService().SqlExec("Update T Set a=N'ب' Where b<1"), "ok");
    EXPECT_THAT(head(), AllOf(StartsWith("POST /soap "), HasSubstr("-VelmoraWebService#SqlExec\"")));
    EXPECT_THAT(sent(), EndsWith("sql@type=xsd:string|sql=Update T Set a=N'ب' Where b<1"));
}

TEST_F(WebServices, DamagedAnswersNeverMakeARefusalASuccess) {
    QRandomGenerator random(17);
    const QByteArray good = WebPeer::envelope("<a><b>12<m><f>1</f></m></b></a>");
    // The result doesn't matter here, but an exception would fail the test.
    for (int round = 0; round < 20000; ++round) readSoapAnswer(mutated(good, random));
    const auto channel = smsBatchChannel();
    for (int round = 0; round < 150; ++round) {
        // Only the body is damaged here, and the HTTP head stays whole. Further down the damage
        // can hit the head too.
        peer.answers = {WebPeer::http(mutated("<r><![CDATA[CHECK_FAILED]]></r>", random))};
        EXPECT_FALSE(channel->send("0912", "x").handedOver);
    }
    // A damaged head can promise more than arrives, and the short limit keeps such rounds from
    // holding up the test.
    setSetting("web", "timeLimit", "50");
    for (int round = 0; round < 50; ++round) {
        peer.answers = {mutated(WebPeer::result("refused"), random)};
        try {
            EXPECT_FALSE(smsPanelChannel()->send("0912", "x").handedOver);
        } catch (const DeviceError&) {  // as good as a refusal
        }
    }
}
