// What names in FROM mean: tables, views, sub-selects, joins.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

namespace {

// Tables of the main catalog that statements of a company read without naming it.
const QString mainCatalog = QStringLiteral("VOK");
// Entries must be in lower case, since findTable() lowers the name before it searches here.
const QStringList sharedTables = {QStringLiteral("objects")};

}  // namespace

// Returns null for an unknown table but throws for an unknown database. The shared tables of the
// main catalog are tried only if the name has no catalog and the current one lacks the table.
// `catalog` receives the place searched last, even when nothing is found.
const TableInfo* Translator::findTable(const ObjectName& name, QString* catalog) {
    Engine& engine = m_environment.engine;
    QString in = name.catalog.isEmpty() ? m_environment.catalog : name.catalog;
    if (!name.catalog.isEmpty() && !engine.hasCatalog(in))
        fail(ErrorKind::Name, QStringLiteral("There is no database %1.").arg(in), name.token);
    // Only these two owners are part of the name that is looked up, as in sys.tables. Any other,
    // such as dbo, is dropped.
    const bool owned =
        same(name.owner, QStringLiteral("sys")) || same(name.owner, QStringLiteral("information_schema"));
    const TableInfo* info = engine.table(in, owned ? name.owner + u'.' + name.name : name.name);
    if (!info && name.catalog.isEmpty() && sharedTables.contains(name.name.toLower()) &&
        engine.hasCatalog(mainCatalog)) {
        in = mainCatalog;
        info = engine.table(in, name.name);
    }
    // Collects each catalog once for finished() to hand over. Temporary tables belong to none.
    if (info && info->schema != u"temp" && !m_catalogs.contains(in)) m_catalogs += in;
    if (catalog) *catalog = in;
    return info;
}

const TableInfo& Translator::table(const ObjectName& name, QString* catalog) {
    const TableInfo* info = findTable(name, catalog);
    if (!info) fail(ErrorKind::Name, QStringLiteral("There is no table %1.").arg(name.name), name.token);
    return *info;
}

QString Translator::tableText(const QString& catalog, const TableInfo& info) {
    // A table defined by a query is replaced by that query, in parentheses so that it can stand in
    // FROM.
    if (!info.query.isEmpty()) return u'(' + info.query + u')';
    if (!m_environment.ownCatalogOnly) return quoted(info.schema) + u'.' + quoted(info.name);
    if (!same(catalog, m_environment.catalog))
        fail(ErrorKind::Unsupported, QStringLiteral("A view can't read %1 of another database.").arg(info.name), 0);
    return quoted(info.name);
}

QString Translator::freeName(const QString& wanted) const {
    QString name = wanted;
    const auto taken = [&] {
        return std::ranges::any_of(m_scope->relations, [&](const Relation& r) { return same(r.sqlName, name); });
    };
    // For a table t read three times, the names are t, "t 2" and "t 3". Only the name in the SQL
    // changes, while relation.name stays as written.
    for (int i = 2; taken(); ++i) name = QStringLiteral("%1 %2").arg(wanted, QString::number(i));
    return name;
}

QString Translator::from(const std::vector<TableSource>& sources) {
    std::vector<QString> texts;
    for (const TableSource& each : sources) texts.push_back(source(each));
    return joined(texts, QStringLiteral(", "));
}

QString Translator::source(const TableSource& source) {
    if (source.kind == TableSource::Named) return namedSource(source);
    if (source.kind == TableSource::Derived) return derivedSource(source);
    // Relations are appended in the order of the text, so first to middle is the left side and
    // middle to the end the right. In a LEFT JOIN b the range of b starts at 1, and only b becomes
    // optional; FULL marks both sides.
    const size_t first = m_scope->relations.size();
    const QString left = this->source(*source.left);
    const size_t middle = m_scope->relations.size();
    QString right = this->source(*source.right);
    // SQLite joins from left to right, so a join that is itself the right side has to be enclosed
    // to stay together.
    if (source.right->kind == TableSource::Join) right = u'(' + right + u')';
    for (size_t i = first; i < m_scope->relations.size(); ++i) {
        const bool far = i < middle ? source.join.startsWith(u"RIGHT") : source.join.startsWith(u"LEFT");
        if (far || source.join.startsWith(u"FULL")) m_scope->relations[i].optional = true;
    }
    // Translated last, because ON can name tables of both sides.
    const QString on = source.on ? QStringLiteral(" ON ") + truth(*source.on) : QString();
    return left + u' ' + source.join + u' ' + right + on;
}

QString Translator::namedSource(const TableSource& source) {
    const ObjectName& name = source.name;
    Relation relation;
    relation.name = source.alias.isEmpty() ? name.name : source.alias;
    relation.sqlName = freeName(relation.name);
    relation.tableName = name.name;
    QString text;
    const bool plain = name.catalog.isEmpty() && name.owner.isEmpty();
    // A common table hides a real one of the same name, but only where neither catalog nor owner
    // is given.
    if (const auto common = m_commonTables.constFind(name.name.toLower());
        plain && common != m_commonTables.constEnd()) {
        relation.columns = *common;
        text = quoted(name.name);
    } else {
        ObjectName actual = name;
        // The replacement is used for the lookup only: the relation keeps the name that the
        // statement uses.
        if (plain) actual.name = m_environment.pseudoTables.value(name.name.toLower(), name.name);
        const TableInfo& info = table(actual, &relation.catalog);
        relation.columns = info.columns;
        relation.hasRowId = !info.view;
        // An empty text means that the view wasn't narrowed and is read whole.
        if (info.view) text = narrowedView(relation);
        if (text.isEmpty()) text = tableText(relation.catalog, info);
    }
    text += QStringLiteral(" AS ") + quoted(relation.sqlName);
    m_scope->relations.push_back(std::move(relation));
    return text;
}

QString Translator::derivedSource(const TableSource& source) {
    // A derived table doesn't see the tables beside it.
    Scope* const beside = m_scope;
    // The query gets the scope further out as its outer one. It must be put back before
    // freeName(), which checks the relations beside this table.
    m_scope = beside->outer;
    const SelectText select = query(*source.query);
    m_scope = beside;
    Relation relation;
    // The counter gives each unnamed table a name of its own.
    relation.name = source.alias.isEmpty() ? QStringLiteral("derived %1").arg(++m_names) : source.alias;
    relation.sqlName = freeName(relation.name);
    QString list;
    for (size_t i = 0; i < select.outputs.size(); ++i) {
        Column column = select.outputs[i].column;
        if (i < size_t(source.columnAliases.size())) column.name = source.columnAliases[qsizetype(i)];
        column.identity = false;
        relation.columns.push_back(column);
    }
    QString inner = select.sql;
    // SQLite has no column list behind the alias of a sub-select, so d(a, b) is written as one
    // more SELECT that renames the columns. Columns without a new name pass under their old one.
    if (!source.columnAliases.isEmpty()) {
        for (size_t i = 0; i < select.outputs.size(); ++i) {
            list += (i ? QStringLiteral(", ") : QString()) + quoted(select.outputs[i].column.name) +
                    QStringLiteral(" AS ") + quoted(relation.columns[i].name);
        }
        inner = QStringLiteral("SELECT ") + list + QStringLiteral(" FROM (") + inner + u')';
    }
    const QString text = u'(' + inner + QStringLiteral(") AS ") + quoted(relation.sqlName);
    m_scope->relations.push_back(std::move(relation));
    return text;
}

}  // namespace sqlserver
