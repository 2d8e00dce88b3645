#include "catalog/OwnQueries.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/SourceQueries.h"

TZyQuery companyQuery() {
    return TZyQuery(&DmHesab().connection());
}

TZyQuery companyRecords(const QString& statement) {
    TZyQuery query = companyQuery();
    query.ExecSQL(statement);
    return query;
}

TZyQuery mainQuery() {
    return TZyQuery(&DmLocal().connection());
}

TZyQuery sourceQuery(const TFormInfo& form) {
    return GetSourceQuery(form.SourceType);
}

std::unique_ptr<sqlserver::Connection> lastYearsBooks() {
    const QString catalog =
        companyQuery().ExecSQLScaler("Select DicValue From Dictionary Where DicType=5763102", "DicValue").trimmed();
    const bool exist = !catalog.isEmpty() && DmLocal().server().hasCatalog(catalog);
    return exist ? DmLocal().server().connect(catalog) : nullptr;
}
