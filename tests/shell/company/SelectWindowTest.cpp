// The walk from companies to years by keyboard, and the main window with its menu open.
#include "shell/company/SelectWindow.h"

#include "forms/FormRegistry.h"
#include "shell/ShellCommands.h"
#include "shell/window/MainWindow.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <gtest/gtest.h>

// One letter is noted after each command. From a, UpRow stays on a, DownRow goes to b and Pgdown
// to c, where the next DownRow stays. FirstRow, EndRow and PgUp then give a, c and a.
TEST(SelectWindow, CommandsMoveNoFurtherThanTheEnds) {
    OpenCompany company;
    FormRegistry registry;
    MainWindow window(registry);
    SelectWindow select(window);
    select.fillData("Select 'a' As Code Union All Select 'b' Union All Select 'c'", "Code", "Code");
    QString codes, ignored;
    for (const char* command : {"UpRow", "DownRow", "Pgdown", "DownRow", "FirstRow", "EndRow", "PgUp"}) {
        ShellContext(select, In::Companies).ActionForm(command, {}, {}, {}, ignored);
        codes += select.currentCode();
    }
    EXPECT_EQ(codes, "abccaca");
}

// Companies and years are shown in one window, so its title tells which list is open.
TEST(SelectWindow, WalksFromCompaniesToYearsAndBack) {
    OpenCompany company;
    installLook();
    mainQuery().RunSQL(QStringLiteral("Insert Into Company(ParentCode,ComName,ComType) Values(0,N'پخش مهر',1)"));
    FormRegistry registry;
    MainWindow window(registry);
    SelectWindow select(window);
    QStringList titles;
    ModalAnswers answers;
    // Runs while ShowCompany() below waits for the window to close, and therefore has to be queued
    // before that call. The last Escape is pressed in the list of companies and ends the walk.
    answers.then("companies", [&](QWidget& list) {
        savePicture(&list, QStringLiteral("shell-company"));
        titles << list.windowTitle();
        typeKey(Qt::Key_1);  // the first company: its years
        titles << list.windowTitle();
        typeKey(Qt::Key_Escape);  // back to the companies
        titles << list.windowTitle();
        typeKey(Qt::Key_Up);  // wraps around to "add a company"
        typeKey(Qt::Key_Escape);
    });
    EXPECT_EQ(select.ShowCompany(QStringLiteral("TradeMenu"), true), 2);
    // Asserted first, since the titles are read by index.
    ASSERT_EQ(titles.size(), 3);
    EXPECT_NE(titles[0], titles[1]);
    EXPECT_EQ(titles[0], titles[2]);
}
