// Batches, variables, control of flow, and statements that read or write rows.
#include "sqlserver/language/Interpreter.h"

#include "sqlserver/BatchWatcher.h"
#include "sqlserver/Number.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/Statistics.h"

#include <sqlite3.h>

namespace sqlserver {

using namespace ast;

namespace {

// An empty optional becomes a null variant that still has the type qint64, so it stays valid:
// environment() then types @@identity as an integer before the first insert instead of taking the
// name for unknown.
QVariant numberOrNull(std::optional<qint64> number) {
    return number ? QVariant(*number) : QVariant(QMetaType::fromType<qint64>());
}

}  // namespace

// Outside a transaction this opens one; inside, it sets a savepoint. Savepoints may share the
// name, because SQLite's RELEASE and ROLLBACK TO take the latest of that name. Nested objects must
// therefore end in reverse order, as scopes do.
Atomic::Atomic(Engine& engine) : m_engine(engine), m_outermost(engine.transactionDepth() == 0) {
    if (m_outermost)
        engine.begin();
    else
        engine.execute(QStringLiteral("SAVEPOINT statement"));
}

Atomic::~Atomic() {
    if (!m_open) return;
    try {
        if (m_outermost) {
            m_engine.rollback();
        } else if (m_engine.transactionDepth() > 0) {
            // ROLLBACK TO undoes the changes but leaves the savepoint on SQLite's stack; RELEASE
            // takes it off. If the transaction has ended meanwhile, its savepoints went with it,
            // hence the test of the depth.
            m_engine.execute(QStringLiteral("ROLLBACK TO statement"));
            m_engine.execute(QStringLiteral("RELEASE statement"));
        }
    } catch (const Error&) {  // the first error is reported, not this one
    }
}

void Atomic::commit() {
    if (m_outermost)
        m_engine.commit();
    else
        m_engine.execute(QStringLiteral("RELEASE statement"));
    // Cleared last: if the commit throws, the destructor still undoes the work.
    m_open = false;
}

QString Interpreter::textOf(const QVariant& value) {
    if (value.typeId() != QMetaType::Double) return value.toString();
    NumberBuffer buffer;
    const std::string_view text = formatNumber(value.toDouble(), buffer);
    return QString::fromLatin1(text.data(), qsizetype(text.size()));
}

Interpreter::Interpreter(Session& session, Connection& connection, BatchResult& result)
    : m_session(session), m_engine(session.engine), m_connection(connection), m_result(result) {}

// ---- Texts and blocks

void Interpreter::run(QStringView text) {
    Frame frame;
    runText(text, frame);
}

void Interpreter::runText(QStringView text, Frame& frame) {
    if (batchWatcher && m_depth > 0) batchWatcher(text.toString());  // a text that EXEC runs
    // Tested before the depth is raised and Leave exists, so a refusal leaves m_depth and m_frame
    // as they were. A text starts at depths 0 to 31 and is refused at 32.
    if (m_depth >= deepestCalls)
        throw Error(ErrorKind::Unsupported, QStringLiteral("Procedures call each other too deeply."));
    Literals literals;
    Frame* const outer = m_frame;
    // Its destructor runs on a normal end and on a throw. The tables must go first, since
    // dropOwnTables() works on m_frame, which the next line gives back to the outer text.
    struct Leave {
        Interpreter& self;
        Frame* outer;
        ~Leave() {
            self.dropOwnTables();
            self.m_frame = outer;
            --self.m_depth;
        }
    } leave{*this, outer};
    ++m_depth;
    frame.text = text;
    m_frame = &frame;
    try {
        const std::shared_ptr<Program> program = m_session.programOf(m_connection.catalog(), text, literals);
        // These point to locals of this call, while the frame belongs to the caller: after the
        // return they must not be used.
        frame.literals = &literals;
        frame.program = program.get();
        // The flow is dropped here, so a Flow::Return in one batch doesn't keep the next from
        // running.
        for (const Block& batch : program->batches) run(batch);
    } catch (Error& error) {
        error.locate(text.toString());
        throw;
    }
}

Interpreter::Flow Interpreter::run(const Block& block) {
    for (const ast::Statement& statement : block) {
        const Flow flow = run(statement);
        if (flow != Flow::Next) return flow;
    }
    return Flow::Next;
}

Interpreter::Flow Interpreter::run(const ast::Statement& statement) {
    // Failures get a place in the text here. A TokenError names a token. An Error that already has
    // a position or line keeps it, so the innermost place wins; others are placed at this
    // statement's token.
    try {
        return std::visit([&](const auto& node) { return execute(node, statement); }, statement.node);
    } catch (const TokenError& error) {
        rethrow(Error(error.kind, error.message), error.token);
    } catch (const Error& error) {
        if (error.position() >= 0 || error.line() > 0) throw;
        rethrow(error, statement.token);
    }
}

const std::vector<Token>& Interpreter::frameTokens() const {
    // The text is cut into tokens when first needed and kept in the frame. The literals of this
    // pass are thrown away; those that bind values come from runText().
    if (Literals literals; m_frame->tokens.empty()) m_frame->tokens = tokensOf(m_frame->text, literals);
    return m_frame->tokens;
}

void Interpreter::rethrow(const Error& error, int token) const {
    const std::vector<Token>& tokens = frameTokens();
    // The token is clamped into the list: with 10 tokens, -1 gives the first and 12 the last.
    throw Error(error.kind(), error.message(), tokens[std::min(size_t(std::max(token, 0)), tokens.size() - 1)].start);
}

void Interpreter::dropOwnTables() {
    if (!m_frame) return;
    // The exchange empties the list before the first DROP, so a second call finds nothing to do.
    // The tables live in temp, which belongs to the SQLite connection, and would outlast the text
    // otherwise.
    for (const QString& table : std::exchange(m_frame->ownTables, {})) {
        m_tableVariables.removeOne(table);
        // Leave calls this from a destructor, where an escaping exception would end the program.
        try {
            m_engine.execute(QStringLiteral("DROP TABLE IF EXISTS temp.") + quoted(table));
        } catch (const Error&) {  // on the way out of a failure, which counts
        }
    }
}

// ---- Translations

Environment Interpreter::environment() const {
    Environment environment{m_engine, m_connection.catalog()};
    environment.literals = m_frame->literals;
    environment.pins = &m_frame->program->pins;
    environment.pseudoTables = m_frame->pseudoTables;
    // Looks at the frame when called, not when made, so the environment must be used while the
    // same frame runs. A declared variable wins over a system value; the type of a @@ name follows
    // from its present value.
    environment.variableType = [this](const QString& name) -> std::optional<DeclaredType> {
        if (const auto variable = m_frame->variables.constFind(name); variable != m_frame->variables.constEnd())
            return variable->type;
        if (!name.startsWith(u"@@")) return {};
        const QVariant value = systemValue(name);
        if (!value.isValid()) return {};
        return DeclaredType{{}, value.typeId() == QMetaType::QString ? Type::Text : Type::Integer};
    };
    return environment;
}

template <class Make>
const Translation& Interpreter::translated(const ast::Statement& statement, Make make) {
    const qint64 generation = m_engine.schemaGeneration();
    // The translation is kept on the syntax node, one for each statement, and made anew when the
    // schema or the current catalog has changed. Whatever else make depends on isn't compared; a
    // caller must reset the translation itself, as INSERT does. The reference lasts until the next
    // renewal.
    if (!statement.translation || statement.translation->generation != generation ||
        statement.translation->catalog != m_connection.catalog()) {
        Translator translator(environment());
        Translation translation = make(translator);
        translation.generation = generation;
        translation.catalog = m_connection.catalog();
        // Asked once per translation: write() needs to know whether a transaction must surround
        // the statement and its triggers. Names with # live in temp, whose schema table has
        // another name.
        if (!translation.writtenTable.isEmpty()) {
            const QString schema = translation.writtenTable.startsWith(u'#')
                                       ? QStringLiteral("temp")
                                       : m_engine.schemaOf(translation.writtenCatalog);
            sqlserver::Statement triggers =
                m_engine.prepare(QStringLiteral("SELECT 1 FROM %1.%2 WHERE type = 'trigger' AND tbl_name = ?1")
                                     .arg(quoted(schema), schema == u"temp" ? QStringLiteral("sqlite_temp_master")
                                                                            : QStringLiteral("sqlite_master")));
            triggers.bind(1, translation.writtenTable);
            translation.firesTriggers = triggers.step();
        }
        statement.translation = std::make_shared<Translation>(std::move(translation));
    }
    return *statement.translation;
}

sqlserver::Statement Interpreter::prepared(const Translation& translation) {
    for (const QString& catalog : translation.catalogs) m_engine.schemaOf(catalog);
    sqlserver::Statement statement = m_engine.prepare(translation.sql);
    ValueBuffer buffer;
    // SQLite counts parameters from 1, so bindings[0] fills ?1. Literals and variables are looked
    // up in the frame on each run, which lets a kept translation work with new values. A name that
    // isn't declared is tried as a system value.
    for (int i = 0; i < int(translation.bindings.size()); ++i) {
        const Binding& binding = translation.bindings[size_t(i)];
        if (binding.literal >= 0) {
            bindValue(statement.handle(), i + 1, valueOf(binding, (*m_frame->literals)[binding.literal], buffer));
            continue;
        }
        const auto variable = m_frame->variables.constFind(binding.variable);
        const QVariant value =
            variable == m_frame->variables.constEnd() ? systemValue(binding.variable) : variable->value;
        bindValue(statement.handle(), i + 1, valueOf(binding, value, buffer));
    }
    return statement;
}

QVariant Interpreter::systemValue(const QString& name) const {
    static const QString version = QStringLiteral("Embedded SQL Server 10.0 (Transact-SQL)");
    if (name == u"@@rowcount") return m_session.rowCount;
    if (name == u"@@identity") return numberOrNull(m_session.identity);
    if (name == u"@@scope_identity") return numberOrNull(m_session.scopeIdentity);
    if (name == u"@@trancount") return m_engine.transactionDepth();
    if (name == u"@@version") return version;
    if (name == u"@@servername") return QStringLiteral("local");
    if (name == u"@@spid") return 1;
    if (name == u"@@error" || name == u"@@error_number") return m_error ? errorNumber(*m_error) : 0;
    if (name == u"@@error_message") return m_error ? m_error->message() : QString();
    if (name == u"@@error_line") return m_error ? m_error->line() : 0;
    if (name == u"@@error_severity") return 16;
    if (name == u"@@error_state") return 1;
    return {};
}

bool Interpreter::isTrue(const Expression& condition, const ast::Statement& statement) {
    sqlserver::Statement row = prepared(translated(statement, [&](Translator& t) { return t.condition(condition); }));
    // No row, and a NULL, which sqlite3_column_int turns into 0, count as false, so a comparison
    // with an unknown result isn't true.
    return row.step() && sqlite3_column_int(row.handle(), 0) != 0;
}

QVariant Interpreter::evaluate(const Expression& expression, std::optional<Type> target) {
    if (expression.kind == ExpressionKind::Null) return {};
    if (expression.kind == ExpressionKind::Literal) {
        const Literal& literal = (*m_frame->literals)[expression.literal];
        if (literal.kind == Literal::Text) return literal.value();
    }
    Translator translator(environment());
    sqlserver::Statement row = prepared(translator.value(expression, target));
    return row.step() ? valueOf(sqlite3_column_value(row.handle(), 0)) : QVariant();
}

QVariant Interpreter::evaluate(const Expression& expression, const ast::Statement& statement,
                               std::optional<Type> target) {
    // Keeps the translation in the statement's one slot, so a statement may use this for a single
    // expression that doesn't change between runs.
    sqlserver::Statement row =
        prepared(translated(statement, [&](Translator& t) { return t.value(expression, target); }));
    return row.step() ? valueOf(sqlite3_column_value(row.handle(), 0)) : QVariant();
}

QString Interpreter::evaluateWord(const Expression& expression) {
    return expression.kind == ExpressionKind::Column ? expression.path.join(u'.') : textOf(evaluate(expression));
}

// ---- Rows

Interpreter::Flow Interpreter::execute(const Select& select, const ast::Statement& statement) {
    if (const auto& into = select.query->parts.front().into) {
        selectInto(*select.query, *into);
        return Flow::Next;
    }
    const Translation& translation = translated(statement, [&](Translator& t) { return t.select(*select.query); });
    sqlserver::Statement rows = prepared(translation);
    if (translation.variables.isEmpty()) {
        m_result.sets.push_back(rows.readAll(translation.shape));
        m_session.rowCount = m_result.sets.back().rowCount();
        return Flow::Next;
    }
    // prepared() has bound the parameters already, so @@rowcount in the query itself is the count
    // of the statement before.
    m_session.rowCount = 0;
    if (translation.accumulates) {
        // Here the query assigns the variables itself while it is stepped, through the table that
        // variableFunctions points to. The guard puts the former table back on a throw too, as a
        // calling text may be using its own.
        const auto leave = qScopeGuard(
            [this, before = m_session.variableFunctions.table] { m_session.variableFunctions.table = before; });
        m_session.variableFunctions.table = &m_frame->variables;
        while (rows.step()) ++m_session.rowCount;
        return Flow::Next;
    }
    // The last row wins: 3, 7, 5 leave 5. Variables change after the last step, so a query that
    // fails halfway leaves them alone.
    std::vector<QVariant> values(size_t(translation.variables.size()));
    while (rows.step()) {
        ++m_session.rowCount;
        for (size_t i = 0; i < values.size(); ++i) values[i] = valueOf(sqlite3_column_value(rows.handle(), int(i)));
    }
    if (m_session.rowCount > 0)  // without a row variables keep their value
        for (size_t i = 0; i < values.size(); ++i)
            assign(translation.variables[qsizetype(i)], values[i], statement.token);
    return Flow::Next;
}

void Interpreter::selectInto(const Query& query, const ObjectName& target) {
    Atomic atomic(m_engine);
    TableDefinition definition;
    for (const Column& column : Translator(environment()).columnsOf(query)) {
        if (column.name.isEmpty())
            throw TokenError{ErrorKind::Name, QStringLiteral("Each column of SELECT … INTO needs a name."),
                             target.token};
        definition.fields.push_back(
            {.name = column.name, .type = storableType(column), .notNull = false, .identity = column.identity});
    }
    // The table must exist before the INSERT is translated and prepared, which is why a new
    // Translator follows.
    createTable(schemaFor(target), target.name, definition, target.token);
    write(Translator(environment()).insertInto(target, query));
    atomic.commit();
}

void Interpreter::write(const Translation& translation) {
    std::optional<Atomic> atomic;
    TriggerRows& triggerRows = m_session.triggerRows;
    if (!triggerRows.paused) triggerRows.clear();  // a statement that failed may have left some
    // The statement and its triggers share a transaction, so a trigger that throws undoes the
    // statement. Without triggers, SQLite's own atomicity of a statement is enough.
    if (translation.firesTriggers && !triggerRows.paused) atomic.emplace(m_engine);
    {
        // The inner scope ends the SQLite statement before triggers run and the transaction
        // commits.
        sqlserver::Statement statement = prepared(translation);
        while (statement.step()) continue;
    }
    // Taken before runTriggers(), since the statements of a trigger count rows of their own.
    m_result.rowsAffected = m_session.rowCount = m_engine.changes();
    if (translation.inserts) m_session.insertedRow = m_engine.lastIdentity();
    // An INSERT that added no row keeps the former identity.
    if (translation.insertsIdentity && m_session.rowCount > 0)
        m_session.identity = m_session.scopeIdentity = m_result.identity = m_engine.lastIdentity();
    // Triggers run even if another program has switched them on a moment ago.
    if (!triggerRows.paused && !triggerRows.isEmpty()) runTriggers(translation.writtenCatalog);
    if (atomic) atomic->commit();
}

Interpreter::Flow Interpreter::execute(const Insert& insert, const ast::Statement& statement) {
    if (insert.execute) {
        insertResults(insert);
        return Flow::Next;
    }
    const QString catalog = insert.table.catalog.isEmpty() ? m_connection.catalog() : insert.table.catalog;
    const bool identityInsert = !m_session.identityInsert.isEmpty() &&
                                m_session.identityInsert.contains((catalog + u'.' + insert.table.name).toLower());
    // translated() doesn't compare this setting, so a translation made under the other one is
    // dropped here.
    if (statement.translation && statement.translation->identityInsert != identityInsert) statement.translation.reset();
    write(translated(statement, [&](Translator& t) {
        Translation translation = t.insert(insert, identityInsert);
        translation.identityInsert = identityInsert;
        return translation;
    }));
    return Flow::Next;
}

// INSERT … EXEC: the rows that the procedure returns.
void Interpreter::insertResults(const Insert& insert) {
    // Result sets from this index on come from the call and are taken out again, so the client
    // doesn't get them: with 2 before and 3 from the procedure, sets 2 to 4 become rows and 2
    // remain.
    const size_t before = m_result.sets.size();
    run(*insert.execute);
    const std::vector<ResultSet> sets(m_result.sets.begin() + std::ptrdiff_t(before), m_result.sets.end());
    m_result.sets.resize(before);
    QStringList names, rows;
    for (const QString& column : insert.columns) names += identifier(column);
    for (const ResultSet& set : sets) {
        for (int row = 0; row < set.rowCount(); ++row) {
            QStringList values;
            for (int column = 0; column < set.columnCount(); ++column)
                values += set.isNull(row, column) ? QStringLiteral("NULL") : literal(set.text(row, column));
            rows += u'(' + values.join(u',') + u')';
        }
    }
    // Replaces the counts that the procedure left; without rows the INSERT counts 0.
    m_session.rowCount = m_result.rowsAffected = 0;
    if (rows.isEmpty()) return;
    QString table = identifier(insert.table.name);
    if (!insert.table.catalog.isEmpty()) table.prepend(identifier(insert.table.catalog) + QStringLiteral(".dbo."));
    const QString list = names.isEmpty() ? QString() : u'(' + names.join(u',') + u')';
    // All rows go into one INSERT, run as a text of its own, so they pass through translated() and
    // write() like a written INSERT, and take effect together or not at all.
    const QString text = QStringLiteral("INSERT INTO ") + table + list + QStringLiteral(" VALUES ") + rows.join(u',');
    Frame frame;
    frame.pseudoTables = m_frame->pseudoTables;
    runText(text, frame);
}

Interpreter::Flow Interpreter::execute(const Update& update, const ast::Statement& statement) {
    write(translated(statement, [&](Translator& t) { return t.update(update); }));
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Delete& remove, const ast::Statement& statement) {
    write(translated(statement, [&](Translator& t) { return t.remove(remove); }));
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const UpdateStatistics& update, const ast::Statement&) {
    const TableInfo table = Translator(environment()).table(update.table);
    gatherStatistics(m_engine, table.schema, table.name);
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const Truncate& truncate, const ast::Statement&) {
    QString catalog;
    Translator translator(environment());
    const TableInfo& table = translator.table(truncate.table, &catalog);
    if (table.view)
        throw TokenError{ErrorKind::Name, QStringLiteral("%1 is a view.").arg(table.name), truncate.table.token};
    const QString schema = table.schema;
    // TRUNCATE fires no triggers, so the DELETE runs with the noting of rows paused. The former
    // value is restored, not false, in case it was paused already.
    const bool paused = std::exchange(m_session.triggerRows.paused, true);
    const auto resume = qScopeGuard([&] { m_session.triggerRows.paused = paused; });
    Atomic atomic(m_engine);
    const QString name = table.name;
    const bool hasIdentity = table.identityColumn >= 0;
    m_engine.execute(QStringLiteral("DELETE FROM %1.%2").arg(quoted(schema), quoted(name)));
    // SQLite creates sqlite_sequence with the first AUTOINCREMENT table, so a file without
    // identity columns may lack it.
    if (hasIdentity) {  // counts from 1 again
        sqlserver::Statement reset =
            m_engine.prepare(QStringLiteral("DELETE FROM %1.sqlite_sequence WHERE name = ?1").arg(quoted(schema)));
        reset.bind(1, name);
        reset.step();
    }
    atomic.commit();
    return Flow::Next;
}

}  // namespace sqlserver
