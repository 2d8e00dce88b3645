// The search box of a list whose rows nobody has looked at yet.
#include "forms/list/QuickSearch.h"
#include "support/QtPrinters.h"
#include "toolkit/table/GridStore.h"

#include <gtest/gtest.h>

namespace {

class Invoices : public RowSource {
public:
    QString text(int record, int column) override {
        if (column == 2) ++readInVain;  // it isn't on show
        return column == 1 ? QString::number(record + 1) : QStringLiteral("paid in 5 parts");
    }
    std::optional<double> wholeNumber(int, int) override { return {}; }

    int readInVain = 0;
};

}  // namespace

// To read and keep all texts of a long list would take two seconds for the first letter.
TEST(QuickSearch, ReadsOnlyWhatIsOnShow) {
    GridTable grid(TableKind::RecordGrid);
    for (const char* name : {"State", "FactorNum", "FactorNote"}) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = name;
        column.setVisible(column.FieldName != u"FactorNote");
    }
    const auto invoices = std::make_shared<Invoices>();
    showSource(grid, 1, 200, invoices);

    QuickSearch search;
    const auto found = [&](const QString& typed) {
        search.narrow(grid, typed, false);
        QStringList numbers;
        for (const int row : grid.dataRows()) numbers << grid.cell(1, row);
        return numbers;
    };
    EXPECT_EQ(found("5").size(), 38);
    EXPECT_EQ(found("55"), QStringList({"55", "155"}));
    EXPECT_EQ(found("5").size(), 38);
    EXPECT_EQ(found("").size(), 200);
    EXPECT_LT(invoices->readInVain, 10);
}
