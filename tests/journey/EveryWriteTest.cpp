// While the program stores, posts or copies, it stops in front of each call that writes. A program that was killed
// there would leave the files as they are then. From each such state the next start leads to databases as before that
// work or as after it, or a reminder says what is missing.
#include "admin/update/BooksUpdate.h"
#include "admin/update/Installing.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/users/PasswordHash.h"
#include "driver/States.h"
#include "driver/Work.h"
#include "driver/Years.h"
#include "session/Markers.h"
#include "shell/company/wizard/CompanyRegister.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QApplication>
#include <QDir>
#include <QMenu>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <map>
#include <memory>

namespace {

// Each work is done twice over: the victim test does it in a start of its own, and the EveryWrite
// test judges the files. A Work gives the steps: before prepares the books, leadsTo goes up to the
// last key, writes is the part under watch, mends answers a reminder. The name of the work reaches
// the victim through this environment variable, set by statesWhile. Each state of the files then
// gets a new start, and contentOf reads its tables so that differences can compare them with those
// before and after the work.
constexpr char workVariable[] = "SUITE_VICTIM_WORK";

// The basis of most works: the goods, a customer and a supplier go straight into the books, but
// the purchase passes through its window, so that 10 pens are in stock. The sale of 4 in
// typesSale, and its correction to 5, stay within these 10.
void hasGoods(Bookkeeper& she) {
    she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
}

// Leaves the invoice typed but not saved. As leadsTo of a work this keeps the typing out of the
// watched part; has and the other preparing steps press Ctrl+S themselves.
void typesSale(Bookkeeper& she) {
    she.opens("فاکتور فروش").enters({"103002", "@MaterialCode", "100001", "4", "", ""});
}

void typesCash(Bookkeeper& she) {
    she.opens("دریافت نقد").enters({"103002", "@Price", "300"});
}

void typesCheque(Bookkeeper& she) {
    she.opens("دریافت چک").enters({"103002", "@FC16", "5501", "14060210", "", "", "500"});
}

// A start with several books opens none of them.
void isInFirstYear(Bookkeeper& she) {
    // Asks the program itself first, since with a single set of books the year is open already and
    // F4 isn't needed.
    bool isThere = false;
    she.isInMainWindow().looks([&] { isThere = DmHesab().isOpen(); });
    if (isThere) return;
    // F4 opens a menu, and each round looks at its active entry before the next key is chosen. If
    // the first entry doesn't match and the second does, the keys are F4, Down, Enter. The flag is
    // set within looks, so the step of the loop already sees it and presses Enter instead of Down.
    for (she.presses("F4"); !isThere; she.presses(isThere ? "Enter" : "Down"))
        she.looks([&] {
            const auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            const QString entry = menu && menu->activeAction() ? menu->activeAction()->text() : QString();
            // A second company made by hasSecondCompany or by the work NewCompany has its own
            // entry, so the year alone doesn't tell them apart; the word from that company's name
            // rules it out.
            isThere = entry.endsWith("1405") && !entry.contains("شعبه");
        });
    // All comparisons rest on being in these books, so a wrong choice in the menu fails here and
    // not later as a puzzling difference.
    she.isInMainWindow().looks([] { ASSERT_EQ(DmHesab().ServerDatabase.toStdString(), "VOKSimple"); });
}

void saves(Bookkeeper& she) {
    she.presses("Ctrl+S");
}

// Named arrays, because a string literal can't be an argument of a template such as savesAgain.
constexpr char sale[] = "فاکتور فروش", cash[] = "دریافت نقد", cheque[] = "دریافت چک",
               settlement[] = "تسویه حساب کارکنان";

// Question and answer both lie in the watched part, so a write made before the Y would be seen as
// well.
void deletes(Bookkeeper& she) {
    she.presses("Shift+Del").reads("حذف شود").presses("Y");
}

// Turns one of the typing steps into a preparing step: the same document, but saved and its window
// closed. The corrections and deletions find it again with Ctrl+End.
template <void (*types)(Bookkeeper&)>
void has(Bookkeeper& she) {
    hasGoods(she);
    types(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

void hasYear(Bookkeeper& she) {
    has<typesSale>(she);
    typesCheque(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

// The next year is made first. The sale, the account, the project and the loan come after it, so
// that making the year can't have seen them, and CarryOver, which goes through the same window a
// second time, has something new to bring over.
void hasNextYear(Bookkeeper& she) {
    hasYear(she);
    she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("1406").presses("Enter");
    typesSale(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
    she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103003','Late','103')");
    she.books("Insert Into Project (ProjectCode,ProjectName) Values ('77','Roof')");
    she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
}

// The password is written without a Where, so it holds for every user, and DeletedCompany can type
// it whoever is signed in. It is stored as a hash, as hashPassword gives it.
void hasSecondCompany(Bookkeeper& she) {
    hasYear(she);
    she.chooses("شرکت جدید")
        .isIn("شرکت جديد")
        .types("شعبه دو")
        .presses("Ctrl+Enter")
        .reads("ایجاد گردید")
        .presses("Enter");
    she.looks([] { DmLocal().connection().run(sql("Update Users Set U2=%s", hashPassword("s3cret"))); });
}

void hasBackup(Bookkeeper& she) {
    hasYear(she);
    she.chooses("پشتیبان‌گیری").isIn("پشتیبان").presses("Enter").isInMainWindow();
    // Moves the backup from where the program put it into the data folder itself, where
    // choosesBackup looks for it by the beginning of its name.
    she.looks([] {
        const QFileInfo made = lastBackup();
        ASSERT_TRUE(QFile::rename(made.filePath(), dataRoot() + '/' + made.fileName()));
    });
    she.books("Update Dictionary Set DicValue='VOKTmp' Where DicType=5763102");  // the backup knows of no last year
    // A sale that the backup lacks. Without a change after the backup, a restore would give back
    // the same books and the test couldn't tell before from after.
    typesSale(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

// Goes as far as the warning that the present data will be erased. The Y that agrees to it is the
// watched part of Restore.
void choosesBackup(Bookkeeper& she) {
    QString file;
    she.looks([&] { file = dataRoot() + '/' + QDir(dataRoot()).entryList({"VOKSimple-*"}).value(0); });
    she.chooses("بازگرداندن پشتیبان")
        .isIn("انتخاب فایل پشتیبان")
        .presses("Ctrl+A")
        .enters({file})
        .reads("اطلاعات کنونی پاک");
}

// Serves as leadsTo and not as before: the content before the work is then taken from whole books,
// and only the victim sees the older ones. Before and after may therefore be equal, which
// endsAtStart allows.
void makesBooksOlder(Bookkeeper& she) {
    she.books(
        "Drop View ChequesMoved Drop Table LoanInstalment "
        "Update Dictionary Set DicValue='2026-01-01T00:00:00Z', DicValue2='' Where DicName='BooksEdition'");
}

void hasCompanyFolder(Bookkeeper& she) {
    she.looks([] {
        addCompanyYear(saveCompany({0, "Acme", "ACM"}), "1403", true);
        // QFile::copy makes no folders, so it succeeds only if registering the company and its
        // year has made Data/ACM/1403. The file also means that the folder to be renamed isn't
        // empty.
        ASSERT_TRUE(QFile::copy(dataRoot() + "/databases/VOK_data.mdf", dataRoot() + "/Data/ACM/1403/scan"));
    });
}

void renamesCompanyFolder(Bookkeeper& she) {
    // Saves the same company by its id with another third value, Acme in place of ACM. contentOf
    // lists the names in Data, so the renaming shows there. The list must not be empty, because
    // last() needs an element.
    she.looks([] { saveCompany({registeredBelow(0).last().id, "Acme", "Acme"}); });
}

// Without designators the order is name, before, leadsTo, writes, mends. A work without mends may
// only leave states as before or as after: a state in between fails the test even if a reminder
// tells of it.
const Work works[] = {
    {"Sale", hasGoods, typesSale, saves, savesAgain<sale, true>},
    {"CashReceipt", hasGoods, typesCash, saves, savesAgain<cash>},
    {"Cheque", hasGoods, typesCheque, saves, savesAgain<cheque>},
    {"CorrectedSale", has<typesSale>,
     [](Bookkeeper& she) {
         // The three empty entries lead on to the quantity. isAt makes sure of the cell before the
         // 5 replaces the 4 of typesSale.
         she.opens("فاکتور فروش").presses("Ctrl+End").enters({"", "", ""}).isAt("FCount").enters({"5"});
     },
     saves, savesAgain<sale>},
    {"CorrectedCash", has<typesCash>,
     [](Bookkeeper& she) { she.opens("دریافت نقد").presses("Ctrl+End").enters({"@Price", "400"}); }, saves,
     savesAgain<cash>},
    {"CorrectedCheque", has<typesCheque>,
     [](Bookkeeper& she) { she.opens("دریافت چک").presses("Ctrl+End").enters({"@Price", "600"}); }, saves,
     savesAgain<cheque>},
    {"DeletedSale", has<typesSale>, [](Bookkeeper& she) { she.opens("فاکتور فروش").presses("Ctrl+End"); }, deletes},
    {"DeletedCash", has<typesCash>, [](Bookkeeper& she) { she.opens("دریافت نقد").presses("Ctrl+End"); }, deletes},
    {"DeletedCheque", has<typesCheque>, [](Bookkeeper& she) { she.opens("دریافت چک").presses("Ctrl+End"); }, deletes},
    {"Loan", [](Bookkeeper&) {},
     [](Bookkeeper& she) { she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}); }, saves},
    {"Payroll",
     [](Bookkeeper& she) {
         // The loan goes to person 108, for whom the payroll is typed next, so that saving the
         // payroll meets a loan.
         she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
     },
     [](Bookkeeper& she) { she.opens("لیست حقوق ماهانه").enters({"", "108", "240000000", "10000000"}); }, saves},
    {"Settlement",
     [](Bookkeeper& she) {
         she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
         she.isInMainWindow().books("Insert Into PayFigures (ActiveYear,MinWage) Values (1405,3500000)");
     },
     [](Bookkeeper& she) { she.opens(settlement).enters({"108", "14040101", "", "240000000"}); }, saves,
     savesAgain<settlement>},
    {"NewYear", hasYear, [](Bookkeeper& she) { she.chooses("سال مالی جدید").isIn("سال مالي جديد"); },
     [](Bookkeeper& she) { she.presses("Ctrl+Enter").reads("1406"); }},
    {"CarryOver", hasNextYear,
     [](Bookkeeper& she) { she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("قبلاً"); },
     [](Bookkeeper& she) { she.presses("Y").reads("1406"); },
     [](Bookkeeper& she) {
         // Mending is the whole work once more, with the same question and the same Y, so carrying
         // over must stand being repeated on a half-finished year.
         she.chooses("سال مالی جدید")
             .isIn("سال مالي جديد")
             .presses("Ctrl+Enter")
             .reads("قبلاً")
             .presses("Y")
             .reads("1406");
         she.presses("Enter");
     }},
    {"FollowedYear",
     [](Bookkeeper& she) {
         hasNextYear(she);
         // Opens 1406 once and returns to 1405. The cash receipt is then saved in 1405 after 1406
         // was last open, and the watched part is nothing but the change to 1406.
         for (const char* year : {"1406", "1405"}) changesTo(she, year);
         typesCash(she);
         she.presses("Ctrl+S Esc").isInMainWindow();
     },
     [](Bookkeeper& she) { she.isInMainWindow(); }, [](Bookkeeper& she) { changesTo(she, "1406"); }},
    {"NewCompany", hasYear, [](Bookkeeper& she) { she.chooses("شرکت جدید").isIn("شرکت جديد").types("شعبه دو"); },
     [](Bookkeeper& she) { she.presses("Ctrl+Enter").reads("ایجاد گردید"); }},
    {"DeletedCompany", hasSecondCompany,
     [](Bookkeeper& she) {
         she.opens("حذف شرکت").types("شعبه دو").presses("Enter").reads("شعبه دو").presses("Y");
         // The password is typed before the watch begins; only the Enter that confirms it belongs
         // to the work.
         she.isIn("کد مسئول").types("s3cret");
     },
     [](Bookkeeper& she) { she.presses("Enter").reads("حذف گردید"); }},
    {"RenamedCompanyFolder", hasCompanyFolder, [](Bookkeeper& she) { she.isInMainWindow(); }, renamesCompanyFolder},
    {"Restore", hasBackup, choosesBackup, [](Bookkeeper& she) { she.presses("Y").isInMainWindow(); }},
    {.name = "UpdatedBooks",
     .before = hasYear,
     .leadsTo = makesBooksOlder,
     .writes = [](Bookkeeper& she) { she.looks([] { updateBooks("VOKSimple"); }); },
     .endsAtStart = true},
    {"UpdatedForms",
     [](Bookkeeper& she) { she.books("Update VOK.dbo.Objects Set Caption='old' Where Name Like 'Cheque%'"); },
     [](Bookkeeper& she) { she.isInMainWindow(); },
     [](Bookkeeper& she) { she.looks([] { installPackage(starterFolder() + "/forms.dll"); }); }},
};

// The instantiation at the end and workNamed both use this list, so a name that the one hands out
// is found by the other. It holds copies of the works of the other two lists.
std::vector<Work> allWorks() {
    std::vector<Work> all(std::begin(works), std::end(works));
    for (const std::vector<Work>* more : {&worksOfTrades(), &worksOfOffice()})
        all.insert(all.end(), more->begin(), more->end());
    return all;
}

// Returns a copy, because the list it searches is gone at the end of the loop. An unset variable
// gives an empty name, which matches no work and throws.
Work workNamed(const QString& name) {
    for (const Work& work : allWorks())
        if (name == QLatin1String(work.name)) return work;
    throw std::runtime_error("no such work");
}

// GoogleTest passes over tests whose name begins with DISABLED_ unless told otherwise, so a usual
// run doesn't start it. The watch begins after leadsTo: what the program writes on the way there
// makes no state.
TEST(WriteVictim, DISABLED_Victim) {
    const Work work = workNamed(qEnvironmentVariable(workVariable));
    Bookkeeper::works(whereVictimWorks(), [&](Bookkeeper& she) {
        isInFirstYear(she);
        work.leadsTo(she);
        she.looks(watchWrites);
        work.writes(she);
        she.looks(endWatch);
    });
}

// What the program writes of the clock. Midnight may pass between two starts.
QRegularExpression momentsOfTest() {
    QStringList moments{"[0-9]{1,2}:[0-9]{2}(:[0-9]{2})?"};
    // contentOf builds the pattern once and keeps it for the whole run. If that is on the 10th,
    // the 9th, 10th and 11th are all replaced, in the calendar of the program and in ISO form.
    for (const int days : {-1, 0, 1}) {
        const QDate day = QDate::currentDate().addDays(days);
        moments << DateToCalendarText(day) << day.toString(Qt::ISODate);
    }
    return QRegularExpression("\\b(" + moments.join(u'|') + ")\\b");
}

// Tables of all databases, by "file table", as the files hold them: without times and the places of windows.
using Content = std::map<QString, QStringList>;

QStringList rowsOf(sqlite3* file, const QString& statement) {
    QStringList rows;
    sqlite3_stmt* query = nullptr;
    if (sqlite3_prepare_v2(file, statement.toUtf8(), -1, &query, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(file));
    while (sqlite3_step(query) == SQLITE_ROW) {
        QStringList cells;
        for (int column = 0; column < sqlite3_column_count(query); ++column) {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(query, column));
            // Null, empty text and zero count as the same, so a column that one way of saving
            // leaves null and another sets to 0 is no difference. As each cell carries its
            // column's name, leaving some out doesn't blur which is which: M3=0 beside
            // SubjectCode=103 gives just "SubjectCode=103".
            if (!text || !*text || !qstrcmp(text, "0") || !qstrcmp(text, "0.0")) continue;
            cells << QString::fromUtf8(sqlite3_column_name(query, column)) + '=' + QString::fromUtf8(text);
        }
        rows << cells.join(" | ");
    }
    sqlite3_finalize(query);
    return rows;
}

// A piece that no document has keeps the name of who nearly bought it.
constexpr char ofPieces[] = "SerialNo, MaterialCode, FactorNumK, FlagSale, FactorNumF, FlagSaleBF, FactorNumBF";

Content contentOf(const QString& folder) {
    static const QRegularExpression moment = momentsOfTest();
    const QDir databases(folder + "/databases");
    Content content;
    for (const QString& name : databases.entryList({"*_data.mdf"}, QDir::Files)) {
        sqlite3* opened = nullptr;
        sqlite3_open_v2(databases.filePath(name).toUtf8(), &opened, SQLITE_OPEN_READWRITE, nullptr);
        // Closes the file also when rowsOf throws.
        const std::unique_ptr<sqlite3, decltype(&sqlite3_close)> file(opened, sqlite3_close);
        // Whole tables are read, which no collation orders. Without one of that name they can't be.
        sqlite3_create_collation(opened, "server", SQLITE_UTF8, nullptr,
                                 [](void*, int, const void*, int, const void*) { return 0; });
        for (const QString& row : rowsOf(opened, "Select name From sqlite_master Where type='table'")) {
            // A row reads "name=Material"; what follows the first equals sign is the table.
            const QString table = row.section(u'=', 1);
            if (table == u"FormInf" || table.startsWith("sqlite_") ||
                (table.startsWith("server_") && table != u"server_catalogs" && table != u"server_sources"))
                continue;
            const QString columns = table == u"server_catalogs" ? "name, file" : table == u"Serial" ? ofPieces : "*";
            QStringList rows = rowsOf(opened, sql("Select %c From %i", columns, table)).replaceInStrings(moment, "now");
            // Sorted only after the times are replaced, because the replacing can change the
            // order. differences relies on sorted rows, and the order in which SQLite gives them
            // has no meaning here.
            rows.sort();
            content[name + ' ' + table] = rows;
        }
    }
    content["folders"] = QDir(folder + "/Data").entryList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name);
    // A restore keeps a copy of the replaced books first.
    content["files"] =
        databases.entryList(QDir::Files, QDir::Name).filter(QRegularExpression("^(?!.*(-wal$|-shm$|\\.damaged-))"));
    return content;
}

// Saving again gives rows and lines new keys, and notes who did it. Another window names its own posting rules.
Content withoutKeys(Content content) {
    // Takes out the cell with the separator in front of it and leaves the one behind: "Id=7 |
    // SubjectCode=103 | DateEdit=now" becomes " | SubjectCode=103". Both sides of a comparison
    // must pass through here, or the remaining separator would itself be a difference.
    static const QRegularExpression key(
        "(^| \\| )(Id|FacCode|DocCode|RasidNum|RowName|ObjectNum|[A-Za-z]+WithSlash|(User|UserId|Date|Time)Edit)=[^|]*"
        "(?= \\| |$)"),
        own("RasIdNum$|Sanads$|Warning$");
    // The keys of the map are "file table", so the end of the pattern is the end of the table's
    // name. Reminders are left out because the test asks separately that none is open after
    // mending.
    std::erase_if(content, [&](const auto& table) { return table.first.contains(own); });
    for (auto& [name, rows] : content) rows.replaceInStrings(key, "").sort();
    return content;
}

// Empty if both are equal, otherwise a text for the failure message. A table that one side lacks
// counts as one without rows, so an empty table that was newly made is no difference.
QString differences(const Content& from, const Content& to) {
    QString text;
    const auto rows = [](const Content& content, const QString& table) {
        const auto found = content.find(table);
        return found == content.end() ? QStringList() : found->second;
    };
    QStringList tables;
    for (const Content* content : {&from, &to})
        for (const auto& [table, unused] : *content)
            if (!tables.contains(table)) tables << table;
    for (const QString& table : tables) {
        const QStringList before = rows(from, table), after = rows(to, table);
        if (before == after) continue;
        text += QString("\n  %1: %2 rows, not %3").arg(table).arg(after.size()).arg(before.size());
        QStringList gone, added;
        // Needs both lists sorted, and counts equal rows: if a row stands twice before and once
        // after, it is listed once as gone.
        std::ranges::set_difference(before, after, std::back_inserter(gone));
        std::ranges::set_difference(after, before, std::back_inserter(added));
        for (const QString& row : gone.mid(0, 2)) text += "\n    - " + row.left(900);
        for (const QString& row : added.mid(0, 2)) text += "\n    + " + row.left(900);
    }
    return text;
}

struct State {
    int call = 0;  // the first one that a kill in front of leaves it
    Files files;
};

// The last one is that after the work.
std::vector<State> statesWhile(const Work& work, const QString& folder, int& calls) {
    std::vector<State> states;
    // Must be set before eachState, so that the victim can read it when it starts.
    qputenv(workVariable, work.name);
    calls = eachState("WriteVictim.DISABLED_Victim", folder,
                      [&](int call, const Files& files) { states.push_back({call, files}); });
    return states;
}

// Before, after and each state pass through the same start and the same clearing, so what a start
// itself writes is alike on both sides. The reminders are replaced, not added to, and the tables
// are read only after the program has ended.
Content afterNextStart(const Files& files, const QString& folder, QStringList& reminders) {
    write(files, folder);
    Bookkeeper::works({folder}, [&](Bookkeeper& she) {
        isInFirstYear(she);
        // What payroll proposes, and whom a settlement reckons for, anew each time.
        she.books("Update Vam Set MonVam=0 Delete From Leaver");
        reminders = she.books("Select Sharh From Warning Where Tik=0");
    });
    return contentOf(folder);
}

class EveryWrite : public testing::TestWithParam<Work> {};

TEST_P(EveryWrite, LeavesAllAsBeforeOrAsAfterOrAReminder) {
    const Work& work = GetParam();
    const QTemporaryDir place;
    const QString folder = place.filePath("data");
    QDir().mkpath(folder);
    if (work.needsOptions) Bookkeeper::works({folder}, switchesTradesOn);
    Bookkeeper::works({folder}, work.before);
    const Files start = filesIn(folder);
    QStringList reminders;
    const Content before = afterNextStart(start, folder, reminders);
    // The start in afterNextStart has worked in the folder, so the victim gets the first files
    // again.
    write(start, folder);
    int calls = 0;
    std::vector<State> states = statesWhile(work, folder, calls);
    const Content after = afterNextStart(states.back().files, folder, reminders);
    states.pop_back();
    // A work that changes nothing would let every state pass as "before" and prove nothing.
    ASSERT_TRUE(work.endsAtStart || differences(before, after) != "");
    EXPECT_EQ(reminders, QStringList());

    int unchanged = 0, done = 0, mended = 0;
    for (const State& state : states) {
        const Content found = afterNextStart(state.files, folder, reminders);
        const QString fromBefore = differences(before, found), fromAfter = differences(after, found);
        // The order matters only for works whose before and after are equal: their states all
        // count as before.
        if (fromBefore.isEmpty()) {
            ++unchanged;
        } else if (fromAfter.isEmpty()) {
            ++done;
        } else {
            EXPECT_FALSE(reminders.isEmpty() || !work.mends)
                << "call " << state.call << " of " << calls << "\nfrom before:" << fromBefore.toStdString()
                << "\nfrom after:" << fromAfter.toStdString();
            if (!work.mends) continue;
            // Goes on in the folder as the start in afterNextStart left it, as a user would who
            // has just read the reminder.
            Bookkeeper::works({folder}, [&](Bookkeeper& she) {
                isInFirstYear(she);
                work.mends(she);
                EXPECT_EQ(she.books("Select Sharh From Warning Where Tik=0"), QStringList());
            });
            // Mending saves anew, so the keys differ from those of an undisturbed save; the rest
            // must be the same.
            const QString notMended = differences(withoutKeys(after), withoutKeys(contentOf(folder)));
            EXPECT_TRUE(notMended.isEmpty()) << "call " << state.call << " of " << calls << notMended.toStdString();
            ++mended;
        }
    }
    std::printf("%s, %d calls, %zu states: %d as before, %d as after, %d with a reminder\n", work.name, calls,
                states.size(), unchanged, done, mended);
}

// The name becomes part of the test's name, as in
// Of/EveryWrite.LeavesAllAsBeforeOrAsAfterOrAReminder/Sale. GoogleTest therefore wants it unique
// among all lists, and of letters and digits.
INSTANTIATE_TEST_SUITE_P(Of, EveryWrite, testing::ValuesIn(allWorks()),
                         [](const auto& work) { return work.param.name; });

}  // namespace
