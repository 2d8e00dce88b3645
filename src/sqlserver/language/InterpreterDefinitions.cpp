// CREATE, ALTER, DROP, and statements about whole catalogs.
#include "sqlserver/language/Interpreter.h"

#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/engine/Statistics.h"

#include <QScopedValueRollback>

namespace sqlserver {

using namespace ast;

namespace {

constexpr int longestKey = 900;  // bytes, on a server in the network

qint64 bytesInKey(const Column& column) {
    // Upper bound for one column. Types that aren't text, and unknown ones, count 8. A negative
    // length gives 901, which breaks the limit by itself. Types with n take two bytes a character:
    // nvarchar(450) gives 900 and still fits.
    const auto type = parseType(column.declaredType);
    if (!type || type->type != Type::Text) return 8;
    if (type->length < 0) return longestKey + 1;
    return type->base.startsWith(u'n') ? 2 * type->length : type->length;
}

// SQLite's index names are unique in a file, those of Transact-SQL in a table.
QString indexName(const QString& table, const QString& index) {
    // One quoted name: index ByDate of Orders is called Orders.ByDate. indexText() is asked for
    // the same name without quotes.
    return quoted(table + u'.' + index);
}

// Beside a unique index of a strict server: there, two rows without a value are equal.
QString nullRuleName(const QString& table, const QString& index) {
    return quoted(QStringLiteral("server_nulls ") + table + u'.' + index);
}

[[noreturn]] void failName(const QString& message, int token) {
    throw TokenError{ErrorKind::Name, message, token};
}

}  // namespace

QString Interpreter::schemaFor(const ObjectName& name, QString* catalog) const {
    const QString in = name.catalog.isEmpty() ? m_connection.catalog() : name.catalog;
    if (catalog) *catalog = in;
    // Comes before the test of the catalog, since temp exists whatever database the name mentions.
    // The catalog has been reported already.
    if (name.isTemporary()) return QStringLiteral("temp");
    if (!m_engine.hasCatalog(in)) failName(QStringLiteral("There is no database %1.").arg(in), name.token);
    return m_engine.schemaOf(in);
}

// Cut from the text as written, so comments and spacing between the two tokens survive. Both
// numbers count tokens of the running frame's text, so this must be called while that text runs.
// Tokens 0 to 2 of CREATE VIEW v, at 0 to 13, give these 13 characters.
QString Interpreter::sourceText(int firstToken, int lastToken) const {
    const std::vector<Token>& tokens = frameTokens();
    const int start = tokens[size_t(firstToken)].start;
    return m_frame->text.mid(start, tokens[size_t(lastToken)].end - start).toString();
}

// ---- Tables

TableDefinition::Field Interpreter::fieldOf(const ColumnDefinition& column) {
    if (column.computed)
        throw TokenError{ErrorKind::Unsupported,
                         QStringLiteral("The computed column %1 is not supported.").arg(column.name), column.token};
    const auto type = parseType(column.type.text);
    if (!type) failName(QStringLiteral("There is no type %1.").arg(column.type.text), column.type.token);
    // SQLite makes a primary key declared exactly INTEGER an alias of its rowid; int is no such
    // case, so the type is spelt that way.
    TableDefinition::Field field{column.name,
                                 column.type.text == u"integer" ? QStringLiteral("int") : column.type.text,
                                 column.notNull,
                                 column.identity,
                                 {}};
    if (column.defaultValue) {
        Environment inner = environment();
        // A default becomes part of the table's stored definition, where SQLite allows no
        // parameters, so literals are written out.
        inner.inlineLiterals = true;
        field.defaultValue = Translator(inner).defaultValue(*column.defaultValue, *type);
    }
    return field;
}

TableDefinition Interpreter::definitionOf(const CreateTable& create) {
    TableDefinition definition;
    for (const ColumnDefinition& column : create.columns) {
        definition.fields.push_back(fieldOf(column));
        // A key written at a column becomes a key of one column, ahead of those written at the
        // table.
        if (column.primaryKey || column.unique) definition.keys.push_back({{column.name}, column.primaryKey});
    }
    for (const KeyDefinition& key : create.keys) definition.keys.push_back({key.columns, key.primary});
    return definition;
}

void Interpreter::createTable(const QString& schema, const QString& name, const TableDefinition& definition,
                              int token) {
    // Looks the name up as the connection sees it. A hit in another schema than the target's is no
    // clash, except that for temp a hit anywhere counts.
    if (m_engine.table(m_connection.catalog(), name) &&
        (schema == u"temp" || m_engine.table(m_connection.catalog(), name)->schema == schema))
        failName(QStringLiteral("There is already a table %1.").arg(name), token);
    m_engine.execute(definition.createText(quoted(schema) + u'.' + quoted(name)));
}

Interpreter::Flow Interpreter::execute(const CreateTable& create, const ast::Statement&) {
    createTable(schemaFor(create.table), create.table.name, definitionOf(create), create.table.token);
    return Flow::Next;
}

// True when SQLite could add them itself. Else the table must be replaced by one of the new definition.
bool Interpreter::addColumns(const AlterTable& alter, const TableInfo& table, TableDefinition& definition) {
    // Stays true while SQLite's ADD COLUMN can do the work: it takes no PRIMARY KEY or UNIQUE
    // column, and no default in parentheses once the table has rows. The definition grows either
    // way, so the caller can build a new table from it.
    bool simple = true;
    for (const ColumnDefinition& column : alter.columns) {
        if (table.columnIndex(column.name) >= 0)
            failName(QStringLiteral("The table %1 has a column %2 already.").arg(table.name, column.name),
                     column.token);
        definition.fields.push_back(fieldOf(column));
        if (column.primaryKey || column.unique) definition.keys.push_back({{column.name}, column.primaryKey});
        simple = simple && !column.identity && !column.primaryKey && !column.unique &&
                 !definition.fields.back().defaultValue.contains(u'(');
    }
    if (!simple) return false;
    // The new fields follow those read from the table: with 3 columns and 2 added, they are fields
    // 3 and 4.
    for (size_t i = table.columns.size(); i < definition.fields.size(); ++i)
        m_engine.execute(QStringLiteral("ALTER TABLE %1.%2 ADD COLUMN %3")
                             .arg(quoted(table.schema), quoted(table.name), definition.fields[i].text()));
    return true;
}

// SQLite gives the rows that exist the default; Transact-SQL only where null isn't allowed, or WITH VALUES.
void Interpreter::emptyAddedColumns(const AlterTable& alter, const TableInfo& table) {
    QStringList assignments;
    // ADD a int DEFAULT 5 leaves NULL in the rows there are; with NOT NULL or WITH VALUES they
    // keep 5.
    for (const ColumnDefinition& column : alter.columns)
        if (column.defaultValue && !column.notNull && !column.primaryKey && !column.withValues)
            assignments += quoted(column.name) + QStringLiteral("=NULL");
    if (assignments.isEmpty()) return;
    // This UPDATE isn't one that the program asked for, so its triggers mustn't see it; the flag
    // is put back on a throw too.
    const QScopedValueRollback paused(m_session.triggerRows.paused, true);
    m_engine.execute(
        QStringLiteral("UPDATE %1.%2 SET %3").arg(quoted(table.schema), quoted(table.name), assignments.join(u',')));
}

Interpreter::Flow Interpreter::execute(const AlterTable& alter, const ast::Statement&) {
    QString catalog;
    // A copy, which goes on describing the table as it was while the statements below change it.
    const TableInfo table = Translator(environment()).table(alter.table, &catalog);
    if (alter.action == AlterTable::EnableTriggers || alter.action == AlterTable::DisableTriggers) {
        switchTriggers(alter, table, catalog);
        return Flow::Next;
    }
    TableDefinition definition = TableDefinition::read(m_engine, table);
    const auto fieldNamed = [&](const QString& name, int token) {
        const int index = table.columnIndex(name);
        if (index < 0) failName(QStringLiteral("The table %1 has no column %2.").arg(table.name, name), token);
        return definition.fields.begin() + index;
    };
    Atomic atomic(m_engine);
    switch (alter.action) {
        case AlterTable::AddColumns:
            // This case returns by itself: the table is replaced at most once, and then the
            // columns are emptied and the triggers made again, which need the new columns to
            // exist.
            if (!addColumns(alter, table, definition)) definition.replace(m_engine, table);
            emptyAddedColumns(alter, table);
            switchTriggers(alter, table, catalog);
            atomic.commit();
            return Flow::Next;
        case AlterTable::DropColumns:
            for (const QString& name : alter.names) {
                fieldNamed(name, alter.table.token);
                std::erase_if(definition.fields,
                              [&](const TableDefinition::Field& field) { return same(field.name, name); });
                // A key that contains the column goes as a whole: dropping a from a key on a and b
                // doesn't leave one on b.
                std::erase_if(definition.keys, [&](const TableDefinition::Key& key) {
                    return key.columns.contains(name, Qt::CaseInsensitive);
                });
            }
            break;
        case AlterTable::AlterColumn: {
            const ColumnDefinition& column = alter.columns.front();
            const auto field = fieldNamed(column.name, column.token);
            // Type and nullability are taken over; the default, the identity and the keys stay as
            // they were.
            const TableDefinition::Field changed = fieldOf(column);
            field->type = changed.type;
            field->notNull = changed.notNull;
            break;
        }
        case AlterTable::AddKeys:
            for (const KeyDefinition& key : alter.keys) definition.keys.push_back({key.columns, key.primary});
            break;
        case AlterTable::AddDefault: {
            const ColumnDefinition& column = alter.columns.front();
            const auto field = fieldNamed(column.name, column.token);
            Environment inner = environment();
            inner.inlineLiterals = true;
            field->defaultValue = Translator(inner).defaultValue(*column.defaultValue, *parseType(field->type));
            break;
        }
        default:
            throw TokenError{ErrorKind::Unsupported,
                             QStringLiteral("Dropping a constraint is not supported: constraints have no names here."),
                             alter.table.token};
    }
    // SQLite's ALTER TABLE can't change the type of a column or add a primary key, so the table is
    // replaced by one of the changed definition.
    definition.replace(m_engine, table);
    // Triggers that are on list the columns they note, and one of these may be gone.
    if (alter.action == AlterTable::DropColumns) switchTriggers(alter, table, catalog);
    atomic.commit();
    return Flow::Next;
}

// As SQLite keeps it: without the schema. Empty: there is none.
QString Interpreter::indexText(const QString& schema, const QString& name) {
    // The schema must come quoted, as it goes into the text; the name is bound and comes without
    // quotes.
    sqlserver::Statement row = m_engine.prepare(
        QStringLiteral("SELECT sql FROM %1.sqlite_master WHERE type = 'index' AND lower(name) = lower(?1)")
            .arg(schema));
    row.bind(1, name);
    return row.step() ? row.text(0) : QString();
}

Interpreter::Flow Interpreter::execute(const CreateIndex& create, const ast::Statement&) {
    const TableInfo table = Translator(environment()).table(create.table);
    const auto columnNamed = [&](const QString& name) -> const Column& {
        const int column = table.columnIndex(name);
        if (column < 0)
            failName(QStringLiteral("The table %1 has no column %2.").arg(table.name, name), create.table.token);
        return table.columns[size_t(column)];
    };
    QString columns, rows;
    QStringList filled, empty;
    qint64 keyBytes = 0;
    // Builds the pieces in one pass. For a, b DESC: columns is a, b DESC; filled wraps both in
    // ifnull(…, x''); empty asks for a IS NULL and b IS NULL; keyBytes adds up. Names are taken
    // from the table, so their case doesn't depend on the statement.
    for (qsizetype i = 0; i < create.columns.size(); ++i) {
        const Column& column = columnNamed(create.columns[i]);
        columns += (i ? QStringLiteral(",") : QString()) + quoted(column.name);
        if (create.descending[size_t(i)]) columns += QStringLiteral(" DESC");
        keyBytes += bytesInKey(column);
        filled += QStringLiteral("ifnull(%1, x'')").arg(quoted(column.name));
        empty += quoted(column.name) + QStringLiteral(" IS NULL");
    }
    if (!create.only.isEmpty())
        rows = QStringLiteral(" WHERE %1 %2").arg(quoted(columnNamed(create.onlyColumn).name), create.only);
    // An int and an nvarchar(440) make 8 + 880 = 888 bytes and pass; with nvarchar(450) it is 908
    // and fails.
    if (m_engine.isStrict() && keyBytes > longestKey)
        throw Error(ErrorKind::Unsupported, QStringLiteral("The key of the index %1 can be longer than %2 bytes.")
                                                .arg(create.name, QString::number(longestKey)));
    const QString kind = create.unique ? QStringLiteral("CREATE UNIQUE INDEX ") : QStringLiteral("CREATE INDEX "),
                  schema = quoted(table.schema), name = indexName(table.name, create.name),
                  definition = name + QStringLiteral(" ON %1(%2)%3").arg(quoted(table.name), columns, rows);
    const QString old = create.replaces ? indexText(schema, table.name + u'.' + create.name) : QString();
    if (create.replaces && old.isEmpty())
        failName(QStringLiteral("There is no index %1.").arg(create.name), create.table.token);
    // An index that is already so isn't built again. This compares with SQLite's stored text, so
    // the text executed below must stay this one plus the schema.
    if (old == kind + definition) return Flow::Next;
    Atomic atomic(m_engine);
    if (create.replaces) {
        m_engine.execute(QStringLiteral("DROP INDEX %1.%2").arg(schema, name));
        m_engine.execute(
            QStringLiteral("DROP INDEX IF EXISTS %1.%2").arg(schema, nullRuleName(table.name, create.name)));
    }
    m_engine.execute(kind + schema + u'.' + definition);
    // SQLite lets a unique index hold many rows with NULL. The second index covers the rows with a
    // NULL and puts an empty blob in its place: (1, NULL) twice passes the first index and fails
    // here as (1, x'') twice. A blob equals no text or number, so '' doesn't clash with NULL.
    if (m_engine.isStrict() && create.unique && rows.isEmpty())
        m_engine.execute(
            kind +
            QStringLiteral("IF NOT EXISTS %1.%2 ON %3(%4) WHERE ")
                .arg(schema, nullRuleName(table.name, create.name), quoted(table.name), filled.join(u',')) +
            empty.join(QStringLiteral(" OR ")));
    gatherForNewIndex(m_engine, table.schema, table.name);
    atomic.commit();
    return Flow::Next;
}

// ---- Views and procedures

Interpreter::Flow Interpreter::execute(const CreateView& create, const ast::Statement&) {
    QString catalog;
    const QString schema = schemaFor(create.view, &catalog);
    Environment inner = environment();
    // The view's text must stand by itself: names resolve in its own catalog, whatever the
    // connection uses; SQLite allows no parameters in a view, so literals are written out; and a
    // view in one database file can't refer to another.
    inner.catalog = catalog;
    inner.inlineLiterals = true;
    inner.ownCatalogOnly = true;
    const std::vector<Column> columns = Translator(inner).columnsOf(*create.query);
    QStringList names, types;
    for (size_t i = 0; i < columns.size(); ++i) {
        // The view's own list comes first and the query fills the rest: v(a) over columns x, y
        // gives a, y.
        const QString name = i < size_t(create.columns.size()) ? create.columns[qsizetype(i)] : columns[i].name;
        if (name.isEmpty())
            failName(QStringLiteral("Column %1 of the view %2 has no name.").arg(i + 1).arg(create.view.name),
                     create.view.token);
        if (names.contains(quoted(name), Qt::CaseInsensitive))
            failName(QStringLiteral("The view %1 has two columns %2.").arg(create.view.name, name), create.view.token);
        names += quoted(name);
        // One type for each name, in the same order. They are stored beside the view, one a line,
        // as a SQLite view declares no types.
        types += storableType(columns[i]);
    }
    const QString query = Translator(inner).viewQuery(*create.query);
    Atomic atomic(m_engine);
    // In the same transaction as CREATE VIEW, so if that fails the old view remains.
    if (create.alter)
        m_engine.execute(QStringLiteral("DROP VIEW IF EXISTS %1.%2").arg(quoted(schema), quoted(create.view.name)));
    else if (m_engine.table(catalog, create.view.name))
        failName(QStringLiteral("There is already a table %1.").arg(create.view.name), create.view.token);
    m_engine.execute(QStringLiteral("CREATE VIEW %1.%2(%3) AS %4")
                         .arg(quoted(schema), quoted(create.view.name), names.join(u','), query));
    m_engine.storeSource(catalog, QStringLiteral("view"), create.view.name,
                         sourceText(create.firstToken, create.lastToken));
    m_engine.storeSource(catalog, QStringLiteral("types"), create.view.name, types.join(u'\n'));
    atomic.commit();
    return Flow::Next;
}

Interpreter::Flow Interpreter::execute(const CreateProcedure& create, const ast::Statement&) {
    QString catalog;
    // Called for the catalog and for its failure when the database is missing; the schema isn't
    // needed, as no SQLite object is made.
    schemaFor(create.procedure, &catalog);
    if (!create.alter && m_engine.source(catalog, QStringLiteral("procedure"), create.procedure.name))
        failName(QStringLiteral("There is already a procedure %1.").arg(create.procedure.name), create.procedure.token);
    // Just the text is stored. The body isn't translated here, so a table that it names may be
    // created later.
    m_engine.storeSource(catalog, QStringLiteral("procedure"), create.procedure.name,
                         sourceText(create.firstToken, create.lastToken));
    return Flow::Next;
}

// ---- Triggers

// The columns of the table that the trigger's text names: those are noted for `inserted` and `deleted`.
QStringList Interpreter::triggerColumns(const TableInfo& table, const QString& text) const {
    Literals literals;
    QStringList columns;
    bool all = false;
    // Goes by tokens, not by grammar: a name counts even if it belongs to another table, and a *
    // counts even as multiplication, so price * 2 notes all columns. That may note more than the
    // trigger needs.
    for (const Token& token : tokensOf(text, literals)) {
        all = all || token.isSymbol(u"*");
        if (token.kind != TokenKind::Name && token.kind != TokenKind::Quoted) continue;
        const int column = table.columnIndex(token.name());
        if (column >= 0 && !columns.contains(table.columns[size_t(column)].name))
            columns += table.columns[size_t(column)].name;
    }
    // A row of `inserted` needs a column.
    if (!all) return columns.isEmpty() ? QStringList{table.columns.front().name} : columns;
    columns.clear();
    for (const Column& column : table.columns) columns += column.name;
    return columns;
}

void Interpreter::enableTrigger(const QString& catalog, const CreateTrigger& trigger, const QString& text) {
    const TableInfo* table = m_engine.table(catalog, trigger.table.name);
    if (!table) failName(QStringLiteral("There is no table %1.").arg(trigger.table.name), trigger.table.token);
    const QStringList columns = triggerColumns(*table, text);
    // Copied before the first statement runs; the pointer comes from the engine and isn't used
    // after that.
    const QString schema = table->schema, name = table->name;
    // Dropped first, so this also renews a trigger that is on. The callers hold an Atomic, without
    // which a failing CREATE would leave the trigger off.
    for (const QString& each : TriggerRows::dropTexts(schema, trigger.trigger.name)) m_engine.execute(each);
    for (const QString& each : TriggerRows::createTexts(schema, trigger.trigger.name, name, trigger.events, columns))
        m_engine.execute(each);
}

Interpreter::Flow Interpreter::execute(const CreateTrigger& create, const ast::Statement&) {
    if (create.insteadOf)
        throw TokenError{ErrorKind::Unsupported, QStringLiteral("INSTEAD OF triggers are not supported."),
                         create.trigger.token};
    QString catalog;
    schemaFor(create.trigger.catalog.isEmpty() ? create.table : create.trigger, &catalog);
    const QString& name = create.trigger.name;
    if (!create.alter && m_engine.source(catalog, QStringLiteral("trigger"), name))
        failName(QStringLiteral("There is already a trigger %1.").arg(name), create.trigger.token);
    // switchTriggers() parses this text again, so it must be the whole CREATE TRIGGER statement.
    const QString text = sourceText(create.firstToken, create.lastToken);
    Atomic atomic(m_engine);
    enableTrigger(catalog, create, text);
    m_engine.storeSource(catalog, QStringLiteral("trigger"), name, text);
    atomic.commit();
    return Flow::Next;
}

// A trigger that is on notes the columns that its text names: once the table has others, anew.
void Interpreter::switchTriggers(const AlterTable& alter, const TableInfo& table, const QString& catalog) {
    struct Found {
        QString name, text;
    };
    std::vector<Found> triggers;
    if (!alter.table.isTemporary()) {
        // Read to the end and closed before triggers are dropped and created. For a temporary
        // table the list stays empty.
        sqlserver::Statement rows =
            m_engine.prepare(QStringLiteral("SELECT name, text FROM %1.server_sources WHERE kind = 'trigger'")
                                 .arg(quoted(table.schema)));
        while (rows.step()) triggers.push_back({rows.text(0), rows.text(1)});
    }
    const bool isRenewal = alter.action == AlterTable::AddColumns || alter.action == AlterTable::DropColumns;
    const bool all =
        isRenewal || (alter.names.size() == 1 && alter.names.front().compare(u"all", Qt::CaseInsensitive) == 0);
    // A trigger is on if SQLite has one whose name starts with its name and a space; the space
    // keeps Log from matching LogAll.
    const auto isOn = [&](const QString& trigger) {
        sqlserver::Statement row = m_engine.prepare(
            QStringLiteral("SELECT 1 FROM %1.sqlite_master WHERE type = 'trigger' AND instr(name, ?1 || ' ') = 1")
                .arg(quoted(table.schema)));
        row.bind(1, trigger);
        return row.step();
    };
    qsizetype switched = 0;
    Atomic atomic(m_engine);
    for (const Found& found : triggers) {
        if (!all && !alter.names.contains(found.name, Qt::CaseInsensitive)) continue;
        // The text was stored by CREATE TRIGGER, so its first statement is one; std::get would
        // throw otherwise.
        const Program program = Parser(found.text).parse();
        const auto& trigger = std::get<CreateTrigger>(program.batches.front().front().node);
        if (trigger.table.name.compare(table.name, Qt::CaseInsensitive) != 0) continue;
        ++switched;
        // A change of columns must not switch on what the user has switched off.
        if (isRenewal && !isOn(found.name)) continue;
        if (alter.action != AlterTable::DisableTriggers) {
            enableTrigger(catalog, trigger, found.text);
        } else {
            for (const QString& each : TriggerRows::dropTexts(table.schema, found.name)) m_engine.execute(each);
        }
    }
    // Two names and one match fail, and the Atomic takes back the switch already made.
    if (!all && switched < alter.names.size())
        failName(
            QStringLiteral("The table %1 has no trigger %2.").arg(table.name, alter.names.join(QStringLiteral(", "))),
            alter.table.token);
    atomic.commit();
}

// ---- DROP

Interpreter::Flow Interpreter::execute(const Drop& drop, const ast::Statement&) {
    // Names are dropped in order, each on its own: outside a transaction, those before a failing
    // name stay dropped.
    for (const ObjectName& name : drop.names) {
        // Returns under IF EXISTS, so callers must go on to the next name themselves.
        const auto missing = [&] {
            if (!drop.ifExists)
                failName(QStringLiteral("There is no %1 %2.").arg(drop.kind.toLower(), name.name), name.token);
        };
        if (drop.kind == u"DATABASE") {
            if (m_engine.hasCatalog(name.name))
                m_engine.dropCatalog(name.name);
            else
                missing();
            continue;
        }
        if (drop.kind == u"INDEX") {
            const TableInfo table = Translator(environment()).table(drop.table);
            m_engine.execute(QStringLiteral("DROP INDEX %1%2.%3")
                                 .arg(drop.ifExists ? QStringLiteral("IF EXISTS ") : QString(), quoted(table.schema),
                                      indexName(table.name, name.name)));
            // IF EXISTS whatever the statement says, as the index may have no second one beside
            // it.
            m_engine.execute(QStringLiteral("DROP INDEX IF EXISTS %1.%2")
                                 .arg(quoted(table.schema), nullRuleName(table.name, name.name)));
            continue;
        }
        QString catalog;
        const QString schema = schemaFor(name, &catalog);
        if (drop.kind == u"PROCEDURE" || drop.kind == u"TRIGGER") {
            const QString kind = drop.kind.toLower();
            // The stored source decides, so a trigger that is switched off still counts as
            // existing.
            if (!m_engine.source(catalog, kind, name.name)) {
                missing();
                continue;
            }
            Atomic atomic(m_engine);
            if (kind == u"trigger")
                for (const QString& each : TriggerRows::dropTexts(schema, name.name)) m_engine.execute(each);
            m_engine.dropSource(catalog, kind, name.name);
            atomic.commit();
            continue;
        }
        const TableInfo* table = m_engine.table(catalog, name.name);
        // DROP TABLE on a view counts as missing, and so does DROP VIEW on a table.
        if (!table || table->view != (drop.kind == u"VIEW")) {
            missing();
            continue;
        }
        const bool view = table->view;
        Atomic atomic(m_engine);
        m_engine.execute(
            QStringLiteral("DROP %1 %2.%3").arg(drop.kind, quoted(table->schema), quoted(QString(table->name))));
        if (view) {
            m_engine.dropSource(catalog, QStringLiteral("view"), name.name);
            m_engine.dropSource(catalog, QStringLiteral("types"), name.name);
        }
        atomic.commit();
    }
    return Flow::Next;
}

}  // namespace sqlserver
