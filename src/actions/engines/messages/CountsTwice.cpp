/*
 * Puts the question only for lines that differ from those accepted last; the same lines in another
 * order count as different.
 */
#include "actions/engines/messages/CountsTwice.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "session/Services.h"
#include "toolkit/values/ShownLines.h"

void askAboutTwice(const Call& call, const QStringList& lines, QStringList& accepted) {
    if (lines.isEmpty() || accepted == lines) return;
    if (confirm(phrases::countsTwice.text().arg(shownLines(lines))))
        accepted = lines;
    else
        call.stop();
}
