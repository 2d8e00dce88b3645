// Mistakes in the text of the starter databases are refused with file and line.
#include "sqlserver/Server.h"

#include <QDir>
#include <QDirIterator>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// Adds a mistake to a copy of the starter texts, runs makedata on it and checks what it says. Each
// entry of the table becomes a test of its own. ChangedText does the work in its constructor: it
// copies the texts, appends, runs the program and keeps its exit code and error output. The last
// test uses the same path for a correct form and opens the databases that come of it.
struct Mistake {
    const char* file;
    const char* text;     // added at the end of the file
    int line;             // of the mistake within the text
    const char* message;  // part of what is said
};

const Mistake mistakes[] = {
    {"schema/company/7-work.sql", "CREATE TABLE X (\n  a int,\n  b nvarchar(\n);", 4, ""},
    {"schema/company/7-work.sql", "-- @copy X = Nothing", 1, "no table Nothing"},
    {"company/5-goods.rows", "[Tasvieh]\nFC10\na | b", 3, "2 cells, but the table has 1 columns"},
    {"company/5-goods.rows", "[Tasvieh]\nFC11\na", 3, "Tasvieh has no column \"FC11\""},
    {"company/5-goods.rows", "[Year]\nYearNum\nnext", 3, "YearNum takes a number"},
    {"company/5-goods.rows", "[Material]\nMaterialCode | MaterialName\n310001 | x", 3, "there is no code 31"},
    {"company/5-goods.rows", "[Material]\nMaterialCode | MaterialName\n10 | x", 3, ""},
    {"company/1-options.rows", "[Dictionary] DicParent = 1400\nDicCode | DicName | DicValue\n1499 | Gifts | 899", 3,
     "there is no account 899"},
    {"company/1-options.rows", "[Dictionary] DicParent = 1700\nDicCode | DicName\n1701 | Gifts", 3,
     "has the number 1701 already"},
    {"forms/trade/SaleInvoice.form", "[heading]", 1, "there is no section [heading]"},
    {"forms/trade/SaleInvoice.form", "[grid]\nFcuont readonly : a | b | c", 2, "no column Fcuont"},
    {"forms/trade/SaleInvoice.form", "[grid]\nFC17 hidden", 2, "FC17 stands in this section twice"},
    {"forms/trade/SaleInvoice.form", "[grid]\nFC12 =[Sandoq]", 2, "no option Sandoq"},
    {"forms/trade/SaleInvoice.form", "[posting once]\ndebit 601 Master.C1 : a sale", 2,
     "account 601 is one of the settings"},
    {"forms/trade/SaleInvoice.form", "[keys]\nF9 : a | b | c\n  MenuEvent = Functions\n    Math#a;b#", 3,
     "a step should read"},
    {"forms/trade/SaleInvoice.form", "[keys]\nF9 : a | b | c\n  MenuEvent = Functions\n    {SAFE}", 4,
     "{SAFE} is nowhere set"},
    {"forms/trade/SaleInvoice.form", "[posting once]\ndebit 601 Master.SumFactr : x", 2, "no field Master.SumFactr"},
    {"forms/trade/OrderInvoice.form", "[let]\nCARD =", 2, "{CARD} stands behind IfNext"},
    {"forms/trade/OrderInvoice.form", "[let]\nCARD =\n  SetFocus#;;#\n  SetFocus#;;#", 2,
     "{CARD} stands behind IfNext"},
    {"forms/trade/SaleInvoice.form",
     "[let]\nNONE =\n[keys]\nF9 : a | b | c\n  MenuEvent = Functions\n    IfNext#Price;;#{NONE}\n    SetFocus#;;#", 2,
     "{NONE} stands behind IfNext"},
    {"forms/trade/SaleInvoice.form",
     "[keys]\nF9 : a | b | c\n  MenuEvent = Functions\n    Math#Master.C1;[RentDayz]*[Fi];#", 4, "named \"RentDayz\""},
    {"forms/trade/SaleInvoiceCopy.form", "[like SaleInvoice]\n[form]\nName = SaleInvoiceCopy", 3,
     "forms/trade/SaleInvoice.form:"},  // has the number
    {"forms/trade/Ledger.form", "[form]\nName = Ledger", 1, "has this name, too"},
    {"reports/FormChap2.form", "[summary]\nRent 0,0,99,20 : [RentDayz] | [RentDayz] | [RentDayz]", 2,
     "named \"RentDayz\""},
};

