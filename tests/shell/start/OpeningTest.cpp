// Starts without a person at the keyboard, and installations that name a server elsewhere.
#include "shell/start/Opening.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "shell/window/MainWindow.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class OpeningTest : public testing::Test {
protected:
    OpeningTest() {
        resetProgramState();
        setDataRoot(folder.path());
    }
    QTemporaryDir folder;
    FakeServices asked;
};

}  // namespace

TEST_F(OpeningTest, UnattendedStartsWorkAsTheNamedUserOnly) {
    Opening opening({QStringLiteral("Execute"), QStringLiteral("TradeMenu"), QStringLiteral("VOKSimple")});
    ASSERT_TRUE(opening.prepareServer());
    DmLocal().QryTemp.RunSQL(sql("Update Users Set U1=%s, U2='x' Where U11=101",
                                 ScrambleText(QStringLiteral("robot"), setting(Setting::CipherKey))));
    {
        ModalAnswers answers;
        answers.then("log-in", [](QWidget&) { typeKey(Qt::Key_Escape); });
        EXPECT_FALSE(opening.logInUser());  // nobody is named: the log-in asks
    }
    setSetting(Setting::UnattendedUser, QStringLiteral("Robot"));
    ModalAnswers nothingAsked;
    EXPECT_TRUE(opening.logInUser());
    EXPECT_EQ(session().CurrentUserId, 101);
    EXPECT_TRUE(opening.askWorkingDate());
    EXPECT_EQ(session().WorkingDate, session().TodayPersianDate);
    opening.openMainWindow();
    MainWindow& window = *opening.window();
    EXPECT_TRUE(DmHesab().isOpen());
    window.ActionForm(QStringLiteral("CloseProgram"), {}, {}, {});
    EXPECT_FALSE(window.isVisible());
    EXPECT_TRUE(asked.messages.isEmpty());
}

TEST_F(OpeningTest, NeverOpensTheWrongBooks) {
    setMarker(Marker::ServerInstance, QStringLiteral("SERVER7\\Books\n"));
    Opening opening({});
    EXPECT_FALSE(opening.prepareServer());
    ASSERT_EQ(asked.messages.size(), 1);
    EXPECT_TRUE(asked.messages[0].contains(QStringLiteral("SERVER7\\Books")));
    EXPECT_FALSE(QFileInfo::exists(folder.filePath(QStringLiteral("databases"))));
}
