// The steps round the window in which a user sets what a list prints: it is told whose columns to edit, and afterwards
// the open grid takes over what was saved.
#include "actions/Command.h"
#include "catalog/Definition.h"
#include "formbuilder/layout/DefinitionFields.h"
#include "session/Session.h"
#include "toolkit/table/ColumnProperties.h"
#include "toolkit/values/Texts.h"

namespace {

void rememberDefinition(Call& call) {
    scriptState().SavedObjectId = call.form.ObjectId;
    call.setValue("Variable.SavedObjectId", QString::number(call.form.ObjectId));
}

void takeStyle(FontSpec& font, const QString& style) {
    if (style.isEmpty()) return;
    font.bold = style == u"Bold";
    font.italic = style == u"Italic";
    font.underline = style == u"Underline";
}

void takePrintColumn(TZyColumn& column, const TDualList& stored) {
    for (const DefinitionField& field : definitionFields) {
        const QString name = QString::fromLatin1(field.rowColumn), text = stored.ByName(name).trimmed();
        if (!name.startsWith(u"Print") || !field.property || text.isEmpty()) continue;
        columnProperty(QString::fromLatin1(field.property))->setText(column, text);
    }
    takeStyle(column.PrintFont, stored.ByName(u"PrintFieldFontStyle").trimmed());
    takeStyle(column.PrintTitleFont, stored.ByName(u"PrintTitleFontStyle").trimmed());
}

void loadPrintColumns(Call& call) {
    if (!std::exchange(scriptState().PageSettingsSaved, false)) return;
    forgetDefinition(scriptState().SavedObjectId);
    const auto saved = definition(scriptState().SavedObjectId);
    if (!saved) return;
    for (const TDualList& row : saved->rows) {
        if (!sameName(row.ByName(u"ClassName").trimmed(), u"Row")) continue;
        if (TZyColumn* column = call.grid().ColumnByField(row.ByName(u"FieldName").trimmed()))
            takePrintColumn(*column, row);
    }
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

const Command commands[] = {
    {"SaveObjectId", In::Library, "", "Names this definition as the one whose columns are edited next",
     rememberDefinition},
    {"PageSizeLoad", In::Library, "", "The grid takes over the print settings, when they were saved", loadPrintColumns},
    {"ChangeHeight", In::Library, "line spacing", "Keeps the spacing of printed lines for SavePageSize", chooseSpacing},
    {"ChangeHeightShow", In::Library, "line spacing", "The same, after putting the stored spacing there", showSpacing},
    {"EmptyMyForm1", In::Library, "", "Forgets all built layouts: windows read their definitions again",
     [](Call&) { forgetDefinition(0); }},
};

}  // namespace

CommandFamily printSettingFunctions() {
    return {"Print settings", commands};
}
