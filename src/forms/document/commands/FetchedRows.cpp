// Commands that bring records of another table, found by a value of the form, into the document as rows.
#include "actions/Command.h"
#include "actions/engines/AppendRecords.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void appendByKey(Call& call) {
    const Items fields = itemsOf(call.p1, u"-"), values = itemsOf(call.p2, u"-"), source = itemsOf(call.p3, u"-");
    if (source.size() > 1) call.result = call.value(source[1]);
    const QString key = call.value(values[0]);
    if (key.isEmpty()) return;
    TZyQuery records = companyQuery();
    // "+0" makes the server search by the key; by the year it would read all lines of the year.
    records.ExecSQL(
        sql("Select * From %c Where SanadYear+0=%n And %c=%s", source[0], session().ActiveYear, fields[0], key));
    appendRecords(call.grid(), records,
                  {.multiplied = fields.all().mid(1, 2), .factor = amountOf(call, values.value(1))});
}

const Command commands[] = {
    {"SearchMahsoul", In::Documents,
     "key field[-multiplied field[-another]]; key[-multiplier]; table[-value that is the result]",
     "Adds a row for each of this year's records with the key", appendByKey},
};

}  // namespace

CommandFamily documentFetchedRowCommands() {
    return {"Rows from other tables", commands};
}
