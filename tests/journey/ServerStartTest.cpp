// An installation that names a server in the network: what it says when that can't serve, and its backups there.
#include "admin/backup/BackupWindow.h"
#include "admin/backup/Restore.h"
#include "admin/definitions/Losses.h"
#include "admin/definitions/Package.h"
#include "admin/years/NewYear.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "driver/Bookkeeper.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "shell/company/Companies.h"
#include "sqlserver/Collation.h"
#include "support/FakeServices.h"
#include "support/StarterData.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Texts.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

std::string refusalAtStart() {
    Program program;
    const FakeServices user;
    return program.opening().prepareServer() ? "started" : user.messages.join(u'\n').toStdString();
}

// The password is changed after newInstallation() and before refusalAtStart() builds its Program,
// so the whole start runs with the wrong one.
TEST(Office, AWrongPasswordEndsTheStartWithItsReason) {
    NetworkOffice office;
    office.newInstallation();
    setSetting(Setting::FixedLoginPassword, "guessed");
    EXPECT_THAT(refusalAtStart(), HasSubstr("refuses the login"));
}

TEST(Office, AServerWithoutTheDatabasesSaysHowTheyGetThere) {
    NetworkOffice office;
    // The next step drops a database for good, so it must not run against a real server that other
    // tests or people share.
    if (!office.standIn()) GTEST_SKIP() << "takes a database away";
    // The connection names no catalog, because SQL Server doesn't drop a database that is in use.
    sqlserver::Server(office.address()).connect()->run("DROP DATABASE VOK");
    office.newInstallation();
    EXPECT_THAT(refusalAtStart(), HasSubstr("makedata --server"));
}

// Moving up is judged by comparing the books on the server with the ones left in the shop's
// folder, which must still be readable afterwards.
TEST(Office, AShopMovesUpWithItsBooks) {
    StarterData shop({"VOK", "VOKSimple", "VOKOld", "VOKTmp"});
    shop.addBook(2000);
    // Somebody is at work in them: what he saves meanwhile would be missing there.
    EXPECT_THROW(NetworkOffice(shop.folder()), std::runtime_error);
    // The shop has to be closed before the second NetworkOffice, which would otherwise throw like
    // the one above.
    shop.close();
    NetworkOffice office(shop.folder());
    // The same class opens both sides: one by the address in the network, the other straight from
    // the folder.
    sqlserver::Server server(office.address()), left(shop.folder());
    const auto far = server.connect("VOKSimple"), near = left.connect("VOKSimple");
    // Reads three columns of the first row, so each statement below must select exactly three
    // values.
    const auto figures = [](sqlserver::Connection& books, const QString& statement) {
        const sqlserver::ResultSet row = books.select(statement);
        return QStringList{row.text(0, 0), row.text(0, 1), row.text(0, 2)};
    };
    // A count finds lost rows, a sum changed amounts or cut texts, and a maximum wrong keys. The
    // join also shows whether the rows still belong to their invoices.
    for (const char* statement : {"Select Count(*), Sum(Bedehkar), Max(DocCode) From Documents",
                                  "Select Count(*), Sum(r.Price), Max(f.FactorId) From Factor f Inner Join FactorRow r "
                                  "On r.FactorId = f.FactorId",
                                  "Select Count(*), Sum(Len(SubjectName)), Max(SubjectCode) From Subject"})
        EXPECT_EQ(figures(*far, statement), figures(*near, statement)) << statement;
    // Equal rows don't prove that the counter for new keys came along. Both sides get the same new
    // row and must give it the same identity, or later papers would be numbered differently on the
    // server.
    const QString line = "Insert Into Documents (SanadYear) Values (1405)";
    EXPECT_EQ(far->run(line).identity, near->run(line).identity);
}

