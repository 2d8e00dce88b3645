/*
 * Reads a window's definition from the catalog into a new Definition, by id or by name. A name is
 * first turned into an id, where 0 stands for none. One query serves all three tables in turn, so
 * each result must be copied into records before the next statement runs.
 */
#include "catalog/Definition.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

namespace {

std::vector<TDualList> records(TZyQuery& query, const QString& statement) {
    std::vector<TDualList> result;
    // ExecSQL answers the number of rows and leaves the query on the first one.
    result.reserve(size_t(query.ExecSQL(statement)));
    for (; !query.atEnd(); query.next()) result.emplace_back().FillDataBase(query);
    return result;
}

}  // namespace

std::shared_ptr<const Definition> definition(int objectId) {
    TZyQuery query = mainQuery();
    if (query.ExecSQL(sql("Select * From Objects Where ObjectID=%n", objectId)) == 0) return nullptr;
    auto found = std::make_shared<Definition>();
    found->ObjectId = objectId;
    found->object.FillDataBase(query);
    // ObjectRowID settles the order of rows whose OrderRow is equal.
    found->rows = records(
        query, sql("Select * From ObjectRows Where ObjectID=%n Order By ClassName,OrderRow,ObjectRowID", objectId));
    found->rules = records(query, sql("Select * From ObjectDoc Where ObjectID=%n Order By ObjectDocId", objectId));
    return found;
}

std::shared_ptr<const Definition> definition(const QString& name) {
    const int id = definitionId(name);
    return id == 0 ? nullptr : definition(id);
}

int definitionId(const QString& name) {
    TZyQuery query = mainQuery();
    return query.ExecSQL(sql("Select ObjectID From Objects Where Name=%s", name)) == 0 ? 0 : query.integer(u"ObjectID");
}
