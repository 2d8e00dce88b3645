// Three people's day on one data folder, a program each: papers of all kinds in random order, one till's window open
// throughout, kills, midnight, another rate of VAT. Afterwards the reminders are followed, and one person enters the
// same papers in the order of their saves: the books must be the same. Longer days: tests/README.md.
#include "admin/users/Users.h"
#include "dialogs/MessageWindow.h"
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "monkey/Audit.h"
#include "session/Session.h"
#include "shell/company/Companies.h"
#include "support/QtPrinters.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>
#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QThread>

namespace {

constexpr char shopVariable[] = "SUITE_DAY_FOLDER", personVariable[] = "SUITE_DAY_PERSON";
constexpr int people = 3, longestWait = 5000;  // ms
const QDate firstDay(2026, 4, 20);             // 1405/01/31
const char* till = "SaleInvoice";

// What the wall shows: a day, and whether the shop closes.
struct WallClock {
    QDate day = firstDay;
    bool isClosing = false;
};

WallClock readWallClock(const QString& folder) {
    QFile file(folder + "/clock");
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QStringList words = QString::fromUtf8(file.readAll()).split(' ');
    return {QDate::fromString(words[0], Qt::ISODate), words.value(1) == "closing"};
}

void setWallClock(const QString& folder, const WallClock& clock) {
    QFile file(folder + "/clock.new");
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write((clock.day.toString(Qt::ISODate) + (clock.isClosing ? " closing" : "")).toUtf8());
    file.close();
    ASSERT_EQ(std::rename(qPrintable(folder + "/clock.new"), qPrintable(folder + "/clock")), 0);
}

// While the program was ready to go on, but others had the processors: that is no wait for a colleague.
qint64 withheldMs() {
    QFile file("/proc/self/schedstat");
    return file.open(QIODevice::ReadOnly) ? file.readAll().split(' ').value(1).toLongLong() / 1'000'000 : 0;
}

int userOf(int person) {
    return WholeProgram::owner + person;
}

QString dateOf(QDate day) {
    return dateText(shamsiDay(day));
}

// A paper as somebody entered it. It stands in his diary before it is saved; the line behind it has its id, or 0 where
// it was refused, or the program died too early.
struct EnteredPaper {
    QString form, date, vat;
    int newestBefore = 0;  // id of the shop's newest paper when this one was begun
    QStringList texts;
    int id = 0;
};

class Diary {
public:
    Diary(const QString& folder, int person) : m_file(QString("%1/diary-%2").arg(folder).arg(person)) {}

    std::vector<EnteredPaper> papers() const {
        std::vector<EnteredPaper> all;
        QFile file(m_file);
        if (!file.open(QIODevice::ReadOnly)) return all;
        for (const QString& line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts)) {
            const QStringList words = line.split('\t');
            if (words[0] == "id")
                all.back().id = words[1].toInt();
            else
                all.push_back({words[0], words[1], words[2], words[3].toInt(), words.mid(4)});
        }
        return all;
    }
    void note(const EnteredPaper& paper) {
        append(QStringList{paper.form, paper.date, paper.vat, QString::number(paper.newestBefore)} + paper.texts);
    }

    void noteId(Bookkeeper& she, int user) {
        int known = 0;
        for (const EnteredPaper& paper : papers()) known = std::max(known, paper.id);
        const int last =
            she.books(QString("Select IsNull(Max(FactorId),0) From Factor Where UserId=%1").arg(user)).value(0).toInt();
        if (last > known) append({"id", QString::number(last)});
    }

private:
    void append(const QStringList& words) {
        QFile file(m_file);
        ASSERT_TRUE(file.open(QIODevice::Append) && file.write((words.join('\t') + '\n').toUtf8()) > 0);
    }

    QString m_file;
};

// Those of whom the books tell who saved them.
QStringList papersOfShop(Bookkeeper& she) {
    const QStringList own = she.books("Select Name From VOK.dbo.Objects Where BaseTable='Factor'");
    QStringList forms = documentForms(she);
    forms.removeIf([&](const QString& form) { return !own.contains(form); });
    return forms;
}

QString vatOfBooks(Bookkeeper& she) {
    return she.books("Select DicValue From Dictionary Where DicName='VatPercent'").value(0);
}