// The driver gives the server Persian letters alone, and no reader of Arabic is to find them in a window.
TEST(Office, ItsArabicCaptionsAreSpelledAsOnASingleComputer) {
    StarterData shop;
    NetworkOffice office;
    sqlserver::Server server(office.address());
    // Each pair is a catalog and the rest of a "Select Distinct" statement, that is, a column with
    // its table.
    for (const auto& [catalog, captions] : {std::pair("VOK", "Arabic From Captions"),
                                            {"VOK", "Arabic From Translate"},
                                            {"VOK", "RowCaption3 From ObjectRows"},
                                            {"VOKSimple", "DicCaption3 From Dictionary"}}) {
        // Gathers the texts into a set, so neither the order of the rows nor repeated captions
        // matter to the comparison.
        const auto read = [&](sqlserver::Server& from) {
            const auto connection = from.connect(catalog);
            const sqlserver::ResultSet rows = connection->select(QString("Select Distinct ") + captions);
            QSet<QString> texts;
            for (int row = 0; row < rows.rowCount(); ++row) texts << rows.text(row, 0);
            return texts;
        };
        const QSet<QString> here = read(shop.server()), there = read(server);
        // Without this an empty answer from the single computer could go unnoticed, as two empty
        // sets have no difference either.
        EXPECT_GT(here.size(), 10) << captions;
        // The difference is taken one way: it lists spellings that the server has and the single
        // computer lacks, and names them in the failure.
        EXPECT_EQ(QStringList((there - here).values()).join(u'|').toStdString(), "") << captions;
    }
}

// They are found by either letters, and whoever reads Persian sees his own.
TEST(Office, NamesAreSpelledForWhoeverReadsThem) {
    NetworkOffice office;
    const QString folder = office.newInstallation();
    // Joins all hits with a bar, so a comparison with one name also fails if the name is found
    // twice.
    const auto found = [](Bookkeeper& she, const QString& name) {
        return she.books(sql("Select SubjectName From Subject Where SubjectName=%u", name)).join(u'|').toStdString();
    };
    const QStringList names{"شركة علي", "مستشفى المكي", "دفعة على الحساب"};
    // With language 3 the names go in with Arabic letters. Looked up as typed or by their Persian
    // spelling, they must come back as they were typed.
    Bookkeeper::works({.folder = folder, .language = 3}, [&](Bookkeeper& she) {
        for (const QString& name : names) {
            she.books(sql("Insert Into Subject (SubjectCode,SubjectName) Values (%u,%u)", name, name));
            EXPECT_EQ(found(she, name), name.toStdString());
            EXPECT_EQ(found(she, sqlserver::withPersianLetters(name)), name.toStdString());
        }
        she.books("Insert Into Subject (SubjectCode,SubjectName) Values ('path',N'/srv/عکس')");
        EXPECT_EQ(found(she, "/srv/عکس"), "/srv/عکس");  // a folder has one name
    });
    // The same rows in the same folder, now read without choosing a language: the search still
    // uses the Arabic letters, but the answer must be the Persian spelling.
    Bookkeeper::works({.folder = folder}, [&](Bookkeeper& she) {
        for (const QString& name : names)
            EXPECT_EQ(found(she, name), sqlserver::withPersianLetters(name).toStdString());
    });
}

// Forms are compared letter by letter with those of an update, and their scripts name columns.
TEST(Office, AnUpdateFindsNoOtherFormsInArabic) {
    NetworkOffice office;
    // The package lies in the installation's folder, so it outlasts the first Bookkeeper and can
    // be read by the second.
    const QString folder = office.newInstallation(), package = folder + "/forms.dll";
    Bookkeeper::works({.folder = folder}, [&](Bookkeeper& she) {
        she.looks([&] { exportPackage(package, mainQuery().ExecSQL("Select Name From Objects", "Name")); });
    });
    // The package was written in the default language and is read in language 3. If the letters of
    // captions or column names counted as differences, each form would report losses or other
    // steps.
    Bookkeeper::works({.folder = folder, .language = 3}, [&](Bookkeeper& she) {
        she.looks([&] {
            for (const Design& form : readPackage(package).designs) {
                EXPECT_EQ(lossesBy(form), QStringList()) << form.name().toStdString();
                EXPECT_EQ(otherStepsIn(form), "") << form.name().toStdString();
            }
        });
    });
}

