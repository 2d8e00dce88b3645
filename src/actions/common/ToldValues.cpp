// Messages of a script about a value that it has looked up. %1 in the message is the value.
#include "actions/Command.h"
#include "actions/engines/loading/LoadWords.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/values/SameWords.h"

namespace {

// Puts a looked-up value into a message of the script. Two of the commands only tell, and the
// script goes on; the third refuses when two values differ. An empty value, or a statement without
// rows, is passed over in silence.
void tellValue(Call& call) {
    const QString value = call.value(call.p1).trimmed();
    if (!value.isEmpty()) ShowAlert(noteInLanguage(call.p2).replace("%1", value));
}

void tellFound(Call& call) {
    QStringList found;
    TZyQuery query = companyQuery();
    // A row whose first column is empty still counts as found. Rows "A" and "B" are told as "A,
    // B".
    for (query.ExecSQL(call.form.ExpandSqlText(call.p1, true)); !query.atEnd(); query.next()) found << query.text(0);
    if (!found.isEmpty()) ShowAlert(noteInLanguage(call.p2).replace("%1", found.join(", ")));
}

void refuseOtherValue(Call& call) {
    const QString value = call.value(call.p1);
    // Compares words, not amounts. Unlike arg, replace leaves a message without %1 as it stands.
    if (!sameWords(value, call.value(call.p2))) refuse(call, {.text = noteInLanguage(call.p3).replace("%1", value)});
}

}  // namespace

extern const Commands toldValueCommands = {
    {"TellValue", In::PlainEntries | In::Documents, "value; message[|English|Arabic]",
     "Tells in passing when there is a value; %1 in the message is the value", tellValue},
    {"TellFound", In::Documents, "statement; message[|English|Arabic]",
     "Tells in passing when the statement finds rows; %1 in the message is the first column of each", tellFound},
    {"ControlPrice", In::Documents, "value; other value; message[|English|Arabic]",
     "Stops when the two values differ as texts; %1 in the message is the first one", refuseOtherValue},
};
