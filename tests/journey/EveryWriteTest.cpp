// The program ends in front of each call that writes, one after the other, while it stores, posts or copies. After the
// next start all databases are as before that work or as after it, or a reminder says what is missing.
// ./test tries a few of the calls; SUITE_EVERY_WRITE=1 tries all, SUITE_EVERY_WRITE=3/8 the third eighth of them.
#include "admin/backup/Backup.h"
#include "admin/update/BooksUpdate.h"
#include "admin/update/Installing.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/users/PasswordHash.h"
#include "driver/Work.h"
#include "session/Markers.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QApplication>
#include <QDir>
#include <QMenu>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <dlfcn.h>
#include <map>
#include <memory>

namespace {

constexpr char folderVariable[] = "SUITE_VICTIM_FOLDER", workVariable[] = "SUITE_VICTIM_WORK",
               lastVariable[] = "SUITE_VICTIM_LAST_WRITE";

void hasGoods(Bookkeeper& she) {
    she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "10", "700", ""}).presses("Ctrl+S Esc");
}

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
    bool isThere = false;
    she.isInMainWindow().looks([&] { isThere = DmHesab().isOpen(); });
    if (isThere) return;
    for (she.presses("F4"); !isThere; she.presses(isThere ? "Enter" : "Down"))
        she.looks([&] {
            const auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            const QString entry = menu && menu->activeAction() ? menu->activeAction()->text() : QString();
            isThere = entry.endsWith("1405") && !entry.contains("شعبه");
        });
    she.isInMainWindow().looks([] { ASSERT_EQ(DmHesab().ServerDatabase.toStdString(), "VOKSimple"); });
}

void saves(Bookkeeper& she) {
    she.presses("Ctrl+S");
}

void deletes(Bookkeeper& she) {
    she.presses("Shift+Del").reads("حذف شود").presses("Y");
}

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

void hasNextYear(Bookkeeper& she) {
    hasYear(she);
    she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("1406").presses("Enter");
    typesSale(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
    she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103003','Late','103')");
    she.books("Insert Into Project (ProjectCode,ProjectName) Values ('77','Roof')");
    she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
}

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
    she.looks([] {
        const QString file = backupState().backupFName + ".Vok";
        ASSERT_TRUE(QFile::rename(backupState().backupDir + '/' + file, dataRoot() + '/' + file));
    });
    typesSale(she);
    she.presses("Ctrl+S Esc").isInMainWindow();
}

void choosesBackup(Bookkeeper& she) {
    QString file;
    she.looks([&] { file = dataRoot() + '/' + QDir(dataRoot()).entryList({"VOKSimple-*"}).value(0); });
    she.chooses("بازگرداندن پشتیبان")
        .isIn("انتخاب فایل پشتیبان")
        .presses("Ctrl+A")
        .enters({file})
        .reads("اطلاعات کنونی پاک");
}

void makesBooksOlder(Bookkeeper& she) {
    she.books(
        "Drop View ChequesMoved Drop Table LoanInstalment "
        "Update Dictionary Set DicValue='2026-01-01T00:00:00Z', DicValue2='' Where DicName='BooksEdition'");
}

