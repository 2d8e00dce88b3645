// bench-company [TEXT]: all marks, or those with that text in their name. The first run takes minutes to make its
// books.
#include "support/Marks.h"

#include "app/Program.h"
#include "session/Services.h"

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    services() = silentServices();
    GTEST_FLAG_SET(break_on_failure, true);  // a window that nobody expects, or one that never came
    return Mark::runAll(argc > 1 ? argv[1] : "");
}
