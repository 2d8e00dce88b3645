/*
 * Hands out one of two query objects that DmHesab holds, by reference, so callers share it.
 */
#include "catalog/BooksQuery.h"

#include "catalog/DmHesab.h"
#include "session/Texts.h"

TZyQuery& booksQuery(bool ofSecondDatabase) {
    static constexpr Phrase notConnected{u"بانک اطلاعاتی دوم باز نیست (ConnectDataBase).",
                                         u"No second database is open (ConnectDataBase).",
                                         u"قاعدة البيانات الثانية غير مفتوحة (ConnectDataBase)."};
    if (!ofSecondDatabase) return DmHesab().QryProcedure;
    // Thrown as a database error, so that showError() takes its text from message() as for a
    // failed statement.
    if (!DmHesab().QryNewTable.connection()) throw sqlserver::Error(sqlserver::ErrorKind::Name, notConnected.text());
    return DmHesab().QryNewTable;
}
