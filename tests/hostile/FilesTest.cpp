// What comes from outside is read or refused, whatever it is, and never ends the program: files that somebody chose,
// and answers of devices and services. FUZZ_SECONDS=600 keeps looking for that long in each test, best under the
// sanitizers; FUZZ_SEED=7 damages them in other ways.
#include "admin/backup/Backup.h"
#include "admin/backup/Restore.h"
#include "admin/definitions/Package.h"
#include "admin/definitions/PackageXml.h"
#include "comm/serial/CallerLine.h"
#include "comm/sms/codec/IncomingPdu.h"
#include "comm/sms/codec/OutgoingPdu.h"
#include "comm/web/Soap.h"
#include "reports/layout/ReportText.h"
#include "session/SettingsFile.h"
#include "sheets/ForeignSheet.h"
#include "sheets/PlainSheet.h"
#include "sheets/SheetCells.h"
#include "sheets/SheetReader.h"
#include "sheets/StoredResults.h"
#include "sheets/ZipArchive.h"
#include "support/Mutations.h"
#include "support/OpenCompany.h"
#include "support/WebPeer.h"
#include "support/Workbooks.h"

#include <QElapsedTimer>

#include <gtest/gtest.h>

namespace {

// Errors are refusals. Each test reads its input undamaged first: else nothing real might have been tried. The times
// are counted, so that a fast machine damages it in the same ways as a slow one.
void tryTimes(int times, const std::function<void(QRandomGenerator&)>& read) {
    // Without the variable this is 0, and the count decides. The time holds for each call, so a
    // test with three calls looks three times as long.
    const int seconds = qEnvironmentVariableIntValue("FUZZ_SECONDS");
    // Each call starts from the seed again, so its inputs don't depend on the calls before it.
    QRandomGenerator random(qEnvironmentVariable("FUZZ_SEED", "31").toUInt());
    QElapsedTimer timer;
    timer.start();
    for (int done = 0; seconds > 0 ? timer.elapsed() < 1000 * seconds : done < times; ++done) {
        try {
            read(random);
        } catch (const std::exception&) {
        }
    }
}

struct HostileFiles : testing::Test, BackupQuestions {
    // Restoring asks for a file and passwords; the fixture answers in place of dialogs, which
    // would wait for somebody.
    HostileFiles() { services().backupQuestions = this; }
    ~HostileFiles() override { services().backupQuestions = silentServices().backupQuestions; }

    // Always the same path, so each call replaces the content of the last. The file is closed on
    // return, and the reader finds all of it.
    QString written(const QByteArray& content) {
        QFile file(folder.filePath("file"));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        return file.fileName();
    }
    static QByteArray contentOf(const QString& path) {
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll();
    }
    // A test sets the path once and may then rewrite the file behind it.
    QString chooseFile(const QString&, const QString&) override { return chosen; }
    QString newPassword() override { return {}; }
    QString password(const QString&) override { return {}; }

    OpenCompany program;
    QTemporaryDir folder;
    QString chosen;
};

}  // namespace

TEST_F(HostileFiles, Workbooks) {
    const WorkbookParts good = sampleWorkbook();
    const QByteArray file = contentOf(zipped(folder.filePath("book"), good));
    EXPECT_EQ(readForeignSheet(written(file), 1).size(), 2);
    tryTimes(5000, [&](QRandomGenerator& random) {
        WorkbookParts parts = good;
        // One part is damaged before zipping. The archive around it is sound with matching
        // checksums, so the damage gets as far as the readers of the parts.
        QByteArray& part = parts[good.keys()[random.bounded(int(good.size()))]];
        part = mutated(part, random);
        readForeignSheet(zipped(folder.filePath("book"), parts), 1, MergedText::InEachRow);
    });
    // Here the archive itself is damaged, which mostly tries the unzipping.
    tryTimes(10'000, [&](QRandomGenerator& random) { readForeignSheet(written(mutated(file, random)), 1); });
}

// The reader of the older kind is another maker's, and may end its process: then the file is refused.
TEST_F(HostileFiles, OlderWorkbooks) {
    const QByteArray file = oldWorkbook();
    EXPECT_EQ(readSheet(written(file), 1).value(0), QStringList({"A", "1.5"}));
    // The whole way through a file and the other maker's reader is tried 100 times. The reader of
    // stored results works on bytes in memory and gets 100,000.
    tryTimes(100, [&](QRandomGenerator& random) { readSheet(written(mutated(file, random)), 1); });
    tryTimes(100'000, [&](QRandomGenerator& random) {
        // New for each try, so that nothing from one damaged input is left for the next.
        SheetCells cells;
        readStoredResults(mutated(file, random), 1, cells);
    });
}

