#include "catalog/Definition.h"

#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QDir>

namespace {

std::vector<TDualList> records(TZyQuery& query, const QString& statement) {
    std::vector<TDualList> result;
    result.reserve(size_t(query.ExecSQL(statement)));
    for (; !query.atEnd(); query.next()) result.emplace_back().FillDataBase(query);
    return result;
}

std::shared_ptr<const Definition> load(int objectId) {
    TZyQuery query = mainQuery();
    auto found = std::make_shared<Definition>();
    found->ObjectId = objectId;
    if (query.ExecSQL(sql("Select * From Objects Where ObjectID=%n", objectId)) == 0) return nullptr;
    found->object.FillDataBase(query);
    found->rows =
        records(query, sql("Select * From ObjectRows Where ObjectID=%n Order By ClassName,OrderRow", objectId));
    found->rules = records(query, sql("Select * From ObjectDoc Where ObjectID=%n Order By ObjectDocId", objectId));
    return found;
}

// Every user may have a layout file of his own: "12.txt", "12ali.txt".
void removeLayoutFiles(int objectId) {
    const QDir folder(mappedPath(QStringLiteral("MyForm1")));
    for (const QString& file : folder.entryList(QDir::Files)) {
        const auto letter = std::find_if(file.begin(), file.end(), [](QChar c) { return !c.isDigit(); });
        const bool mine = QStringView(file.begin(), letter) == QString::number(objectId);
        if (objectId == 0 || mine) QFile::remove(folder.filePath(file));
    }
    if (objectId != 0) QFile::remove(layoutCacheFile(objectId));  // a user whose name begins with a digit
}

}  // namespace

std::shared_ptr<const Definition> definition(int objectId) {
    auto& found = DmLocal().definitions[objectId];
    if (!found) found = load(objectId);
    return found;
}

std::shared_ptr<const Definition> definition(const QString& name) {
    static QHash<QString, int> ids;  // counts while the definition is known
    const auto known = DmLocal().definitions.constFind(ids.value(name));
    if (known != DmLocal().definitions.cend() && *known && sameName((*known)->object.ByName(u"Name"), name))
        return *known;
    TZyQuery query = mainQuery();
    if (query.ExecSQL(sql("Select ObjectID From Objects Where Name=%s", name)) == 0) return nullptr;
    const int id = query.integer(u"ObjectID");
    ids.insert(name, id);
    return definition(id);
}

void forgetDefinition(int objectId) {
    if (objectId == 0) {
        DmLocal().definitions.clear();
    } else {
        DmLocal().definitions.remove(objectId);
    }
    forgetMenus();
    removeLayoutFiles(objectId);
}

void forgetTable(const QString& table) {
    for (const QStringView kept : {u"Objects", u"ObjectRows", u"ObjectDoc", u"MenuDesign", u"MenuDesignInfo"}) {
        if (table.trimmed().compare(kept, Qt::CaseInsensitive) == 0) return forgetDefinition(0);
    }
}

QString layoutCacheFile(int objectId) {
    return mappedPath(QStringLiteral("MyForm1\\%1%2.txt").arg(objectId).arg(session().LayoutCacheUserSuffix));
}
