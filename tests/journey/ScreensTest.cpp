// Every window of the start menu, with all kinds of business and many groups of goods, on six screens and in three
// languages: it lies on the screen, nothing in it is cut off or hides something else, and a screen reader has a name
// for whatever takes the keyboard.
#include "driver/Bookkeeper.h"
#include "driver/Faults.h"
#include "driver/Screen.h"
#include "sqlserver/Server.h"

#include <QApplication>
#include <QFile>
#include <QProcess>
#include <QScreen>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Display {
    const char* name;
    int width, height;      // as windows see them, without the desktop's bar
    bool isSecond = false;  // the main window was moved there from another one
};

constexpr Display displays[] = {{"netbook", 1024, 560},        {"laptop at 125 %", 1092, 582},
                                {"laptop at 150 %", 910, 472}, {"Full HD at 200 %", 960, 500, true},
                                {"Full HD", 1920, 1040},       {"4K", 3840, 2120}};

int setting(const char* name) {
    return qEnvironmentVariableIntValue(name);
}

void seesWindows(Bookkeeper& she) {
    const int language = setting("SUITE_SCREEN_LANGUAGE"), every = std::max(1, setting("SUITE_SCREEN_EVERY"));
    const QString pictures = qEnvironmentVariable("SUITE_SCREEN_PICTURES");
    const QStringList leaving{
        "تعویض شرکت یا سال", "Change company or year", "تغيير الشركة أو السنة", "بستن برنامه", "Close", "إغلاق"};
    const QWidget* start = nullptr;
    QStringList told;
    int number = 0;
    const auto look = [&](const QString& entry) {
        she.looks([&] {
            for (const QString& fault : faultsOnScreen(topWindow())) {
                if (told.contains(fault)) continue;
                told << fault;
                ADD_FAILURE() << qUtf8Printable(entry + ": " + fault);
            }
        });
        const QString name = QString("%1-%2-%3").arg(pictures).arg(++number, 3, 10, QChar('0')).arg(entry);
        if (!pictures.isEmpty()) she.picture(QString(name).replace(u' ', u'-'));
    };
    she.looks([&] {
        start = &topWindow();
        topWindow().setGeometry(QGuiApplication::screens().last()->availableGeometry());
    });
    look("start");
    const QStringList entries = she.menuEntries();
    for (qsizetype index = 0; index < entries.size(); ++index) {
        const QString& entry = entries[index];
        if (leaving.contains(entry) || index % every != language % every) continue;
        she.chooses(entry);
        for (const char* key : {"Ctrl+Enter", "Esc", "Esc", "Esc", "Esc", "Esc"}) {  // through a filter and back
            bool isBack = false;
            she.looks([&] { isBack = &topWindow() == start; });
            if (isBack) break;
            look(entry);
            she.isIn("").presses(key);
        }
        she.isInMainWindow();
    }
}

// One screen and one language, in a program of its own.
TEST(Screens, DISABLED_Walk) {
    Bookkeeper::works(
        {.folder = qEnvironmentVariable("SUITE_SCREEN_BOOKS"), .language = setting("SUITE_SCREEN_LANGUAGE")},
        seesWindows);
}

void walk(const Display& display, int language, int every) {
    const QTemporaryDir folder;
    QFile screen(folder.filePath("screen.json"));
    ASSERT_TRUE(screen.open(QIODevice::WriteOnly));
    const QString one = R"({"name": "%1", "x": %1, "y": 0, "width": %2, "height": %3, "logicalDpi": 96,
                            "logicalBaseDpi": 96, "dpr": 1})";
    const int left = display.isSecond ? 1280 : 0;
    QStringList screens{one.arg(left).arg(display.width).arg(display.height)};
    if (display.isSecond) screens.prepend(one.arg(0).arg(left).arg(1024));
    screen.write(QString(R"({"screens": [%1], "windowFrameMargins": false})").arg(screens.join(u',')).toUtf8());
    screen.close();
    ASSERT_EQ(
        QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", folder.filePath("databases"), "--book", "200"}),
        0);
    sqlserver::Server(folder.filePath("databases"))
        .connect("VOKSimple")
        ->run(
            "Update Dictionary Set DicValue='yes' Where DicParent=1700 And DicName Not In ('ShowCallers','CommPort')"
            " Or DicName='MultiAnbar' "
            "Insert Into Material (MaterialCode,MaterialName,ParentCode) "
            "Select Top 30 '7'+SubjectCode,SubjectName,'0' From Subject");
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("QT_QPA_PLATFORM", "offscreen:configfile=" + screen.fileName());
    environment.insert("HOME", folder.path());
    environment.insert("SUITE_SCREEN_BOOKS", folder.path());
    environment.insert("SUITE_SCREEN_LANGUAGE", QString::number(language));
    environment.insert("SUITE_SCREEN_EVERY", QString::number(every));
    if (const QString name = qEnvironmentVariable("SUITE_SCREEN_PICTURES"); !name.isEmpty())
        environment.insert("SUITE_SCREEN_PICTURES", QString("%1-%2-%3").arg(name).arg(display.width).arg(language));
    QProcess program;
    program.setProcessEnvironment(environment);
    program.setProcessChannelMode(QProcess::MergedChannels);
    program.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=Screens.DISABLED_Walk", "--gtest_also_run_disabled_tests"});
    EXPECT_TRUE(program.waitForFinished(-1) && program.exitCode() == 0)
        << display.name << ", language " << language << '\n'
        << program.readAll().data();
}

// All windows on the smallest screen, beside another one; on the others a part of them. tests/README.md has the whole.
TEST(Screens, WindowsFitAndAreNamed) {
    const bool all = setting("SUITE_SCREENS") != 0;
    int language = 0;
    for (const Display& display : displays) {
        if (all || display.isSecond)
            for (const int each : {1, 2, 3}) walk(display, each, 1);
        else
            walk(display, language++ % 3 + 1, 4);
    }
}

}  // namespace
