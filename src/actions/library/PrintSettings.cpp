// The steps round the window in which a user sets what a list prints: it is told whose columns to edit, and afterwards
// the open grid takes over what was saved.
#include "actions/Command.h"
#include "actions/engines/rows/PrintColumns.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

void rememberDefinition(Call& call) {
    scriptState().SavedObjectId = call.form.ObjectId;
    call.setValue("Variable.SavedObjectId", QString::number(call.form.ObjectId));
}

void loadPrintColumns(Call& call) {
    if (!std::exchange(scriptState().PageSettingsSaved, false)) return;
    const auto saved = definition(scriptState().SavedObjectId);
    if (!saved) return;
    takePrintColumns(call.grid(), *saved);
    if (const qint64 height = CleanTextToInt64(saved->object.ByName(u"PrintHeight")); height > 0)
        call.form.PrintRowHeight = int(height);
}

void chooseSpacing(Call& call) {
    printState().PrintLineSpacing = call.value(call.p1).trimmed();
    printState().PrintHeightObjectId = QString::number(scriptState().SavedObjectId);
}

void showSpacing(Call& call) {
    const auto saved = definition(scriptState().SavedObjectId);
    call.setValue(call.p1, saved ? saved->object.ByName(u"PrintHeight").trimmed() : QString());
    chooseSpacing(call);
}

}  // namespace

extern const Commands printSettingFunctions = {
    {"SaveObjectId", In::Library, "", "Names this definition as the one whose columns are edited next",
     rememberDefinition},
    {"PageSizeLoad", In::Library, "", "The grid takes over the print settings, when they were saved", loadPrintColumns},
    {"ChangeHeight", In::Library, "line spacing", "Keeps the spacing of printed lines for SavePageSize", chooseSpacing},
    {"ChangeHeightShow", In::Library, "line spacing",
     "The value takes the stored spacing of printed lines, which is kept for SavePageSize", showSpacing},
    {"EmptyMyForm1", In::Library, "", "Does nothing: each window reads its definition when it opens", [](Call&) {}},
};
