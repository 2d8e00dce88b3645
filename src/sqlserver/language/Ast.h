// Syntax trees: one struct for each kind of statement, one for all kinds of expression. A tree is kept and run again
// with other literals. So it holds the numbers of literals and tokens, never a literal's value or a place in the text.
#pragma once

#include <QString>
#include <QStringList>

#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace sqlserver {
struct Translation;
}

namespace sqlserver::ast {

struct Expression;
struct Query;
struct Statement;
using ExpressionPtr = std::unique_ptr<Expression>;
using QueryPtr = std::unique_ptr<Query>;
using Block = std::vector<Statement>;

// [catalog].[owner].[name]; the owner is always dbo, or "sys" and "INFORMATION_SCHEMA" of system tables.
struct ObjectName {
    QString catalog, owner, name;
    int token = 0;

    bool isTemporary() const { return name.startsWith(u'#'); }
};

struct TypeName {
    QString text;  // "nvarchar(50)", in small letters, without blanks
    int token = 0;
};

struct OrderTerm {
    ExpressionPtr expression;
    bool descending = false;
};

enum class ExpressionKind {
    Literal,
    Null,
    Variable,    // name: "@a", "@@rowcount"
    Column,      // path: up to catalog, owner, table, column
    Star,        // in count(*)
    Call,        // name, arguments; distinct
    Window,      // arguments[0] is a call; partition and order
    Cast,        // arguments[0], type; arguments[1]: style
    Sign,        // name: "-", "+", "~"
    Arithmetic,  // name: the operator
    Compare,     // name: "=", "<>", "<", ">", "<=", ">="
    And,
    Or,
    Not,
    Like,     // value, pattern, escape
    Between,  // value, from, to
    In,       // value, then a list or a query
    Exists,
    IsNull,
    Case,  // pairs of when and then; subject and otherwise apart
    Subquery,
};

struct Expression {
    ExpressionKind kind;
    int token = 0;
    QString name;
    QStringList path;
    std::vector<ExpressionPtr> arguments;
    ExpressionPtr subject;    // CASE x WHEN
    ExpressionPtr otherwise;  // ELSE
    QueryPtr query;
    std::vector<OrderTerm> order;  // of a window
    TypeName type;
    int literal = -1;
    bool negated = false;  // NOT LIKE, NOT IN, IS NOT NULL
    bool distinct = false;
    bool parenthesised = false;
};

// One table, a query with an alias, or a join of two.
struct TableSource {
    enum Kind { Named, Derived, Join } kind = Named;
    ObjectName name;
    QString alias;
    QStringList columnAliases;
    QueryPtr query;
    QString join;  // "INNER JOIN", "LEFT JOIN", "RIGHT JOIN", "FULL JOIN", "CROSS JOIN"
    std::unique_ptr<TableSource> left, right;
    ExpressionPtr on;
    int token = 0;
};

struct SelectItem {
    ExpressionPtr expression;  // none: a star
    QString alias;
    QString variable;   // SELECT @a = …
    QString starTable;  // t.*
    int token = 0;
};

struct Selection {
    bool distinct = false;
    ExpressionPtr top;
    bool topPercent = false;
    std::vector<SelectItem> items;
    std::optional<ObjectName> into;
    std::vector<TableSource> from;
    ExpressionPtr where;
    std::vector<ExpressionPtr> groupBy;
    ExpressionPtr having;
    QueryPtr nested;  // a part in parentheses
};

struct CommonTable {
    QString name;
    QStringList columns;
    QueryPtr query;
};

struct Query {
    std::vector<CommonTable> with;
    std::vector<Selection> parts;
    QStringList operators;  // between the parts: "UNION", "UNION ALL", "EXCEPT", "INTERSECT"
    std::vector<OrderTerm> orderBy;
    ExpressionPtr offset, fetch;
    int token = 0;
};

// ---- Statements

struct Select {
    QueryPtr query;
};
struct Insert {
    ObjectName table;
    QStringList columns;
    std::vector<int> columnTokens;
    std::vector<std::vector<ExpressionPtr>> rows;  // null pointer: DEFAULT
    QueryPtr query;
    std::unique_ptr<Statement> execute;  // INSERT … EXEC
    bool defaultValues = false;
};
struct Assignment {
    QStringList path;  // of the column
    QString variable;  // SET @a = …
    ExpressionPtr value;
    bool isDefault = false;
    int token = 0;
};
struct Update {
    ObjectName target;  // a table or the alias of one
    ExpressionPtr top;
    std::vector<Assignment> assignments;
    std::vector<TableSource> from;
    ExpressionPtr where;
};
struct Delete {
    ObjectName target;
    ExpressionPtr top;
    std::vector<TableSource> from;
    ExpressionPtr where;
};
struct Truncate {
    ObjectName table;
};

struct UpdateStatistics {
    ObjectName table;
};

struct Parameter {
    QString name;  // with its @
    TypeName type;
    ExpressionPtr value;
    bool output = false;
    std::shared_ptr<struct CreateTable> table;  // DECLARE @t TABLE (…)
};
struct Declare {
    std::vector<Parameter> variables;
};
struct SetVariable {
    QString name;
    ExpressionPtr value;
};
struct SetOption {  // IDENTITY_INSERT and switches that change nothing here
    QString option;
    ObjectName table;
    bool on = false;
};
struct If {
    ExpressionPtr condition;
    Block then, otherwise;
};
struct While {
    ExpressionPtr condition;
    Block body;
};
struct Compound {
    Block body;
};
struct TryCatch {
    Block body, handler;
};
struct Jump {
    enum Kind { Break, Continue, Return } kind;
    ExpressionPtr value;
};
struct Print {
    ExpressionPtr value;
};
struct RaiseError {  // RAISERROR and THROW
    std::vector<ExpressionPtr> arguments;
    bool rethrow = false;
};
struct Argument {
    QString name;  // @p = …, empty by position
    ExpressionPtr value;
    bool output = false;
};
struct Execute {
    ObjectName procedure;
    ExpressionPtr text;  // EXEC ('…')
    std::vector<Argument> arguments;
    QString result;  // EXEC @r = …
};
struct Transact {
    enum Kind { Begin, Commit, Rollback, Save } kind;
};

// ---- Definitions

struct ColumnDefinition {
    QString name;
    TypeName type;
    bool identity = false;
    bool notNull = false;
    bool withValues = false;  // the rows that exist get the default, too
    bool primaryKey = false;
    bool unique = false;
    ExpressionPtr defaultValue;
    ExpressionPtr computed;
    int token = 0;
};
struct KeyDefinition {
    QString name;
    QStringList columns;
    bool primary = false;
};
struct CreateTable {
    ObjectName table;
    std::vector<ColumnDefinition> columns;
    std::vector<KeyDefinition> keys;
};
struct AlterTable {
    enum Action {
        AddColumns,
        DropColumns,
        AlterColumn,
        DropConstraints,
        AddKeys,
        AddDefault,
        EnableTriggers,
        DisableTriggers
    };
    ObjectName table;
    Action action;
    std::vector<ColumnDefinition> columns;
    std::vector<KeyDefinition> keys;
    QStringList names;  // dropped columns, triggers; ALL
};
struct CreateView {
    ObjectName view;
    QStringList columns;
    QueryPtr query;
    bool alter = false;
    int firstToken = 0, lastToken = 0;
};
struct CreateIndex {
    QString name;
    ObjectName table;
    QStringList columns;  // with DESC behind the name where it is so
    std::vector<bool> descending;
    QString onlyColumn, only;  // limits the rows: "IS NULL", "IS NOT NULL" or "> ''"; empty: all rows
    bool unique = false;
    bool replaces = false;  // drops an index of the same name first
};
struct CreateTrigger {
    ObjectName trigger, table;
    QStringList events;  // INSERT, UPDATE, DELETE
    bool insteadOf = false;
    bool alter = false;
    int firstToken = 0, lastToken = 0;
    std::shared_ptr<Block> body;
};
struct CreateProcedure {
    ObjectName procedure;
    std::vector<Parameter> parameters;
    bool alter = false;
    int firstToken = 0, lastToken = 0;
    std::shared_ptr<Block> body;
};
struct Drop {
    QString kind;  // TABLE, VIEW, PROCEDURE, TRIGGER, INDEX, DATABASE
    std::vector<ObjectName> names;
    bool ifExists = false;
    ObjectName table;  // of an index
};

// ---- Catalogs

struct Use {
    QString catalog;
};
struct CreateDatabase {
    QString catalog;
};
struct AlterDatabase {
    enum Action { Online, Offline, Rename, RenameFile, Option } action;
    QString catalog;
    QString newName;
};
struct Backup {
    QString catalog;
    ExpressionPtr file;
};
struct Restore {
    QString catalog;
    ExpressionPtr file;
    std::vector<std::pair<ExpressionPtr, ExpressionPtr>> moves;
};
struct Dbcc {
    QString command;
    QStringList arguments;
};

struct Statement {
    using Node = std::variant<Select, Insert, Update, Delete, Truncate, UpdateStatistics, Declare, SetVariable,
                              SetOption, If, While, Compound, TryCatch, Jump, Print, RaiseError, Execute, Transact,
                              CreateTable, AlterTable, CreateView, CreateIndex, CreateTrigger, CreateProcedure, Drop,
                              Use, CreateDatabase, AlterDatabase, Backup, Restore, Dbcc>;
    Node node;
    int token = 0;
    mutable std::shared_ptr<Translation> translation;  // made on the first run
};

}  // namespace sqlserver::ast
