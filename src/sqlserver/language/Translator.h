// Writes queries, INSERT, UPDATE and DELETE in SQLite's dialect. It knows the type of every expression, because how two
// values compare depends on both: a code column against 114 compares as numbers, against '114' as texts.
#pragma once

#include "sqlserver/engine/Functions.h"
#include "sqlserver/language/Ast.h"
#include "sqlserver/language/Parser.h"
#include "sqlserver/language/Translation.h"

#include <functional>

namespace sqlserver {

// An error whose place is known as a token: the text at hand may differ from the one that was parsed.
struct TokenError {
    ErrorKind kind;
    QString message;
    int token;
};

inline bool same(const QString& a, const QString& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

inline bool isNumber(Type type) {
    return type == Type::Integer || type == Type::Float || type == Type::Bit;
}

struct Environment {
    Engine& engine;
    QString catalog;
    const Literals* literals = nullptr;  // of the text at hand
    std::vector<Pin>* pins = nullptr;    // literals whose value the translation depends on
    std::function<std::optional<DeclaredType>(const QString&)> variableType = {};
    QHash<QString, QString> pseudoTables = {};  // "inserted", "deleted" and table variables: their temporary tables
    bool inlineLiterals = false;                // for views and defaults, which have no parameters
    bool ownCatalogOnly = false;                // for views: their file may be attached under any name
};

class Translator {
public:
    explicit Translator(Environment environment);

    Translation select(const ast::Query& query, bool rowIds = true);
    Translation insert(const ast::Insert& insert, bool identityInsert);
    Translation update(const ast::Update& update);
    Translation remove(const ast::Delete& statement);
    Translation condition(const ast::Expression& condition);                      // one row: 1 or 0
    Translation value(const ast::Expression& value, std::optional<Type> target);  // one row, for a variable of the type
    Translation insertInto(const ast::ObjectName& table, const ast::Query& query);  // SELECT … INTO, the table exists
    QString defaultValue(const ast::Expression& value, const DeclaredType& type);

    // What a SELECT gives: names, types, and which column is an identity that a copy keeps.
    std::vector<Column> columnsOf(const ast::Query& query);
    QString viewQuery(const ast::Query& query);  // SQLite's text of a view

    const TableInfo* findTable(const ast::ObjectName& name, QString* catalog = nullptr);
    const TableInfo& table(const ast::ObjectName& name, QString* catalog = nullptr);  // throws for an unknown table

private:
    // A translated part of an expression: text and type. A constant waits for its parameter until the other side of the
    // comparison or sum is known, whose type decides.
    struct Operand {
        enum Nature { Computed, StoredColumn, Constant } nature = Computed;
        QString sql = {};
        Type type = Type::Text;
        bool typeless = false;  // NULL
        bool truth = false;     // a bare True or False
        QString declaredType = {};
        bool identity = false;
        Binding constant = {};
        char16_t chain = 0;  // +, * or | when it can go on with the same sign
        QString terms = {};  // text of a chain, "a + b", without parentheses and rounding
    };

    struct Relation {
        QString name;     // in the statement
        QString sqlName;  // in the translation
        QString catalog, tableName;
        std::vector<Column> columns = {};
        bool hasRowId = false;
        bool optional = false;  // the far side of an outer join
    };

    struct Output {
        Column column;
        QString sql;
        bool typeless = false;
        bool variable = false;
    };

    struct Scope {
        Scope* outer = nullptr;
        std::vector<Relation> relations;
        const std::vector<Output>* outputs = nullptr;  // for ORDER BY
        const ast::Expression* where = nullptr;
        bool aggregates = false;
        bool inAggregate = false;
        bool readsOuterSum = false;   // SQLite allows that in no inner FROM, so its rows can't be counted
        int lastRead = 0;             // when one of its columns was last named, by m_columnsRead
        bool behindGrouping = false;  // the select list, HAVING and ORDER BY: they see groups, if there are any
        QStringList groups;
        std::vector<const ast::Expression*> ungrouped;  // columns met there outside of groups and aggregates
        std::optional<QStringList> sortedValues;        // what SELECT @a = @a + x … ORDER BY reads of each row
    };

    struct SelectText {
        QString sql;
        std::vector<Output> outputs;
        QString editableTable;  // table whose row id is the last column
        bool oneRow = false;    // true: never a second row, so a subquery needs no check for that
    };

    class ScopeGuard;

    // Queries
    SelectText query(const ast::Query& query, bool rowIds = false);
    SelectText selection(const ast::Selection& part, const ast::Query* ordered, bool rowIds, QString* limit);
    SelectText compound(const ast::Query& query);
    std::vector<Output> outputs(const ast::Selection& part);
    QString from(const std::vector<ast::TableSource>& sources);
    QString source(const ast::TableSource& source);
    QString namedSource(const ast::TableSource& source);
    QString derivedSource(const ast::TableSource& source);
    QString orderBy(const std::vector<ast::OrderTerm>& terms, const std::vector<Output>& outputs, bool compound);
    void refuseOrderOfView(const Relation& relation);
    void collectEqualTexts(const ast::Expression& condition, QHash<QString, int>& texts) const;
    QString narrowedView(const Relation& relation);
    bool isTopOne(const ast::Selection& part);
    QString limitOf(const ast::Selection& part, const QString& unlimited);
    QString freeName(const QString& wanted) const;
    void addCommonTables(const ast::Query& query, QStringList& texts);
    Translation finished(QString sql);

    // Groups
    void noteColumn(Scope& owner, const Operand& column, const ast::Expression& expression);
    Operand groupedOperand(const ast::Expression& expression);
    bool isGroup(const Scope& scope, const QString& sql);
    void checkGroups(const ast::Selection& part, bool starCounts);
    Operand sortedOperand(const ast::Expression& expression);

    // Writing
    struct Target {  // what UPDATE and DELETE change, as FROM knows it
        const TableInfo* table = nullptr;
        QString sqlName;  // of the relation that gives the row ids
        QString rowId;
        std::vector<QString> baseColumns;  // of a view: the table's name of each column, empty where it is computed
    };
    int columnSet(const ast::Update& update, const ast::Assignment& assignment, const Target& target) const;
    static int columnOf(const TableInfo& table, const QString& name, int token);
    QString assigned(const Operand& value, const Column& column);
    QString ofColumnType(const Operand& value, const Column& column);
    QString assigned(const ast::Expression& value, const Column& column);
    Translation insertValues(const ast::Insert& insert, const TableInfo& table, const std::vector<int>& columns);
    Translation insertQuery(const TableInfo& table, std::vector<int> columns, const ast::Query& query,
                            bool identityInsert, int token);
    Translation written(QString sql, const TableInfo& table);
    Target targetIn(const ast::ObjectName& name, const std::vector<ast::TableSource>& sources, QString& from);
    Target viewTarget(const ast::ObjectName& name, const TableInfo& view, const QString& catalog, QString& from);

    // Conditions and values
    QString truth(const ast::Expression& expression);
    QString chain(const std::vector<ast::ExpressionPtr>& parts, size_t from, size_t to, const QString& word);
    QString compare(const QString& sign, const Operand& left, const Operand& right);
    void refuseWhenStrict(const Operand& asText, const Operand& asNumber) const;
    QString equalsNumber(const Operand& column, const Operand& number);
    QString like(const ast::Expression& expression);
    QString in(const ast::Expression& expression);
    QString between(const ast::Expression& expression);
    Operand operand(const ast::Expression& expression);
    Operand ofKind(const ast::Expression& expression);
    Operand literal(const ast::Expression& expression);
    Operand variable(const ast::Expression& expression);
    Operand column(const ast::Expression& expression);
    Operand sign(const ast::Expression& expression);
    Operand computed(const QString& sign, const Operand& left, const Operand& right);
    Operand dateArithmetic(const QString& sign, const Operand& left, const Operand& right);
    Operand quotient(const Operand& left, const Operand& right);
    static Operand cutToMoney(const QString& sql);
    Operand term(const ast::Expression& expression);
    Operand arithmetic(const ast::Expression& expression);
    Operand caseOf(const ast::Expression& expression);
    Operand cast(const ast::Expression& expression);
    Operand call(const ast::Expression& expression);
    Operand aggregate(const ast::Expression& expression, const FunctionInfo& function);
    Operand window(const ast::Expression& expression);
    Operand subquery(const ast::Expression& expression);
    Operand firstOf(const ast::Expression& expression);  // ISNULL, COALESCE
    Operand nullIf(const ast::Expression& expression);
    Operand datePart(const ast::Expression& expression, const FunctionInfo& function);
    Operand conditional(const ast::Expression& expression);  // IIF

    // Types
    Operand unified(std::vector<Operand>& operands);  // their common type
    static void widen(Column& column, const Column& other);
    static QString exactType(const QString& declared);  // type of a result with equally many decimals, else empty
    int scaleOf(const Operand& operand);                // -1: a float
    Operand readyFor(const Operand& operand, Type type, const QString& style = {});
    Operand readyForVariable(const Operand& operand, const QString& name);

    // Texts of operands
    QString text(const Operand& operand, Binding::As as = Binding::Plain);
    QString collated(const Operand& operand);  // ready to be compared, grouped or sorted as a text
    QString number(const Operand& operand);    // for computing: an error for a text that is none
    QString real(const Operand& operand);      // as number(), but never a whole number
    QString converted(const Operand& operand, Type type);
    QString parameter(Binding binding);
    QString inlined(const Binding& binding) const;
    QString pinned(int literal);
    const Literal& literalAt(int index) const { return (*m_environment.literals)[index]; }

    QString tableText(const QString& catalog, const TableInfo& table);
    static QString joined(const std::vector<QString>& texts, const QString& separator);
    [[noreturn]] static void fail(ErrorKind kind, const QString& message, int token);

    Environment m_environment;
    Scope* m_scope = nullptr;
    std::vector<Binding> m_bindings;
    QStringList m_catalogs;
    QString m_writtenCatalog;
    QHash<QString, std::vector<Column>> m_commonTables;
    int m_names = 0;
    int m_columnsRead = 0;
    QStringList m_accumulated;    // variables that the statement reads and assigns row by row
    bool m_accumulating = false;  // a value for one of m_accumulated is being translated
    bool m_windowed = false;      // the next aggregate has OVER
    bool m_onlyExists = false;    // the next selection stands in EXISTS
    bool m_exposeRowIds = false;  // while a view is opened up to write through it
};

}  // namespace sqlserver
