// Posting, costing and balances against plain SQLite on the same rows.
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "posting/Balances.h"
#include "posting/VoucherPosting.h"
#include "posting/costing/StockCost.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "support/Marks.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QElapsedTimer>
#include <QTemporaryDir>

#include <sqlite3.h>

namespace {

// Times three jobs, posting invoices, costing an item and balancing accounts, and divides each
// time by that of plain SQLite on the same rows. The jobs share one pair of databases, made on
// first use: the program's own in a temporary folder, and a plain file beside them. Each job fills
// tables through the program, copies the rows to the plain file with create and insert, and
// returns the ratio of the two times. What one job leaves in the books is still there for the
// next.
const int cashList = 6001;

// Members are destroyed in reverse order: the two data modules go before the server they were made
// from, and the temporary folder is removed last.
struct Books {
    QTemporaryDir folder;
    std::unique_ptr<sqlserver::Server> server;
    std::unique_ptr<TDmLocal> local;
    std::unique_ptr<TDmHesab> books;

    Books() {
        const QDir built(QStringLiteral(SUITE_BUILD_DIR "/data"));
        // The jobs insert, delete and drop indexes, so they work on copies and the built databases
        // stay as they were.
        for (const QString& file : built.entryList({QStringLiteral("VOK_*"), QStringLiteral("VOKSimple_*")}))
            QFile::copy(built.filePath(file), folder.filePath(file));
        setDataRoot(folder.path());
        server = std::make_unique<sqlserver::Server>(folder.path());
        session().ActiveYear = session().FirstInvoiceYear = QStringLiteral("1405");
        session().WorkingDate = QStringLiteral("1405/02/01");
        local = std::make_unique<TDmLocal>(*server);
        // Only a bare pointer is handed over; the object still belongs to the member, as with the
        // books below.
        installDmLocal(local.get());
        books = std::make_unique<TDmHesab>(*server);
        installDmHesab(books.get());
        books->OpenDataBase(QStringLiteral("VOKSimple"));
    }
    // The loops that fill tables rely on the answer being the number of rows inserted.
    int run(const QString& statement) { return companyQuery().RunSQL(statement); }
};

// The same rows through SQLite's own interface, in a file of the same kind.
class Plain {
public:
    explicit Plain(const QString& file) {
        sqlite3_open(file.toUtf8().constData(), &m_database);
        // With these settings SQLite syncs the log to disk at each commit, so the number of
        // transactions weighs on the plain time.
        run("PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL");
    }
    ~Plain() { sqlite3_close_v2(m_database); }
    // A copy would close the same connection a second time.
    Plain(const Plain&) = delete;
    Plain& operator=(const Plain&) = delete;

    // A failed statement ends the whole program, so no ratio is worked out from half-made tables.
    void run(const char* statements) {
        char* error = nullptr;
        if (sqlite3_exec(m_database, statements, nullptr, nullptr, &error) != SQLITE_OK) {
            std::fprintf(stderr, "%s\n", error);
            std::exit(1);
        }
    }

    // A table with the columns of a result, texts and numbers as they are there.
    void create(const char* table, const sqlserver::ResultSet& rows) {
        QStringList columns;
        for (int i = 0; i < rows.columnCount(); ++i)
            columns << rows.column(i).name + (isText(rows, i) ? QStringLiteral(" TEXT") : QStringLiteral(" REAL"));
        run(QStringLiteral("CREATE TABLE %1 (%2)").arg(QLatin1String(table), columns.join(u',')).toUtf8().constData());
    }

