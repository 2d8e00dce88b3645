#include "forms/document/commands/again/CountsTwice.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "session/Services.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

QString standsIn(const QString& what, const Amount& figure, const QString& paper) {
    return QStringLiteral("%1 %2 (%3)").arg(what, FormatThousands(figure.text()), paper);
}

void askAboutTwice(DocumentCall& call, const QStringList& lines) {
    if (lines.isEmpty() || call.state.mayCountTwice == lines) return;
    if (confirm(phrases::countsTwice.text().arg(shownLines(lines))))
        call.state.mayCountTwice = lines;
    else
        call.stop();
}