TEST_F(HostileFiles, PlainSheets) {
    // The blanks only part the digits for the eye: fromHex skips them.
    const QByteArray file = QByteArray::fromHex(
        "09080800 000010000000 0000 42000200 e804 04020b00 0000 0000 0000 0300 616263"
        "03020e00 0100 0000 0000 000000000088 9340 0a000000");
    EXPECT_EQ(readPlainSheet(file).size(), 2);
    tryTimes(50'000, [&](QRandomGenerator& random) { readPlainSheet(mutated(file, random)); });
}

TEST_F(HostileFiles, Packages) {
    const QString file = folder.filePath("forms.dll");
    // The package is made by the program itself, so what gets damaged is what it really writes.
    exportPackage(file, {"CashIn"}, SharedScripts::Replacing);
    const QByteArray packed = contentOf(file);
    ZipArchive zip(file, ZipArchive::Read);
    zip.setPassword(packagePassword());
    const QByteArray forms = zip.read("ZYFormExport.xml"), references = zip.read("reference.txt");
    EXPECT_EQ(designsFromXml(forms).size(), 1u);
    // Both contents are damaged after unpacking, since damage to the packed bytes would seldom get
    // past the archive. The last call damages the package as a whole.
    tryTimes(800, [&](QRandomGenerator& random) { designsFromXml(mutated(forms, random)); });
    tryTimes(6000, [&](QRandomGenerator& random) { recordsetFromXml(mutated(references, random)); });
    tryTimes(1500, [&](QRandomGenerator& random) { readPackage(written(mutated(packed, random))); });
}

TEST_F(HostileFiles, Reports) {
    const QString id = mainQuery().ExecSQLScaler("Select ObjectID From Objects Where Name='FormChap1'", "ObjectID");
    // Joined into one text, so that the damage can also hit the line ends and change the number of
    // lines.
    const QByteArray lines =
        reportTextLines(storedReportText(program.local.connection(), id.toInt())).join('\n').toUtf8();
    EXPECT_TRUE(readReportText(QString::fromUtf8(lines).split('\n')));
    tryTimes(1000,
             [&](QRandomGenerator& random) { readReportText(QString::fromUtf8(mutated(lines, random)).split('\n')); });
}

// Whole backups, and the database inside one.
TEST_F(HostileFiles, BackupsOfBooks) {
    const QString file = BackupCompanyDatabase(folder.path()).file;
    const QByteArray packed = contentOf(file);
    // The archive is closed when the lambda returns, and only the bytes of the database stay.
    const QByteArray books = [&] {
        ZipArchive zip(file, ZipArchive::Read);
        return contentOf(extractBooks(zip, folder.path()));
    }();
    // From here on each restore reads this path, which both loops write anew.
    chosen = written(packed);
    EXPECT_TRUE(RestoreIntoScratchDatabase());
    tryTimes(1000, [&](QRandomGenerator& random) {
        written(mutated(packed, random));
        RestoreIntoScratchDatabase();
    });
    tryTimes(70, [&](QRandomGenerator& random) {
        // The database is damaged and then packed properly, so that the restore gets as far as
        // opening it. finish has to come before the restore, which would find an incomplete
        // archive otherwise.
        const QByteArray damaged = mutated(books, random);
        ZipArchive zip(chosen, ZipArchive::Write);
        zip.addContent(damaged, "x.Tmp");
        zip.finish();
        RestoreIntoScratchDatabase();
    });
}

TEST_F(HostileFiles, MessagesAndCalls) {
    const QByteArray message = textPdus("0912", QString(60, u'a'), {})[0].hex;
    // Kept over all tries, as on a line that stays open: what one damaged piece leaves behind
    // meets the next one.
    CallTexts calls;
    tryTimes(100'000, [&](QRandomGenerator& random) {
        // The bytes are damaged and then written as hex, so the digits stay valid and the decoder
        // gets to see the damage. The next line damages the text with the digits in it.
        DecodePUD(mutated(QByteArray::fromHex(message), random).toHex());
        storedMessages(mutated("+CMGL: 1,0,,30\n" + message, random).split('\n'));
        ussdText(mutated("+CUSD: 1,\"06270628\",72", random));
        calls.take(mutated("\r\nL1:09121234567@\r\nL1:OffHook@L2:Dialed:0211@", random));
    });
}

TEST_F(HostileFiles, WebAnswers) {
    const QByteArray good = WebPeer::envelope("<a><b>12<m><f>1</f></m></b></a>");
    EXPECT_EQ(readSoapAnswer(good).kind, SoapAnswer::Result);
    tryTimes(150'000, [&](QRandomGenerator& random) { readSoapAnswer(mutated(good, random)); });
    // A reader that calls itself for each level would run out of stack here, and no catch helps
    // against that. The value at the bottom must still be found.
    const int depth = 500'000;
    const QByteArray deep = QByteArray("<f>").repeated(depth) + "1" + QByteArray("</f>").repeated(depth);
    const SoapAnswer answer = readSoapAnswer(WebPeer::envelope("<a><b><m><f>" + deep + "</f></m></b></a>"));
    EXPECT_EQ(answer.records.value(0).value("f"), "1");
}
