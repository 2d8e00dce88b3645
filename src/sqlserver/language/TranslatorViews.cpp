// Views are SQLite's own. Writing through one means finding the table behind it.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

QString Translator::viewQuery(const Query& query) {
    return this->query(query).sql;
}

// A server in the network passes over the ORDER BY of a view with TOP 100 PERCENT.
void Translator::refuseOrderOfView(const Relation& relation) {
    Engine& engine = m_environment.engine;
    if (!engine.isStrict() || relation.hasRowId || relation.catalog.isEmpty()) return;
    const auto text = engine.source(relation.catalog, QStringLiteral("view"), relation.tableName);
    if (text && text->contains(u"100 percent", Qt::CaseInsensitive))
        throw Error(ErrorKind::Syntax,
                    QStringLiteral("The view %1 gives no order: the select needs its own.").arg(relation.tableName));
}

// A view stands for the table that its own FROM names first: its query gives that table's row id as one more column.
Translator::Target Translator::viewTarget(const ObjectName& name, const TableInfo& view, const QString& catalog,
                                          QString& from) {
    const auto text = m_environment.engine.source(catalog, QStringLiteral("view"), view.name);
    if (!text) fail(ErrorKind::Unsupported, QStringLiteral("The view %1 can't be changed.").arg(view.name), name.token);
    Literals literals;
    tokensOf(*text, literals);
    const Program program = Parser(*text).parse();
    const auto& definition = std::get<CreateView>(program.batches.front().front().node);
    const Selection& part = definition.query->parts.front();
    const TableSource* first = part.from.empty() ? nullptr : &part.from.front();
    while (first && first->kind == TableSource::Join) first = first->left.get();
    if (definition.query->parts.size() > 1 || part.distinct || !part.groupBy.empty() || !first ||
        first->kind != TableSource::Named)
        fail(ErrorKind::Unsupported,
             QStringLiteral("The view %1 can't be changed: its rows are not those of one table.").arg(view.name),
             name.token);

    Environment inner{m_environment.engine, catalog};
    inner.literals = &literals;
    inner.inlineLiterals = true;
    Translator translator(inner);
    translator.m_exposeRowIds = true;
    const SelectText select = translator.query(*definition.query);
    ObjectName baseName = first->name;
    if (baseName.catalog.isEmpty()) baseName.catalog = catalog;
    const TableInfo& base = table(baseName);

    Target target;
    target.table = &base;
    target.sqlName = freeName(name.name);
    target.rowId = quoted(target.sqlName) + QStringLiteral(".\"row id\"");
    const QString prefix = quoted(first->alias.isEmpty() ? first->name.name : first->alias) + u'.';
    for (size_t i = 0; i < view.columns.size(); ++i) {
        QString column;
        if (i < select.outputs.size() && select.outputs[i].sql.startsWith(prefix)) {
            column = select.outputs[i].sql.sliced(prefix.size());
            column = column.sliced(1, column.size() - 2);
            if (base.columnIndex(column) < 0) column.clear();
        }
        target.baseColumns.push_back(column);
    }
    QString list;
    for (const Column& column : view.columns) list += quoted(column.name) + u',';
    from += QStringLiteral("(WITH \"view rows\"(%1\"row id\") AS (%2) SELECT * FROM \"view rows\") AS %3")
                .arg(list, select.sql, quoted(target.sqlName));
    m_scope->relations.push_back({.name = name.name,
                                  .sqlName = target.sqlName,
                                  .catalog = catalog,
                                  .tableName = view.name,
                                  .columns = view.columns});
    return target;
}

}  // namespace sqlserver