void copyFolder(const QString& from, const QString& to) {
    for (QDirIterator files(from, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const QString file = files.next();
        // The rest of the path keeps its leading slash and its subfolders.
        const QString target = to + file.mid(from.size());
        // QFile::copy makes no folders, so the target's must be there first.
        QDir().mkpath(QFileInfo(target).path());
        QFile::copy(file, target);
        // A copy takes over the permissions of its source. If that was read-only, the mistake
        // could not be appended.
        QFile::setPermissions(target, QFile::ReadOwner | QFile::WriteOwner);
    }
}

// A changed text, and the databases that it becomes.
struct ChangedText {
    // The paths below are built from this folder, so it comes first. It is removed with the
    // object, which must live as long as its databases are in use.
    const QTemporaryDir folder;
    const QString text = folder.filePath(QStringLiteral("text")), databases = folder.filePath(QStringLiteral("data"));
    int linesBefore = 0, exitCode = 0;
    QString said;

    ChangedText(const char* changed, const char* added) {
        copyFolder(QStringLiteral(SUITE_SOURCE_DIR "/data"), text);
        QFile file(text + QLatin1Char('/') + QLatin1String(changed));
        // Opened for reading and writing, a file that does not exist yet is made, with no lines
        // before the added ones.
        EXPECT_TRUE(file.open(QFile::ReadWrite));
        linesBefore = int(file.readAll().count('\n'));
        file.write(added);
        file.write("\n");
        // Writes out what is buffered before the other process reads the file.
        file.close();

        QProcess program;
        program.start(QStringLiteral(SUITE_BUILD_DIR "/bin/makedata"),
                      {QStringLiteral("--text"), text, QStringLiteral("--data"), databases});
        // No time limit, as all the databases may have to be made.
        EXPECT_TRUE(program.waitForFinished(-1));
        said = QString::fromUtf8(program.readAllStandardError());
        exitCode = program.exitCode();
    }
};

}  // namespace

class MakeData : public testing::TestWithParam<Mistake> {};

TEST_P(MakeData, RefusesMistakesWithFileAndLine) {
    const Mistake& mistake = GetParam();
    const ChangedText text(mistake.file, mistake.text);
    // The place as makedata writes it, such as "company/5-goods.rows:13:", relative to the folder
    // of the texts.
    const QString place =
        QStringLiteral("%1:%2:").arg(QLatin1String(mistake.file)).arg(text.linesBefore + mistake.line);
    // Exactly 1, the code of a refusal; a crash would not give it.
    EXPECT_EQ(text.exitCode, 1);
    EXPECT_TRUE(text.said.contains(place)) << text.said.toStdString();
    EXPECT_TRUE(text.said.contains(QLatin1String(mistake.message))) << text.said.toStdString();
}

INSTANTIATE_TEST_SUITE_P(Text, MakeData, testing::ValuesIn(mistakes));

TEST(MakeForms, AVoucherThatAFormTookOverIsReplacedOrGetsFurtherLines) {
    for (const bool replaces : {true, false}) {
        // The two variants differ in one heading: "posting once" puts its lines in place of those
        // taken over, "posting also" adds them.
        const QByteArray form =
            QByteArray("[like SaleInvoice]\n[form]\nObjectID = 5999\nName = GiftSale\n") +
            (replaces ? "[posting once]" : "[posting also]") +
            "\ndebit 805 Master.T0 : gift [Master.FactorNum]\ncredit Master.F44 Master.T0 : gift [Master.FactorNum]";
        const ChangedText text("forms/trade/GiftSale.form", form.constData());
        // Without databases there is nothing to open below, so the test ends here with the
        // program's words.
        ASSERT_EQ(text.exitCode, 0) << text.said.toStdString();
        // Declared after text, so it is gone before the folder with its files is removed.
        sqlserver::Server server(text.databases);
        const auto linesOf = [&](int objectId) {
            const QString rules = QStringLiteral("SELECT ObjectDocPro FROM ObjectDoc WHERE ObjectID = %1");
            return server.connect(QStringLiteral("VOK"))->select(rules.arg(objectId)).rowCount();
        };
        // The form has two posting lines of its own. Replacing leaves these 2, adding gives those
        // of the sale, form 5101, and 2 more.
        EXPECT_EQ(linesOf(5999), replaces ? 2 : linesOf(5101) + 2);
    }
}
