// Whoever knows the program types ahead of it. On a machine that is slow wherever it can be, and from a far desktop
// whose line stops now and then, each key still reaches the window that it was meant for, and no question is answered
// before it was seen. Under Xvfb; without it this is skipped.
#include "catalog/OwnQueries.h"
#include "dialogs/BackgroundWait.h"
#include "dialogs/keyboard/InputHold.h"
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "forms/frame/FormFrame.h"
#include "sqlserver/BatchWatcher.h"
#include "support/WholeProgram.h"
#include "support/XScreen.h"
#include "support/network/NetworkOffice.h"

#include <QApplication>
#include <QThread>
#include <QTimer>

#include <gtest/gtest.h>

#include <thread>

namespace {

// Types real keys from a second thread, over its own X connection, while SlowMachine puts the
// interface thread to sleep as windows open, paint and become active. Two DISABLED_ tests hold the
// scenarios, one fixed and one drawn by Dice through FarDesk, which notes the rows that it expects
// in the books. The typist reaches the interface only through asks(), which needs the loop of
// exec(), and his last call ends that loop. The two tests at the end start the scenarios under an
// X server.
struct Shop {
    explicit Shop(const QString& folder = {}) : program(folder) {
        chooseLanguage(programLanguages()[1]);
        // There is none that would give the keyboard to a new window.
        QObject::connect(&manager, &QTimer::timeout, [] {
            if (!QApplication::activePopupWidget()) activateTopWindow();
        });
        manager.start(30);
        program.openCompany();
        // The sums expected later rest on these prices, 200, 90 and 80, and the sale of 5000
        // exceeds the 1000 in stock. The last statement selects the items that the first one
        // inserts.
        for (
            const char* statement :
            {"Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','phone','pcs',1,200,'10'),"
             "('100002','lamp, blue','pcs',1,90,'10'),('100003','lamp, red','pcs',1,80,'10')",
             "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103050','Reza','103')",
             "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,Fi,Price,FactorDate) "
             "Select 1405,1,114,'101',MaterialCode,1000,1000,1,1000,'1405/01/01' From Material Where ParentCode='10'"})
            companyQuery().RunSQL(statement);
    }

    WholeProgram program;
    QTimer manager;
};

// Windows take long to open, to be painted and to take the first key, and so do saves.
class SlowMachine : public QObject {
public:
    // Comes after Shop in both tests, so the stock that Shop inserts isn't slowed. The prefix also
    // matches batches into FactorRow.
    SlowMachine() {
        qApp->installEventFilter(this);
        sqlserver::batchWatcher = [](const QString& batch) {
            if (batch.startsWith(u"Insert Into Factor")) QThread::msleep(delayMs);
        };
    }
    ~SlowMachine() override { sqlserver::batchWatcher = {}; }

    // Tells only whether keys still arrive: Qt can offer one press to several objects, and each
    // offer counts. Touched in the interface thread alone, so it needs no lock.
    int keys = 0;  // that have come so far

private:
    static constexpr int delayMs = 300;

    bool eventFilter(QObject* watched, QEvent* event) override {
        keys += event->type() == QEvent::KeyPress;
        const auto* window = qobject_cast<QWidget*>(watched);
        if (!window || (window->windowType() != Qt::Window && window->windowType() != Qt::Dialog)) return false;
        // Sleeps shortly after the activation, not within it, so the window is already active
        // while its first keys pile up.
        if (event->type() == QEvent::WindowActivate) QTimer::singleShot(20, this, [] { QThread::msleep(delayMs); });
        if (event->type() == QEvent::Show) m_unpainted = window;
        const bool isPainted = event->type() == QEvent::UpdateRequest && m_unpainted == window;
        if (event->type() == QEvent::Show || isPainted) QThread::msleep(delayMs);
        if (isPainted) m_unpainted = nullptr;
        return false;
    }

