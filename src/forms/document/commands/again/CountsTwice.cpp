/*
 * Recognises the walk-in customer by comparing the header's party with an option, and keeps the
 * lines a user has confirmed in the call's state.
 */
#include "forms/document/commands/again/CountsTwice.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/Options.h"
#include "session/Services.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

bool isOfWalkIn(const DocumentCall& call) {
    return call.header(u"SubjectCode").trimmed() == optionText(u"CashCustomer").trimmed();
}

void askAboutTwice(DocumentCall& call, const QStringList& lines) {
    // Whole lists are compared, so the same lines in another order are asked about again.
    if (lines.isEmpty() || call.state.mayCountTwice == lines) return;
    if (confirm(phrases::countsTwice.text().arg(shownLines(lines))))
        call.state.mayCountTwice = lines;
    else
        call.stop();
}
