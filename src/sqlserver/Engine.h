// What lies below the language: the one SQLite connection of the process with its functions and collation, the
// catalogs attached to it, and what is known of their tables. Texts given to prepare() are SQLite's dialect.
//
// What the translated statements rely on:
//   names       "CATALOG"."Table" with schemaOf(); #tables are "temp"."#Name"
//   columns     the declared type is the one of Transact-SQL: "X" nvarchar(50) COLLATE server, "Y" float, "Z" bit.
//               An identity column is "I" INTEGER PRIMARY KEY AUTOINCREMENT and is reported as int.
//   collation   server: the one order of texts; it compares letter by letter, so a prefix is a range
//   functions   those of Transact-SQL under their own names in small letters, called quoted: "left"(x,3), "len"(x),
//               "round"(x,2), "datediff"('day',a,b); "sum", "avg" exact; x LIKE y [ESCAPE z] with classes
//   to_int(x) to_float(x) to_bit(x) to_text(x[,length]) to_date(x)   writing and CAST: '' is 0, "True" is 1,
//               an error for a text that is no number; null stays null
//   as_number(x)   for comparing: a text as its number, blank as 0, any other text as it is (equals no number)
//   as_bit(x)      the same with "True" and "False"
//   day_number(d)  days since 1900-01-01, and to_date(number) back
//   "only"(x)      an aggregate: the value of the one row, an error for a second
//   number_text(x) the shortest text of a number: 114 as '114', 2.50 as '2.5'
//   plus(a,b)      two texts are joined, everything else is added
//   like_from(p) like_to(p)   the range of texts that can match a pattern: p up to its first wildcard
#pragma once

#include "sqlserver/Error.h"
#include "sqlserver/ResultSet.h"
#include "sqlserver/Server.h"

#include <QHash>

#include <memory>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace sqlserver {

struct TableInfo {
    QString schema;  // SQLite's name of the catalog, "temp" for #tables
    QString name;    // as created
    bool view = false;
    std::vector<Column> columns;  // declared types as written in Transact-SQL
    std::vector<bool> nullable;
    int identityColumn = -1;
    QString query;  // of a system table: read this in brackets in place of schema.name

    int columnIndex(QStringView name) const;
};

// What the translator knows of a result and SQLite doesn't: types of computed columns, and where rows came from.
struct ResultShape {
    QList<Column> columns;
    QString tableName;  // not empty: the statement has one more column, the row id, and the rows can be edited
};

struct PreparedStatement;

// A prepared statement that returns to its cache when it goes out of scope.
class Statement {
public:
    Statement(PreparedStatement* prepared, class Engine* engine);
    Statement(Statement&&) noexcept;
    ~Statement();

    void bind(int index, const QVariant& value);  // from 1
    bool step();                                  // true while there is a row
    QString text(int column) const;               // of the current row, "" for null
    qint64 integer(int column) const;
    ResultSet readAll(const ResultShape& shape);  // steps to the end
    ResultSet readAll();                          // names and types as SQLite knows them
    sqlite3_stmt* handle() const;

private:
    PreparedStatement* m_prepared;
    Engine* m_engine;
};

class Engine {
public:
    Engine(const QString& dataFolder, const Settings& settings);
    ~Engine();
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    sqlite3* handle() const;
    bool isStrict() const;
    Statement prepare(const QString& sqliteText);  // throws Error; texts seen before come from a cache
    void execute(const QString& sqliteText);
    qint64 changes() const;  // rows of the last writing statement
    qint64 lastIdentity() const;

    // Catalogs. schemaOf attaches the file when needed (ten at once, the longest unused goes, never in a transaction).
    QString schemaOf(const QString& catalog);
    QStringList catalogs() const;
    bool hasCatalog(const QString& catalog) const;
    void createCatalog(const QString& name);
    void dropCatalog(const QString& name);
    void attachFile(const QString& name, const QString& file);
    void detach(const QString& name);
    void setOnline(const QString& name, bool online);
    void renameCatalog(const QString& name, const QString& newName);
    void backup(const QString& name, const QString& file);
    void restore(const QString& name, const QString& file,
                 const QHash<QString, QString>& moves);  // no name: only checks
    void shrink(const QString& name);

    // Tables: nullptr when there is none; "#name" is found in any catalog. Cached until the file's schema changes, also
    // by another process.
    const TableInfo* table(const QString& catalog, QStringView name);

    // Grows whenever table() may answer differently than before. Asked before every statement, so it must be cheap.
    qint64 schemaGeneration();

    // Texts in Transact-SQL kept with a catalog: procedures, views and triggers as they were written.
    // Kind "types" of a view: the declared types of its columns, one a line, for those that SQLite can't tell.
    void storeSource(const QString& catalog, const QString& kind, const QString& name, const QString& text);
    std::optional<QString> source(const QString& catalog, const QString& kind, QStringView name);
    void dropSource(const QString& catalog, const QString& kind, const QString& name);

    // Transactions count their depth; only the outermost begins and commits. It locks all open catalogs at once, in one
    // order for all programs, so that two never wait for each other. Each file commits by itself: a program that is
    // killed between the commits of two catalogs leaves both sound, but one without its last transaction.
    void begin();
    void commit();
    void rollback();
    int transactionDepth() const;

private:
    friend class Statement;
    friend class Catalogs;
    void release(PreparedStatement* prepared);
    [[noreturn]] void fail(int sqliteCode);
    void noteSchemaChange();

    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace sqlserver
