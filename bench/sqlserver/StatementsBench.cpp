// What it costs that every statement arrives as a text with its values pasted in. The plain SQLite interface works on
// the same connection, so only the texts make the difference.
#include "support/Marks.h"

#include "sqlserver/Embedded.h"

#include <sqlite3.h>

#include <QTemporaryDir>

using namespace sqlserver;

namespace {

// Compares statements sent as whole texts with SQLite statements that are prepared once and bound
// anew, and compares forms of a condition with each other. database() builds the server and the
// Subject table at its first call, and makeLines() adds the large Documents table when the first
// sum asks for it. Each mark thus finds its data even when it is run alone. Inconsistent results
// end the program instead of yielding a figure.
const int codes = scaled(50'000), insertedRows = scaled(100'000), lines = scaled(1'000'000);

QString codeOf(int number) {
    return QString::number(100000 + number);
}

struct Database {
    // The order of these members matters at the end: the connection goes first, then the server,
    // and the folder with the files last.
    QTemporaryDir folder;
    Server server{folder.path(), {.durable = false}};
    std::unique_ptr<Connection> connection;

    Database() {
        server.connect()->run(QStringLiteral("CREATE DATABASE Company"));
        connection = server.connect(QStringLiteral("Company"));
        connection->run(QStringLiteral(
            "CREATE TABLE Subject (SubjectId int IDENTITY(1,1) PRIMARY KEY, SubjectCode nvarchar(50), "
            "SubjectName nvarchar(255), S13 float) CREATE UNIQUE INDEX IX_Subject_0 ON Subject (SubjectCode)"));
        // One transaction around all the rows; without it every INSERT would be committed by
        // itself.
        Transaction transaction(*connection);
        for (int i = 0; i < codes; ++i)
            connection->run(
                QStringLiteral("INSERT INTO Subject (SubjectCode, SubjectName, S13) VALUES ('%1', N'حساب %1', %2)")
                    .arg(codeOf(i))
                    .arg(i));
        transaction.commit();
    }

    // Prepares on the embedded engine's own handle, past the server's handling of statement texts.
    // Tables therefore carry their database as a prefix, as in Company.Subject. The caller must
    // finalize the statement.
    sqlite3_stmt* prepare(const char* text) {
        sqlite3_stmt* statement = nullptr;
        if (sqlite3_prepare_v2(dynamic_cast<sqlserver::Embedded&>(server.backend()).engine().handle(), text, -1,
                               &statement, nullptr) != SQLITE_OK)
            std::abort();
        return statement;
    }
};

Database& database() {
    static Database instance;
    return instance;
}

void bindText(sqlite3_stmt* statement, int index, const QString& text) {
    const QByteArray bytes = text.toUtf8();
    // SQLITE_TRANSIENT makes SQLite copy the bytes, which is needed because the array ends with
    // this function while the statement is stepped later. Indexes count from 1.
    sqlite3_bind_text(statement, index, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
}

double lookUps() {
    Database& data = database();
    // The pasted side adds the length of every text and the prepared side subtracts it. Both run
    // the same number of rounds, so equal texts bring it back to 0. It also keeps the reading from
    // being optimised away.
    qsizetype length = 0;
    const double pasted = secondsOf(1, [&] {
        for (int i = 0; i < codes; ++i) {
            const ResultSet row = data.connection->select(
                QStringLiteral("SELECT SubjectName, SubjectCode FROM Subject WHERE SubjectCode='") + codeOf(i) + u'\'');
            length += row.text(0, 0).size() + row.text(0, 1).size();
        }
    });
    sqlite3_stmt* statement = data.prepare("SELECT SubjectName, SubjectCode FROM Company.Subject WHERE SubjectCode=?1");
    const double prepared = secondsOf(1, [&] {
        for (int i = 0; i < codes; ++i) {
            bindText(statement, 1, codeOf(i));
            sqlite3_step(statement);
            for (int column : {0, 1})
                length -= QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, column)),
                                            sqlite3_column_bytes(statement, column))
                              .size();
            // A statement must be reset before its parameters can be bound again for the next
            // code.
            sqlite3_reset(statement);
        }
    });
    sqlite3_finalize(statement);
    if (length != 0) std::abort();  // both must have read the same
    return pasted / prepared;
}