    const QWidget* m_unpainted = nullptr;
};

// Runs look in the interface thread and waits for it, so look may use the caller's locals. From
// the interface thread itself it would block for good. A failed ASSERT leaves only look, and the
// typist goes on.
void asks(const std::function<void()>& look) {
    QMetaObject::invokeMethod(qApp, look, Qt::BlockingQueuedConnection);
}

// Wants four looks in a row without a new key or a hold. The first can't count, as before starts
// at -1, so it takes at least five looks of 400 ms, 2 seconds.
void waitUntilCalm(const SlowMachine& machine) {
    bool isWaiting = false;  // behind its box
    for (int calm = 0, before = -1, now = 0; calm < 4; before = now) {
        QThread::msleep(400);
        asks([&] {
            now = machine.keys;
            isWaiting = InputHold::isAny();
        });
        calm = now == before && !isWaiting ? calm + 1 : 0;
    }
}

// Types at his own pace, in a thread of his own.
class HastyTypist {
public:
    explicit HastyTypist(std::function<int()> pauseMs = [] { return 40; }) : m_pauseMs(std::move(pauseMs)) {
        const uint32_t off = XCB_AUTO_REPEAT_MODE_OFF;  // a busy server would take a key for one that is held
        xcb_change_keyboard_control(m_line, XCB_KB_AUTO_REPEAT_MODE, &off);
    }
    ~HastyTypist() { xcb_disconnect(m_line); }

    // A word from m_names is one stroke, other text is typed letter by letter: 100001 makes six
    // strokes, Ctrl+F one with 37 held. Case is ignored, and each letter has to occur in
    // m_letters.
    void types(const QString& keys) {
        for (const QString& key : keys.split(' ')) {
            const QString last = key.section('+', -1);
            const uint8_t held = key.startsWith("Ctrl+") ? 37 : key.startsWith("Shift+") ? 50 : 0;
            if (const auto named = m_names.find(last); named != m_names.end())
                strike(named->second, held);
            else
                for (const QChar letter : last) strike(uint8_t(10 + m_letters.indexOf(letter.toLower())), held);
        }
    }

private:
    void strike(uint8_t key, uint8_t held) {
        if (held) inputOnX(m_line, XCB_KEY_PRESS, held);
        for (const int type : {XCB_KEY_PRESS, XCB_KEY_RELEASE}) inputOnX(m_line, type, key);
        if (held) inputOnX(m_line, XCB_KEY_RELEASE, held);
        xcb_flush(m_line);
        QThread::msleep(unsigned(m_pauseMs()));
    }

