// Settling a statement of ten times the rows: sales, each followed by a cheque and by cash that pay it between them.
#include "actions/engines/rows/BulkWrite.h"
#include "forms/entry/EntryWindow.h"
#include "support/Marks.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

namespace {

// Times the Analyse command on a made-up statement whose rows come in fours: a sale of 300 and
// three payments of 100. The columns are added once to the grid of an opened receipt; then each
// round fills the rows again, runs the command and checks that the sales were settled. The fastest
// round counts, and growthOf compares two sizes of statement.
constexpr int groupReceipt = 5181;

// ByTick gives the four rows of a sale a Tick number of their own. InOneGroup gives all rows the
// same Tick3, so the group grows with the statement.
enum class Paid { ByTick, InOneGroup };

void addColumns(GridTable& grid) {
    for (const char* field : {"AType", "SType", "MadrakNo", "SanadDate", "Bedehkar", "Bestankar", "F8", "F10", "Tick",
                              "Tick1", "Tick2", "Tick3", "NPrice", "ChPrice", "ChNum", "ChRemain", "NRemain"}) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = field;
    }
    grid.columnsChanged();
}

void fillStatement(GridTable& grid, int count, Paid paid) {
    const BulkWrite writing(grid);
    // Going down to the heading row first drops the last round's rows, with what the command wrote
    // in them.
    grid.setRowCount(1);
    grid.setRowCount(count + 1);
    for (int row = 1; row <= count; ++row) {
        const int place = (row - 1) % 4;  // sale, cheque, cash, cash
        // Rows 1 to 4 give sale 1 and places 0 to 3; row 5 starts sale 2 at place 0.
        const QString sale = QString::number((row + 3) / 4);
        const auto set = [&](QStringView field, const QString& text) { grid.SetByField(field, row, text); };
        set(u"AType", place == 0 ? "9" : "1");
        set(u"SType", place == 0 ? "1" : place == 1 ? "3" : "2");
        set(place == 0 ? u"Bedehkar" : u"Bestankar", place == 0 ? "300" : "100");
        if (place == 0) set(u"MadrakNo", sale);
        if (place == 1) set(u"F8", sale);
        if (paid == Paid::ByTick)
            set(u"Tick", sale);
        else
            set(u"Tick3", "1");
    }
}

double secondsOfSettling(int count, Paid paid) {
    OpenCompany company;
    installLook();
    EntryWindow window(entryProfile);
    if (!window.openUnseen(groupReceipt)) throw std::runtime_error("the window didn't open");
    GridTable& grid = window.grid().table();
    addColumns(grid);
    QString result;
    double best = 1e9;
    for (int round = 0; round < scaled(5); ++round) {  // each on fresh rows
        fillStatement(grid, count, paid);
        best = std::min(best, secondsOf(1, [&] { window.ActionForm("Analyse", {}, {}, {}, result); }, 1));
        // Visits the sale rows only. A last sale whose payments were cut off is passed over: with
        // 10 rows, 1 and 5 are checked, but 9 would need row 12.
        for (int row = 1; row + 3 <= count; row += 4)
            if (grid.GetByField(u"Tick2", row) != u"0") throw std::runtime_error("a sale is still open");
    }
    return best;
}

double growthOf(Paid paid) {
    const double few = secondsOfSettling(scaled(1'000), paid), many = secondsOfSettling(scaled(10'000), paid);
    std::printf("Analyse: %.1f ms, %.1f ms\n", few * 1000, many * 1000);
    return many / few;
}

const Mark byTick("Analyse, paid by ticks: 10,000 rows / 1,000", 15, [] { return growthOf(Paid::ByTick); });
const Mark inGroup("Analyse, paid in one group: 10,000 rows / 1,000", 15, [] { return growthOf(Paid::InOneGroup); });

}  // namespace
