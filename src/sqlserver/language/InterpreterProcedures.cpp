// EXEC: procedures in Transact-SQL, those that the program registered in C++, and the few that come with the server.
#include "sqlserver/language/Interpreter.h"

#include "sqlserver/Number.h"

#include <sqlite3.h>

namespace sqlserver {

using namespace ast;

namespace {

// Arguments in the order of the procedure's parameters; nullptr where the parameter's default holds.
std::vector<const Argument*> argumentsOf(const Execute& call, const CreateProcedure& procedure) {
    const std::vector<Parameter>& parameters = procedure.parameters;
    const QString& name = call.procedure.name;
    // This check also keeps the index of an unnamed argument within the parameters below.
    if (call.arguments.size() > parameters.size())
        throw TokenError{ErrorKind::Syntax, QStringLiteral("%1 takes %2 arguments.").arg(name).arg(parameters.size()),
                         call.procedure.token};
    std::vector<const Argument*> given(parameters.size(), nullptr);
    for (size_t i = 0; i < call.arguments.size(); ++i) {
        const Argument& argument = call.arguments[i];
        // An unnamed argument goes by its position in the call. For parameters @a, @b, @c the call
        // "1, @c = 3" gives {1, nullptr, 3}. If two arguments meet at one parameter, the later one
        // holds.
        size_t place = i;
        if (!argument.name.isEmpty()) {
            const auto named =
                std::ranges::find_if(parameters, [&](const Parameter& p) { return p.name == argument.name; });
            if (named == parameters.end())
                throw TokenError{ErrorKind::Name, QStringLiteral("%1 has no parameter %2.").arg(name, argument.name),
                                 call.procedure.token};
            place = size_t(named - parameters.begin());
        }
        given[place] = &argument;
    }
    return given;
}

}  // namespace

Interpreter::Flow Interpreter::execute(const Execute& call, const ast::Statement& statement) {
    // What is called has a scope of its own for identities; its arguments still belong to the caller's.
    const auto leave = qScopeGuard([this, scope = m_session.scopeIdentity, reported = m_result.identity] {
        m_session.scopeIdentity = scope;
        m_result.identity = reported;
    });
    if (call.text) {
        const QString text = evaluate(*call.text).toString();
        Frame frame;
        // The reset follows the evaluation of the text, which may still refer to the caller's
        // identity. The text then runs with an empty frame, without the caller's variables.
        m_session.scopeIdentity.reset();
        runText(text, frame);
    } else if (!callNative(call) && !callSystem(call)) {
        callStored(call, statement.token);
    } else if (!call.result.isEmpty()) {
        // Native and system procedures have no return value of their own, so EXEC @r = name sets
        // @r to 0. For stored ones callProcedure does the assignment.
        assign(call.result, 0, call.procedure.token);
    }
    return Flow::Next;
}

void Interpreter::callStored(const Execute& call, int token) {
    // A procedure named without a database is looked up in the current one.
    const QString catalog = call.procedure.catalog.isEmpty() ? m_connection.catalog() : call.procedure.catalog;
    if (!m_engine.hasCatalog(catalog))
        throw TokenError{ErrorKind::Name, QStringLiteral("There is no database %1.").arg(catalog),
                         call.procedure.token};
    const auto source = m_engine.source(catalog, QStringLiteral("procedure"), call.procedure.name);
    if (!source)
        throw TokenError{ErrorKind::Name, QStringLiteral("There is no procedure %1.").arg(call.procedure.name), token};
    callProcedure(call, catalog, *source);
}

void Interpreter::callProcedure(const Execute& call, const QString& catalog, const QString& source) {
    // runBody raises m_depth for each call in progress. Stopping here turns endless recursion into
    // an error the program can handle before the C++ stack runs out.
    if (m_depth >= deepestCalls)
        throw Error(ErrorKind::Unsupported, QStringLiteral("Procedures call each other too deeply."));
    const QString name = call.procedure.name;
    Literals literals;
    // The frame holds plain pointers to both the literals and the program, so these two locals
    // must live until the body has run. The shared pointer also keeps the procedure's syntax tree
    // alive, to which the reference below points.
    const std::shared_ptr<Program> program = m_session.programOf(catalog, source, literals);
    const auto& procedure = std::get<CreateProcedure>(program->batches.front().front().node);
    Frame frame;
    frame.text = source;
    frame.literals = &literals;
    frame.program = program.get();

    // Arguments are worked out in the caller's frame, defaults in the procedure's.
    const std::vector<const Argument*> given = argumentsOf(call, procedure);
    for (size_t i = 0; i < procedure.parameters.size(); ++i) {
        const Parameter& parameter = procedure.parameters[i];
        const auto type = parseType(parameter.type.text);
        if (!type)
            throw Error(ErrorKind::Name, QStringLiteral("%1: there is no type %2.").arg(name, parameter.type.text));
        QVariant value;
        // An argument that is present but has no value is treated like a missing one, and the
        // parameter's default applies.
        if (given[i] && given[i]->value) {
            const Expression& argument = *given[i]->value;
            // A bare word parses as a column, but there is no table to read from here: EXEC p abc
            // passes the word itself.
            value = argument.kind == ExpressionKind::Column ? QVariant(evaluateWord(argument))
                                                            : evaluate(argument, type->type);
        } else if (parameter.value) {
            // The default belongs to the procedure's text, so it needs the frame with that text's
            // literals. The guard brings the caller's frame back even if the evaluation throws,
            // since the next argument is evaluated there.
            Frame* const caller = std::exchange(m_frame, &frame);
            const auto back = qScopeGuard([&] { m_frame = caller; });
            value = evaluate(*parameter.value);
        } else {
            throw TokenError{ErrorKind::Syntax, QStringLiteral("%1 needs the parameter %2.").arg(name, parameter.name),
                             call.procedure.token};
        }
        frame.variables.insert(parameter.name, {*type, convertedTo(*type, value)});
    }
    // This comes after the arguments, which may still ask for the caller's identity, and before
    // the body, which starts without one.
    m_session.scopeIdentity.reset();
    runBody(procedure, frame, catalog);
    for (size_t i = 0; i < given.size(); ++i) {
        // Only a variable can receive an output value; OUTPUT after another kind of expression is
        // passed over. If the body throws, no receiver is changed.
        if (!given[i] || !given[i]->output || given[i]->value->kind != ExpressionKind::Variable) continue;
        const QString& receiver = given[i]->value->name;
        const Variable result = frame.variables.value(procedure.parameters[i].name);
        // Money going into an integer variable is rounded to a whole number first instead of being
        // left to the general conversion. The receiver's type is looked up in the caller's frame,
        // which runBody has made current again.
        const bool rounds = result.type.isMoney() && result.value.isValid() &&
                            m_frame->variables.value(receiver).type.type == Type::Integer;
        assign(receiver, rounds ? roundDecimal(result.value.toDouble(), 0) : result.value, call.procedure.token);
    }
    // A body that ends without RETURN, or with RETURN and no value, reports 0. This comes after
    // the outputs, so if one variable is named for both, it ends up with the return value.
    if (!call.result.isEmpty())
        assign(call.result, frame.returned.isValid() ? frame.returned : QVariant(0), call.procedure.token);
}

void Interpreter::runBody(const CreateProcedure& procedure, Frame& frame, const QString& catalog) {
    Frame* const caller = std::exchange(m_frame, &frame);
    const QString before = m_connection.catalog();
    ++m_depth;
    // The guard is set before the switch of database, so a failure there is undone as well. The
    // tables are dropped first, while m_frame is still the procedure's: the list of them is kept
    // in that frame.
    const auto leave = qScopeGuard([&] {
        dropOwnTables();
        m_frame = caller;
        --m_depth;
        if (m_connection.catalog() != before) m_connection.use(before);
    });
    // The body runs in the procedure's own database, so its unqualified names are resolved there
    // and not in the caller's.
    if (before.compare(catalog, Qt::CaseInsensitive) != 0) m_connection.use(catalog);
    try {
        // The flow is dropped on purpose: RETURN ends this body and must not end the caller's, and
        // its value is already in the frame.
        run(*procedure.body);
    } catch (Error& error) {
        error.locate(frame.text.toString());
        throw Error(error.kind(), QStringLiteral("%1, line %2: %3")
                                      .arg(procedure.procedure.name, QString::number(error.line()), error.message()));
    }
}

bool Interpreter::callNative(const Execute& call) {
    const auto procedure = m_session.procedures.constFind(call.procedure.name.toCaseFolded());
    if (procedure == m_session.procedures.constEnd()) return false;
    // Parameters that the call leaves out stay invalid QVariants, and the procedure's body has to
    // deal with them.
    QVariantList arguments(procedure->parameters.size());
    for (size_t i = 0; i < call.arguments.size(); ++i) {
        const Argument& argument = call.arguments[i];
        qsizetype place = qsizetype(i);
        if (!argument.name.isEmpty()) {
            const auto matches = [&](const QString& name) {
                // Parameters may be registered with or without the @: both "id" and "@id" match an
                // argument @ID.
                return argument.name.compare(name.startsWith(u'@') ? name : u'@' + name, Qt::CaseInsensitive) == 0;
            };
            // A name that isn't found gives the position past the end, so the check below catches
            // unknown names as well as too many unnamed arguments.
            place = std::ranges::find_if(procedure->parameters, matches) - procedure->parameters.begin();
        }
        if (place >= arguments.size())
            throw TokenError{ErrorKind::Name, QStringLiteral("%1 has no such parameter.").arg(call.procedure.name),
                             call.procedure.token};
        if (!argument.value) continue;
        arguments[place] = argument.value->kind == ExpressionKind::Column ? QVariant(evaluateWord(*argument.value))
                                                                          : evaluate(*argument.value);
    }
    BatchResult result = procedure->body(m_connection, arguments);
    for (ResultSet& set : result.sets) m_result.sets.push_back(std::move(set));
    m_result.messages += result.messages;
    // The count goes to the session too, so later statements see the rows of the native procedure.
    m_result.rowsAffected = m_session.rowCount = result.rowsAffected;
    return true;
}

bool Interpreter::callSystem(const Execute& call) {
    using Arguments = std::vector<QString>;
    // The position of a name in parameters is also the index of its value in what run receives.
    // The lambdas capture nothing, as they must to become plain function pointers, so the
    // interpreter is handed to them.
    struct SystemProcedure {
        QStringView name;
        std::vector<QStringView> parameters;
        void (*run)(Interpreter&, const Arguments&);
    };
    static const SystemProcedure procedures[] = {
        {u"sp_attach_db",
         {u"@dbname", u"@filename1", u"@filename2"},
         [](Interpreter& self, const Arguments& a) { self.m_engine.attachFile(a[0], a[1]); }},
        {u"sp_attach_single_file_db",
         {u"@dbname", u"@physname"},
         [](Interpreter& self, const Arguments& a) { self.m_engine.attachFile(a[0], a[1]); }},
        {u"sp_detach_db",
         {u"@dbname", u"@skipchecks"},
         [](Interpreter& self, const Arguments& a) { self.m_engine.detach(a[0]); }},
        {u"sp_renamedb",
         {u"@dbname", u"@newname"},
         [](Interpreter& self, const Arguments& a) { self.m_engine.renameCatalog(a[0], a[1]); }},
        {u"sp_pkeys",
         {u"@table_name", u"@table_owner", u"@table_qualifier"},
         [](Interpreter& self, const Arguments& a) {
             sqlserver::Statement key = self.m_engine.prepare(
                 QStringLiteral("SELECT name AS COLUMN_NAME FROM pragma_table_info(?1, ?2) WHERE pk > 0 ORDER BY pk"));
             key.bind(1, a[0]);
             // The qualifier is the database; without one the current database is meant.
             key.bind(2, self.m_engine.schemaOf(a[2].isEmpty() ? self.m_connection.catalog() : a[2]));
             self.m_result.sets.push_back(key.readAll());
         }},
        {u"sp_executesql",
         {u"@stmt"},
         [](Interpreter& self, const Arguments& a) {
             // Only the statement itself is accepted, so a call with parameter definitions ends in
             // the Unsupported error below. The text gets an empty frame and starts without an
             // identity, as with EXEC of a text.
             Frame frame;
             self.m_session.scopeIdentity.reset();
             self.runText(a[0], frame);
         }},
    };
    for (const SystemProcedure& procedure : procedures) {
        if (call.procedure.name.compare(procedure.name, Qt::CaseInsensitive) != 0) continue;
        // Arguments that are not given stay empty strings, which is what the lambdas test for.
        Arguments arguments(procedure.parameters.size());
        for (size_t i = 0; i < call.arguments.size(); ++i) {
            const QString& name = call.arguments[i].name;
            const size_t place =
                name.isEmpty()
                    ? i
                    : size_t(std::ranges::find(procedure.parameters, QStringView(name)) - procedure.parameters.begin());
            // An unknown name yields the position past the end, just as an extra unnamed argument
            // does, so one check serves both and the message tells them apart.
            if (place >= arguments.size())
                throw TokenError{
                    ErrorKind::Unsupported,
                    QStringLiteral("%1 doesn't take %2 here.")
                        .arg(call.procedure.name, name.isEmpty() ? QStringLiteral("so many arguments") : name),
                    call.procedure.token};
            if (call.arguments[i].value) arguments[place] = evaluateWord(*call.arguments[i].value);
        }
        procedure.run(*this, arguments);
        return true;
    }
    return false;
}

}  // namespace sqlserver