// The carry-over notes a cheque's checksum, and tells by it next time which of the two years has changed the cheque.
TEST(Office, ACorrectedChequeComesAlongInAnyLanguage) {
    NetworkOffice office;
    WholeProgram program(office.newInstallation());
    program.openCompany();
    const FakeServices user;
    // The bank's name has letters that are spelled differently in Arabic and Persian, so a
    // checksum over the text as it is read could change with the language.
    DmHesab().connection().run("Insert Into MCheck (F28,F6,F10,F7) Values ('801','1406/02/01',100,'بانک ملی')");
    const YearOpening opening{
        {"VOKSimple1406", session().ActiveCompanyTitle, "1406"}, "1406/01/01", "CarryOpening=114;503;6"};
    ASSERT_TRUE(openYear(opening));
    // The language changes between the two carry-overs, and the old year's cheque changes from 100
    // to 250. If the new year's untouched cheque seemed changed because of its letters, the 250
    // might not be brought over.
    useLanguage(programLanguages().at(2));
    DmHesab().connection().run("Update MCheck Set F10=250");
    ASSERT_TRUE(openYear(opening));
    EXPECT_EQ(mainQuery().ExecSQLScaler("Select F10 From VOKSimple1406.dbo.MCheck", "F10"), "250");
}

TEST(Office, TheServerKeepsAndRestoresTheBackup) {
    NetworkOffice office;
    WholeProgram program(office.newInstallation());
    program.openCompany();
    FakeServices user;
    const auto accounts = [] {
        return DmHesab().connection().select("Select Count(*) From Subject").text(0, 0).toInt();
    };
    // Counted before the backup, as the restored books are measured by it at the end.
    const int before = accounts();
    session().CurrentLanguageId = 2;
    DmHesab().connection().run("Update Material Set Image='/pictures/pen.png'");

    BackupWindow window;
    window.show();
    window.backUp();
    // The window closes itself after a backup that worked. The test stops here otherwise, since
    // everything below needs the file.
    ASSERT_FALSE(window.isVisible()) << "not made or not sound";
    ASSERT_EQ(user.messages.size(), 1);
    EXPECT_THAT(user.messages[0].toStdString(), HasSubstr("The server backs up the books alone"));
    // The file's name stands in the alert after a left-to-right isolate, U+2066. What follows that
    // mark is taken, less the one character that closes it.
    const QString file = user.alerts.value(0).section(u'\u2066', 1).chopped(1);
    EXPECT_FALSE(file.isEmpty() || file.contains(u'/')) << "a folder of this machine";
    // The users are in a second file beside the books: "Other-14050131-101010-.bak" would have
    // "Other-14050131-101010-.users.bak".
    const QString users = file.chopped(4) + ".users.bak";
    // Restored into VOKTmp, the users can be looked at without replacing those the program is
    // working with.
    DmLocal().server().connect()->run(sql("RESTORE DATABASE VOKTmp FROM DISK = %u WITH REPLACE", users));
    EXPECT_EQ(mainQuery().ExecSQL("Select U11 From VOKTmp.dbo.Users Where U15=1", "U11"), QStringList{"101"});
    // Empties the accounts, so that a count of 0 means nothing was restored and the old count
    // means it was.
    DmHesab().connection().run("Delete From Subject");

    // The two names answer the two restores in turn. The other company's file comes first, while
    // the accounts are still empty and a wrong restore would show.
    user.typed = {"Other-14050131-101010-.bak", file};
    RestoreCompanyDatabase();
    EXPECT_EQ(accounts(), 0) << "another company's file";
    RestoreCompanyDatabase();
    EXPECT_EQ(accounts(), before);
}

// The old books would stand in place of the sound ones as soon as the line is back.
TEST(Office, NobodyIsOfferedABackupWhileTheServerIsAway) {
    NetworkOffice office;
    if (!office.standIn()) GTEST_SKIP() << "only the stand-in cuts its line";
    WholeProgram program(office.newInstallation());
    program.openCompany();
    const FakeServices user;
    // The company is looked up while the server still answers; afterwards only reachBooks() meets
    // the broken line.
    CompanyEntry books = companyOf("VOKSimple").value();
    // Cutting the line alone might be mended by connecting again, so new logins are refused as
    // well.
    office.standIn()->refuseLogins(true);
    office.standIn()->cutLineAt("DicValue");
    EXPECT_FALSE(reachBooks(books));
    ASSERT_EQ(user.messages.size(), 1);
    // The one message must not speak of restoring, and no question may have been asked.
    EXPECT_FALSE(user.messages[0].contains("بازیابی"));
    EXPECT_EQ(user.asked, QStringList());
}

}  // namespace
