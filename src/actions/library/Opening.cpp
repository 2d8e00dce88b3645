// Functions that open a definition with something prepared for it, and those that the main window carries out.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/TickPass.h"
#include "catalog/Definition.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"

namespace {

void showChart(Call& call) {
    GridTable& grid = call.grid();
    const Column key = Column::byName(grid, call.p2), tick = Column::byName(grid, u"Selected");
    QStringList keys;
    for (const int row : grid.dataRows())
        if (!tick.text(row).isEmpty()) keys += key.text(row);
    Opening chart(call.form.filter);
    chart.ChartKeyList = keys.isEmpty() ? key.text(grid.currentRow()) : keys.join(u',');
    ShowObject(call.p1, {}, {}, chart);
}

void pickRecord(Call& call) {
    const QString key = ShowObject(call.p1, {}, {}, call.form.filter).trimmed();
    scriptState().LoadDataKey = key;
    scriptState().LoadDataSwitch = call.p3.trimmed() == u"1" ? 1 : 0;
    if (key.isEmpty()) return;
    if (!call.p2.isEmpty()) call.setValue(call.p2, key);
    call.result = key;
}

void search(Call& call) {
    const QString field = call.p1.section(u':', 0, 0).trimmed(), opened = call.p1.section(u':', 1);
    TickPass* pass = call.form.Grid ? TickPass::over(*call.form.Grid) : nullptr;
    const QString answer =
        pass && pass->picked.contains(call.p1)
            ? pass->picked[call.p1]
            : ShowObject(opened.section(u',', 0, 0).trimmed(), opened.section(u',', 1), {}, call.form.filter);
    if (pass) pass->picked[call.p1] = answer;
    if (answer.isEmpty()) return;
    call.setValue(field, answer);
    call.result = answer;
}

// An empty value limits nothing: a row without an item leads to all goods of its party.
void showRowsOf(Call& call) {
    const Items fields = commaItems(call.p2), values = commaItems(call.p3);
    QHash<QString, FilterEntry> entries;
    for (int i = 0; i < fields.size(); ++i)
        if (const QString value = call.value(values.value(i).trimmed()).trimmed(); !value.isEmpty())
            entries[fields[i].trimmed()] = {.from = value, .to = value};
    const AnsweredFilter answered(definitionId(call.p1.trimmed()), entries);
    ShowObject(call.p1.trimmed(), {}, {}, call.form.filter);
}

void designForm(Call& call) {
    const QString name = call.p1.trimmed(), page = call.p2.trimmed();
    ShowObject(QStringLiteral("FormWizard"), name.isEmpty() ? call.form.Name : name,
               page.isEmpty() ? call.p3.trimmed() : page);
}

void designPrintColumns(Call& call) {
    const QString name = call.p1.trimmed(), columnsPage = QStringLiteral("3");
    ShowObject(QStringLiteral("ReportWizard"), name.isEmpty() ? call.form.Name : name, columnsPage);
}

struct MainWindowRule {
    const char* command = "";
};

void askMainWindow(Call& call, const MainWindowRule& rule) {
    services().definitions->run(rule.command, call.p1, call.p2, call.p3);
}

}  // namespace

extern const Commands openingFunctions = {
    {"ShowChart", In::Library, "definition; column", "Opens a chart of the ticked rows, else of the current one",
     showChart},
    {"SelectMahsoul", In::Library, "picker; value name; 1 also within a period",
     "Lets the user pick the record that the next data-entry window loads", pickRecord},
    {"ShowRowsOf", In::Library, "list; field of its filter, ...; value name, ...",
     "Opens a list for these values, without asking its filter", showRowsOf},
    {"ShowForm", In::Library, "definition; page", "Opens the form designer; page 5 holds the voucher templates",
     designForm},
    {"ShowFormReport", In::Library, "definition", "Opens the report designer on the printed columns of that list",
     designPrintColumns},
    {"ShowSearch", In::Library, "field:definition,option",
     "Opens a search; its answer goes to the field. A script that runs for each ticked row asks once", search},
    {"CloseProgram", In::Library, "", "Leaves the company, as the main menu does",
     with(askMainWindow, {.command = "CloseProgram"})},
    {"MainMenu", In::Library, "", "Offers the companies", with(askMainWindow, {.command = "MainMenu"})},
    {"SelectCompany", In::Library, "definition; module",
     "Walks to a company and its year, then opens the definition there",
     with(askMainWindow, {.command = "SelectCompany"})},
    {"SettingButtom2", In::Library, "",
     "Lays the main window's tiles out in groups, by the options WidthButton, HeightButton and WidthPanel",
     with(askMainWindow, {.command = "SettingButtom2"})},
    {"Skin", In::Library, "", "Nothing: the look follows the desktop", with(askMainWindow, {.command = "Skin"})},
    {"DrawPanelMenu", In::Library, "", "Nothing", with(askMainWindow, {.command = "DrawPanelMenu"})},
};
