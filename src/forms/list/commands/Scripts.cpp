// Commands that run other commands, or open other definitions from the current row.
#include "actions/Command.h"
#include "actions/engines/rows/Ticks.h"
#include "actions/engines/rows/WholeRows.h"
#include "catalog/Definition.h"
#include "catalog/Options.h"
#include "catalog/formulas/RowTemplate.h"
#include "forms/list/ListRows.h"
#include "forms/list/commands/loading/Reports.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>

namespace {

// A stop ends the steps of its row; the next row runs whole.
void runForTickedRows(ListCall& call) {
    const bool hasTicks = call.grid().nameIndex(u"Selected") >= 0;
    if (hasTicks && !showsRows(call, NeededRows::Changed)) return;
    const Steps steps = scriptSteps(call.p1, call.form);
    const auto run = [&](int) { runScript(call.window, steps, listScripts, call.result); };
    if (!forTickedRows(call.grid(), run)) run(0);
    call.form.ActionActive = true;
}

void runWithAnalyzeTable(ListCall& call) {
    const Items items = commaItems(call.p1);
    call.run(items[0], items[1], items[2], call.state.AnalyzeTable);
}

void openDefinition(ListCall& call) {
    call.state.RowEdit = call.grid().currentRow();
    if (call.packed.size() == 0)
        for (QString* option : {&call.p2, &call.p3})
            *option = ExpandRowOption(*option, call.grid().DualList(call.grid().currentRow()));
    openFromList(call, [&] { call.result = ShowObject(call.p1, call.p2, call.p3, call.form.filter); });
}

void openBelowRow(ListCall& call) {
    const Items items = itemsOf(call.p1, u",");
    const QString key = call.grid().GetByField(items[1], call.grid().currentRow());
    const auto target = definition(items[0]);
    if (!target || key.isEmpty()) return;
    const QString code = scriptState().SavedOptionValue;
    bool isNumber = false;
    code.toLongLong(&isNumber);
    session().ActiveParentCode = key;
    const auto forget = qScopeGuard([] { session().ActiveParentCode.clear(); });
    Opening opening(call.form.filter);
    opening.FactorFNormalFlag = optionIs(u"FactorFNormal", u"on");
    openFromList(call, [&] {
        ShowObject(target->ObjectId, sql(isNumber ? SqlText<2>("%c=%n") : "%c=%s", items[2], code), key, opening);
    });
}

// Opens the rows behind a figure. The other list's filter takes over this list's entries, as far as it has the same
// fields; with several pages those of the page on show.
void openRowsBehind(ListCall& call) {
    QHash<QString, FilterEntry> entries = frmFilterView().entriesBehind(call.form.ObjectId, call.form.filter);
    for (const FilterWords& value : std::as_const(call.state.titleValues))
        if (value.fieldName == call.form.filter.MasterSqlFiled && entries.contains(value.fieldName))
            entries[value.fieldName] = {.from = value.text};
    if (const QString column = call.p3.trimmed(); !column.isEmpty()) {
        const QString code = call.grid().GetByField(column, call.grid().currentRow()).trimmed();
        if (code.isEmpty()) return;
        entries[call.p2.trimmed()] = {.from = code, .to = code};
    }
    const AnsweredFilter answered(definitionId(call.p1.trimmed()), entries, call.form.filter.NoBroughtForward);
    openFromList(call, [&] { ShowObject(call.p1.trimmed(), {}, {}, call.form.filter); });
}

}  // namespace

extern const Commands listScriptCommands = {
    {"FunctionsSelect", In::Lists, "script",
     "Runs a script once for each ticked row, or without ticks for the current one", runForTickedRows},
    {"SetShowObject", In::Lists, "command, first parameter, second parameter",
     "Runs a command with the ending of the list's table as its third parameter", runWithAnalyzeTable},
    {"ShowObject", In::Lists, "definition; option; second option",
     "Opens a definition; [columns] in the options are the current row's. The result is its answer", openDefinition,
     twoOrThreePacked},
    {"ShowSoftware", In::PlainLists, "definition, key column, field",
     "Opens a definition for the value that SaveOpt kept, with the row's key as [ParentCode]", openBelowRow},
    {"ShowRowsBehind", In::PlainLists, "list[; field of its filter; column]",
     "Opens another list for the code in the current row and all that this list was filtered by, without asking its "
     "filter",
     openRowsBehind, threePacked},
};