double inserts() {
    Database& data = database();
    const char* const table =
        "CREATE TABLE T (Id int IDENTITY(1,1) PRIMARY KEY, Code nvarchar(50), Name nvarchar(255), Price float, Year "
        "int, Note nvarchar(100))";
    const auto renew = [&] { data.connection->run(QStringLiteral("drop table if exists T ") + QLatin1String(table)); };
    // Takes the quickest of three fills, or of one in a trial, each into a table made anew outside
    // the clock. secondsOf() gets a single round, since its further rounds would add to a table
    // that is already filled.
    const auto best = [&](const std::function<void()>& fill) {
        double quickest = 1e9;
        for (int round = 0; round < scaled(3); ++round) {
            renew();
            quickest = std::min(quickest, secondsOf(1, fill, 1));
        }
        return quickest;
    };
    const double texts = best([&] {
        Transaction transaction(*data.connection);
        for (int i = 0; i < insertedRows; ++i)
            data.connection->run(
                QStringLiteral("INSERT INTO T (Code, Name, Price, Year, Note) VALUES ('%1', N'کالا', '%2', '1403', '')")
                    .arg(codeOf(i), QString::number(i)));
        transaction.commit();
    });
    const double prepared = best([&] {
        // Prepared within the timed work, once for each fill, after renew() has replaced the
        // table. Its cost is spread over all the rows of that fill.
        sqlite3_stmt* statement =
            data.prepare("INSERT INTO Company.T (Code, Name, Price, Year, Note) VALUES (?1, ?2, ?3, ?4, ?5)");
        Transaction transaction(*data.connection);
        for (int i = 0; i < insertedRows; ++i) {
            bindText(statement, 1, codeOf(i));
            bindText(statement, 2, QStringLiteral("کالا"));
            sqlite3_bind_double(statement, 3, i);
            sqlite3_bind_int(statement, 4, 1403);
            bindText(statement, 5, {});
            sqlite3_step(statement);
            sqlite3_reset(statement);
        }
        sqlite3_finalize(statement);
        transaction.commit();
    });
    return texts / prepared;
}

// A million lines, 20 for each code, all of one year: its index must not tempt.
void makeLines() {
    static bool made = false;
    // Sets the flag and returns its old value in one step, so only the first call goes on to
    // create the table.
    if (std::exchange(made, true)) return;
    // Pairs every subject with the same first lines / codes amounts: 50,000 codes times 20 make a
    // million lines, and in a trial 500 times 20 make 10,000. IX_Documents_3 holds every column
    // that the sums read, while IX_Documents_5 has a single value in all its rows and narrows
    // nothing.
    database().connection->run(QStringLiteral("CREATE TABLE Documents (DocCode int IDENTITY(1,1) PRIMARY KEY, "
                                              "SanadYear int, SubjectCode nvarchar(50), Bedehkar float) "
                                              "INSERT INTO Documents (SanadYear, SubjectCode, Bedehkar) SELECT 1403, "
                                              "s.SubjectCode, n.S13 FROM Subject s, (SELECT TOP %1 "
                                              "S13 FROM Subject) n "
                                              "CREATE INDEX IX_Documents_3 ON Documents (SubjectCode, SanadYear, "
                                              "Bedehkar) CREATE INDEX IX_Documents_5 ON Documents (SanadYear) "
                                              "UPDATE STATISTICS Documents")
                                   .arg(lines / codes));
}

double sumWhere(const char* condition) {
    makeLines();
    const QString text = QStringLiteral("SELECT SUM(Bedehkar) FROM Documents WHERE SanadYear=1403 AND SubjectCode") +
                         QLatin1String(condition);
    // Every code has the amounts 0 to 19, which add up to 190. All codes have six digits, so LIKE
    // '100301%' finds the same 20 lines as the equality, and so must the bare number.
    if (database().connection->select(text).text(0, 0) != u"190") std::abort();
    return secondsOf(1, [&] {
        // The statement goes out as a text each time, so handling that text is part of the time on
        // both sides of the quotient.
        for (int i = 0; i < scaled(2'000); ++i) database().connection->select(text);
    });
}

// The last two marks divide by the same plain equality on the text column. Code 100301 is subject
// number 301, which exists in a trial with its 500 subjects too.
const Mark marks[] = {
    {"look-up by a pasted code, against a prepared statement", 3, lookUps},
    {"single-row INSERT texts, against a prepared statement", 3, inserts},
    {"LIKE 'code%' among a million lines, against = 'code'", 3,
     [] { return sumWhere(" LIKE '100301%'") / sumWhere("='100301'"); }},
    {"text column = bare number, against = 'code'", 3, [] { return sumWhere("=100301") / sumWhere("='100301'"); }},
};

}  // namespace
