#include "catalog/tokens/DateParts.h"

#include "session/Session.h"
#include "toolkit/values/Dates.h"

#include <QTime>

QString MakeDateText(const QString& year, const QString& month, const QString& day) {
    const auto padded = [](const QString& text, int width) { return text.rightJustified(width, u'0').right(width); };
    return padded(year, 4) + u'/' + padded(month, 2) + u'/' + padded(day, 2);
}

QString workingDatePlus(int days) {
    const auto parts = readDateText(session().WorkingDate);
    if (!parts) return {};
    const QDate date = session().GregorianDateMode ? QDate(parts->year, parts->month, parts->day)
                                                   : EncodeShamsiDate(parts->year, parts->month, parts->day);
    return date.isValid() ? DateToCalendarText(date.addDays(days)) : QString();
}

QString timeText() {
    return QTime::currentTime().toString(QStringLiteral("HH:mm:ss"));
}
