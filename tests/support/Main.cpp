// Starts every test program: widgets work without a screen.
#include "session/Services.h"

#include <QApplication>

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    services() = silentServices();
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
