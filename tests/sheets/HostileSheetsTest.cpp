// Spreadsheets that somebody made, or a bad disk left, to break what reads them.
#include "session/Session.h"
#include "sheets/SheetReader.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/Error.h"
#include "support/Workbooks.h"

#include <QElapsedTimer>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/resource.h>

namespace {

struct HostileSheets : testing::Test {
    QString written(const char* name, const QByteArray& content) {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        return file.fileName();
    }
    QString refusal(const QString& file) {
        try {
            readSheet(file, 1);
        } catch (const sqlserver::Error& error) {
            return error.message();
        }
        // Stands for a sheet that was read, so a test that looks for the words of a refusal fails.
        return "read";
    }

    QTemporaryDir folder;
};

}  // namespace

TEST_F(HostileSheets, WithTextsOfAnyDepthAreRead) {
    // 200,000 nested elements would use up the stack of a reader that calls itself for each level.
    const QByteArray deep = QByteArray("<r>").repeated(200'000) + "<t>a</t>" + QByteArray("</r>").repeated(200'000);
    EXPECT_EQ(readSheet(zipped(folder.filePath("deep.xlsx"), workbookOf(deep)), 1).value(0), QStringList("a"));
}

TEST_F(HostileSheets, OfManyCodedLettersDontHang) {
    // _x0041_ is the coded form of the letter A, so seven million bytes have to become a million
    // letters.
    const QByteArray coded = "<t>" + QByteArray("_x0041_").repeated(1'000'000) + "</t>";
    rusage before, after;
    // The reading is done in a child process, whose time counts here once it has ended and been
    // waited for.
    getrusage(RUSAGE_CHILDREN, &before);
    EXPECT_EQ(readSheet(zipped(folder.filePath("coded.xlsx"), workbookOf(coded)), 1).value(0).value(0).size(),
              1'000'000);
    getrusage(RUSAGE_CHILDREN, &after);
    EXPECT_LT(after.ru_utime.tv_sec - before.ru_utime.tv_sec, 10);
}

#ifndef __SANITIZE_ADDRESS__
// The reader inherits the small limit, so that no gigabytes are needed here.
TEST_F(HostileSheets, ThatSwellAreTooLargeAndNotDamaged) {
    // 240 texts of 262,144 letters make about 63 million, which pack into a small file but take
    // 120 MiB at two bytes a letter.
    const QByteArray letters = "<t>" + QByteArray(1 << 18, 'x') + "</t>";
    const QString file = zipped(folder.filePath("bomb.xlsx"), workbookOf(letters.repeated(240)));
    rlimit before;
    getrlimit(RLIMIT_AS, &before);
    // The soft limit goes down to 250 MiB; the hard one stays, so the old value can be put back.
    const rlimit small{rlim_t(250) << 20, before.rlim_max};
    setrlimit(RLIMIT_AS, &small);
    // The test looks for English words in the message, so the language changes for this one
    // reading.
    session().CurrentLanguageId = 2;
    const QString reason = refusal(file);
    session().CurrentLanguageId = 1;
    setrlimit(RLIMIT_AS, &before);
    EXPECT_TRUE(reason.contains("too large")) << reason.toStdString();
}
#endif

// A tiny file: its cells share one text.
TEST_F(HostileSheets, WithOneLongTextInManyCellsAreRefused) {
    WorkbookParts parts = workbookOf("<t>" + QByteArray(1'000'000, 'x') + "</t>");
    // 201 cells of a million letters would become 201 million letters in memory.
    parts["xl/s.xml"] = "<worksheet><sheetData><row r='1'>" + QByteArray("<c t='s'><v>0</v></c>").repeated(201) +
                        "</row></sheetData></worksheet>";
    session().CurrentLanguageId = 2;
    EXPECT_TRUE(refusal(zipped(folder.filePath("shared.xlsx"), parts)).contains("too long"));
    session().CurrentLanguageId = 1;
}

// The installed reader looks for the second text two gigabytes behind the first.
TEST_F(HostileSheets, ThatEndTheirReaderAreRefused) {
    const QByteArray texts =
        QByteArray::fromHex("fc001300 2800000028000000 0100 0c 1000 ffffff7f 4100 3c000400 0100 00 41");
    EXPECT_TRUE(refusal(written("damaged.xls", oldWorkbook(texts))).contains("xlsx"));
    // The same helper without the texts above gives a file that is read, so the refusal comes from
    // those texts.
    EXPECT_EQ(readSheet(written("good.xls", oldWorkbook()), 1).value(0), QStringList({"A", "1.5"}));
}
