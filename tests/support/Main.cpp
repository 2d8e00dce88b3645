// Starts every test program: widgets work without a screen.
#include "session/Services.h"
#include "sheets/SheetReader.h"

#include <QApplication>
#include <QTemporaryDir>

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    if (const auto result = runAsSheetReader(argc, argv)) return *result;
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    if (qEnvironmentVariableIsEmpty("SUITE_STRICT_SQL")) qputenv("SUITE_STRICT_SQL", "1");
    const QTemporaryDir home;  // in place of the user's own, which holds the key of his secrets and takes backups
    for (const char* folder : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"}) qputenv(folder, home.path().toUtf8());
    QApplication application(argc, argv);
    services() = silentServices();
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
