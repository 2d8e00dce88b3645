// What a list of all voucher lines, a mistake easily made, leaves behind: most of its memory goes back to the system.
#include "Lists.h"

#include "session/Heap.h"
#include "support/Marks.h"
#include "toolkit/table/GridTable.h"

#include <QApplication>
#include <QFile>

namespace {

double megabytesInUse() {
    QFile status(QStringLiteral("/proc/self/statm"));
    require(status.open(QIODevice::ReadOnly), "this system doesn't tell how much memory is in use");
    return status.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

double keptBehindWholeLedger() {
    Office office(largeBook);
    Stopwatch unwatched;
    timeBankLines(unwatched, "103002", [](GridTable&) {});  // what any list needs stays
    giveBackFreedMemory();                                  // of the marks before this one
    const double before = megabytesInUse();
    double open = 0;
    timeLedger(unwatched, QString(), [&](GridTable& rows) {
        require(rows.rowCount() > largeBook / 2, "the ledger lacks lines");
        open = megabytesInUse();
    });
    QApplication::processEvents();
    const double after = megabytesInUse();
    std::printf("memory: %.0f MB before, %.0f MB with all lines on show, %.0f MB behind them\n", before, open, after);
    return (after - before) / (open - before);
}

const Mark mark("memory that a ledger of all lines keeps when it is closed / while it is open", 0.5,
                keptBehindWholeLedger);

}  // namespace
