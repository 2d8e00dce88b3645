// Runs a program statement by statement. Each statement is translated on its first run and keeps the translation.
#pragma once

#include "sqlserver/Connection.h"
#include "sqlserver/language/Session.h"
#include "sqlserver/language/TableDefinition.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

// SQL Server nests calls to the same depth.
constexpr int deepestCalls = 32;

// Walks the syntax tree of a text: runText() fetches the program, run() goes through batches,
// blocks and statements, and an execute() for the kind of node does the work. Statements that read
// or write rows are turned into SQLite's SQL by translated() and run by prepared() or write(). The
// object keeps the state of the running text, so it serves one batch at a time.
class Interpreter {
public:
    // Keeps references: session, connection and result must outlive the interpreter. The result is
    // filled as statements run, so after a throw it holds what came before.
    Interpreter(Session& session, Connection& connection, BatchResult& result);

    void run(QStringView text);

private:
    // What a statement tells the block around it. Anything but Next ends the block and is passed
    // on to the block's caller.
    enum class Flow { Next, Break, Continue, Return };

    // A text that runs: the batch, a procedure, a trigger, the text of an EXEC.
    struct Frame {
        // A view: whoever owns the characters must keep them until the frame is done.
        QStringView text;
        const Literals* literals = nullptr;
        std::vector<Token> tokens;  // of the text, once a definition or an error asked for a place in it
        Program* program = nullptr;
        VariableTable variables;
        QHash<QString, QString> pseudoTables;
        QStringList ownTables;  // table variables
        QVariant returned;
    };

    void runText(QStringView text, Frame& frame);
    void dropOwnTables();
    void rollBackButTableVariables();
    Flow run(const ast::Block& block);
    Flow run(const ast::Statement& statement);
    // Const in spite of the cache: the tokens are kept in the frame, which m_frame merely points
    // to.
    const std::vector<Token>& frameTokens() const;
    // With noreturn, run() can end in its catch clauses without returning a Flow.
    [[noreturn]] void rethrow(const Error& error, int token) const;

    // Statements
    Flow execute(const ast::Select& select, const ast::Statement& statement);
    Flow execute(const ast::Insert& insert, const ast::Statement& statement);
    Flow execute(const ast::Update& update, const ast::Statement& statement);
    Flow execute(const ast::Delete& remove, const ast::Statement& statement);
    Flow execute(const ast::Truncate& truncate, const ast::Statement&);
    Flow execute(const ast::UpdateStatistics& update, const ast::Statement&);
    Flow execute(const ast::Declare& declare, const ast::Statement&);
    Flow execute(const ast::SetVariable& set, const ast::Statement& statement);
    Flow execute(const ast::SetOption& set, const ast::Statement&);
    Flow execute(const ast::If& statement, const ast::Statement& outer);
    Flow execute(const ast::While& loop, const ast::Statement& statement);
    Flow execute(const ast::Compound& compound, const ast::Statement&);
    Flow execute(const ast::TryCatch& tryCatch, const ast::Statement&);
    Flow execute(const ast::Jump& jump, const ast::Statement&);
    Flow execute(const ast::Print& print, const ast::Statement&);
    Flow execute(const ast::RaiseError& raise, const ast::Statement& statement);
    Flow execute(const ast::Execute& call, const ast::Statement&);
    Flow execute(const ast::Transact& transact, const ast::Statement&);
    Flow execute(const ast::CreateTable& create, const ast::Statement&);
    Flow execute(const ast::AlterTable& alter, const ast::Statement&);
    Flow execute(const ast::CreateView& create, const ast::Statement&);
    Flow execute(const ast::CreateIndex& create, const ast::Statement&);
    Flow execute(const ast::CreateTrigger& create, const ast::Statement&);
    Flow execute(const ast::CreateProcedure& create, const ast::Statement&);
    Flow execute(const ast::Drop& drop, const ast::Statement&);
    Flow execute(const ast::Use& use, const ast::Statement&);
    Flow execute(const ast::CreateDatabase& create, const ast::Statement&);
    Flow execute(const ast::AlterDatabase& alter, const ast::Statement&);
    Flow execute(const ast::Backup& backup, const ast::Statement&);
    Flow execute(const ast::Restore& restore, const ast::Statement&);
    Flow execute(const ast::Dbcc& dbcc, const ast::Statement&);

