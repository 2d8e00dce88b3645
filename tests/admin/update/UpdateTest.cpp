// The update client against a service on the loopback address, over HTTPS, with files that the real tool has signed.
#include "admin/definitions/Package.h"
#include "admin/update/BooksUpdate.h"
#include "admin/update/Editions.h"
#include "admin/update/Installing.h"
#include "admin/update/UpdateSettings.h"
#include "admin/update/UpdateWindow.h"
#include "admin/update/UploadWindow.h"
#include "catalog/Definition.h"
#include "dialogs/HelpPages.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "support/DefinitionRows.h"
#include "support/FullDisk.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/OwnCertificate.h"
#include "support/QtPrinters.h"
#include "support/WebPeer.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QDirIterator>
#include <QLabel>
#include <QPushButton>
#include <QStringEncoder>

#include <gmock/gmock.h>

using namespace testing;

namespace {

// Runs the update window, the upload window and the signing tool end to end. The fixture fills a
// table of HTTP answers by request target, has the real tool sign each file it offers, and starts
// from an installation with old forms and an old library. A test then changes an answer, a key or
// a setting, works the window by keystrokes, and compares the database, the program files and the
// recorded requests with what they were. The targets below must match the client's requests to the
// letter, the order of query parameters included, because a GET for an unlisted target is answered
// with 404.
const QByteArray scriptTarget = "/ws/sql/TradeMenu/12-prices.sql", packageTarget = "/ws/xml/A1B2/forms%201405.dll",
                 fileTarget = "/ws/exe/TradeMenu/Terminal.so",
                 scriptList = "/ws/wsUpdateClient.php?typ=sql&sysid=A1B2&allupdate=0",
                 packageList = "/ws/wsUpdateClient.php?typ=xml&allupdate=0&sysid=A1B2",
                 fileList = "/ws/wsUpdateClient.php?typ=exe&sysid=TradeMenu&allupdate=0",
                 listAfterwards = "/ws/wsUpdateServer.php?typ=xml&sysid=A1B2";

// A file that can't be opened reads as empty, so a missing file makes a comparison fail instead of
// stopping the test.
QByteArray read(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// ASSERT_TRUE leaves only this function. After a failed write the caller goes on, with the failure
// recorded.
void write(const QString& path, const QByteArray& content) {
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
}

// The second word of the request line: "GET /ws/exe/TradeMenu/Terminal.so HTTP/1.1" gives
// "/ws/exe/TradeMenu/Terminal.so". Percent signs stay encoded, so the targets above are written
// encoded too.
QByteArray targetOf(const WebPeer::Request& request) {
    return request.head.split(' ').value(1);
}

// GoogleTest builds a new fixture for each test, so answers, settings and keys that one test
// changes don't have to be put back for the next.
class Updates : public Test {
protected:
    Updates() {
        installLook();
        session().StartFormName = "TradeMenu";
        setSetting("packages", "installationCode", "A1B2");
        setSetting("update", "address", peer.address().remove("http://"));
        // The tool writes the secret key to the file "key" in the maker's folder and prints the
        // public one. trimmed() takes off the line end.
        setSetting("update", "publicKey", tool({"key", "key"}).trimmed());
        certificate.trust();
        // Looks the answer up when the request comes, so a test can change the table between two
        // requests, even while the window is open. A POST without an entry succeeds, since uploads
        // only have to be received.
        peer.answerTo = [this](const WebPeer::Request& request) {
            return answers.value(targetOf(request), WebPeer::http({}, request.head.startsWith("POST") ? 200 : 404));
        };
        // The package is exported while the note says 'new', then the note goes back to 'old'.
        // Whether the package was installed can thus be read from this one field.
        catalog("Update Objects Set Notes='new' Where Name='Ledger'");
        exportPackage(maker.filePath("forms 1405.dll"), {"Ledger"});
        catalog("Update Objects Set Notes='old' Where Name='Ledger'");
        write(mappedPath("Terminal.so"), "old library");
        offer(packageTarget, read(maker.filePath("forms 1405.dll")));
        // Two batches with a go between them, and a Persian value that arrives whole only if the
        // script's encoding was understood.
        offer(scriptTarget, "Create Table Prices (Name nvarchar(20))\ngo\nInsert Into Prices Values (N'چای')");
        offer(fileTarget, "new library");
        // The three lists differ in form: a bare name, a name between blanks with a star and a
        // line end, and two names joined by a star, one of them a signature. The client has to
        // cope with each.
        answers[scriptList] = WebPeer::http("12-prices.sql");
        answers[packageList] = WebPeer::http(" forms 1405.dll *\r\n");
        answers[fileList] = WebPeer::http("Terminal.so*Terminal.so.sig");
        answers[listAfterwards] = WebPeer::http({});
    }

    static void catalog(const QString& statement) { DmLocal().connection().run(statement); }
    // Reads the column named V, so each statement passed here must give its result that alias.
    static QStringList values(const QString& statement) { return mainQuery().ExecSQL(statement, "V"); }

    // Runs in the maker's folder, so relative names of keys and files are found there. A wrong
    // exit code is recorded as a failure, but the output is still returned.
    QByteArray tool(const QStringList& arguments, int exitCode = 0) const {
        QProcess process;
        process.setWorkingDirectory(maker.path());
        process.start(SUITE_BUILD_DIR "/bin/signupdate", arguments);
        EXPECT_TRUE(process.waitForFinished(-1));
        EXPECT_EQ(process.exitCode(), exitCode);
        return process.readAllStandardOutput();
    }

    // Writes the content to disk, signs it there, and serves both file and signature. The name on
    // disk is the decoded one: "forms%201405.dll" becomes "forms 1405.dll". That matters because a
    // signature holds for one file name only.
    void offer(const QByteArray& target, const QByteArray& content, const QString& key = "key") {
        const QString path = maker.filePath(QUrl::fromEncoded(target).fileName());
        write(path, content);
        tool({"sign", key, path});
        answers[target] = WebPeer::http(content);
        answers[target + ".sig"] = WebPeer::http(read(path + ".sig"));
    }

    // All that an update could touch.
    QStringList installation() const {
        // The names of all database objects are included, so a table that a failed script leaves
        // behind shows up as a difference.
        QStringList all = definitionRows("Ledger") + values("Select name V From sys.objects Order By name");
        for (QDirIterator file(programFilesRoot(), QDir::Files, QDirIterator::Subdirectories); file.hasNext();) {
            const QString path = file.next();
            // Path and content in hex make one entry, so a changed byte, an added file and a
            // missing file each make two snapshots unequal.
            all += path + u'=' + read(path).toHex();
        }
        return all;
    }

    // Once the list is there, `use` works in the window; then Esc. The backup window that may come is left by Esc.
    void inWindow(TfrmXml&& window, const std::function<void(TfrmXml&)>& use) {
        // ShowForm returns only when the window has closed, so the user's part has to run from a
        // timer while it is open. If the window closes by itself before it is ready, `use` never
        // runs.
        QTimer user;
        user.callOnTimeout([&] {
            if (window.isBusy() || !window.isVisible()) return;
            // Stopped before `use`, whose keystrokes can process events for a long time. The timer
            // would otherwise fire again and start a second user.
            user.stop();
            QTimer noBackup;
            noBackup.callOnTimeout([&] {
                // Any other modal window on top would block the keystrokes for good, so it is
                // closed within a few milliseconds. close() yields true when it worked, which adds
                // one to the count.
                QWidget* top = QApplication::activeModalWidget();
                if (top && top != &window) backupsOffered += top->close();
            });
            noBackup.start(5);
            activate(&window);
            use(window);
            // Once more, because a window that came in between may have taken the focus, and Esc
            // must reach this one.
            activate(&window);
            typeKey(Qt::Key_Escape);
        });
        user.start(20);
        window.ShowForm();
    }

    QString update(const UpdateRequest& request = {}) {  // answers why it was refused
        QString refusal;
        inWindow(TfrmXml(request), [&](TfrmXml& window) {
            // When the lists themselves were refused the button is disabled. Nothing is pressed
            // then, and the refusal read below is the one about the lists.
            if (window.okButton().isEnabled()) typeKey(Qt::Key_Return);
            refusal = window.refusal();
        });
        return refusal;
    }

    // Besides the reason, the installation must equal its snapshot and no action may have been
    // recorded. It therefore can't be used in a test after an update that changed a program file,
    // since that records "Close|||".
    void expectRefused(const char* reason) {
        const QStringList before = installation();
        EXPECT_THAT(update().toStdString(), HasSubstr(reason));
        EXPECT_EQ(installation(), before);
        EXPECT_THAT(company.windows.actions, IsEmpty());
    }

    OpenCompany company;
    QTemporaryDir maker;
    OwnCertificate certificate;
    // Built from the certificate, which must stay declared above it: members are constructed in
    // the order of their declaration.
    WebPeer peer{certificate.server()};
    // Complete raw HTTP answers, head and body. An empty one makes the server stay silent.
    QMap<QByteArray, QByteArray> answers;
    // Counts the modal windows other than the update window that inWindow has closed.
    int backupsOffered = 0;
};

TEST_F(Updates, APackageAScriptAndAFileArrive) {
    EXPECT_EQ(update(), "");
    EXPECT_EQ(values("Select Name V From Prices"), QStringList{"چای"});
    EXPECT_EQ(loadDesign("Ledger")->object.ByName(u"Notes"), "new");
    EXPECT_EQ(read(mappedPath("Terminal.so")), "new library");
    // The swap keeps the replaced file beside the new one under the added ending .old.
    EXPECT_EQ(read(mappedPath("Terminal.so.old")), "old library");
    EXPECT_EQ(backupsOffered, 1);
    // The list on the server side is asked for after everything else has been fetched.
    EXPECT_EQ(targetOf(peer.requests.last()), listAfterwards);
    EXPECT_EQ(company.windows.actions, QStringList{"Close|||"});
    EXPECT_TRUE(isToStartAgain());

    EXPECT_EQ(update({.kinds = {UpdateKind::Program}}), "");  // the same file again is no reason to start again
    EXPECT_EQ(company.windows.actions.size(), 1);
    // A second swap would have moved "new library" here, so the old content proves that the file
    // wasn't touched again.
    EXPECT_EQ(read(mappedPath("Terminal.so.old")), "old library");
}

TEST_F(Updates, OneChangedByteInAnyFileRefusesAll) {
    for (const QByteArray& target : {scriptTarget, packageTarget, fileTarget}) {
        const QByteArray sound = answers[target];
        // Flips the lowest bit of the third byte from the end, which lies in the body: "new
        // library" becomes "new libr`ry". The length stays the same, so nothing but the signature
        // can give the change away.
        answers[target][sound.size() - 3] ^= 1;
        expectRefused("امضای فایل");
        // Put back, so that each round has exactly one bad file and the other two are sound.
        answers[target] = sound;
    }
}

TEST_F(Updates, ASignatureMustBeOfOurKeyAndForThisName) {
    // A second key pair whose public half is not in the settings. The signature made with it is
    // well formed but not ours.
    tool({"key", "other"});
    offer(fileTarget, "new library", "other");
    // U+2066 isolates the left-to-right file name within the Persian sentence, so it belongs to
    // the expected text.
    expectRefused("امضای فایل \u2066Terminal.so");
    // Now content and signature fit each other and our key, but were made for 12-prices.sql.
    // Without the name in the signature, a signed file could be passed off as another.
    answers[fileTarget] = answers[scriptTarget];
    answers[fileTarget + ".sig"] = answers[scriptTarget + ".sig"];
    expectRefused("امضای فایل \u2066Terminal.so");
    // An empty signature must be refused like a wrong one, while a missing one, below, is reported
    // by its HTTP status.
    answers[fileTarget + ".sig"] = WebPeer::http({});
    expectRefused("امضای فایل \u2066Terminal.so");
    answers.remove(fileTarget + ".sig");
    expectRefused("404");
}

TEST_F(Updates, ANameThatIsAPathRefusesTheList) {
    // Backslashes and drive letters are refused as well, although they are ordinary characters in
    // a file name on Unix.
    for (const char* name : {"../settings.ini", "..\\settings.ini", "/tmp/x", "C:x", "..", "a\tb"}) {
        // A good name stands first, so this also shows that one bad name spoils the whole list.
        answers[fileList] = WebPeer::http("Terminal.so*"_qba + name);
        peer.requests.clear();
        expectRefused("نام مجازی");
        // Just the three lists were fetched. The names are checked before any file is asked for.
        EXPECT_EQ(peer.requests.size(), 3) << name;
    }
}

TEST_F(Updates, ALineThatIsCutLeavesEverythingAndASecondTryWorks) {
    // This copy holds the note 'new'. If it were installed in place of the download that was cut,
    // Ledger would change and expectRefused would fail.
    write(mappedPath("MyDesign\\forms 1405.dll"), read(maker.filePath("forms 1405.dll")));  // of an earlier day
    const QByteArray whole = answers[packageTarget], content = read(maker.filePath("forms 1405.dll"));
    // With neither a length nor chunks, the end of the connection is the end of the body, so half
    // a package looks complete to HTTP.
    answers[packageTarget] = "HTTP/1.1 200 X\r\nConnection: close\r\n\r\n" + content.left(content.size() / 2);
    expectRefused("امضای فایل");  // without a length only the signature tells
    // This time the ordinary answer is cut, and the transfer itself is reported as incomplete
    // before any signature matters.
    answers[packageTarget] = whole.left(whole.size() / 2);
    expectRefused("نیمه‌کاره");
    // Both tries happen in the same window: the first Return fails, the answer is mended, and the
    // second Return has to fetch the package anew.
    inWindow(TfrmXml(UpdateRequest()), [&](TfrmXml&) {
        typeKey(Qt::Key_Return);
        answers[packageTarget] = whole;
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(loadDesign("Ledger")->object.ByName(u"Notes"), "new");
}

TEST_F(Updates, ASilentServerEndsByEscOrByTime) {
    answers[fileTarget] = {};
    const auto usual = peer.answerTo;
    peer.answerTo = [&](const WebPeer::Request& request) {
        // Esc is queued rather than typed at once, so it comes after this handler has returned and
        // the client is waiting for the answer.
        if (targetOf(request) == fileTarget) QTimer::singleShot(0, [] { typeKey(Qt::Key_Escape); });
        return usual(request);
    };
    expectRefused("لغو شد");
    peer.answerTo = usual;
    // No key is pressed this time; the wait has to end by the limit alone.
    setSetting("web", "timeLimit", "2000");
    expectRefused("به‌موقع");
}

TEST_F(Updates, OnlyHttpsWithATrustedCertificateWillDo) {
    // The same server under another name. Its certificate is trusted, but doesn't hold for
    // localhost, so the connection must fail before a request is sent.
    setSetting("update", "address", peer.address().replace("http://127.0.0.1", "localhost"));
    expectRefused("گواهی");
    setSetting("update", "address", peer.address());
    // Plain http is turned down already in the settings, and the empty list of requests confirms
    // that neither address was asked for anything.
    EXPECT_FALSE(UpdateService::isSetUp());
    EXPECT_THAT(peer.requests, IsEmpty());
}

TEST_F(Updates, ARedirectLeadsNowhereElseAndAListHasAnEnd) {
    WebPeer plain;
    // The other server would give a perfectly good list, so a client that followed the redirect
    // would notice nothing wrong.
    plain.lastingAnswer = answers[fileList];
    answers[fileList] = "HTTP/1.1 302 X\r\nLocation: " + plain.address().toUtf8() +
                        "/list\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
    expectRefused("127.0.0.1");
    EXPECT_THAT(plain.requests, IsEmpty());
    // Twelve bytes a hundred thousand times make 1,200,000 bytes of harmless names, so size is the
    // only reason left to refuse them.
    answers[fileList] = WebPeer::http(QByteArray("Terminal.so*").repeated(100'000));
    expectRefused("بیش از اندازه");
}

TEST_F(Updates, AScriptThatFailsNamesItsLineLeavesNothingAndKeepsTheOldProgram) {
    // Without a package, the script is the step that fails, and the program file has to wait for
    // it.
    answers[packageList] = WebPeer::http({});
    const QStringList persons = companyQuery().ExecSQL("Select SubjectName V From Subject", "V");
    // Each ending breaks the script or tampers with the transaction around it. Where a line is to
    // blame, it must be named. Where the script only leaves the transaction count wrong, or its
    // own Catch swallows the error, the reason speaks of the transaction instead.
    for (const auto& [ending, reason] :
         {std::pair{"Insert Into Nowhere Values (1)", "سطر 5"},
          {"Select From Where", "سطر 5"},
          {"Begin Transaction", "تراکنش"},
          {"Commit\nInsert Into Nowhere Values (1)", "سطر 5"},
          {"Commit Tran Begin Tran", "سطر 5"},
          {"While @@TRANCOUNT>0 Commit", "سطر 5"},
          {"Begin Try Commit End Try Begin Catch Print 1 End Catch", "تراکنش"},
          {"Begin Tran If 1=1 Rollback Tran Update Subject Set SubjectName='y'", "سطر 5"}}) {
        offer(scriptTarget,
              "Create Table Prices (A int)\ngo\nUse VOKSimple\nUpdate Subject Set SubjectName='x'\n"_qba + ending);
        EXPECT_THAT(update().toStdString(), HasSubstr(reason));
        // The table came from the first batch, which had already succeeded, so its absence shows
        // that one transaction spans all batches.
        EXPECT_EQ(values("Select Count(*) V From sys.objects Where name='Prices'"), QStringList{"0"});
        EXPECT_EQ(companyQuery().ExecSQL("Select SubjectName V From Subject", "V"), persons);
        EXPECT_EQ(values("Select @@TRANCOUNT V"), QStringList{"0"});
        // The script switched to the company's database with Use. Later statements on this
        // connection would go to the wrong one if it weren't switched back.
        EXPECT_EQ(DmLocal().connection().catalog(), "VOK");
        EXPECT_EQ(read(mappedPath("Terminal.so")), "old library");
    }
}

TEST_F(Updates, AScriptMayHaveTransactionsOfItsOwn) {
    // Balanced transactions are fine, and so are the word 'commit' in a text and a Rollback in a
    // procedure that is merely created.
    runUpdateScript(
        "Create Table Prices (Name nvarchar(20))\ngo\nCreate Procedure Undo As Rollback\ngo\n"
        "Begin Try Begin Tran One Insert Into Prices Values ('commit')\n"
        "If @@ERROR<>0 Rollback Tran One Else Commit Tran One; End Try Begin Catch Rollback End Catch");
    EXPECT_EQ(values("Select Name V From Prices"), QStringList{"commit"});
    // The connection is in order afterwards: a transaction can be opened on it and rolled back by
    // the new procedure.
    EXPECT_NO_THROW(catalog("Begin Tran Exec Undo"));
}

TEST_F(Updates, ScriptsComeInThreeEncodings) {
    catalog("Create Table Prices (Name nvarchar(20))");
    const QString script = "Insert Into Prices Values (N'نان')";
    // These two begin with a byte order mark that tells the encoding.
    for (const char* encoding : {"UTF-8", "UTF-16LE"})
        runUpdateScript(QStringEncoder(encoding, QStringEncoder::Flag::WriteBom)(script));
    // No mark here. The fixture's own script has none either, yet is UTF-8, so the two must be
    // told apart by their bytes: these aren't valid UTF-8.
    runUpdateScript(QStringEncoder("windows-1256")(script));
    EXPECT_EQ(values("Select Name V From Prices"), QStringList(3, "نان"));
}

TEST_F(Updates, NothingHappensWithoutAYesOrAnOffer) {
    const QStringList before = installation();
    // The second question gets the No. The next call, for lists only, asks nothing, which leaves
    // two messages in all.
    company.windows.answers = {AnswerYes, AnswerNo};
    update();
    update({.onlyLists = true});
    EXPECT_EQ(company.windows.messages.size(), 2);
    // Three lists for each of the two calls, and not one file.
    EXPECT_EQ(peer.requests.size(), 6);

    // Asking for old ones too changes allupdate to 1. An answer of blanks counts as an empty list,
    // so the window gives an alert and closes before inWindow finds it ready.
    answers["/ws/wsUpdateClient.php?typ=xml&allupdate=1&sysid=A1B2"] = WebPeer::http("  \r\n");
    inWindow(TfrmXml(UpdateRequest{.kinds = {UpdateKind::Package}, .alsoOldOnes = true}),
             [](TfrmXml&) { ADD_FAILURE() << "the window stayed open"; });
    EXPECT_EQ(company.windows.alerts.size(), 1);
    EXPECT_EQ(installation(), before);
}

TEST_F(Updates, PackagesFromDiskNeedNoSetUpAndOneThatFailsHoldsUpNoOther) {
    // Without a public key no signature can be checked, and files from disk have to work all the
    // same.
    setSetting("update", "publicKey", "");
    write(maker.filePath("broken.dll"), "no zip file");
    TfrmXml window;
    // The broken one comes first, so the second is installed only if the failure doesn't end the
    // run.
    window.addFromDisk(UpdateKind::Package, {maker.filePath("broken.dll"), maker.filePath("forms 1405.dll")});
    inWindow(std::move(window), [](TfrmXml& shown) {
        typeKey(Qt::Key_Return);
        EXPECT_THAT(shown.refusal().toStdString(), HasSubstr("broken.dll"));
    });
    const QString warned = company.windows.messages.join(' ');  // a stranger's forms may do anything
    EXPECT_TRUE(warned.contains("broken.dll, forms 1405.dll")) << qPrintable(warned);
    EXPECT_EQ(loadDesign("Ledger")->object.ByName(u"Notes"), "new");
    // The form that was replaced has been saved as a package of its own. Installing that brings
    // the old note back.
    const QFileInfoList replaced = QDir(replacedForms()).entryInfoList(QDir::Files);
    ASSERT_EQ(replaced.size(), 1);
    installPackage(replaced.first().filePath());
    EXPECT_EQ(loadDesign("Ledger")->object.ByName(u"Notes"), "old");
}

TEST_F(Updates, WhoDeclinesTheRestReadsThatTheFirstFilesStay) {
    session().CurrentLanguageId = 2;
    write(maker.filePath("sale.dll"), "no zip file");  // he copies it once more
    // Two answers serve the first try. The No is for the question about OwnField in the second.
    company.windows.answers = {AnswerYes, AnswerYes, AnswerNo};
    TfrmXml window;
    window.addFromDisk(UpdateKind::Package, {maker.filePath("forms 1405.dll"), maker.filePath("sale.dll")});
    inWindow(std::move(window), [&](TfrmXml& shown) {
        typeKey(Qt::Key_Return);
        QFile::remove(maker.filePath("sale.dll"));
        exportPackage(maker.filePath("sale.dll"), {"SaleInvoice"});
        // Added after the export, so the package lacks this field and installing it would lose the
        // shop's change. That is what raises the question.
        catalog("Insert Into ObjectRows (ObjectID,ClassName,FieldName) Values (5101,'Row','OwnField')");
        shown.okButton().click();
        EXPECT_TRUE(std::ranges::any_of(shown.findChildren<QLabel*>(), [](const QLabel* label) {
            return label->text().contains("what was applied before stays");
        }));
    });
    EXPECT_TRUE(company.windows.messages.last().contains("OwnField"));
    // Ledger was installed in the first try, and declining the rest doesn't take it back.
    EXPECT_EQ(loadDesign("Ledger")->object.ByName(u"Notes"), "new");
}

TEST_F(Updates, WithoutRoomForAPackageTheReasonIsToldAndNothingChanges) {
    const QStringList before = installation();
    inWindow(TfrmXml(UpdateRequest()), [&](TfrmXml& window) {
        // The disk counts as full only while this object lives, that is, until the end of the
        // lambda.
        const FullDisk full;
        typeKey(Qt::Key_Return);
        EXPECT_THAT(window.refusal().toStdString(), HasSubstr("forms 1405.dll: "));
    });
    EXPECT_EQ(installation(), before);
}

TEST_F(Updates, APackageArrivesWithTheNamesThatNobodyKnows) {
    Design hire = copyOfDesign(*loadDesign("SaleInvoice"), "Hire");
    // A field name that exists nowhere. The package must be installed nevertheless, with the name
    // reported.
    setValue(hire.rules.front(), "Bedehkar", "Master.RentDayz");
    setValue(hire.rules.front(), "SubjectCode", "501");
    const int id = storeDesign(hire);
    exportPackage(maker.filePath("hire.dll"), {"Hire"});
    // Deleted, so that finding Hire afterwards proves the package brought it.
    deleteDesign(id);
    const QStringList unknown = installPackage(maker.filePath("hire.dll"));
    ASSERT_EQ(unknown.size(), 1);
    EXPECT_THAT(unknown.first().toStdString(), HasSubstr("Master.RentDayz"));
    EXPECT_TRUE(loadDesign("Hire"));
    // The check of names needs this table. Without it the check breaks off and must say so,
    // instead of reporting names it could no longer judge.
    companyQuery().RunSQL("Drop Table Subject");
    const QString brokenOff = installPackage(maker.filePath("hire.dll")).join(' ');
    EXPECT_TRUE(brokenOff.contains("Subject") && !brokenOff.contains("RentDayz")) << qPrintable(brokenOff);
}

TEST_F(Updates, FormsOfAnotherShopComeWithAWordOnItsRuleForTotals) {
    session().CurrentLanguageId = 2;
    // The package is older than the starter's present script 1, which is no other rule of a shop.
    const QString amounts = values("Select OnExitParam1 V From Reference Where ReferenceName='1'").value(0);
    // For the time of the export script 1 holds another rule, which the package takes along. It is
    // restored right after, so package and shop differ in script 1 and, through the 'mine' below,
    // in script 2. Only the second may be reported.
    catalog(
        "Update Reference Set OnExitParam1='Math#Price;[FCount]*[Fi];#ReferenceGo#Reference;2;Price#' "
        "Where ReferenceName='1'");
    exportPackage(maker.filePath("sale.dll"), {"SaleInvoice"}, SharedScripts::WhereMissing);
    catalog(sql("Update Reference Set OnExitParam1=%s Where ReferenceName='1'", amounts));
    catalog("Update Reference Set OnExitParam1='mine' Where ReferenceName='2'");
    QStringList told;
    // Collects the findings instead of showing them. It refers to a local list, so it must be
    // taken out again before the test ends.
    services().findingsViewer = [&](const QString&, const QStringList& lines) { told += lines; };
    write(maker.filePath("broken.dll"), "no zip file");
    for (const QStringList& files : {QStringList{"sale.dll"}, {"sale.dll", "broken.dll"}}) {
        TfrmXml window;
        for (const QString& file : files) window.addFromDisk(UpdateKind::Package, {maker.filePath(file)});
        inWindow(std::move(window), [](TfrmXml&) { typeKey(Qt::Key_Return); });
    }
    services().findingsViewer = nullptr;
    ASSERT_EQ(told.size(), 2) << "also beside a package that fails";
    for (const QString& finding : told) EXPECT_THAT(finding.toStdString(), HasSubstr("Shared script 2 "));
    EXPECT_EQ(values("Select OnExitParam1 V From Reference Where ReferenceName='2'"), QStringList{"mine"});
}

TEST_F(Updates, OnlySupervisorsReadOfNewerFormsAndOnlyOnce) {
    tellOfNewerForms();
    EXPECT_THAT(company.windows.messages, IsEmpty());
    catalog("Update Dictionary Set DicValue='2026-01-01T00:00:00Z', DicValue2='' Where DicName='FormsEdition'");
    catalog(
        "Update ObjectRows Set MaxLength=0 Where FieldName='DocNote' Update ObjectRows Set MaxLength=90 Where FieldName='Address'");
    // The expected count equals the flag: no message for an ordinary user, one for the supervisor,
    // and still one when he comes again.
    for (const int supervisor : {0, 1, 1}) {
        session().CurrentUserSupervisor = supervisor;
        tellOfNewerForms();
        EXPECT_EQ(company.windows.messages.size(), supervisor);
    }
    const auto longest = [](const char* field) {
        return mainQuery().ExecSQLScaler(sql("Select Max(MaxLength) As Most From ObjectRows Where FieldName=%s", field),
                                         "Most");
    };
    EXPECT_EQ(longest("DocNote"), "1000");  // descriptions were cut
    EXPECT_EQ(longest("Address"), "90");    // somebody's own

    const auto news = std::ranges::find(helpTopics(), "news.md", &HelpTopic::page);
    for (const int language : {1, 2, 3}) {
        session().CurrentLanguageId = language;
        // Sets the noted edition back to 0, so the news is due again in each language.
        noteEdition(DmLocal().connection(), Edition::Forms, 0);
        tellOfNewerForms();
        EXPECT_TRUE(company.windows.messages.last().contains(news->title.text())) << "no such button in F1";
    }
}

// What the program brought itself is nobody's loss. What the shop has changed stays: a paper always, a window after a
// No.
TEST_F(Updates, TheStartersFormsReplaceUnaskedOnlyWhatNobodyHasChanged) {
    session().CurrentLanguageId = 2;
    // Every definition gets a field that the package lacks. Whichever still has it afterwards was
    // not replaced.
    catalog("Insert Into ObjectRows (ObjectID,ClassName,FieldName) Select ObjectID,'Row','FormerField' From Objects");
    const auto asksFor = [&](const QList<int>& given) {
        company.windows.messages.clear();
        company.windows.answers = given;
        TfrmXml window;
        window.addFromDisk(UpdateKind::Package, {starterFolder() + "/forms.dll"});
        inWindow(std::move(window), [](TfrmXml&) { typeKey(Qt::Key_Return); });
        return company.windows.messages.mid(1);  // the first speaks of a backup
    };
    const auto older = [] {
        return values(
            "Select o.Name V From Objects o Join ObjectRows r On r.ObjectID=o.ObjectID Where r.FieldName='FormerField' "
            "Order By o.Name");
    };
    // Marks two definitions as changed by the shop: a window and a paper.
    for (const char* changed : {"SaleInvoice", "FormChap1"}) UpdateDetail(definitionId(changed));
    // Yes to the backup, No to the window. Only SaleInvoice is asked about, while FormChap1 stays
    // without a question.
    const QStringList asked = asksFor({AnswerYes, AnswerNo});
    ASSERT_EQ(asked.size(), 1);
    EXPECT_EQ(asked.first().count("FormerField"), 1) << qPrintable(asked.first());
    EXPECT_TRUE(asked.first().contains("(SaleInvoice): Fields: FormerField; Changes of 14"))
        << qPrintable(asked.first());
    EXPECT_EQ(older(), (QStringList{"FormChap1", "SaleInvoice"}));
    // Without prepared answers the question is accepted, so SaleInvoice is replaced this time.
    EXPECT_EQ(asksFor({}).size(), 1);
    EXPECT_EQ(older(), QStringList{"FormChap1"});
    // SaleInvoice is the starter's own again, so there is nothing left to ask, and the paper still
    // stays.
    EXPECT_EQ(asksFor({}), QStringList());
    EXPECT_EQ(older(), QStringList{"FormChap1"});
}

TEST_F(Updates, NobodyReadsOfFormsThatANewerProgramHasShown) {
    session().CurrentUserSupervisor = 1;
    // A noted edition far above this program's own must silence it, even for a supervisor.
    noteEdition(DmLocal().connection(), Edition::Forms, 1'000'000);
    tellOfNewerForms();
    EXPECT_THAT(company.windows.messages, IsEmpty());
}

TEST_F(Updates, ProgramFilesAreSwappedAllOrNoneAndTheNewProgramStarts) {
    EXPECT_EQ(placeOfProgramFile("test-admin"), QCoreApplication::applicationFilePath());
    const QString program = mappedPath("Terminal.so");
    // A shell script stands in for the new program. It prints its first two arguments and ends
    // with a code that can be recognised.
    const QByteArray next = "#!/bin/sh\necho \"started $1 $2\" >&2; exit 7\n";
    // The old file is made executable, as the new content must be able to start from the same
    // place.
    QFile::setPermissions(program, QFile::permissions(program) | QFile::ExeOwner);
    // A folder bears the name of the second file, so that swap fails after the first file's turn,
    // and the first has to be undone.
    QDir().mkpath(mappedPath("Zone"));
    const QStringList before = installation();
    EXPECT_THROW(swapProgramFiles({{"Terminal.so", next}, {"Zone", "x"}}), std::runtime_error);
    EXPECT_EQ(installation(), before);
    EXPECT_TRUE(swapProgramFiles({{"Terminal.so", next}}));
    // EXPECT_EXIT runs this in a child process, so the test program itself survives being
    // replaced.
    EXPECT_EXIT(startAgain(program), ExitedWithCode(7), "started --data " + dataRoot().toStdString());
}

TEST_F(Updates, OnlySignedFilesArePublishedEachWithItsSignature) {
    write(maker.filePath("unsigned.sql"), "Select 1");
    UploadWindow window;
    window.addFromDisk(UpdateKind::Script, {maker.filePath("unsigned.sql"), maker.filePath("12-prices.sql")});
    activate(&window);
    typeKey(Qt::Key_Return);
    savePicture(&window, "update-upload");
    EXPECT_THAT(window.refusal().toStdString(), HasSubstr("unsigned.sql.sig"));
    // The unsigned script isn't sent at all. The two requests are the signed one and its
    // signature, in that order.
    ASSERT_EQ(peer.requests.size(), 2);
    EXPECT_EQ(targetOf(peer.requests[0]), "/ws/up.php?typ=sql&sysid=A1B2&Selectid=TradeMenu");
    for (int index = 0; const QByteArray name : {"12-prices.sql", "12-prices.sql.sig"}) {
        EXPECT_TRUE(peer.requests[index++].body.contains("name=\"file\"; filename=\"" + name +
                                                         "\"\r\nContent-Type: txt/txt\r\n\r\n" +
                                                         read(maker.filePath(name)) + "\r\n--"));
    }
}

TEST_F(Updates, TheToolKeepsTheSecretKeyToItsOwnerAndNeverOverwritesIt) {
    const QByteArray key = read(maker.filePath("key"));
    // The secret key may be readable by its owner only.
    EXPECT_FALSE(QFile::permissions(maker.filePath("key")).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));
    // Making a key under a name that is taken must fail and print nothing, and leave the old key
    // byte for byte.
    EXPECT_EQ(tool({"key", "key"}, 1), "");
    EXPECT_EQ(read(maker.filePath("key")), key);
    // Here a file that is no key stands in the key's place, and the tool must say so by its exit
    // code.
    tool({"sign", "Terminal.so", "12-prices.sql"}, 1);
}

TEST_F(Updates, TheWindowTellsWhatBecameOfEachFileInBothLanguages) {
    const QByteArray sound = answers[fileTarget];
    for (const QString language : {"fa", "en"}) {
        session().CurrentLanguageId = language == u"en" ? 2 : 1;
        session().BiDiModeText = language == u"en" ? "LeftToRight" : "RightToLeft";
        // A script that can run twice. The fixture's own would fail in the second language,
        // because its table would exist by then.
        offer(scriptTarget, "Select 1");
        // The signature on the server still belongs to the true content, so only the program file
        // fails, the last in the list.
        answers[fileTarget] = WebPeer::http("forged");
        inWindow(TfrmXml(UpdateRequest()), [&](TfrmXml& window) {
            typeKey(Qt::Key_Return);
            EXPECT_EQ(window.files().back().state, UpdateFile::Failed);
            savePicture(&window, "update-refused-" + language);
            answers[fileTarget] = sound;
            typeKey(Qt::Key_Return);
            EXPECT_THAT(window.files(), Each(Field(&UpdateFile::state, UpdateFile::Done)));
            savePicture(&window, "update-done-" + language);
        });
        ModalAnswers settings;
        // The settings window blocks as well, so its picture and the Esc that closes it are
        // arranged before it is shown.
        settings.then("settings", [&](QWidget& window) {
            savePicture(&window, "update-settings-" + language);
            typeKey(Qt::Key_Escape);
        });
        showUpdateSettings();
    }
}

}  // namespace