    void insert(const char* table, const sqlserver::ResultSet& rows, int perTransaction) {
        // Three columns give "?,?,?," and the last comma is cut off.
        const QString marks = QStringLiteral("?,").repeated(rows.columnCount()).chopped(1);
        sqlite3_stmt* statement =
            prepare(QStringLiteral("INSERT INTO %1 VALUES (%2)").arg(QLatin1String(table), marks));
        for (int row = 0; row < rows.rowCount(); ++row) {
            if (row % perTransaction == 0) run("BEGIN IMMEDIATE");
            for (int i = 0; i < rows.columnCount(); ++i) {
                if (rows.isNull(row, i)) {
                    // Parameters count from 1, columns of the result from 0. A reset keeps the old
                    // bindings, so a null must be bound too, or the cell would repeat the value of
                    // the row before.
                    sqlite3_bind_null(statement, i + 1);
                } else if (isText(rows, i)) {
                    const QString text = rows.text(row, i);
                    // The length is in bytes, two for each UTF-16 unit. SQLITE_TRANSIENT makes
                    // SQLite copy the text, which is gone by the time the statement is stepped.
                    sqlite3_bind_text16(statement, i + 1, text.utf16(), int(text.size() * 2), SQLITE_TRANSIENT);
                } else {
                    sqlite3_bind_double(statement, i + 1, rows.number(row, i));
                }
            }
            sqlite3_step(statement);
            sqlite3_reset(statement);
            // Commits after each full group and after the last row. With 25 rows and 11 to a
            // transaction, they begin at rows 0, 11 and 22 and end at 10, 21 and 24.
            if (row % perTransaction == perTransaction - 1 || row == rows.rowCount() - 1) run("COMMIT");
        }
        sqlite3_finalize(statement);
    }

    // Reads every cell as the text that the program works with.
    qint64 read(const char* select) {
        sqlite3_stmt* statement = prepare(QString::fromLatin1(select));
        const int columns = sqlite3_column_count(statement);
        // The strings are kept until the end, so making and storing them is part of the plain
        // time.
        std::vector<QString> cells;
        while (sqlite3_step(statement) == SQLITE_ROW)
            for (int i = 0; i < columns; ++i) {
                const void* text = sqlite3_column_text16(statement, i);
                // The text is asked for first, since that call turns it into UTF-16 and the byte
                // count then refers to that form. A null cell becomes an empty string.
                cells.emplace_back(static_cast<const QChar*>(text), sqlite3_column_bytes16(statement, i) / 2);
            }
        sqlite3_finalize(statement);
        return qint64(cells.size());
    }

private:
    // Both create and insert ask here, so the declared column type and the way a value is bound
    // agree.
    static bool isText(const sqlserver::ResultSet& rows, int column) {
        return rows.column(column).type == sqlserver::Type::Text;
    }
    // The caller must finalize the statement, as insert and read do; an open one would keep the
    // connection alive after sqlite3_close_v2.
    sqlite3_stmt* prepare(const QString& text) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(m_database, text.toUtf8().constData(), -1, &statement, nullptr);
        return statement;
    }
    sqlite3* m_database = nullptr;
};

// Runs the work once, for jobs that add rows and so can't be repeated on the same state.
double seconds(const std::function<void()>& work) {
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e9;
}

// Best of three: other programs on the machine only ever add time.
double best(const std::function<void()>& work) {
    return secondsOf(1, work, 3);
}

double compared(const char* name, double measured, double plain) {
    std::printf("%s: %.3f s, plain %.3f s\n", name, measured, plain);
    return measured / plain;
}

// The plain file lies in the folder of the books, so books must be declared first. On the way out
// the file is closed before the folder is removed.
struct Databases {
    Books books;
    Plain plain{books.folder.filePath(QStringLiteral("plain.db"))};
};

Databases& databases() {
    // Made at the first call, which each job does before it starts a clock, so opening the
    // databases is never timed.
    static Databases made;
    return made;
}

void addColumns(GridTable& table, const QStringList& fields) {
    for (const QString& field : fields) {
        TZyColumn& column = table.addColumn();
        column.FieldName = column.DisplayName = field;
    }
    table.columnsChanged();
}