// A count is compared with the stock when its save begins, and comes before what colleagues save from then on. The
// order of saves doesn't tell which papers that were, so nobody else saves meanwhile.
class SaveTurn {
public:
    SaveTurn(const QString& folder, const QString& form)
        : m_file(open(qPrintable(folder + "/turn"), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
        flock(m_file, form == "StockCount" ? LOCK_EX : LOCK_SH);
    }
    ~SaveTurn() { close(m_file); }
    SaveTurn(const SaveTurn&) = delete;
    SaveTurn& operator=(const SaveTurn&) = delete;

private:
    const int m_file;
};

int newestPaper(Bookkeeper& she) {
    return she.books("Select IsNull(Max(FactorId),0) From Factor").value(0).toInt();
}

class Person {
public:
    Person(Bookkeeper& bookkeeper, const QString& folder, int number)
        : she(bookkeeper), m_folder(folder), m_diary(folder, number), m_user(userOf(number)), m_isTill(number == 0) {}

    void works() {
        const QStringList forms = papersOfShop(she);
        m_diary.noteId(she, m_user);  // of the paper that the program died with
        she.looks([&] { workOn(dateOf(dayOnWall())); });
        for (;;) {
            const WallClock clock = readWallClock(m_folder);
            if (clock.isClosing) break;
            const QString form = m_isTill ? till : forms[QRandomGenerator::global()->bounded(forms.size())];
            goesOnOn(clock.day);
            begins(form);
            enters(form);
            if (!m_isTill) leavesTo(she);
        }
        leavesTo(she);
    }

private:
    // The first key of a new day asks; nothing is begun yet.
    void goesOnOn(QDate day) {
        static QDate shown;
        bool isNew = false;
        she.isIn({}).looks([&] {
            isNew = dayOnWall() != day;
            shown = day;
            dayOnWall = [] { return shown; };
        });
        if (!isNew) return;
        she.presses("Home");
        for (bool isAsked = false; !isAsked; QThread::msleep(20))
            she.looks([&] { isAsked = dynamic_cast<MessageWindow*>(&topWindow()); });
        she.reads(dateOf(day)).presses("Y");
        QThread::msleep(100);  // until that key has reached its window
        answers(she);
    }

    void begins(const QString& form) {
        bool isOpen = false;
        she.looks([&] { isOpen = documentOnTop(); });
        if (isOpen)
            she.presses("Ctrl+N");
        else
            opensForm(she, form);
        answers(she);
        while (!isOpen) she.looks([&] { isOpen = documentOnTop(); });  // others may keep it waiting
    }

    void enters(const QString& form) {
        const QString vatBefore = vatOfBooks(she);
        const int newestBefore = newestPaper(she);
        EnteredPaper paper{form, {}, vatBefore, newestBefore, writesPaper(she)};
        if (givesUp()) return;
        she.looks([&] {
            DocumentWindow* window = documentOnTop();
            if (!window) return;
            paper.date = window->FormInfo.GetValue(u"Master.FactorDate");
            if (const QString own = window->FormInfo.GetValue(u"Master.ArzeshAfzoode"); !own.isEmpty()) paper.vat = own;
        });
        const SaveTurn turn(m_folder, form);
        m_diary.note(paper);
        std::printf("saving\n");
        std::fflush(stdout);
        QElapsedTimer clock;
        clock.start();
        const qint64 withheldBefore = withheldMs();
        she.isIn({}).presses("Ctrl+S");
        const qint64 waited = clock.elapsed() - (withheldMs() - withheldBefore);
        const QStringList told = answers(she);
        EXPECT_LT(waited, longestWait) << form.toStdString();
        for (const QString& text : told)
            for (const char* word : {"Another user", "took too long"})
                EXPECT_FALSE(text.contains(word)) << form.toStdString() << ": " << text.toStdString();
        m_diary.noteId(she, m_user);
        std::printf("saved %s %lld ms %s\n", qPrintable(form), waited, qPrintable(told.join('/').simplified()));
        std::fflush(stdout);
    }

    // Some kinds go on with what isn't there yet: then a list to choose from is open.
    bool givesUp() {
        for (bool isBack = false, wasAway = false;; wasAway = true) {
            she.looks([&] { isBack = documentOnTop(); });
            if (isBack) return wasAway;
            she.isIn({}).presses("Esc");
            answers(she);
        }
    }