    const std::function<int()> m_pauseMs;
    const std::map<QString, uint8_t> m_names{{"Enter", 36}, {"Esc", 9}, {"Down", 116}, {"Del", 119}, {"End", 115}};
    // Index plus 10 is the key code: q stands at 14 and gives 24. The # signs only keep the
    // places.
    const QString m_letters = "1234567890-=##qwertyuiop[]##asdfghjkl;'`##zxcvbnm";  // as they lie, from place 10 on
    xcb_connection_t* m_line = xcb_connect(nullptr, nullptr);
};

TEST(TypedAhead, DISABLED_OnASlowMachine) {
    const Shop shop;
    SlowMachine machine;
    std::thread user([&] {
        HastyTypist he;
        const auto waits = [&] { waitUntilCalm(machine); };
        he.types(
            "Ctrl+F Enter Enter 100001 Enter 4 Enter Enter Enter lamp Enter Down Enter 5 Enter Enter Enter Ctrl+S");
        // The y and Enter follow Shift+Del before its question can be seen, so they must not
        // answer it.
        he.types("Ctrl+N Enter Enter 100002 Enter 2 Enter Enter Enter Ctrl+S Ctrl+P Esc Shift+Del y Enter");
        waits();
        // The question still has to stand, which shows that the early y was dropped. The n then
        // keeps the second sale, which the last query finds again.
        asks([] {
            const auto message = messageOnTop();
            EXPECT_TRUE(message && message->isQuestion) << wordsIn(topWindow()).toStdString();
        });
        he.types("n");
        waits();
        he.types("Esc Ctrl+D 103050 Enter Enter Enter 5000 Enter Enter Ctrl+S");
        waits();
        he.types("103001 Enter");  // pays next
        waits();
        he.types("y");
        waits();
        asks([] {
            auto* window = dynamic_cast<FormFrame*>(&topWindow());
            ASSERT_TRUE(window) << wordsIn(topWindow()).toStdString();
            EXPECT_EQ(window->FormInfo.GetValue(u"Master.SubjectName"),
                      inBooks("Select SubjectName From Subject Where SubjectCode='103001'").value(0));
        });
        he.types("Esc y");
        waits();
        // 4 * 200 = 800, 5 * 80 = 400, 2 * 90 = 180. The receipt has no item, and its numbers
        // begin at 1 apart from those of the sales.
        asks([] {
            EXPECT_EQ(inBooks("Select FactorNum,SubjectCode,MaterialCode,FCount,Price From FactorRow Where AType<>114 "
                              "Order By FacCode")
                          .join('\n')
                          .toStdString(),
                      "1 | 103001 | 100001 | 4 | 800\n1 | 103001 | 100003 | 5 | 400\n2 | 103001 | 100002 | 2 | 180\n"
                      "1 | 103050 |  | 0 | 5000");
        });
        asks([] { QCoreApplication::exit(); });
    });
    QApplication::exec();
    user.join();
}

// Sales, receipts and corrections, each typed to its end without a look.
class FarDesk {
public:
    FarDesk(const SlowMachine& machine, Dice& dice) : m_machine(machine), m_dice(dice) {}

    // About 70 of 100 papers are sales. Once there is one, a quarter of them correct the last one;
    // of the rest 30% ask for too much. The last wait lets the keys be worked off before the books
    // are compared.
    QStringList works(int papers) {
        for (; papers > 0; --papers) {
            const bool isSale = m_dice.percent(70);
            if (isSale && m_lastSale >= 0 && m_dice.percent(25))
                corrects();
            else if (isSale && m_dice.percent(30))
                sellsMoreThanThereIs();
            else
                writes(isSale);
        }
        waitUntilCalm(m_machine);
        return m_rows;
    }

private:
    QString anyNumber() { return QString::number(m_dice.between(1, 40)); }

    // In the window that he has left open, or in its own.
    void types(bool isSale, const QString& keys, bool staysOpen) {
        // m_open is the key that opened the window still standing, or empty. A sale begins with
        // Ctrl+F if none is open, Ctrl+N in an open sale and Esc Ctrl+F out of a receipt.
        const QString window = isSale ? "Ctrl+F" : "Ctrl+D", before = std::exchange(m_open, staysOpen ? window : "");
        const QString opening = before.isEmpty() ? window : before == window ? "Ctrl+N" : "Esc " + window;
        m_hands.types(opening + keys + (staysOpen ? " Ctrl+S" : " Ctrl+S Esc"));
    }

    // Adds a line to rows for each item, in the form of the query that is compared later. Only the
    // last item gets lastNumber, which lets the caller go beyond the stock.
    QString typesSale(const QString& party, const QString& lastNumber, QStringList& rows) {
        QString keys = ' ' + party + " Enter Enter";
        for (int left = m_dice.between(1, 4); left > 0; --left) {
            const QString item = "10000" + QString::number(m_dice.between(1, 3));
            const QString number = left > 1 ? anyNumber() : lastNumber;
            keys += ' ' + item + " Enter " + number + " Enter Enter Enter";
            rows << party + " | " + item + " | " + number;
        }
        return keys;
    }

    void writes(bool isSale) {
        const QString party = m_dice.oneOf(QStringList{"103001", "103050"}), number = anyNumber();
        QStringList rows{party + " |  | " + number};
        QString keys = ' ' + party + " Enter Enter Enter " + number + " Enter Enter";
        if (isSale) {
            rows.clear();
            keys = typesSale(party, number, rows);
            m_lastSale = m_rows.size();
        }
        m_rows << rows;
        types(isSale, keys, m_dice.percent(40));
    }