const Work works[] = {
    {"Sale", hasGoods, typesSale, saves, 12},
    {"CashReceipt", hasGoods, typesCash, saves, 6},
    {"Cheque", hasGoods, typesCheque, saves},
    {"CorrectedSale", has<typesSale>,
     [](Bookkeeper& she) {
         she.opens("فاکتور فروش").presses("Ctrl+End").enters({"", "", ""}).isAt("FCount").enters({"5"});
     },
     saves},
    {"CorrectedCash", has<typesCash>,
     [](Bookkeeper& she) {
         she.opens("دریافت نقد").presses("Ctrl+End").enters({"@Price", "400"});
     },
     saves},
    {"CorrectedCheque", has<typesCheque>,
     [](Bookkeeper& she) {
         she.opens("دریافت چک").presses("Ctrl+End").enters({"@Price", "600"});
     },
     saves},
    {"DeletedSale", has<typesSale>, [](Bookkeeper& she) { she.opens("فاکتور فروش").presses("Ctrl+End"); }, deletes},
    {"DeletedCash", has<typesCash>, [](Bookkeeper& she) { she.opens("دریافت نقد").presses("Ctrl+End"); }, deletes},
    {"DeletedCheque", has<typesCheque>, [](Bookkeeper& she) { she.opens("دریافت چک").presses("Ctrl+End"); }, deletes},
    {"Loan", [](Bookkeeper&) {},
     [](Bookkeeper& she) {
         she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"});
     },
     saves, 4},
    {"Payroll",
     [](Bookkeeper& she) {
         she.opens("وام کارکنان").enters({"108", "9000000", "4000000", "2500000", "1"}).presses("Ctrl+S Esc");
     },
     [](Bookkeeper& she) {
         she.opens("لیست حقوق ماهانه").enters({"", "108", "240000000", "10000000"});
     },
     saves, 12},
    {"NewYear", hasYear, [](Bookkeeper& she) { she.chooses("سال مالی جدید").isIn("سال مالي جديد"); },
     [](Bookkeeper& she) { she.presses("Ctrl+Enter").reads("1406"); }, 6},
    {"CarryOver", hasNextYear,
     [](Bookkeeper& she) { she.chooses("سال مالی جدید").isIn("سال مالي جديد").presses("Ctrl+Enter").reads("قبلاً"); },
     [](Bookkeeper& she) { she.presses("Y").reads("1406"); }},
    {"NewCompany", hasYear, [](Bookkeeper& she) { she.chooses("شرکت جدید").isIn("شرکت جديد").types("شعبه دو"); },
     [](Bookkeeper& she) { she.presses("Ctrl+Enter").reads("ایجاد گردید"); }, 4},
    {"DeletedCompany", hasSecondCompany,
     [](Bookkeeper& she) {
         she.opens("حذف شرکت").presses("2").reads("شعبه دو").presses("Y").isIn("کد مسئول").types("s3cret");
     },
     [](Bookkeeper& she) { she.presses("Enter").reads("حذف گردید"); }, 6},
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

std::vector<Work> allWorks() {
    std::vector<Work> all(std::begin(works), std::end(works));
    all.insert(all.end(), worksOfTrades().begin(), worksOfTrades().end());
    return all;
}

Work workNamed(const QString& name) {
    for (const Work& work : allWorks())
        if (name == QLatin1String(work.name)) return work;
    throw std::runtime_error("no such work");
}

template <typename Function>
Function* inLibrary(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_DEFAULT, name));
}

// After the work it says how many calls there were.
TEST(WriteVictim, DISABLED_Victim) {
    const Work work = workNamed(qEnvironmentVariable(workVariable));
    Bookkeeper::works({.folder = qEnvironmentVariable(folderVariable)}, [&](Bookkeeper& she) {
        isInFirstYear(she);
        work.leadsTo(she);
        she.looks([] { inLibrary<void(long)>("endAtWrite")(qEnvironmentVariableIntValue(lastVariable)); });
        work.writes(she);
        she.looks([] {
            std::printf("writes: %ld\n", inLibrary<long()>("writesSoFar")());
            std::fflush(stdout);
            std::_Exit(0);  // the program's own end isn't part of the work
        });
    });
}

// The number of calls; -1: it was ended at the last one.
int play(const Work& work, const QString& folder, int lastWrite) {
    QProcess victim;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LD_PRELOAD", SUITE_BUILD_DIR "/test-libraries/LastWrite.so");
    environment.insert("TMPDIR", QFileInfo(folder).path());  // what it can't clear away goes with that
    environment.insert(folderVariable, folder);
    environment.insert(workVariable, work.name);
    environment.insert(lastVariable, QString::number(lastWrite));
    victim.setProcessEnvironment(environment);
    victim.setProcessChannelMode(QProcess::MergedChannels);
    victim.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_filter=WriteVictim.DISABLED_Victim", "--gtest_also_run_disabled_tests"});
    victim.waitForFinished(120'000);
    if (victim.exitStatus() == QProcess::CrashExit) return -1;
    const QByteArray said = victim.readAll();
    const auto count = QRegularExpression("writes: ([0-9]+)").match(said);
    if (!count.hasMatch()) throw std::runtime_error(said.toStdString());
    return count.captured(1).toInt();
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
        for (int column = 0; column < sqlite3_column_count(query); ++column)
            cells << QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(query, column)));
        rows << cells.join(" | ");
    }
    sqlite3_finalize(query);
    return rows;
}

// A piece that no document has keeps the name of who nearly bought it.
constexpr char ofPieces[] = "SerialNo, MaterialCode, FactorNumK, FlagSale, FactorNumF, FlagSaleBF, FactorNumBF";

