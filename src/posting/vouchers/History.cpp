/*
 * Copies lines into the history table with a single statement on the server, and names that table
 * for those who read it. Only Documents and DocumentsM have a history.
 */
#include "posting/vouchers/History.h"

#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

bool copyToHistory(const QString& table, const QString& condition, RowTarget target) {
    // Tested before the table name, so with the marker set even a table without history gives
    // true.
    if (isSet(Marker::NoHistoryCopy)) return true;
    const QString history = QStringLiteral("All") + table;
    if (history.compare(u"AllDocuments", Qt::CaseInsensitive) != 0 &&
        history.compare(u"AllDocumentsM", Qt::CaseInsensitive) != 0)
        return false;
    TZyQuery query = booksQuery(target != RowTarget::Company);
    const QString place = session().CompanyHasAllTables ? QString() : QStringLiteral("[VOK].[dbo].");
    // Columns are matched by position, so a history table needs the same columns in the same order
    // as its source.
    query.RunSQL(QStringLiteral("Insert Into ") + place +
                 sql(u"%i Select * From %i Where %c", history, table, condition));
    return true;
}

QString historyTable() {
    return session().CompanyHasAllTables ? QStringLiteral("AllDocuments") : QStringLiteral("[VOK].[dbo].AllDocuments");
}
