// Views are SQLite's own. Writing through one means finding the table behind it.
#include "sqlserver/engine/SqliteError.h"
#include "sqlserver/language/Translator.h"

namespace sqlserver {

using namespace ast;

namespace {

ExpressionPtr expression(ExpressionKind kind, int token) {
    auto result = std::make_unique<Expression>();
    result->kind = kind;
    result->token = token;
    return result;
}

// `literal` is an index into a list of literals, not a value. The nodes are new and the path is
// copied, because `column` stays in use in the select list.
ExpressionPtr columnIs(const Expression& column, int literal) {
    ExpressionPtr result = expression(ExpressionKind::Compare, column.token);
    result->name = QStringLiteral("=");
    result->arguments.push_back(expression(ExpressionKind::Column, column.token));
    result->arguments.front()->path = column.path;
    result->arguments.push_back(expression(ExpressionKind::Literal, column.token));
    result->arguments.back()->literal = literal;
    return result;
}

// `first` tells where the keys start: 0 for GROUP BY, 1 for a window's arguments. It is cut to the
// length of the list, so a window without keys gives an empty range and the answer no. Whole paths
// are compared, so `b.account` and `account` count as different; such a pair just keeps the
// condition from moving further in.
bool isSplitBy(const Expression& column, const std::vector<ExpressionPtr>& keys, size_t first) {
    return std::any_of(keys.begin() + std::ptrdiff_t(std::min(first, keys.size())), keys.end(), [&](const auto& key) {
        return key->kind == ExpressionKind::Column &&
               key->path.join(u'.').compare(column.path.join(u'.'), Qt::CaseInsensitive) == 0;
    });
}

// Every window in the expression has the column among its PARTITION BY.
bool windowsSplitBy(const Expression& column, const Expression& in) {
    // A window that isn't split by the column sees rows of other values too, so taking them away
    // beforehand would change its result.
    if (in.kind == ExpressionKind::Window && !isSplitBy(column, in.arguments, 1)) return false;
    const auto holds = [&](const ExpressionPtr& part) { return !part || windowsSplitBy(column, *part); };
    return holds(in.subject) && holds(in.otherwise) && std::ranges::all_of(in.arguments, holds);
}

// Takes only rows with the literal in the column, as far inside as no window or group can tell the difference.
bool narrow(Query& query, const QString& name, int literal) {
    // Gives false with the query untouched, and true once the condition stands in exactly one
    // WHERE. The caller can therefore try column after column on the same query.
    Selection& part = query.parts.front();
    // A filter inside one part of a union would leave the other parts as they were. TOP and OFFSET
    // count rows before an outer filter sees them: the first 10 rows, then those of account 7, are
    // not the first 10 rows of account 7.
    if (query.parts.size() > 1 || !query.with.empty() || part.nested || part.top || query.offset) return false;
    // The name is the one seen from outside: the alias, or else the last part of the path. A
    // computed item doesn't qualify, as it has no plain column to compare.
    const auto item = std::ranges::find_if(part.items, [&](const SelectItem& each) {
        return each.expression && each.expression->kind == ExpressionKind::Column &&
               same(each.alias.isEmpty() ? each.expression->path.last() : each.alias, name);
    });
    if (item == part.items.end() || part.from.size() != 1) return false;
    const Expression& column = *item->expression;
    // WHERE works before the grouping. If the column is a group key, the filter drops whole
    // groups; otherwise it would take rows out of groups that remain and change their sums.
    if (!part.groupBy.empty() && !isSplitBy(column, part.groupBy, 0)) return false;
    for (const SelectItem& each : part.items)
        if (each.expression && !windowsSplitBy(column, *each.expression)) return false;

    // Tries one level deeper first, where the column goes by the last part of its path. Column
    // aliases on the derived table would break that link between names. If the inner query
    // refuses, the condition is put at this level, whose own checks have passed by now.
    const TableSource& from = part.from.front();
    const bool isInside = from.kind == TableSource::Derived && from.columnAliases.isEmpty() &&
                          narrow(*from.query, column.path.last(), literal);
    if (isInside) return true;
    ExpressionPtr condition = columnIs(column, literal);
    // The view's own condition stays in force: the new one is joined to it by AND.
    if (part.where) {
        ExpressionPtr both = expression(ExpressionKind::And, column.token);
        both->arguments.push_back(std::move(part.where));
        both->arguments.push_back(std::move(condition));
        condition = std::move(both);
    }
    part.where = std::move(condition);
    return true;
}

}  // namespace

QString Translator::viewQuery(const Query& query) {
    return this->query(query).sql;
}

// A server in the network passes over the ORDER BY of a view with TOP 100 PERCENT.
void Translator::refuseOrderOfView(const Relation& relation) {
    Engine& engine = m_environment.engine;
    // The check goes by the stored text of the view, not by its parsed form, so the words count
    // wherever they stand in it.
    if (!engine.isStrict() || relation.hasRowId || relation.catalog.isEmpty()) return;
    const auto text = engine.source(relation.catalog, QStringLiteral("view"), relation.tableName);
    if (text && text->contains(u"100 percent", Qt::CaseInsensitive))
        throw Error(ErrorKind::Syntax,
                    QStringLiteral("The view %1 gives no order: the select needs its own.").arg(relation.tableName));
}

// The literals that the condition compares columns with, by AND alone.
void Translator::collectEqualTexts(const Expression& condition, QHash<QString, int>& texts) const {
    // OR and other kinds are not entered: a comparison below them need not hold for the rows that
    // the statement keeps.
    if (condition.kind == ExpressionKind::And)
        for (const ExpressionPtr& part : condition.arguments) collectEqualTexts(*part, texts);
    if (condition.kind != ExpressionKind::Compare || condition.name != u"=") return;
    // Takes the column on the left and the text on the right. For `V.Account = 'A1'` the key is
    // `v.account` and the value is the literal's index in this statement. A second text for the
    // same path replaces the first, which loses no rows, since the outer WHERE stays as it is.
    const Expression &column = *condition.arguments[0], &value = *condition.arguments[1];
    if (column.kind == ExpressionKind::Column && value.kind == ExpressionKind::Literal &&
        literalAt(value.literal).kind == Literal::Text)
        texts.insert(column.path.join(u'.').toLower(), value.literal);
}

// A running sum of one account must not cost the whole book. SQLite works out the windows of a view for all rows before
// it looks for the account, unless texts are compared byte by byte; so the condition is written into the view.
QString Translator::narrowedView(const Relation& relation) {
    // An empty result means that the view is not rewritten. The tests run from cheap to dear: the
    // view's source is fetched and parsed only if the condition has texts to offer and the source
    // mentions a window.
    if (!m_scope->where) return {};
    QHash<QString, int> texts;
    collectEqualTexts(*m_scope->where, texts);
    if (texts.isEmpty()) return {};
    const auto text = m_environment.engine.source(relation.catalog, QStringLiteral("view"), relation.tableName);
    if (!text || !text->contains(u" over", Qt::CaseInsensitive)) return {};
    Literals literals;
    // Literal nodes hold indexes into this list, so the outer literals are appended behind the
    // view's own. If the view has three, at 0 to 2, the first one appended gets 3.
    tokensOf(*text, literals);
    Program program = Parser(*text).parse();
    auto& definition = std::get<CreateView>(program.batches.front().front().node);
    bool isNarrowed = false;
    for (const Column& column : relation.columns) {
        const QString name = column.name.toLower();
        // Looks for the bare column name first, then for the name with the relation in front; -1
        // means that the condition doesn't fix this column.
        const int literal = texts.value(name, texts.value(relation.name.toLower() + u'.' + name, -1));
        // With a column list of its own the view renames its outputs, and the names that narrow()
        // looks for in the select list would not be the ones seen outside.
        if (literal < 0 || !definition.columns.isEmpty()) continue;
        literals.append(literalAt(literal));
        if (!narrow(*definition.query, column.name, int(literals.size() - 1))) continue;
        // The value goes into the view's text, so the translation depends on it from here on. The
        // index given is that of the outer statement, not the one in `literals`.
        pinned(literal);
        isNarrowed = true;
    }
    if (!isNarrowed) return {};
    // A Translator of its own keeps the view's scopes and literals apart from this statement's.
    // Only its text is taken over, not its bindings, hence the inlined literals.
    Environment inner{m_environment.engine, relation.catalog};
    inner.literals = &literals;
    inner.inlineLiterals = true;
    return u'(' + Translator(inner).query(*definition.query).sql + u')';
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
    // Joins nest to the left, so following `left` ends at the source written first.
    const TableSource* first = part.from.empty() ? nullptr : &part.from.front();
    while (first && first->kind == TableSource::Join) first = first->left.get();
    // A row of the view must lead back to one row of the table. Unions, DISTINCT and GROUP BY cut
    // that link, and a derived table in first place has no row id to give.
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
    // A bare table name in the view belongs to the view's catalog, which may differ from that of
    // the statement.
    if (baseName.catalog.isEmpty()) baseName.catalog = catalog;
    const TableInfo& base = table(baseName);

    Target target;
    target.table = &base;
    target.sqlName = freeName(name.name);
    target.rowId = quoted(target.sqlName) + QStringLiteral(".\"row id\"");
    const QString prefix = quoted(first->alias.isEmpty() ? first->name.name : first->alias) + u'.';
    // Finds the table's column behind each column of the view. With `FROM book AS b`, the output
    // `"b"."amount"` loses the prefix `"b".` and then its quotes, which leaves `amount`. An
    // expression such as `"b"."amount"+1` leaves a scrap that is no column's name and is cleared.
    // An empty entry stands for a computed column, which insert() and columnSet() refuse.
    for (size_t i = 0; i < view.columns.size(); ++i) {
        QString column;
        if (i < select.outputs.size() && select.outputs[i].sql.startsWith(prefix)) {
            column = select.outputs[i].sql.sliced(prefix.size());
            column = column.sliced(1, column.size() - 2);
            if (base.columnIndex(column) < 0) column.clear();
        }
        target.baseColumns.push_back(column);
    }
    // The list ends in a comma because `"row id"` follows it: columns a and b give `("a","b","row
    // id")`, matching the extra column that m_exposeRowIds adds to the select.
    QString list;
    for (const Column& column : view.columns) list += quoted(column.name) + u',';
    from += QStringLiteral("(WITH \"view rows\"(%1\"row id\") AS (%2) SELECT * FROM \"view rows\") AS %3")
                .arg(list, select.sql, quoted(target.sqlName));
    // Lets the rest of the statement name the view's columns. It has to be the last relation of
    // the scope, since columnSet() finds it by back().
    m_scope->relations.push_back({.name = name.name,
                                  .sqlName = target.sqlName,
                                  .catalog = catalog,
                                  .tableName = view.name,
                                  .columns = view.columns});
    return target;
}

}  // namespace sqlserver