    Bookkeeper& she;
    const QString m_folder;
    Diary m_diary;
    const int m_user;
    const bool m_isTill;
};

TEST(OfficePerson, DISABLED_Works) {
    const QString folder = qEnvironmentVariable(shopVariable);
    const int number = qEnvironmentVariableIntValue(personVariable);
    static const QDate day = readWallClock(folder).day;
    dayOnWall = [] { return day; };
    Bookkeeper::works({.folder = folder, .user = userOf(number), .language = 2},
                      [&](Bookkeeper& she) { Person(she, folder, number).works(); });
}

struct PersonsProgram {
    QProcess process;
    QByteArray said;
    int saves = 0;
    bool isSaving = false;

    void start(const QString& folder, int person) {
        isSaving = false;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(shopVariable, folder);
        environment.insert(personVariable, QString::number(person));
        environment.insert("TMPDIR", QFileInfo(folder).path());  // what it can't clear away goes with that
        process.setProcessEnvironment(environment);
        process.setProcessChannelMode(QProcess::MergedChannels);
        process.start(QCoreApplication::applicationFilePath(),
                      {"--gtest_filter=OfficePerson.DISABLED_Works", "--gtest_also_run_disabled_tests"});
    }
    void listen() {
        process.waitForReadyRead(1);
        while (process.canReadLine()) {
            const QByteArray line = process.readLine();
            said += line;
            isSaving = line == "saving\n";
            saves += line.startsWith("saved");
            if (line.contains("Failure")) ADD_FAILURE() << line.data() << process.readAll().data();
        }
    }
};

int ofDay(const char* name, int otherwise) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : otherwise;
}

void opensShop(Bookkeeper& she, const char* kind) {
    hasAllKindsOfBusiness(she);
    she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='SoftwareKind'").arg(kind));
    she.books("Update Dictionary Set DicValue='10' Where DicName='VatPercent'");
    // Goods for a customer bring it, also where that paper is refused or cut off, and so isn't entered again.
    she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('999','with customers')");
    she.looks([] {
        for (int person = 1; person < people; ++person) {
            User user = readUser(0);
            user.name = QString("person%1").arg(person);
            user.newPassword = "s3cret78";
            user.rights = readUser(WholeProgram::owner).rights;
            ASSERT_EQ(saveUser(user), userOf(person));
        }
    });
}

void setVat(const QString& folder, const char* percent) {
    Bookkeeper::works({.folder = folder}, [&](Bookkeeper& she) {
        she.isInMainWindow().books(
            QString("Update Dictionary Set DicValue='%1' Where DicName='VatPercent'").arg(percent));
    });
}

// A document without its voucher is opened and saved again, as the reminder says.
void followsReminders(Bookkeeper& she) {
    for (const QString& open : she.books(
             "Select w.FactorId,o.Name From Warning w Join Factor f On f.FactorId=w.FactorId Join VOK.dbo.Objects o On "
             "o.Model=1 And o.Type In (11,19) And o.SType=f.SType And o.AType=f.AType And o.VType=f.VType "
             "Where w.Tik=0 Order By w.FactorId,o.ObjectID Desc")) {
        const QStringList paper = open.split(" | ");
        if (she.books("Select Sharh From Warning Where Tik=0 And FactorId=" + paper[0]).isEmpty()) continue;
        opensForm(she, paper[1]);
        answers(she);
        she.isIn({}).presses("Ctrl+End");
        for (bool isThere = false; !isThere;) {
            she.looks([&] { isThere = documentOnTop()->FormInfo.GetValue(u"Master.FactorId") == paper[0]; });
            if (!isThere) she.presses("Ctrl+PgUp");
        }
        she.isIn({}).presses("Ctrl+S");
        answers(she);
        leavesTo(she);
    }
    EXPECT_EQ(she.books("Select Sharh From Warning Where Tik=0"), QStringList());
}

// A return has the VAT of its goods' last sale, as it was when they were typed. If a colleague has saved a sale at
// another rate since, whoever enters both papers one behind the other types the rate that the return had.
void takesRateOfThen(Bookkeeper& she, const QString& vat) {
    const QString place = "Master.ArzeshAfzoode";
    QString now;
    she.looks([&] { now = documentOnTop()->FormInfo.GetValue(place); });
    if (now.isEmpty() || now == vat) return;
    she.isIn({}).clicks(place).enters({vat});
    answers(she);
}