double posting() {
    auto& [books, plain] = databases();
    const int invoices = scaled(1000), rowsOfInvoice = 10;
    // The first rule writes a debit line for each row, the second a single credit line for the
    // sum. An invoice of 10 rows thus gives 11 lines, here ten debits from 1,000 to 10,000 against
    // 55,000.
    books.local->connection().run(
        sql("SET IDENTITY_INSERT Objects ON INSERT INTO Objects (ObjectID,Name,Model,Type) VALUES (%n,'Cash',1,0) "
            "SET IDENTITY_INSERT Objects OFF "
            "INSERT INTO ObjectDoc (ObjectID,ObjectDocPro,SubjectCode,Bedehkar,DocNote) VALUES "
            "(%n,'RowToSanad','SubjectCode','Price','[FC3]') "
            "INSERT INTO ObjectDoc (ObjectID,ObjectDocPro,SubjectCode,Bestankar,DocNote) VALUES "
            "(%n,'SumToSanad','110001','Sum(Price)','sum')",
            cashList, cashList, cashList));
    TFormInfo form;
    GridTable rows(TableKind::RecordGrid);
    form.ObjectId = cashList;
    form.ModelVar = 1;
    form.Grid = &rows;
    addColumns(form.MasterColumn, {QStringLiteral("RasidNum"), QStringLiteral("SanadNum")});
    addColumns(rows, {QString(), QStringLiteral("SubjectCode"), QStringLiteral("Price"), QStringLiteral("FC3")});
    rows.setRowCount(rowsOfInvoice + 1);
    for (int row = 1; row <= rowsOfInvoice; ++row) {
        rows.SetByField(u"SubjectCode", row, QStringLiteral("803"));
        rows.SetByField(u"Price", row, QString::number(row * 1000));
        rows.SetByField(u"FC3", row, QStringLiteral("اجاره فروشگاه"));
    }
    const double posted = seconds([&] {
        for (int i = 1; i <= invoices; ++i) {
            // One form serves all the invoices, so the number is set back to 0 and none stays from
            // the call before.
            form.MasterColumn.ColumnByField(u"RasidNum")->setValue(QStringLiteral("0"));
            PostingRequest request({}, {}, QString::number(i) + QStringLiteral("-MadrakNo"));
            // Moves on a day at every fortieth invoice: 39 falls on day 01, 40 on day 02 and 1,000
            // on day 26, still within the month.
            request.PostingDate = QStringLiteral("1405/02/%1").arg(i / 40 + 1, 2, 10, QLatin1Char('0'));
            if (SaveToSanad(form, request).answer != u"Ok") std::exit(1);
        }
    });
    const sqlserver::ResultSet lines = books.books->connection().select(QStringLiteral("Select * From Documents"));
    plain.create("Documents", lines);
    // These indexes are made before the rows go in, so their upkeep is part of the insert time.
    // The other two jobs time only the reading and make theirs afterwards.
    plain.run(
        "CREATE INDEX i1 ON Documents (SanadYear,SanadNum,SanadOrder);CREATE INDEX i2 ON Documents "
        "(RasidNum,ColumnNum);"
        "CREATE INDEX i3 ON Documents (SubjectCode,SanadYear,SanadDate,NotUse,Bedehkar,Bestankar);"
        "CREATE INDEX i4 ON Documents (SubjectFreeCode);CREATE INDEX i5 ON Documents (SanadYear,AType,SType,MadrakNo);"
        "CREATE INDEX i6 ON Documents (F8);CREATE INDEX i7 ON Documents (ColumnNum);"
        "CREATE INDEX i8 ON Documents (SanadNum,SanadOrder);CREATE INDEX i9 ON Documents (SanadDate,AnbarColCode);"
        "CREATE INDEX i10 ON Documents (UserName,iddos)");
    // One transaction for the lines of each invoice, rowsOfInvoice debits and the credit.
    const double inserted = seconds([&] { plain.insert("Documents", lines, rowsOfInvoice + 1); });
    return compared("posting", posted, inserted);
}

