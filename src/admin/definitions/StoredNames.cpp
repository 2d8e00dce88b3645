// What the running program knows, for the check of names.
#include "admin/definitions/NameCheck.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "catalog/tokens/ValueNames.h"
#include "toolkit/values/Texts.h"

namespace {

QStringList dataColumns(const TDualList& object) {
    const QString none = emptySelection(object);
    QStringList columns;
    try {
        TZyQuery rows = GetSourceQuery(object.ByName(u"Source").toInt());
        if (!none.isEmpty()) rows.ExecSQL(none);
        for (int index = 0; index < rows.fieldCount(); ++index) columns << rows.fieldName(index);
    } catch (const sqlserver::Error&) {  // no company is open, or a table that a script makes later
    }
    return columns;
}

bool isInAnyHeader(const QString& field) {
    return mainQuery().ExecSQL(
               sql("Select Top 1 ObjectID From ObjectRows Where ClassName='MainRow' And FieldName=%u", field)) > 0;
}

}  // namespace

QStringList nameProblems(const Design& design) {
    return nameProblems(design, {isPlaceholder, dataColumns, isInAnyHeader});
}

QStringList nameProblems(const QStringList& storedDefinitions) {
    QStringList found;
    for (const QString& name : storedDefinitions)
        if (const std::optional<Design> design = loadDesign(name))
            for (const QString& problem : nameProblems(*design)) found << name + QStringLiteral(" - ") + problem;
    return found;
}
