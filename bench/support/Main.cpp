// Starts the benchmarks of a folder that has no Main.cpp of its own: all marks, or those with the given text in their
// name.
#include "support/Marks.h"

#include "session/Heap.h"
#include "session/Services.h"

#include <QApplication>

int main(int argc, char** argv) {
    tuneHeapForLongLists();
    services() = silentServices();
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    return Mark::runAll(argc > 1 ? argv[1] : "");
}
