// INSERT, UPDATE, DELETE. A statement that reads what it writes works on the rows as they were before it: SQLite
// doesn't promise that, so such a statement first computes everything in a sub-select.
#include "sqlserver/Server.h"
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

namespace {

QString fullName(const TableInfo& table) {
    return quoted(table.schema) + u'.' + quoted(table.name);
}

// Whether a value reads tables.
bool hasQuery(const Expression* expression) {
    // A missing part counts as reading nothing, so optional parts can be passed on unchecked.
    if (!expression) return false;
    if (expression->query) return true;
    return hasQuery(expression->subject.get()) || hasQuery(expression->otherwise.get()) ||
           std::ranges::any_of(expression->arguments, [](const ExpressionPtr& e) { return hasQuery(e.get()); });
}

// Types whose values are converted while they are bound, without a function call in the statement.
std::optional<Binding::As> boundAs(const Column& column) {
    static const QHash<QString, Binding::As> simple = {{QStringLiteral("int"), Binding::Integer},
                                                       {QStringLiteral("float"), Binding::Float},
                                                       {QStringLiteral("bit"), Binding::Bit}};
    // A type that isn't listed gives nothing, and ofColumnType() then writes the conversion into
    // the statement. The declared type has to match exactly, so one with a length or scale doesn't
    // count as simple.
    if (column.type == Type::Text) return Binding::Text;
    const auto known = simple.constFind(column.declaredType);
    return known == simple.constEnd() ? std::nullopt : std::optional(*known);
}

}  // namespace

// Callers get a valid index or none at all: an unknown name ends the translation with an error at
// the token.
int Translator::columnOf(const TableInfo& table, const QString& name, int token) {
    const int index = table.columnIndex(name);
    if (index < 0) fail(ErrorKind::Name, QStringLiteral("The table %1 has no column %2.").arg(table.name, name), token);
    return index;
}

QString Translator::assigned(const Operand& value, const Column& column) {
    const QString sql = ofColumnType(value, column);
    // In strict mode a text goes through `fitting`, together with the length and the column's
    // name. A bare NULL and a column without a length limit have nothing to check.
    if (!m_environment.engine.isStrict() || column.type != Type::Text || value.typeless) return sql;
    const auto type = parseType(column.declaredType);
    if (!type || type->length < 0) return sql;
    return QStringLiteral("fitting(%1, %2, %3)")
        .arg(sql, QString::number(type->length), sqlserver::literal(column.name));
}

QString Translator::ofColumnType(const Operand& given, const Column& column) {
    if (given.typeless) return QStringLiteral("NULL");
    const Operand value = readyFor(given, column.type);
    // A constant of a simple type is converted while it is bound, which keeps function calls out
    // of plain INSERTs.
    if (value.nature == Operand::Constant) {
        if (const auto as = boundAs(column)) return text(value, *as);
    }
    const auto type = parseType(column.declaredType);
    // Text fits a text column whatever the lengths; assigned() looks after those. Other types must
    // agree in the declared type as well, since two columns of one Type can differ in scale. An
    // integer for a float column passes as it is.
    const bool fits =
        value.type == column.type && (value.type == Type::Text || value.declaredType == column.declaredType);
    if (fits || !type || (value.type == Type::Integer && column.declaredType == u"float")) return text(value);
    return assignExpression(text(value), *type);
}

QString Translator::assigned(const Expression& value, const Column& column) {
    return assigned(operand(value), column);
}

// `table` is the one really written, also when the statement named a view. m_writtenCatalog has to
// be set before this call.
Translation Translator::written(QString sql, const TableInfo& table) {
    Translation result = finished(std::move(sql));
    result.writtenTable = table.name;
    result.writtenCatalog = m_writtenCatalog;
    // Inserts are told by what they are not, because the text of insertQuery() starts with WITH.
    result.inserts = !result.sql.startsWith(u"UPDATE") && !result.sql.startsWith(u"DELETE");
    result.insertsIdentity = result.inserts && table.identityColumn >= 0;
    return result;
}

// ---- INSERT

