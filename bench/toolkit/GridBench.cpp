// The grid table beside plain work on the same data.
#include "session/NumberFormat.h"
#include "sqlserver/Server.h"
#include "support/Marks.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

#include <QTemporaryDir>

#include <cstdlib>

namespace {

// Measures the grid table's filling, sorting and typing, each against a yardstick taken in the
// same run. Filling is set against reading the same query result, sorting against stable_sort on
// keys made from the same cells, and typing in a long document against typing in a short one.
// addColumns() gives all three the same columns, and the tests fill the cells from row 1 on. Where
// the yardstick is other work, both sides alternate round by round and the best time of each
// counts.
const int Rows = scaled(100'000);
constexpr int Columns = 12;

void addColumns(GridTable& table) {
    numberFormat().thousands = u',';
    // An extra column in front, without a field, moves the data by one: field F0 lies in grid
    // column 1 and F3, with the sum, in column 4. The currency columns are thus 1, 4, 7 and 10.
    table.addColumn();
    for (int index = 0; index < Columns; ++index) {
        TZyColumn& column = table.addColumn();
        column.FieldName = QStringLiteral("F%1").arg(index);
        column.ColumnType = index % 3 == 0 ? EtCurency : EtText;
        if (index == 3) column.FooterKind = fkSum;
    }
}

void createRows(TZyQuery& query) {
    QStringList names, values;
    for (int index = 0; index < Columns; ++index) {
        names << QStringLiteral("F%1 nvarchar(50)").arg(index);
        values << (index % 3 == 0 ? QStringLiteral("cast(Id*%1 as nvarchar(20))").arg(index + 7)
                                  : QStringLiteral("'value number '+cast(Id as nvarchar(20))"));
    }
    query.RunSQL("Create Table Numbers(Id int Primary Key)");
    query.RunSQL("Create Table Wide(" + names.join(u',') + ")");
    query.RunSQL("Insert into Numbers(Id) Values (1)");
    // Each pass copies all the rows with their Ids raised by count, which doubles the table: 1, 2,
    // 4 and so on. For 100,000 rows the 17th pass starts from 65,536, and the condition lets only
    // 34,464 more in.
    for (int count = 1; count < Rows; count *= 2)
        query.RunSQL(
            QStringLiteral("Insert into Numbers(Id) Select Id+%1 From Numbers Where Id+%1<=%2").arg(count).arg(Rows));
    query.RunSQL("Insert into Wide Select " + values.join(u',') + " From Numbers");
}

double filling() {
    QTemporaryDir folder;
    sqlserver::Server server(folder.path(), {std::chrono::seconds(5), false});
    const auto connection = server.connect();
    TZyQuery query(connection.get());
    createRows(query);

    const QString all = QStringLiteral("Select * From Wide");
    GridTable table(TableKind::RecordGrid);
    addColumns(table);
    qsizetype letters = 0;
    // Runs the query too, as fill does, so the quotient compares the whole way from statement to
    // grid with the whole way from statement to texts.
    const auto read = [&] {
        query.ExecSQL(all);
        for (int row = 0; row < Rows; ++row)
            for (int field = 0; field < Columns; ++field) letters += query.rows().text(row, field).size();
    };
    const auto fill = [&] {
        query.ExecSQL(all);
        table.FillGrid(query, false);
    };
    double reading = 1e9, filled = 1e9;
    for (int round = 0; round < scaled(10); ++round) {  // in turns, so that a busy moment meets both
        reading = std::min(reading, secondsOf(1, read, 1));
        filled = std::min(filled, secondsOf(1, fill, 1));
    }
    if (letters == 0) std::abort();  // the texts must really be read
    return filled / reading;
}

// Column 1 holds numbers, column 2 names, in an order that every call makes anew.
void shuffle(GridTable& table) {
    // Kept between calls, so each shuffle continues the sequence, while every run of the program
    // starts from the same seed. The product wraps at 32 bits. The first step gives 1015568748,
    // and so the cells 15568748 and "name 568748".
    static quint32 random = 1;
    for (int row = 1; row <= Rows; ++row) {
        random = random * 1664525 + 1013904223;
        table.setCell(1, row, QString::number(random % 1000000000));
        table.setCell(2, row, QStringLiteral("name %1").arg(random % 1000000));
    }
}

template <class Key, class KeyOf>
double sorting(int column, KeyOf keyOf) {
    GridTable table(TableKind::RecordGrid);
    addColumns(table);
    // One row more than the data, since row 0 is left out of the filling and of the keys.
    table.setRowCount(Rows + 1);
    table.column(column).SortIndex = 1;
    double plain = 1e9, sorted = 1e9;
    for (int round = 0; round < scaled(5); ++round) {
        // Before every round, as the table is still in order from the last Sort(). The copy of the
        // texts is taken before that sort and outside the clock.
        shuffle(table);
        std::vector<QString> texts;
        for (int row = 1; row <= Rows; ++row) texts.push_back(table.cell(column, row));
        const auto sortKeys = [&] {
            // Making the keys counts in the time, as does the parsing in keyOf. The row number
            // travels with its key but isn't compared, so equal keys stay in row order.
            std::vector<std::pair<Key, int>> keys;
            for (int row = 0; row < Rows; ++row) keys.emplace_back(keyOf(texts[size_t(row)]), row);
            std::stable_sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
        };
        plain = std::min(plain, secondsOf(1, sortKeys, 1));
        // A single round, because a second one would sort rows that are already in order.
        sorted = std::min(sorted, secondsOf(1, [&] { table.Sort(column); }, 1));
    }
    return sorted / plain;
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
    // Column 4 holds 4,000,000 in each of 5 rows or 4,000 in each of 5,000, and adds up to
    // 20,000,000 both times. The sums are thus equally long to format.
    for (int row = 1; row <= rows; ++row)
        for (int index = 1; index <= Columns; ++index)  // the same totals, however many rows
            table.setCell(index, row, QString::number(5000000 / rows * index));
    table.CalCulateFooter();
    int value = 0;
    return secondsOf(1000, [&] {
        // The counter gives each call a text other than the one before it, in a column with a sum,
        // so the footer has a change to take in.
        table.setShown(4, rows, QString::number(++value % 1000));
        table.CalCulateFooter();
    });
}

const Mark marks[] = {
    {"reading and filling 100,000 rows, against reading them", 1.5, filling},
    {"sorting 100,000 rows by number, against stable_sort of the keys", 2.0,
     [] { return sorting<Amount>(1, [](const QString& text) { return *Amount::parse(text); }); }},
    {"sorting 100,000 rows by text, against stable_sort of the keys", 2.0,
     [] { return sorting<QString>(2, [](const QString& text) { return text; }); }},
    {"typing with footers at row 5,000, against row 5", 1.25, [] { return typing(5000) / typing(5); }},
};

}  // namespace
