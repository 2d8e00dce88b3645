#include "posting/vouchers/DocumentIds.h"

#include "session/Session.h"
#include "toolkit/values/Texts.h"

int drawDocumentId(TZyQuery query, const QString& lineTable) {
    TDualList drawn;
    drawn.AddItem(QStringLiteral("[User]"), {});
    int id = 0;
    do {  // in books that were merged from several others, the drawn id may be taken already
        id = query.ProInsert(session().CharsetText, QStringLiteral("RasIdNum"), drawn, QStringLiteral("RasIdNum"));
    } while (query.ExecSQL(sql(u"Select Top 1 RasidNum From %i Where RasidNum=%n", lineTable, id)) > 0);
    return id;
}
