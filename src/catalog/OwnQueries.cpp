/*
 * Builds query objects on the connections that DmHesab and DmLocal hold: the open company, the
 * main catalog or a second database. Only last year's books get a connection of their own, which
 * the caller then owns.
 */
#include "catalog/OwnQueries.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/ListedName.h"
#include "catalog/SourceQueries.h"
#include "session/Texts.h"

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

TZyQuery booksQuery(bool ofSecondDatabase) {
    static constexpr Phrase notConnected{u"بانک اطلاعاتی دوم باز نیست (ConnectDataBase).",
                                         u"No second database is open (ConnectDataBase).",
                                         u"قاعدة البيانات الثانية غير مفتوحة (ConnectDataBase)."};
    if (!ofSecondDatabase) return companyQuery();
    // An error rather than the company's books instead, whose rows would pass for those of the
    // other database.
    if (!DmHesab().secondDatabase()) throw sqlserver::Error(sqlserver::ErrorKind::Name, notConnected.text());
    return TZyQuery(DmHesab().secondDatabase());
}

TZyQuery sourceQuery(const TFormInfo& form) {
    return GetSourceQuery(form.SourceType);
}

std::unique_ptr<sqlserver::Connection> lastYearsBooks() {
    const QString catalog = lastYearOf(DmHesab().connection());
    // The books may name a catalog that this server lacks, so it is asked before connecting.
    const bool exist = !catalog.isEmpty() && DmLocal().server().hasCatalog(catalog);
    return exist ? DmLocal().server().connect(catalog) : nullptr;
}