Content contentOf(const QString& folder) {
    static const QRegularExpression time("\\b[0-9]{1,2}:[0-9]{2}(:[0-9]{2})?\\b");
    const QDir databases(folder + "/databases");
    Content content;
    for (const QString& name : databases.entryList({"*_data.mdf"}, QDir::Files)) {
        sqlite3* opened = nullptr;
        sqlite3_open_v2(databases.filePath(name).toUtf8(), &opened, SQLITE_OPEN_READWRITE, nullptr);
        const std::unique_ptr<sqlite3, decltype(&sqlite3_close)> file(opened, sqlite3_close);
        for (const QString& table : rowsOf(opened, "Select name From sqlite_master Where type='table'")) {
            if (table == u"FormInf" || table.startsWith("sqlite_") ||
                (table.startsWith("server_") && table != u"server_catalogs"))
                continue;
            const QString columns = table == u"server_catalogs" ? "name, file" : table == u"Serial" ? ofPieces : "*";
            QStringList rows = rowsOf(opened, sql("Select %c From %i", columns, table)).replaceInStrings(time, "time");
            rows.sort();
            content[name + ' ' + table] = rows;
        }
    }
    content["files"] = databases.entryList(QDir::Files, QDir::Name).filter(QRegularExpression("^(?!.*-(wal|shm)$)"));
    return content;
}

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
        std::ranges::set_difference(before, after, std::back_inserter(gone));
        std::ranges::set_difference(after, before, std::back_inserter(added));
        for (const QString& row : gone.mid(0, 2)) text += "\n    - " + row.left(300);
        for (const QString& row : added.mid(0, 2)) text += "\n    + " + row.left(300);
    }
    return text;
}

void copyFolder(const QString& from, const QString& to) {
    QDir(to).removeRecursively();
    ASSERT_EQ(QProcess::execute("cp", {"-r", from, to}), 0);
}

Content afterNextStart(const QString& folder, QStringList& reminders) {
    Bookkeeper::works({folder}, [&](Bookkeeper& she) {
        isInFirstYear(she);
        she.books("Update Vam Set MonVam=0");  // what payroll proposes, anew each time
        reminders = she.books("Select Sharh From Warning Where Tik=0");
    });
    return contentOf(folder);
}

// Every call, every call of a share, or some of them.
bool isTried(int write, int writes, int sample) {
    const QStringList share = qEnvironmentVariable("SUITE_EVERY_WRITE").split(u'/');
    if (share.first().isEmpty()) return write % std::max(1, writes / sample) == 0;
    return share.size() < 2 || write % share[1].toInt() == share[0].toInt() % share[1].toInt();
}

class EveryWrite : public testing::TestWithParam<Work> {};

TEST_P(EveryWrite, LeavesAllAsBeforeOrAsAfterOrAReminder) {
    const Work& work = GetParam();
    if (work.sample == 0 && qEnvironmentVariableIsEmpty("SUITE_EVERY_WRITE")) GTEST_SKIP() << "only by hand";
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer's library must be loaded first";
#endif
    const QTemporaryDir place;
    const QString start = place.filePath("start"), tried = place.filePath("tried");
    QDir().mkpath(start);
    if (work.needsOptions) Bookkeeper::works({start}, switchesTradesOn);
    Bookkeeper::works({start}, work.before);
    QStringList reminders;
    copyFolder(start, tried);
    const Content before = afterNextStart(tried, reminders);
    copyFolder(start, tried);
    const int writes = play(work, tried, 0);
    ASSERT_GT(writes, 0);
    const Content after = afterNextStart(tried, reminders);
    ASSERT_TRUE(work.endsAtStart || differences(before, after) != "");
    EXPECT_EQ(reminders, QStringList());

    std::map<QString, QStringList> others;  // by what differs
    int unchanged = 0, done = 0;
    for (int write = 1; write <= writes && !HasFatalFailure(); ++write) {
        if (!isTried(write, writes, work.sample)) continue;
        copyFolder(start, tried);
        if (play(work, tried, write) >= 0) continue;  // fewer calls this time
        const Content found = afterNextStart(tried, reminders);
        const QString fromBefore = differences(before, found), fromAfter = differences(after, found);
        if (fromBefore.isEmpty())
            ++unchanged;
        else if (fromAfter.isEmpty())
            ++done;
        else
            others["reminders: " + reminders.join(", ") + "\n from before:" + fromBefore + "\n from after:" + fromAfter]
                << QString::number(write);
        EXPECT_TRUE(fromBefore.isEmpty() || fromAfter.isEmpty() || !reminders.isEmpty())
            << "call " << write << " of " << writes;
    }
    std::printf("%s, %d calls: %d as before, %d as after\n", work.name, writes, unchanged, done);
    for (const auto& [what, calls] : others)
        std::printf("%s: call %s: %s\n", work.name, qPrintable(calls.join(u' ')), qPrintable(what));
}

INSTANTIATE_TEST_SUITE_P(Of, EveryWrite, testing::ValuesIn(allWorks()),
                         [](const auto& work) { return work.param.name; });

}  // namespace
