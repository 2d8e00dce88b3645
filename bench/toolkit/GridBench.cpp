// Ratios of the grid table to plain work on the same data: "name<TAB>value<TAB>mark", a value above its mark is a
// fault.
#include "session/NumberFormat.h"
#include "sqlserver/Server.h"
#include "toolkit/Amount.h"
#include "toolkit/GridTable.h"
#include "toolkit/PaintBench.h"
#include "toolkit/ZyQuery.h"

#include <QApplication>
#include <QTemporaryDir>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int Rows = 100000, Columns = 12;

// The best of several runs: what the machine does besides only ever adds.
template <class Work>
double seconds(Work work, int runs = 7) {
    double best = 1e9;
    for (int run = 0; run < runs; ++run) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

void report(const char* name, double ratio, double mark) {
    std::printf("%s\t%.2f\t%.2f\n", name, ratio, mark);
}

void addColumns(GridTable& table) {
    table.addColumn();
    for (int index = 0; index < Columns; ++index) {
        TZyColumn& column = table.addColumn();
        column.FieldName = QStringLiteral("F%1").arg(index);
        column.ColumnType = index % 3 == 0 ? EtCurency : EtText;
        if (index == 3) column.FooterKind = fkSum;
    }
}

void fillBench() {
    QTemporaryDir folder;
    sqlserver::Server server(folder.path(), {std::chrono::seconds(5), false});
    const auto connection = server.connect();
    TZyQuery query(connection.get());
    QStringList names, values;
    for (int index = 0; index < Columns; ++index) {
        names << QStringLiteral("F%1 nvarchar(50)").arg(index);
        values << (index % 3 == 0 ? QStringLiteral("cast(Id*%1 as nvarchar(20))").arg(index + 7)
                                  : QStringLiteral("'value number '+cast(Id as nvarchar(20))"));
    }
    query.RunSQL("Create Table Numbers(Id int Primary Key)");
    query.RunSQL("Create Table Wide(" + names.join(u',') + ")");
    query.RunSQL("Insert into Numbers(Id) Values (1)");
    for (int count = 1; count < Rows; count *= 2)
        query.RunSQL(
            QStringLiteral("Insert into Numbers(Id) Select Id+%1 From Numbers Where Id+%1<=%2").arg(count).arg(Rows));
    query.RunSQL("Insert into Wide Select " + values.join(u',') + " From Numbers");

    const QString all = QStringLiteral("Select * From Wide");
    qsizetype letters = 0;
    const double reading = seconds([&] {
        query.ExecSQL(all);
        for (int row = 0; row < Rows; ++row)
            for (int field = 0; field < Columns; ++field) letters += query.rows().text(row, field).size();
    });
    if (letters == 0) std::abort();  // the texts must really be read
    GridTable table(TableKind::RecordGrid);
    addColumns(table);
    const double filling = seconds([&] {
        query.ExecSQL(all);
        table.FillGrid(query, false);
    });
    report("reading and filling 100,000 rows / reading them", filling / reading, 1.5);
}

void sortBench() {
    GridTable table(TableKind::RecordGrid);
    addColumns(table);
    table.setRowCount(Rows + 1);
    quint32 random = 1;
    const auto shuffle = [&] {
        for (int row = 1; row <= Rows; ++row) {
            random = random * 1664525 + 1013904223;
            table.setCell(1, row, QString::number(random % 1000000000));
            table.setCell(2, row, QStringLiteral("name %1").arg(random % 1000000));
        }
    };
    double plainNumbers = 1e9, plainTexts = 1e9, numbers = 1e9, texts = 1e9;
    for (int run = 0; run < 5; ++run) {
        shuffle();
        std::vector<std::pair<QString, int>> names;
        std::vector<std::pair<QString, int>> codes;
        for (int row = 1; row <= Rows; ++row) {
            names.emplace_back(table.cell(2, row), row);
            codes.emplace_back(table.cell(1, row), row);
        }
        const auto first = [](const auto& a, const auto& b) { return a.first < b.first; };
        plainTexts = std::min(plainTexts, seconds([&] { std::stable_sort(names.begin(), names.end(), first); }, 1));
        plainNumbers = std::min(plainNumbers, seconds(
                                                  [&] {
                                                      std::vector<std::pair<Amount, int>> keys;
                                                      for (const auto& [code, row] : codes)
                                                          keys.emplace_back(*Amount::parse(code), row);
                                                      std::stable_sort(keys.begin(), keys.end(), first);
                                                  },
                                                  1));
        table.column(1).SortIndex = table.column(2).SortIndex = 1;
        numbers = std::min(numbers, seconds([&] { table.Sort(1); }, 1));
        shuffle();
        texts = std::min(texts, seconds([&] { table.Sort(2); }, 1));
    }
    report("sorting 100,000 rows by number / stable_sort of the keys", numbers / plainNumbers, 2);
    report("sorting 100,000 rows by text / stable_sort of the keys", texts / plainTexts, 2);
}

// Writes into the last row of a document and shows its footers.
double typing(int rows) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table);
    table.column(1).IsNull = false;
    table.column(1).FooterKind = table.column(4).FooterKind = table.column(7).FooterKind = fkSum;
    table.column(1).ColumnType = EtNumber;
    table.column(10).FooterKind = fkMaximum;
    table.setRowCount(rows + 1);
    for (int row = 1; row <= rows; ++row)
        for (int index = 1; index <= Columns; ++index)  // the same totals, however many rows
            table.setCell(index, row, QString::number(5000000 / rows * index));
    table.CalCulateFooter();
    int value = 0;
    return seconds([&] {
        for (int i = 0; i < 1000; ++i) {
            table.setShown(4, rows, QString::number(++value));
            table.CalCulateFooter();
        }
    });
}

}  // namespace

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    numberFormat().thousands = u',';
    fillBench();
    sortBench();
    report("typing with footers at row 5,000 / at row 5", typing(5000) / typing(5), 1.25);
    for (const PaintRatio& ratio : paintBench()) report(ratio.name, ratio.value, ratio.mark);
    return 0;
}