Translation Translator::insert(const Insert& insert, bool identityInsert) {
    QString catalog;
    ObjectName name = insert.table;
    // A name without an entry among the pseudo tables stays as it is.
    name.name = m_environment.pseudoTables.value(name.name.toLower(), name.name);
    const TableInfo* info = &table(name, &catalog);
    m_writtenCatalog = catalog;
    QStringList names = insert.columns;
    if (info->view) {  // the table behind the view takes the row
        Scope scope;
        // viewTarget() adds a relation to the current scope, so there must be one. The guard takes
        // the pointer back even if a column is refused with an error, before the local scope is
        // gone.
        m_scope = &scope;
        const auto leave = qScopeGuard([this] { m_scope = nullptr; });
        QString from;
        const Target target = viewTarget(insert.table, *info, catalog, from);
        // Without a column list the values belong to the view's columns in their order. From here
        // on there is a list, so positions in the table behind no longer matter.
        if (names.isEmpty())
            for (const Column& column : info->columns) names += column.name;
        for (qsizetype i = 0; i < names.size(); ++i) {
            const QString base = target.baseColumns[size_t(columnOf(*info, names[i], insert.table.token))];
            if (base.isEmpty())
                fail(ErrorKind::Name,
                     QStringLiteral("The column %1 of the view %2 is computed.").arg(names[i], info->name),
                     insert.table.token);
            names[i] = base;
        }
        info = target.table;
        // The text in `from` is not used for an INSERT. Bindings left from making it would have no
        // place in the final statement.
        m_bindings.clear();
    }
    std::vector<int> columns;
    for (qsizetype i = 0; i < names.size(); ++i) {
        // Names that were filled in from the view have no token of their own, so errors then point
        // at the table's name.
        const int token = size_t(i) < insert.columnTokens.size() ? insert.columnTokens[size_t(i)] : insert.table.token;
        const int column = columnOf(*info, names[i], token);
        // Works on the table's columns, so it also catches two columns of a view that show the
        // same one.
        if (std::ranges::find(columns, column) != columns.end())
            fail(ErrorKind::Syntax, QStringLiteral("The column %1 is named twice.").arg(names[i]), token);
        if (column == info->identityColumn && !identityInsert)
            fail(ErrorKind::Constraint,
                 QStringLiteral("The identity column %1 of %2 takes no value while IDENTITY_INSERT is off.")
                     .arg(names[i], info->name),
                 token);
        columns.push_back(column);
    }
    if (insert.defaultValues)
        return written(QStringLiteral("INSERT INTO %1 DEFAULT VALUES").arg(fullName(*info)), *info);
    if (insert.query) return insertQuery(*info, std::move(columns), *insert.query, identityInsert, insert.table.token);
    // Without a list the identity column is passed over, unless IDENTITY_INSERT is on and the
    // first row has a value for it. In a table of four columns with an identity, rows of three
    // values leave it out; with the switch on, a first row of four fills them all.
    if (columns.empty()) {
        for (int i = 0; i < int(info->columns.size()); ++i)
            if (i != info->identityColumn || (identityInsert && insert.rows.front().size() == info->columns.size()))
                columns.push_back(i);
    }
    return insertValues(insert, *info, columns);
}

Translation Translator::insertValues(const Insert& insert, const TableInfo& table, const std::vector<int>& columns) {
    // DEFAULT: the column is left out.
    std::vector<bool> left(columns.size(), false);
    // A null entry in a row is DEFAULT. This pass covers all rows before any text is written,
    // because the one list of names must suit them all.
    for (const auto& row : insert.rows) {
        if (row.size() != columns.size()) {
            fail(ErrorKind::Syntax,
                 QStringLiteral("%1 takes %2 values here, not %3.").arg(table.name).arg(columns.size()).arg(row.size()),
                 insert.table.token);
        }
        for (size_t i = 0; i < row.size(); ++i)
            if (!row[i]) left[i] = true;
    }
    QString names;
    for (size_t i = 0; i < columns.size(); ++i) {
        if (left[i]) continue;
        if (!names.isEmpty()) names += u',';
        names += quoted(table.columns[size_t(columns[i])].name);
    }
    if (names.isEmpty()) return written(QStringLiteral("INSERT INTO %1 DEFAULT VALUES").arg(fullName(table)), table);
    QString rows;
    for (const auto& row : insert.rows) {
        rows += rows.isEmpty() ? u'(' : QChar(u',');
        // The brackets are placed by looking at the end of the text. The first row finds it empty
        // and opens with `(`; a later one adds `,` and then `(`. Two rows of two values come out
        // as `(1,2),(3,4)`.
        if (!rows.endsWith(u'(')) rows += u'(';
        for (size_t i = 0; i < row.size(); ++i) {
            // SQLite's VALUES has no DEFAULT, and a column can't be left out of the list for one
            // row and kept for another.
            if (left[i] && row[i])
                fail(ErrorKind::Unsupported, QStringLiteral("DEFAULT in some rows only is not supported."),
                     row[i]->token);
            if (left[i]) continue;
            if (!rows.endsWith(u'(')) rows += u',';
            rows += assigned(*row[i], table.columns[size_t(columns[i])]);
        }
        rows += u')';
    }
    return written(QStringLiteral("INSERT INTO %1(%2) VALUES %3").arg(fullName(table), names, rows), table);
}

