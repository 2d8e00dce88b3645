// Each report that reads a large part of a book of a million lines, from the key that ends its filter to the painted
// rows, against the least that the database must do. The sum of what is listed lets two builds be compared.
#include "Lists.h"

#include "admin/backup/Backup.h"
#include "admin/years/NewYear.h"
#include "catalog/menus/Menus.h"
#include "forms/frame/FormFrame.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QCryptographicHash>
#include <QTemporaryDir>

namespace {

// Entries are found by number, so newFiscalYear also checks the name before it uses this one.
constexpr int newYearEntry = 6508;
const int rounds = scaled(3);

// The limit is the highest ratio to a bare sum that the mark is given. The options go to
// ShowObject as they are, and asksFilter tells whether a filter has to be ended before rows appear
// or the list comes at once.
struct Report {
    const char* name;
    double limit;
    const char* definition;
    const char *option1 = "", *option2 = "";
    bool asksFilter = true;
};

constexpr Report reports[] = {
    {"profit by item", 6, "ItemProfit"},
    {"sales by item", 6, "SalesByItem", "", "", false},
    {"last sale to each customer", 6, "LastSales", "", "", false},
    {"profit and loss", 10, "ProfitAndLoss"},
    {"aging of debts", 5, "DebtAging", "", "", false},
    {"all documents", 8, "InvoiceList", "TableName", "0"},
    {"sales list", 5.5, "SalesList"},
    {"vouchers list", 2, "SanadList"},
    {"opening balances", 0.2, "OpeningBalances", "", "", false},
    {"open invoices", 13, "OpenInvoices", "", "", false},
    {"expiry dates", 5, "ExpiringGoods", "", "", false},
    {"debts by representative", 1.2, "AgentDebts", "", "", false},
    {"goods by representative", 6, "AgentGoods", "", "", false},
    {"balances by currency", 0.8, "CurrencyBalance", "", "", false},
    {"balances due", 5, "DebtMessages", "", "", false},
    {"orders ready", 6, "OrderMessages", "", "", false},
    {"serial numbers", 1.5, "PieceList", "", "", false},
};

// Starts at 1 both ways, past the heading row and the first column. The bar after each cell keeps
// "ab","c" apart from "a","bc". Eight hex digits are enough to see whether two builds list the
// same; the order of rows matters too.
QString sumOf(const GridTable& rows) {
    QCryptographicHash sum(QCryptographicHash::Md5);
    for (int row = 1; row < rows.rowCount(); ++row)
        for (int index = 1; index < rows.columnCount(); ++index) sum.addData(rows.cell(index, row).toUtf8() + '|');
    return QStringLiteral("%1 rows, %2")
        .arg(rows.rowCount() - 1)
        .arg(QString::fromLatin1(sum.result().toHex().left(8)));
}

double timesOneSum(const Report& report) {
    Office office(largeBook);
    Stopwatch list, bare;
    QString listed;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        const auto open = [&] { ShowObject(report.definition, report.option1, report.option2); };
        // Each round overwrites the sum, so the one printed is that of the last round.
        const RowCheck check = [&](GridTable& rows) { listed = sumOf(rows); };
        report.asksFilter ? timeList(list, open, {}, check) : timeOpening(list, open, check);
    }
    std::printf("  %s\n", qUtf8Printable(listed));
    return compared(report.name, list, bare);
}

// Backup and test get one lap each, as the test needs the file that the backup made. The bare sums
// come first. The figure adds two ratios: with a bare sum of 200 ms, a backup of 20 s and a test
// of 10 s give 100 + 50 = 150.
double backupAndItsTest() {
    Office office(largeBook);
    const QTemporaryDir folder(QStringLiteral(SUITE_BUILD_DIR "/backup-XXXXXX"));
    Stopwatch backup, test, bare;
    for (int round = 0; round < rounds; ++round) timeBareSum(bare);
    MadeBackup made;
    backup.time([&] { made = BackupCompanyDatabase(folder.path()); });
    test.time([&] { require(TestBackupFile(made) == BackupTest::Passed, "the backup failed its test"); });
    return compared("backup", backup, bare) + compared("its test", test, bare);
}

double newFiscalYear() {
    Office office(largeBook);
    const std::optional<MenuEvent> entry = menuEvent(newYearEntry);
    require(entry && entry->name == u"NewSal", "the menu has another entry for a new year");
    Stopwatch year, bare;
    for (int round = 0; round < rounds; ++round) timeBareSum(bare);
    // Read before the new year is made, and compared afterwards with the same sum over the new
    // books, which are reached by their full name while the old ones stay open.
    const QString balance = office.value("Select Sum(Bedehkar-Bestankar) From Documents Where SubjectCode Like '103%'");
    year.time([&] { openYear({{"VOKSimple1406", "Shop", "1406"}, "1406/01/01", entry->param1}); });
    require(
        office.value("Select Sum(Bedehkar-Bestankar) From VOKSimple1406.dbo.Documents Where SubjectCode Like '103%'") ==
            balance,
        "the customers owe something else in the new year");
    // The copy of the large book serves other marks of this run as well, so the new books mustn't
    // stay in it.
    deleteBooks("VOKSimple1406");
    return compared("a new fiscal year", year, bare);
}

const Mark ofBackup("a backup and its test / one bare grouped sum", 280, backupAndItsTest);
const Mark ofYear("a new fiscal year / one bare grouped sum", 450, newFiscalYear);

// Builds one mark for each row of the table. Without the reserve, a growing vector would move the
// marks already made and their known addresses would be stale. Capturing the report by reference
// holds, since the table lives as long as the program.
const std::vector<Mark>& marks() {
    static std::vector<Mark> made;
    made.reserve(std::size(reports));  // each is known by its address
    for (const Report& report : reports)
        made.emplace_back(std::string(report.name) + " / one bare grouped sum", report.limit,
                          [&report] { return timesOneSum(report); });
    return made;
}
// Calls marks() while the program starts, before main() runs them.
const std::vector<Mark>& made = marks();

}  // namespace