// Which of a day's vouchers took a paper depends on when it was posted, and what a supervisor posts counts as seen.
QStringList contentOfDay(Bookkeeper& she, const QStringList& faultsBefore) {
    static const QRegularExpression ofVoucher(" ¦ (SanadNum|SanadOrder|SanadNumC|iddos)=[^¦]*(?= ¦|$)");
    QStringList content;
    she.looks([&] {
        QStringList faults = faultsOfBooks();
        faults.removeIf([&](const QString& fault) { return faultsBefore.contains(fault); });
        EXPECT_EQ(faults.join('\n').toStdString(), "");
        content = contentOfBooks().replaceInStrings(ofVoucher, "");
    });
    content.sort();
    return content;
}

class OfficeDay : public testing::TestWithParam<const char*> {};

TEST_P(OfficeDay, LeavesTheBooksOfOnePersonWhoEnteredTheSamePapers) {
    const int wanted = ofDay("SUITE_DAY_PAPERS", 12), kills = ofDay("SUITE_DAY_KILLS", 3);
    const QTemporaryDir place;
    const QString folder = place.filePath("shop"), alone = place.filePath("alone");
    QStringList faultsBefore;  // of the stock, which no document brought
    for (const QString& each : {folder, alone})
        Bookkeeper::works({.folder = each, .language = 2}, [&](Bookkeeper& she) {
            opensShop(she, GetParam());
            she.looks([&] {
                noteGroups();
                faultsBefore = faultsOfBooks();
            });
        });
    setWallClock(folder, {});
    PersonsProgram programs[people];
    for (int person = 0; person < people; ++person) programs[person].start(folder, person);
    const auto saves = [&] {
        int all = 0;
        for (PersonsProgram& each : programs) {
            each.listen();
            all += each.saves;
        }
        return all;
    };
    for (int killed = 0, day = 0; !HasFailure() && saves() < wanted;) {
        if (saves() * 2 >= wanted && day == 0) {
            setVat(folder, "12");
            setWallClock(folder, {firstDay.addDays(++day)});
        }
        const int person = QRandomGenerator::global()->bounded(people);
        PersonsProgram& victim = programs[person];
        if (killed * wanted >= kills * (saves() + 1) || !victim.isSaving) continue;
        QThread::msleep(QRandomGenerator::global()->bounded(150));
        victim.process.kill();
        victim.process.waitForFinished();
        victim.listen();
        victim.start(folder, person);
        ++killed;
    }
    setWallClock(folder, {firstDay.addDays(1), true});
    for (PersonsProgram& each : programs) {
        const bool isWell = each.process.waitForFinished(-1) && each.process.exitCode() == 0;
        EXPECT_TRUE(isWell) << each.said.data() << each.process.readAll().data();
    }
    if (HasFailure()) return;

    std::vector<EnteredPaper> papers;
    QStringList together, byOne;
    Bookkeeper::works({.folder = folder, .language = 2}, [&](Bookkeeper& she) {
        she.isInMainWindow();
        for (int person = 0; person < people; ++person) {
            Diary diary(folder, person);
            diary.noteId(she, userOf(person));
            for (const EnteredPaper& paper : diary.papers())
                if (paper.id != 0) papers.push_back(paper);
        }
        followsReminders(she);
        together = contentOfDay(she, faultsBefore);
        EXPECT_EQ(she.books("Select Count(*) From Factor").value(0).toInt(), int(papers.size()));
    });
    std::ranges::sort(papers, {}, &EnteredPaper::id);
    Bookkeeper::works({.folder = alone, .language = 2}, [&](Bookkeeper& she) {
        she.isInMainWindow();
        int saved = 0, newest = 0;
        for (const EnteredPaper& paper : papers) {
            she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='VatPercent'").arg(paper.vat));
            she.looks([&] { workOn(paper.date); });
            opensForm(she, paper.form);
            writesAgain(she, paper.texts);
            if (newest > paper.newestBefore) takesRateOfThen(she, paper.vat);
            newest = paper.id;
            she.isIn({}).presses("Ctrl+S");
            const QStringList told = answers(she);
            leavesTo(she);
            ASSERT_EQ(she.books("Select Count(*) From Factor").value(0).toInt(), ++saved)
                << paper.form.toStdString() << " was saved in the shop: " << told.join('/').toStdString();
        }
        she.books("Update Dictionary Set DicValue='12' Where DicName='VatPercent'");
        byOne = contentOfDay(she, faultsBefore);
    });
    EXPECT_EQ(differenceOf(byOne, together).toStdString(), "");
    std::printf("%zu papers\n", papers.size());
}

INSTANTIATE_TEST_SUITE_P(, OfficeDay, testing::Values("network", "single"),
                         [](const auto& kind) { return std::string(kind.param); });

}  // namespace