double costing() {
    auto& [books, plain] = databases();
    const int movements = scaled(100'000);
    books.run(QStringLiteral("ALTER TABLE FactorRow DISABLE TRIGGER flagchange"));
    // A pair of movements, 5 in with kind 11 and 3 out with kind 9, leaves 2 in stock, so copies
    // of the pair never use up more than came in.
    books.run(QStringLiteral(
        "INSERT INTO FactorRow (FactorNum,SanadYear,FactorDate,AType,SType,MaterialCode,FCount,Fi) VALUES "
        "(1,1405,'1405/01/05',11,1,'200001',5,1250.5),(1,1405,'1405/01/05',9,1,'200001',3,2000)"));
    // Each pass copies the whole table and answers with the rows it added. From two rows, the
    // passes go on until one adds 65,536, the first number not below 50,000; the table then holds
    // 131,072, and the delete below cuts off the surplus.
    while (books.run(QStringLiteral(
               "INSERT INTO FactorRow (FactorNum,SanadYear,FactorDate,AType,SType,MaterialCode,FCount,Fi) "
               "SELECT FactorNum+1,SanadYear,FactorDate,AType,SType,MaterialCode,FCount,Fi FROM FactorRow")) <
           movements / 2) {
    }
    books.run(sql("DELETE FROM FactorRow WHERE FacCode>%n", movements));
    const char* columns = "FacCode,AType,FCount,FactorDate,SanadYear,Fi";
    // One row is enough here, since create looks only at the names and types of the columns.
    plain.create(
        "FactorRow",
        books.books->connection().select(
            QStringLiteral("Select Top 1 %1,MaterialCode,FactorNum From FactorRow").arg(QLatin1String(columns))));
    plain.insert("FactorRow",
                 books.books->connection().select(
                     QStringLiteral("Select %1,MaterialCode,FactorNum From FactorRow").arg(QLatin1String(columns))),
                 200000);
    plain.run("CREATE INDEX f1 ON FactorRow (MaterialCode,SanadYear,FactorDate)");
    // The item and the last date are those of the plain select below, so both sides go through the
    // same movements.
    const double cost = best([] {
        itemCost({.rule = fifoCosting,
                  .item = QStringLiteral("200001"),
                  .date = QStringLiteral("1405/12/29"),
                  .inputs = KindList(u"10-11-14"),
                  .outputs = KindList(u"9-12"),
                  .count = Amount(100),
                  .purchaseKind = QStringLiteral("10")});
    });
    const double read = best([&] {
        plain.read(
            "SELECT FacCode,AType,FCount,FactorDate,SanadYear,Fi FROM FactorRow WHERE MaterialCode='200001' AND "
            "SanadYear=1405 AND FactorDate<='1405/12/29' ORDER BY FactorDate,-AType,FactorNum,FacCode");
    });
    return compared("cost", cost, read);
}

double balancing() {
    auto& [books, plain] = databases();
    const int lines = scaled(1'000'000);
    // Of these eleven indexes only number 3 stays, so the mass inserts below have less to keep up.
    // They are not made again afterwards.
    for (int i = 1; i <= 11; ++i)
        if (i != 3) books.run(QStringLiteral("DROP INDEX IX_Documents_%1 ON Documents").arg(i));
    const QString copy =
        QStringLiteral("INSERT INTO Documents (SanadYear,SanadNum,SubjectCode,SanadDate,Bedehkar,Bestankar) ");
    // Removes the lines that posting left, so the count starts from one line per subject.
    books.run(QStringLiteral("DELETE FROM Documents"));
    books.run(copy +
              QStringLiteral("SELECT 1405,1,SubjectCode,'1405/01/01',SubjectId*10.25,SubjectId*7.5 FROM Subject"));
    int count = companyQuery()
                    .ExecSQLScaler(QStringLiteral("Select Count(*) As n From Documents"), QStringLiteral("n"))
                    .toInt();
    // Each pass doubles the lines until TOP caps the last one: from 300,000 it goes to 600,000,
    // then adds just 400,000. Subject must have at least one row, or no pass would add anything
    // and the loop wouldn't end.
    while (count < lines)
        count += books.run(
            copy +
            QStringLiteral("SELECT TOP %1 1405,SanadNum+1,SubjectCode,SanadDate,Bedehkar,Bestankar FROM Documents")
                .arg(lines - count));
    const auto rows =
        books.books->connection().select(QStringLiteral("Select SubjectCode,Bedehkar,Bestankar From Documents"));
    plain.create("Lines", rows);
    plain.insert("Lines", rows, lines);
    // The index holds all three columns in the order of the grouping, so SQLite can sum from it
    // alone without sorting.
    plain.run("CREATE INDEX l1 ON Lines (SubjectCode,Bedehkar,Bestankar)");
    const double balances = best([] { berooz(); });
    const double sum =
        best([&] { plain.read("SELECT SubjectCode,SUM(Bedehkar),SUM(Bestankar) FROM Lines GROUP BY SubjectCode"); });
    return compared("balances", balances, sum);
}

// Posting has to run before balancing. After it, posting would work without the dropped indexes
// and would copy a million lines more into the plain file.
const Mark marks[] = {
    {"posting 1,000 invoices of 10 rows / inserting their lines", 6, posting},
    {"cost of an item with 100,000 movements / reading them", 2, costing},
    {"balances of a million voucher lines / one grouped sum", 3, balancing},
};

}  // namespace
