#include "catalog/OwnQueries.h"

#include "catalog/DmHesab.h"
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

TZyQuery sourceQuery(const TFormInfo& form) {
    return TZyQuery(GetSourceQuery(form.SourceType).connection());
}
