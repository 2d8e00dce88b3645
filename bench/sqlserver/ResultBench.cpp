// Results against the plain C API on the same file, building the same texts; exact sums.
#include "support/Marks.h"

#include "sqlserver/engine/Engine.h"

#include <sqlite3.h>

#include <QTemporaryDir>

using namespace sqlserver;

namespace {

// Fills one table through the engine and then reads it over two connections: the engine's own and
// a plain SQLite handle on the same file. The reading mark first compares both results text by
// text and then times them. The summing mark stays within the engine and compares two aggregate
// functions over the same index. Both get their data from lines(), which builds it once, at the
// first call.
const int rowCount = scaled(100'000);
const char query[] =
    "SELECT id, SanadYear, SanadDate, SubjectCode, SubjectName, Bedehkar, Bestankar, DocNote, Relation, F1, F2, F3 "
    "FROM ";

struct Lines {
    Lines() {
        engine.createCatalog(QStringLiteral("Y"));
        engine.schemaOf(QStringLiteral("Y"));
        engine.execute(QStringLiteral(
            "CREATE TABLE Y.Lines(id INTEGER PRIMARY KEY AUTOINCREMENT, SanadYear int, SanadDate nvarchar(10) COLLATE "
            "server, "
            "SubjectCode nvarchar(50) COLLATE server, SubjectName nvarchar(255) COLLATE server, Bedehkar float, "
            "Bestankar float, DocNote nvarchar(255) COLLATE server, Relation int, F1 nvarchar(255), F2 nvarchar(255), "
            "F3 nvarchar(255))"));
        // The recursive query counts i from 1 to rowCount and derives each column from it. Row 30
        // gets the date 1403/07/02 (30 % 12 + 1 and 30 % 29 + 1) and the code 103031. Codes repeat
        // after 900 rows, which gives the grouped sums their groups.
        engine.execute(
            QStringLiteral(
                "WITH RECURSIVE n(i) AS (VALUES(1) UNION ALL SELECT i + 1 FROM n WHERE i < %1) INSERT INTO Y.Lines "
                "SELECT i, 1403, printf('1403/%02d/%02d', i % 12 + 1, i % 29 + 1), 103001 + i % 900, 'شرکت نمونه ' || "
                "i % 900, "
                "i * 1250.25, i * 10.5, 'بابت فاکتور شماره ' || i, i % 2, 'متن ' || i % 7, NULL, '' FROM n")
                .arg(rowCount));
        // Holds both columns that the sums read, already in the order of the groups, so neither
        // sum needs the table itself or a sort.
        engine.execute(QStringLiteral("CREATE INDEX Y.Sums ON Lines(SubjectCode, Bedehkar)"));
        // Opened once the rows are in. Here the catalog's file is the main database, so
        // readPlain() names the table without the Y prefix that readSet() needs.
        sqlite3_open(folder.filePath(QStringLiteral("Y_data.mdf")).toUtf8(), &plain);
    }
    ~Lines() { sqlite3_close(plain); }

    // Declared before the engine and so destroyed after it: the folder is removed only when the
    // engine is gone. The plain handle is closed earlier still, in the destructor's body.
    QTemporaryDir folder;
    Engine engine{folder.path(), {.durable = false}};
    sqlite3* plain = nullptr;
};

Lines& lines() {
    static Lines data;
    return data;
}

std::vector<QString> readPlain() {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(lines().plain, QByteArray(query) + "Lines", -1, &statement, nullptr);
    std::vector<QString> texts;
    const int columns = sqlite3_column_count(statement);
    while (sqlite3_step(statement) == SQLITE_ROW) {
        for (int i = 0; i < columns; ++i) {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
            // The length comes from SQLite after the conversion to text. For a NULL column it is
            // 0, and the result is an empty text.
            texts.push_back(QString::fromUtf8(text, sqlite3_column_bytes(statement, i)));
        }
    }
    sqlite3_finalize(statement);
    return texts;
}

ResultSet readSet() {
    return lines().engine.prepare(QString::fromLatin1(query) + QStringLiteral("Y.Lines")).readAll();
}

std::vector<QString> readServer() {
    const ResultSet rows = readSet();
    std::vector<QString> texts;
    for (int row = 0; row < rows.rowCount(); ++row)
        for (int column = 0; column < rows.columnCount(); ++column) texts.push_back(rows.text(row, column));
    return texts;
}

double reading() {
    // Whole floats differ: SQLite writes 5.0.
    const std::vector<QString> expected = readPlain();
    const std::vector<QString> actual = readServer();
    for (size_t i = 0; i < expected.size(); ++i) {
        QString text = expected[i];
        // Row 2 has 2 * 10.5 in Bestankar: the plain API gives 21.0, which must become 21 to match
        // the engine's text.
        if (text.endsWith(u".0")) text.chop(2);
        if (text != actual[i]) return -1;
    }
    // Both sides have run once by now, so building the table falls outside the clock.
    return secondsOf(1, readServer) / secondsOf(1, readPlain);
}

double summing() {
    Engine& engine = lines().engine;
    const auto grouped = [&](const char* function) {
        return secondsOf(1, [&] {
            engine
                .prepare(QStringLiteral("SELECT SubjectCode, %1(Bedehkar) FROM Y.Lines GROUP BY SubjectCode")
                             .arg(QLatin1String(function)))
                .readAll();
        });
    };
    // total() stands for SQLite's own floating-point sum. Statement, index and groups are the same
    // on both sides, so the quotient shows the cost of the function alone.
    return grouped("sum") / grouped("total");
}

const Mark marks[] = {
    {"read 100,000 rows of 12 columns, against the plain API", 1.6, reading},
    {"exact grouped sum, against SQLite's own", 1.5, summing},
};

}  // namespace