// Without a column list rows go over by position. A copy with its own identity draws new keys.
Translation Translator::insertQuery(const TableInfo& table, std::vector<int> columns, const Query& query,
                                    bool identityInsert, int token) {
    // An empty `columns` means that the statement gave no list. Otherwise the outputs go to those
    // columns in order.
    const SelectText select = this->query(query);
    int skipped = -1;
    if (columns.empty()) {
        // Take a table with id as identity, a and b. A SELECT of two columns fills a and b. One of
        // three is `whole`: with IDENTITY_INSERT on it fills all three; with it off the first
        // output is skipped and SQLite draws the id.
        const bool whole = select.outputs.size() == table.columns.size();
        for (int i = 0; i < int(table.columns.size()); ++i) {
            if (i != table.identityColumn || (whole && identityInsert))
                columns.push_back(i);
            else if (whole)
                skipped = i;
        }
    }
    // The skipped output counts as one, since the SELECT still delivers it: in the case above 2 +
    // 1 = 3.
    if (columns.size() + (skipped >= 0) != select.outputs.size()) {
        fail(ErrorKind::Syntax,
             QStringLiteral("%1 takes %2 columns here, the SELECT has %3.")
                 .arg(table.name)
                 .arg(columns.size())
                 .arg(select.outputs.size()),
             token);
    }
    // Columns get numbered names, since the SELECT may have two columns of one name, or columns without a name.
    QString names, values, inner;
    // Runs over the target columns and stands still at the skipped output. With output 0 skipped,
    // c1 goes to columns[0] and c2 to columns[1].
    size_t next = 0;
    for (int i = 0; i < int(select.outputs.size()); ++i) {
        const Output& output = select.outputs[size_t(i)];
        const QString name = QStringLiteral("c%1").arg(i);
        // The skipped column is named here too, because the list after WITH must have as many
        // names as the SELECT has columns.
        inner += (i ? QStringLiteral(",") : QString()) + name;
        if (i == skipped) continue;
        const Column& column = table.columns[size_t(columns[next++])];
        if (!names.isEmpty()) {
            names += u',';
            values += u',';
        }
        names += quoted(column.name);
        // The type of the output goes along with its new name, so that assigned() can tell whether
        // a conversion is needed. A typeless output has none to compare.
        values += output.typeless
                      ? name
                      : assigned({.sql = name, .type = output.column.type, .declaredType = output.column.declaredType},
                                 column);
    }
    return written(QStringLiteral("WITH source(%1) AS (%2) INSERT INTO %3(%4) SELECT %5 FROM source")
                       .arg(inner, select.sql, fullName(table), names, values),
                   table);
}

Translation Translator::insertInto(const ObjectName& name, const Query& query) {
    const TableInfo& info = table(name, &m_writtenCatalog);
    std::vector<int> columns;
    // Names every column, the identity too, so insertQuery() finds a full list and skips nothing:
    // the keys of the query are kept.
    for (int i = 0; i < int(info.columns.size()); ++i) columns.push_back(i);
    return insertQuery(info, std::move(columns), query, true, name.token);
}

// ---- UPDATE and DELETE

