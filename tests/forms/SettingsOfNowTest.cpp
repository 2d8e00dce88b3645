// Several windows may float over each other, and each of them sees the clicks of all.
#include "forms/frame/SettingsOfNow.h"
#include "session/Session.h"

#include <QMouseEvent>
#include <QWidget>

#include <gtest/gtest.h>

TEST(SettingsOfNow, AreDueWithAClickInTheirOwnWindow) {
    session().WorkingDate = "1405/02/01";
    QWidget window, another;
    const QWidget field(&window), anothersField(&another);
    const QMouseEvent click(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    const SettingsOfNow ofEarlierDay;
    EXPECT_TRUE(ofEarlierDay.areDue(window, &field, click));
    EXPECT_FALSE(ofEarlierDay.areDue(window, &anothersField, click));
}
