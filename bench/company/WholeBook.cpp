// Work on the whole book grows with the book, and no faster.
#include "Office.h"

#include "actions/library/Library.h"
#include "catalog/DmHesab.h"
#include "support/Marks.h"

namespace {

// In a full run this is 100,000 lines against 10,000, the ten times that the marks speak of. A
// trial may bring both to the same size.
const int rounds = scaled(3), tenthOfLarge = std::max(largeBook / 10, smallBook);

void run(CommandWindow& window, const QString& name, const QString& p1) {
    QString result;
    RunAction(window, name, p1, {}, {}, result);
}

// Each action with its first parameter. The order matters to valuing(), which pairs the watches of
// both sizes by index.
const std::pair<const char*, const char*> valuations[] = {{"MojodiFifoNew", "FactorRow-0-:"},
                                                          {"MojodiMianginNew", "FactorFull"},
                                                          {"MojodiMianginNewDurvan", "FactorFull"},
                                                          {"SPMojodiFifoN93", "11-14-122,10,9-123,12-22-70,TmpRep"}};

std::vector<Stopwatch> timeValuations(int voucherLines) {
    Office office(voucherLines);
    // What every valuation has to add up to, whichever way it sets its prices.
    const double stock = office.value("Select Sum(FCountSign) From FactorRow").toDouble();
    std::vector<Stopwatch> watches;
    for (const auto& [name, parameter] : valuations) {
        Stopwatch& watch = watches.emplace_back();
        for (int round = 0; round < rounds; ++round) {
            // A new grid for each round, so no rows of the last one are counted. The first column
            // has no name, and the named ones start at 1.
            GridTable grid(TableKind::RecordGrid);
            for (const char* field : {"", "MaterialCode", "FCount", "Fi", "Price"}) {
                TZyColumn& column = grid.addColumn();
                column.FieldName = column.DisplayName = field;
            }
            grid.columnsChanged();
            CommandWindow window;
            window.FormInfo.Grid = &grid;
            // Emptied outside the lap, so that every round starts alike.
            DmHesab().connection().run("Delete From TmpRep");
            watch.time([&] { run(window, name, parameter); });
            double listed = 0;
            for (int row = 1; row < grid.rowCount(); ++row) listed += CleanTextToReal(grid.GetByField(u"FCount", row));
            // The quantities are read back from text and added as doubles, so a difference below 1
            // is let pass.
            require(std::abs(listed - stock) < 1, QString(name) + " lists another stock");
        }
    }
    return watches;
}

// Answers the worst of the ratios, so one valuation that grows too fast can't hide behind the
// others.
double valuing() {
    const std::vector<Stopwatch> small = timeValuations(smallBook), large = timeValuations(tenthOfLarge);
    double worst = 0;
    for (size_t index = 0; index < small.size(); ++index)
        worst = std::max(worst, compared(valuations[index].first, large[index], small[index]));
    return worst;
}

// Without the first voucher every other one moves. The book is put back, for the marks that follow.
Stopwatch timeRenumbering(int voucherLines) {
    Office office(voucherLines);
    Stopwatch watch;
    for (int round = 0; round < rounds; ++round) {
        // Has to span the deletion, the renumbering and both readings. It ends with each round, so
        // the next one finds voucher 1 again.
        const sqlserver::Transaction undone(DmHesab().connection());
        DmHesab().connection().run("Delete From Documents Where SanadNum=1");
        // Read after the deletion, so a lower number can only come from the renumbering: vouchers
        // 2 to 500 become 1 to 499.
        const int last = office.value("Select Max(SanadNum) From Documents").toInt();
        CommandWindow none;
        watch.time([&] { run(none, "DateSortingSanad", "1"); });
        require(office.value("Select Max(SanadNum) From Documents").toInt() < last, "no voucher was renumbered");
    }
    return watch;
}

double renumbering() {
    const Stopwatch small = timeRenumbering(smallBook);
    return compared("renumbering", timeRenumbering(tenthOfLarge), small);
}

// Work that grows evenly with the book gives about 10, and 13 leaves room for noise. Work that
// grows with its square would give about 100.
const Mark marks[] = {
    {"valuing all stock, the steepest way, ten times the book / once", 13, valuing},
    {"renumbering all vouchers, ten times the book / once", 13, renumbering},
};

}  // namespace