    void insertResults(const ast::Insert& insert);

    // Translations
    Environment environment() const;
    // Defined in Interpreter.cpp, so it can be instantiated there alone; the code for tables and
    // views uses a Translator directly.
    template <class Make>
    const Translation& translated(const ast::Statement& statement, Make make);
    // Returns sqlserver::Statement, a prepared SQLite statement, not the syntax node
    // ast::Statement.
    Statement prepared(const Translation& translation);
    void write(const Translation& translation);
    void runTriggers(const QString& catalog);
    void fillPseudoTable(const QString& name, const TableInfo& table, const QStringList& columns,
                         const std::vector<sqlite3_value*>& values);
    bool isTrue(const ast::Expression& condition, const ast::Statement& statement);
    // Has no statement to keep the translation in; meant for expressions that are evaluated once,
    // such as the file of a BACKUP.
    QVariant evaluate(const ast::Expression& expression, std::optional<Type> target = {});
    QVariant evaluate(const ast::Expression& expression, const ast::Statement& statement, std::optional<Type> target);
    QString evaluateWord(const ast::Expression& expression);  // a bare word is a text
    void selectInto(const ast::Query& query, const ast::ObjectName& target);
    void assign(const QString& name, const QVariant& value, int token);
    static QString textOf(const QVariant& value);
    QVariant systemValue(const QString& name) const;

    // Procedures
    void callStored(const ast::Execute& call, int token);
    void callProcedure(const ast::Execute& call, const QString& catalog, const QString& source);
    void runBody(const ast::CreateProcedure& procedure, Frame& frame, const QString& catalog);
    bool callNative(const ast::Execute& call);
    bool callSystem(const ast::Execute& call);

    // Definitions
    QString schemaFor(const ast::ObjectName& name, QString* catalog = nullptr) const;
    // The pointer, if given, receives the catalog that the name means, even for a temporary table,
    // whose schema is temp.
    TableDefinition definitionOf(const ast::CreateTable& create);
    TableDefinition::Field fieldOf(const ast::ColumnDefinition& column);
    void createTable(const QString& schema, const QString& name, const TableDefinition& definition, int token);
    bool addColumns(const ast::AlterTable& alter, const TableInfo& table, TableDefinition& definition);
    void emptyAddedColumns(const ast::AlterTable& alter, const TableInfo& table);
    void switchTriggers(const ast::AlterTable& alter, const TableInfo& table, const QString& catalog);
    void enableTrigger(const QString& catalog, const ast::CreateTrigger& trigger, const QString& text);
    QStringList triggerColumns(const TableInfo& table, const QString& text) const;
    QString sourceText(int firstToken, int lastToken) const;
    QString indexText(const QString& schema, const QString& name);

    Session& m_session;
    Engine& m_engine;
    Connection& m_connection;
    BatchResult& m_result;
    // Null while no text runs. environment(), prepared() and sourceText() use it without a test,
    // so they belong inside runText().
    Frame* m_frame = nullptr;
    std::optional<Error> m_error;  // the error that the running CATCH block handles
    QStringList m_tableVariables;  // table variables of all running frames
    // Texts now running, one inside the other; runText() raises it and Leave lowers it.
    int m_depth = 0;
};

// Several SQLite statements that stand for one of Transact-SQL: all of them take effect, or none.
class Atomic {
public:
    // Create it before the first change and call commit() after the last. Leaving the scope
    // without commit(), by return or throw, undoes the changes.
    explicit Atomic(Engine& engine);
    ~Atomic();
    // Once at most: after a RELEASE the name may mean the savepoint of an outer Atomic.
    void commit();

private:
    Engine& m_engine;
    // Settled at construction, because commit() and the destructor must end what the constructor
    // began, a transaction or a savepoint.
    bool m_outermost;
    bool m_open = true;
};

}  // namespace sqlserver
