/*
 * Writes the time of a change into documents, with or without the user, by one Update. now() gives
 * both functions the same assignments, and ids goes into the statement as SQL, which lets a select
 * stand there.
 */
#include "posting/DocumentStamp.h"

#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

#include <QTime>

namespace {

QString now() {
    return sql("DateEdit=%s,TimeEdit=%s", DateToCalendarText(dayOnWall()), QTime::currentTime().toString(u"HH:mm:ss"));
}

}  // namespace

void stampDocuments(TZyQuery& books, const QString& ids) {
    books.RunSQL(sql("Update Factor Set UserEdit=%u,UserIdEdit=%n,%c Where FactorId In (%c)",
                     session().CurrentUserFullName, session().CurrentUserId, now(), ids));
}

void touchDocuments(TZyQuery& books, const QString& ids) {
    books.RunSQL(sql("Update Factor Set %c Where FactorId In (%c)", now(), ids));
}
