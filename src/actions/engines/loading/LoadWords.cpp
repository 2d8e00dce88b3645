/*
 * Builds the caption values for time and user, and picks one language's part out of a three-part
 * note.
 */
#include "actions/engines/loading/LoadWords.h"

#include "actions/Parameters.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"

QList<FilterWords> takeStamps(const QString& kind) {
    const QString user = session().CurrentUserFullName;
    QString moment = DateToCalendarText(QDate::currentDate()) + " - " + QTime::currentTime().toString(u"HH:mm:ss");
    if (kind == u"Short") moment += QStringLiteral(" [ %1 ]").arg(user);

    QList<FilterWords> stamps;
    if (kind == u"On" || kind == u"OnlyDate" || kind == u"Short")
        stamps.append({messageText(messages::dateAndTime), "EdtDate", moment});
    if (kind == u"On" || kind == u"OnlyUser") stamps.append({messageText(messages::userName), "EdtUserName", user});
    // Set on every call, so a kind that gives no stamps also switches off the date that an earlier
    // list had switched on.
    printState().ShowDateOnReports = !stamps.isEmpty();
    return stamps;
}

QString noteInLanguage(const QString& note) {
    const Items notes = itemsOf(note, u"|");
    if (notes.size() != 3) return note;
    // The Phrase is given bare pointers into these strings, so they must live until it has become
    // the returned QString.
    const std::u16string persian = notes[0].toStdU16String(), english = notes[1].toStdU16String(),
                         arabic = notes[2].toStdU16String();
    return Phrase{persian.c_str(), english.c_str(), arabic.c_str()};
}
