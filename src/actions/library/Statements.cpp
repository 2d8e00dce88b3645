// Functions that run statements on the company's books. An error of the database ends the script: what follows must not
// go on with old figures.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/chores/DatabaseChores.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QFile>
#include <QRegularExpression>
#include <QTextStream>

namespace {

void runStatement(Call& call) {
    const QString statement = call.form.ExpandSqlText(call.p1, true);
    if (statement.trimmed().isEmpty()) return;
    TZyQuery query = companyQuery();
    if (call.p2.trimmed().isEmpty())
        query.RunSQL(statement);
    else
        call.setValue("Variable.Var1", query.ExecSQL(statement) > 0 ? query.text(0) : QString());
}

// A batch may change the catalog with "Use": the script has a connection of its own.
void runFile(Call& call) {
    static const QRegularExpression go(QStringLiteral("^[ \\t]*go[ \\t]*\\r?$"),
                                       QRegularExpression::CaseInsensitiveOption | QRegularExpression::MultilineOption);
    QFile file(mappedPath(call.p1.trimmed()));
    if (!file.open(QIODevice::ReadOnly)) throw ScriptError(file.fileName() + ": " + file.errorString());
    const QStringList batches = QTextStream(&file).readAll().split(go);
    sqlserver::Connection connection(DmHesab().connection().server(), DmHesab().connection().catalog());
    const WaitBoxGuard waiting(int(batches.size()));
    for (int done = 0; const QString& batch : batches) {
        if (!batch.trimmed().isEmpty()) connection.run(batch);
        StepWaitBox(++done);
    }
}

// In brackets: a condition whose names are all empty must fail, not mean every row.
QString conditionOf(const Call& call) {
    return call.p3.trimmed().isEmpty() ? QString() : u'(' + call.form.ExpandSqlText(call.p3, true) + "\n)";
}

void deleteRows(Call& call) {
    if (!mayWrite(call, call.p2, Right::Delete)) return;
    RunDeleteFrom(call.p1, call.p2, conditionOf(call));
}

void clearField(Call& call) {
    if (mayWrite(call, call.p1, Right::Edit)) ClearFieldValues(call.p1, call.p2, conditionOf(call));
}

}  // namespace

extern const Commands statementFunctions = {
    {"RunSQL", In::Library, "statement; any text",
     "Runs a statement with its names filled in; with a second parameter its first value goes to Variable.Var1. Without "
     "one, right behind a command that saves, it is part of that save",
     runStatement},
    {"NewSql", In::Library, "condition", "Keeps the condition that [NewSql] stands for in a list's Where step",
     [](Call& call) { scriptState().NewSqlText = call.p1; }},
    {"RunSQLLoad", In::Library, "file", "Runs a file of statements from the program's folder, batch by batch", runFile},
    {"DeleteFrom", In::Library, "-1 main catalog, 0 company, else second database; table; condition", "Deletes rows",
     deleteRows},
    {"ClearField", In::Library, "table; field; condition", "Empties a field in rows of the company", clearField},
};