// The statement names its table, or an alias that stands in FROM. `from` becomes the text of FROM.
Translator::Target Translator::targetIn(const ObjectName& name, const std::vector<TableSource>& sources,
                                        QString& from) {
    // Comes first, because it fills the relations of the scope that are searched below.
    from = this->from(sources);
    const Relation* found = nullptr;
    int byTable = 0;
    // An alias wins at once. Table names are counted instead: with `FROM book a JOIN book b`, the
    // target `book` matches twice and is refused, while `a` is clear.
    for (const Relation& relation : m_scope->relations) {
        if (same(relation.name, name.name)) {
            found = &relation;
            byTable = 1;
            break;
        }
        if (!same(relation.tableName, name.name)) continue;
        found = &relation;
        ++byTable;
    }
    if (byTable > 1)
        fail(ErrorKind::Name, QStringLiteral("%1 stands in FROM more than once: name it by its alias.").arg(name.name),
             name.token);
    ObjectName actual = name;
    // An alias is no table, so the lookup goes on with the name and catalog of the relation it
    // stands for.
    if (found) {
        actual.name = found->tableName;
        if (actual.catalog.isEmpty()) actual.catalog = found->catalog;
    }
    actual.name = m_environment.pseudoTables.value(actual.name.toLower(), actual.name);
    QString catalog;
    const TableInfo& info = table(actual, &catalog);
    m_writtenCatalog = catalog;
    // The target isn't in FROM, so it joins as one more source, after a comma if there are others.
    // WHERE has to tie it to them.
    if (!found) {
        if (!from.isEmpty()) from += QStringLiteral(", ");
        if (info.view) return viewTarget(name, info, catalog, from);
        TableSource own;
        own.name = name;
        from += source(own);
        // Taken after source() has added the relation, as growing the vector would move its
        // elements.
        found = &m_scope->relations.back();
    }
    // The row ids of a view's table come from the text that viewTarget() writes; a view within
    // FROM has been written without them.
    if (info.view)
        fail(ErrorKind::Unsupported,
             QStringLiteral("Changing the view %1 together with FROM is not supported.").arg(info.name), name.token);
    // Empty base columns mark a plain table. update() and remove() go by that to choose their
    // form.
    return {&info, found->sqlName, quoted(found->sqlName) + QStringLiteral(".rowid"), {}};
}

// Through a view a column is one of the table's, under a name of its own.
int Translator::columnSet(const Update& update, const Assignment& assignment, const Target& target) const {
    const int token = assignment.token;
    if (!assignment.variable.isEmpty())
        fail(ErrorKind::Unsupported, QStringLiteral("Setting a variable in UPDATE is not supported."), token);
    if (assignment.isDefault) fail(ErrorKind::Unsupported, QStringLiteral("SET … = DEFAULT is not supported."), token);
    QString name = assignment.path.last();
    // The view's columns and the base columns run in step, so the place of a match in one is the
    // index in the other.
    if (!target.baseColumns.empty()) {
        const auto& viewColumns = m_scope->relations.back().columns;
        const auto match = std::ranges::find_if(viewColumns, [&](const Column& c) { return same(c.name, name); });
        if (match == viewColumns.end())
            fail(ErrorKind::Name, QStringLiteral("%1 has no column %2.").arg(update.target.name, name), token);
        const QString base = target.baseColumns[size_t(match - viewColumns.begin())];
        if (base.isEmpty())
            fail(ErrorKind::Name, QStringLiteral("The column %1 of %2 is computed.").arg(name, update.target.name),
                 token);
        name = base;
    }
    const int index = columnOf(*target.table, name, token);
    if (index == target.table->identityColumn)
        fail(ErrorKind::Constraint, QStringLiteral("The identity column %1 can't be changed.").arg(name), token);
    return index;
}

