#include "posting/DocumentStamp.h"

#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QTime>

void stampDocuments(TZyQuery& books, const QString& ids) {
    books.RunSQL(sql("Update Factor Set UserEdit=%u,UserIdEdit=%n,DateEdit=%s,TimeEdit=%s Where FactorId In (%c)",
                     session().CurrentUserFullName, session().CurrentUserId, DateToCalendarText(QDate::currentDate()),
                     QTime::currentTime().toString(u"HH:mm:ss"), ids));
}
