// Whoever knows the program types ahead of it. On a machine that is slow wherever it can be, each key still reaches the
// window that it was meant for, and no question is answered before it was seen. Under Xvfb; without it this is skipped.
#include "catalog/OwnQueries.h"
#include "driver/AnyPaper.h"
#include "driver/Screen.h"
#include "forms/frame/FormFrame.h"
#include "sqlserver/BatchWatcher.h"
#include "support/WholeProgram.h"
#include "support/XScreen.h"

#include <QApplication>
#include <QThread>
#include <QTimer>

#include <gtest/gtest.h>

#include <thread>

namespace {

// Windows take long to open, to be painted and to take the first key, and so do saves.
class SlowMachine : public QObject {
public:
    SlowMachine() {
        qApp->installEventFilter(this);
        sqlserver::batchWatcher = [](const QString& batch) {
            if (batch.startsWith(u"Insert Into Factor")) QThread::msleep(delayMs);
        };
    }
    ~SlowMachine() override { sqlserver::batchWatcher = {}; }

    int keys = 0;  // that have come so far

private:
    static constexpr int delayMs = 300;

    bool eventFilter(QObject* watched, QEvent* event) override {
        keys += event->type() == QEvent::KeyPress;
        const auto* window = qobject_cast<QWidget*>(watched);
        if (!window || (window->windowType() != Qt::Window && window->windowType() != Qt::Dialog)) return false;
        if (event->type() == QEvent::WindowActivate) QTimer::singleShot(20, this, [] { QThread::msleep(delayMs); });
        if (event->type() == QEvent::Show) m_unpainted = window;
        const bool isPainted = event->type() == QEvent::UpdateRequest && m_unpainted == window;
        if (event->type() == QEvent::Show || isPainted) QThread::msleep(delayMs);
        if (isPainted) m_unpainted = nullptr;
        return false;
    }

    const QWidget* m_unpainted = nullptr;
};

// Types at his own pace, in a thread of his own.
class HastyTypist {
public:
    HastyTypist() {
        const uint32_t off = XCB_AUTO_REPEAT_MODE_OFF;  // a busy server would take a key for one that is held
        xcb_change_keyboard_control(m_line, XCB_KB_AUTO_REPEAT_MODE, &off);
    }
    ~HastyTypist() { xcb_disconnect(m_line); }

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
        QThread::msleep(40);
    }

    const std::map<QString, uint8_t> m_names{{"Enter", 36}, {"Esc", 9}, {"Down", 116}, {"Del", 119}};
    const QString m_letters = "1234567890-=##qwertyuiop[]##asdfghjkl;'`##zxcvbnm";  // as they lie, from place 10 on
    xcb_connection_t* m_line = xcb_connect(nullptr, nullptr);
};

TEST(TypedAhead, DISABLED_OnASlowMachine) {
    WholeProgram program;
    chooseLanguage(programLanguages()[1]);
    QTimer manager;  // there is none that would give the keyboard to a new window
    QObject::connect(&manager, &QTimer::timeout, [] {
        if (!QApplication::activePopupWidget()) activateTopWindow();
    });
    manager.start(30);
    program.openCompany();
    for (
        const char* statement :
        {"Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','phone','pcs',1,200,'10'),"
         "('100002','lamp, blue','pcs',1,90,'10'),('100003','lamp, red','pcs',1,80,'10')",
         "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103050','Reza','103')",
         "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,Fi,Price,FactorDate) "
         "Select 1405,1,114,'101',MaterialCode,1000,1000,1,1000,'1405/01/01' From Material Where ParentCode='10'"})
        companyQuery().RunSQL(statement);

    SlowMachine machine;
    const auto asks = [](const std::function<void()>& look) {
        QMetaObject::invokeMethod(qApp, look, Qt::BlockingQueuedConnection);
    };
    std::thread user([&] {
        HastyTypist he;
        const auto waits = [&] {
            for (int calm = 0, before = -1, now = 0; calm < 4; before = now) {
                QThread::msleep(400);
                asks([&] { now = machine.keys; });
                calm = now == before ? calm + 1 : 0;
            }
        };
        he.types(
            "Ctrl+F Enter Enter 100001 Enter 4 Enter Enter Enter lamp Enter Down Enter 5 Enter Enter Enter Ctrl+S");
        he.types("Ctrl+N Enter Enter 100002 Enter 2 Enter Enter Enter Ctrl+S Ctrl+P Esc Shift+Del y Enter");
        waits();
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

TEST(TypedAhead, ReachesTheWindowsOfASlowMachine) {
    if (!hasXServer()) GTEST_SKIP() << "Xvfb isn't installed";
    const RunUnderX run = runUnderX("TypedAhead.DISABLED_OnASlowMachine", "1366x768", 200'000);
    EXPECT_TRUE(run.isWell && run.report.contains("[  PASSED  ] 1 test")) << run.report.data();
}

}  // namespace
