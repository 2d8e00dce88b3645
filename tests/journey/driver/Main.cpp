// Journeys run in the program's own application object, with its look, on the screen of a small laptop.
#include "app/Program.h"
#include "session/Services.h"
#include "sheets/SheetReader.h"

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    if (const auto result = runAsSheetReader(argc, argv)) return *result;
    if (qEnvironmentVariable("QT_QPA_PLATFORM", "offscreen") == u"offscreen")
        qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" SUITE_SOURCE_DIR "/tests/journey/driver/screen.json");
    if (qEnvironmentVariableIsEmpty("SUITE_STRICT_SQL")) qputenv("SUITE_STRICT_SQL", "1");
    Application application(argc, argv);
    services() = silentServices();
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
