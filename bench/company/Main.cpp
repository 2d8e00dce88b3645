#include "support/Marks.h"

#include "app/Program.h"
#include "session/Services.h"

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    services() = silentServices();
    return Mark::runAll(argc > 1 ? argv[1] : "");
}
