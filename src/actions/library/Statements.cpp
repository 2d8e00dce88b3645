// Functions that run statements on the company's books. An error of the database ends the script: what follows must not
// go on with old figures.
#include "actions/Command.h"
#include "catalog/DmHesab.h"
#include "session/Session.h"

namespace {

void runStatement(Call& call) {
    const QString statement = call.form.ExpandSqlText(call.p1, true);
    if (statement.trimmed().isEmpty()) return;
    TZyQuery query(&DmHesab().connection());
    if (call.p2.trimmed().isEmpty())
        query.RunSQL(statement);
    else
        call.setValue("Variable.Var1", query.ExecSQL(statement) > 0 ? query.text(0) : QString());
}

const Command commands[] = {
    {"RunSQL", In::Library, "statement; any text",
     "Runs a statement with its names filled in; with a second parameter its first value goes to Variable.Var1",
     runStatement},
    {"NewSql", In::Library, "condition", "Keeps the condition that [NewSql] stands for in a list's Where step",
     [](Call& call) { scriptState().NewSqlText = call.p1; }},
};

}  // namespace

CommandFamily statementCommands() {
    return {"Statements", commands};
}
