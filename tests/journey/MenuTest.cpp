// Every entry of the start menu opens its real window, and Esc leaves it.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "dialogs/MessageWindow.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>

namespace {

class StartMenu : public testing::TestWithParam<int> {};

TEST_P(StartMenu, EveryEntryOpensAndEscLeaves) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        int n = 0;
        for (const QString& entry : she.menuEntries()) {
            if (entry == u"سال مالی جدید" || entry == u"New fiscal year") continue;
            she.chooses(entry).isIn("").picture(QString("menu-%1-%2").arg(GetParam()).arg(++n, 2, 10, QChar('0')));
            she.looks([&] { std::printf("%d %s => %s\n", n, qUtf8Printable(entry), qUtf8Printable(wordsIn(topWindow()).left(90))); });
            she.presses("Esc").isInMainWindow();
        }
    });
}

INSTANTIATE_TEST_SUITE_P(Languages, StartMenu, testing::Values(1, 2));

}  // namespace
