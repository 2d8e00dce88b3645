// Journeys run in the program's own application object, with its look, on the screen of a small laptop.
#include "app/Program.h"
#include "session/Services.h"
#include "sheets/SheetReader.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <optional>

int main(int argc, char** argv) {
    if (const auto result = runAsSheetReader(argc, argv)) return *result;
    if (qEnvironmentVariable("QT_QPA_PLATFORM", "offscreen") == u"offscreen")
        qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" SUITE_SOURCE_DIR "/tests/journey/driver/screen.json");
    if (qEnvironmentVariableIsEmpty("SUITE_STRICT_SQL")) qputenv("SUITE_STRICT_SQL", "1");
    std::optional<QTemporaryDir> home;  // in place of the user's own; colleagues are this program again and share it
    if (qEnvironmentVariableIsEmpty("SUITE_HOME")) {
        home.emplace();
        for (const char* folder : {"HOME", "XDG_CONFIG_HOME", "SUITE_HOME"}) qputenv(folder, home->path().toUtf8());
    }
    Application application(argc, argv);
    services() = silentServices();
    dayOnWall = [day = QDate::currentDate()] { return day; };  // midnight would ask whoever is at work
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