Translation Translator::update(const Update& update) {
    Scope scope;
    // Subqueries find outer names by way of `outer`. The scope has to be in place before
    // targetIn(), which puts the relations there that the values and WHERE refer to.
    scope.outer = m_scope;
    m_scope = &scope;
    const bool computesFirst =
        !update.from.empty() || update.top ||
        std::ranges::any_of(update.assignments, [](const Assignment& a) { return hasQuery(a.value.get()); });
    QString from;
    const Target target = targetIn(update.target, update.from, from);
    const bool throughView = !target.baseColumns.empty();
    QString assignments, values;
    // Holds indexes of the table's columns, so two columns of a view over the same one count as
    // setting it twice.
    std::vector<int> seen;
    for (size_t i = 0; i < update.assignments.size(); ++i) {
        const Assignment& assignment = update.assignments[i];
        const int index = columnSet(update, assignment, target);
        if (std::ranges::find(seen, index) != seen.end())
            fail(ErrorKind::Syntax, QStringLiteral("The column %1 is set twice.").arg(assignment.path.last()),
                 assignment.token);
        seen.push_back(index);
        const Column& column = target.table->columns[size_t(index)];
        const QString value = assigned(*assignment.value, column);
        if (i) assignments += u',';
        // In the computed form `SET a = b + 1` splits in two: the inner select gets `,… AS v0`
        // with the value, and the assignment becomes `"a"=computed.v0`. The comma stands in front
        // since the values follow the row id.
        if (computesFirst || throughView) {
            values += QStringLiteral(",%1 AS v%2").arg(value, QString::number(i));
            assignments += quoted(column.name) + QStringLiteral("=computed.v") + QString::number(i);
        } else {
            assignments += quoted(column.name) + u'=' + value;
        }
    }
    const QString where = update.where ? QStringLiteral(" WHERE ") + truth(*update.where) : QString();
    QString sql;
    if (computesFirst || throughView) {
        // TOP becomes a LIMIT of the inner select, after its WHERE, so it counts the rows that
        // would be changed.
        const QString top = update.top ? QStringLiteral(" LIMIT ") + text(operand(*update.top)) : QString();
        // The table is opened again as `target` and matched by row id. When a join finds one
        // target row several times, `computed` has its id several times, and SQLite uses one of
        // these rows, not a chosen one.
        sql = QStringLiteral(
                  "UPDATE %1 AS target SET %2 FROM (SELECT %3 AS id%4 FROM %5%6%7) AS computed WHERE target.rowid = "
                  "computed.id")
                  .arg(fullName(*target.table), assignments, target.rowId, values, from, where, top);
    } else {
        // The values and WHERE were written with the relation's SQL name, so the table must carry
        // it as its alias here. `from` isn't needed.
        sql = QStringLiteral("UPDATE %1 AS %2 SET %3%4")
                  .arg(fullName(*target.table), quoted(target.sqlName), assignments, where);
    }
    m_scope = scope.outer;
    return written(sql, *target.table);
}

Translation Translator::remove(const Delete& statement) {
    Scope scope;
    scope.outer = m_scope;
    m_scope = &scope;
    QString from;
    const Target target = targetIn(statement.target, statement.from, from);
    const QString where = statement.where ? QStringLiteral(" WHERE ") + truth(*statement.where) : QString();
    QString sql;
    // With FROM, TOP or a view, the row ids are picked by a select first. IN doesn't mind an id
    // that a join yields twice: the row is deleted once.
    if (!statement.from.empty() || statement.top || !target.baseColumns.empty()) {
        const QString top = statement.top ? QStringLiteral(" LIMIT ") + text(operand(*statement.top)) : QString();
        sql = QStringLiteral("DELETE FROM %1 WHERE rowid IN (SELECT %2 FROM %3%4%5)")
                  .arg(fullName(*target.table), target.rowId, from, where, top);
    } else {
        sql = QStringLiteral("DELETE FROM %1 AS %2%3").arg(fullName(*target.table), quoted(target.sqlName), where);
    }
    m_scope = scope.outer;
    return written(sql, *target.table);
}

// ---- Definitions

QString Translator::defaultValue(const Expression& value, const DeclaredType& type) {
    // A default is converted like a value written to a column, so this makes up a column with just
    // the type. For a base `decimal`, length 10 and scale 2, the declared type becomes
    // `decimal(10,2)`; without the addition the scale would be lost. Money types keep their bare
    // name.
    Column column;
    column.type = type.type;
    column.declaredType = type.base;
    if (type.hasScale() && !type.isMoney())
        column.declaredType += QStringLiteral("(%1,%2)").arg(type.length).arg(type.scale);
    return assigned(value, column);
}

}  // namespace sqlserver