    void corrects() {
        const QString number = anyNumber();
        if (!std::exchange(m_open, "").isEmpty()) m_hands.types("Esc");
        types(true, " Ctrl+End Enter Enter Enter " + number + " Enter Enter Enter", false);
        // With 12, "103050 | 100002 | 7" becomes "103050 | 100002 | 12"; the index holds because
        // rows are only appended.
        m_rows[m_lastSale] = m_rows[m_lastSale].section('|', 0, 1) + "| " + number;
    }

    // A question stops him. He finds it, and gives that paper up.
    void sellsMoreThanThereIs() {
        QStringList lost;
        types(true, typesSale("103050", "5000", lost), false);
        waitUntilCalm(m_machine);
        asks([] { EXPECT_TRUE(messageOnTop()) << wordsIn(topWindow()).toStdString(); });
        for (const char* answer : {"n", "Esc", "y"}) {
            m_hands.types(answer);
            waitUntilCalm(m_machine);
        }
    }

    const SlowMachine& m_machine;
    Dice& m_dice;
    int m_heap = 0;  // keys that the line still brings at once
    // Asked after each stroke. A heap of 4 gives 0 three times, then a pause of up to 900 ms and
    // the size of the next heap.
    HastyTypist m_hands{[this] {
        if (--m_heap > 0) return 0;
        m_heap = m_dice.between(4, 16);
        return m_dice.oneOf(QList{0, 40, 200, 500, 900});
    }};
    QString m_open;
    QStringList m_rows;
    qsizetype m_lastSale = -1;  // its first row
};

TEST(TypedAhead, DISABLED_ByChance) {
    Dice dice{unsigned(wanted("SUITE_FAR_SEED", 1))};
    std::optional<NetworkOffice> office;
    if (dice.percent(50)) office.emplace();
    const Shop shop(office ? office->newInstallation() : QString());
    if (office && office->standIn()) office->standIn()->answerLate({}, 15);
    EscEndsReading::patienceMs = 200;  // else its box, which keeps the keys, would want a far slower server
    const SlowMachine machine;
    std::thread user([&] {
        QStringList typed = FarDesk(machine, dice).works(wanted("SUITE_FAR_PAPERS", 4));
        // Sales are compared by pieces, receipts by price, as FarDesk notes them; the order
        // doesn't matter.
        asks([&] {
            QStringList found = inBooks(
                "Select SubjectCode,MaterialCode,Case AType When 9 Then FCount Else Price End From FactorRow "
                "Where AType<>114");
            for (QStringList* rows : {&typed, &found}) rows->sort();
            EXPECT_EQ(found.join('\n').toStdString(), typed.join('\n').toStdString());
            QCoreApplication::exit();
        });
    });
    QApplication::exec();
    user.join();
}

TEST(TypedAhead, ReachesTheWindowsOfASlowMachine) {
    if (!hasXServer()) GTEST_SKIP() << "Xvfb isn't installed";
    const RunUnderX run = runUnderX("TypedAhead.DISABLED_OnASlowMachine", "1366x768", 200'000);
    // The report is read too, since a name that matches no test would also end well, with 0 tests
    // passed.
    EXPECT_TRUE(run.isWell && run.report.contains("[  PASSED  ] 1 test")) << run.report.data();
}

TEST(TypedAhead, ReachesTheWindowsFromAFarDesktop) {
    if (!hasXServer()) GTEST_SKIP() << "Xvfb isn't installed";
    const int patience = 60'000 + 30'000 * wanted("SUITE_FAR_PAPERS", 4);
    const RunUnderX run = runUnderX("TypedAhead.DISABLED_ByChance", "1366x768", patience);
    EXPECT_TRUE(run.isWell && run.report.contains("[  PASSED  ] 1 test")) << run.report.data();
}

}  // namespace
