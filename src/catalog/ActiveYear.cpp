/*
 * Joins a caller's condition with the active year. The brackets matter: without them, "A=1 or B=2"
 * would let in rows of other years.
 */
#include "catalog/ActiveYear.h"

#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString inActiveYear(const QString& condition) {
    const QString year = sql("(SanadYear=%n)", session().ActiveYear), own = condition.trimmed();
    return own.isEmpty() || own == u"0" ? year : sql("(%c) and %c", own, year);
}
