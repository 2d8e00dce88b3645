// Small commands that set one thing of the list's window, or of the report that runs in it.
#include "actions/Command.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

void stopWithoutKey(ListCall& call) {
    scriptState().ScriptContinue = scriptState().ListActionsEnabled = true;
    if (CleanTextToInt64(call.grid().GetByField(call.p1, call.grid().currentRow())) == 0) call.stopAll();
}

void choosePage(ListCall& call) {
    const QString way = call.p1.trimmed().toLower();
    call.state.PageMoror = way == u"n" ? 1 : way == u"p" ? -1 : 0;
}

// A ledger of one account needn't name it in each line. Empty cells, as in the row that is brought forward, don't
// count.
void printIfMixed(ListCall& call) {
    GridTable& rows = call.active();
    const Column column = Column::byField(rows, call.p1);
    if (!column.exists()) return;
    QSet<QString> texts;
    forRows(rows, [&](int row) {
        if (const QString text = column.text(row); !text.isEmpty()) texts << text;
    });
    call.grid().ColumnByField(call.p1.trimmed())->PrintVisible = texts.size() > 1;
}

void showRowCount(ListCall& call) {
    static constexpr Phrase subscribers{u"تعداد مشترکین: %1 نفر", u"Subscribers: %1", u"عدد المشتركين: %1"};
    const QString count = QString::number(dataRowCount(call.grid()));
    const Items words = commaItems(call.p1);
    call.state.LblTed = call.p1.trimmed().isEmpty() ? subscribers.text().arg(count)
                                                    : words[0] + QStringLiteral(": ") + count + u' ' + words[1];
}

void showTwoValues(ListCall& call) {
    const Items names = commaItems(call.p1);
    call.state.LblTed = call.value(names[0]) + u' ' + call.value(names[1]);
}

void openForCode(ListCall& call) {
    call.run(QStringLiteral("ShowObject"), call.p1, call.p2, call.grid().GetByField(call.p2, call.grid().currentRow()));
}

}  // namespace

extern const Commands listSwitchCommands = {
    {"HeaderColor", In::Lists, "colour", "Colours the title strip",
     [](ListCall& call) { call.state.HeaderColor = TColor(CleanTextToInt64(call.p1)); }},
    {"IDCheck", In::Lists, "column", "Stops the script when the current row has no whole number but 0 in the column",
     stopWithoutKey},
    {"ShowImage", In::Lists, "", "Shows the picture of the current row beside the grid",
     [](ListCall& call) { call.state.ShowImageInForm = !call.list.pictureField().isEmpty(); }},
    {"SaveOpt", In::PlainLists, "column", "Keeps the current row's value for ShowSoftware",
     [](ListCall& call) { scriptState().SavedOptionValue = call.grid().GetByName(call.p1, call.grid().currentRow()); }},
    {"MasterClose", In::PlainLists, "", "Makes this page the report's last one",
     [](ListCall& call) { call.state.PageMoror = -2; }},
    {"PageMoror", In::PlainLists, "n or p",
     "Chooses the page that comes when this one closes: next or previous, in a ring", choosePage},
    {"PrintMixed", In::PlainLists, "column", "Prints the column only when its rows differ", printIfMixed},
    {"CountMoshtarak", In::PlainLists, "[caption, unit]", "Shows the number of rows in the tool strip", showRowCount},
    {"ShowTitleTop", In::PlainLists, "value name, value name", "Shows two values in the tool strip", showTwoValues},
    {"UpdateTop", In::PlainLists, "off or on", "Whether the fields above the grid follow the current row",
     [](ListCall& call) { call.state.UpdateTop = call.p1.toLower() != u"off"; }},
    {"ShowCode", In::PlainLists, "definition; column",
     "Opens a definition with the column's name and the row's value in it", openForCode},
    {"SetFocus", In::List, "", "Puts the cursor into the grid", [](ListCall& call) { call.list.focusGrid(); }},
    {"SearchKhas", In::PlainLists, "", "Narrows the list to the rows that hold the text of the search box",
     [](ListCall& call) { call.list.narrowToSearch(); }},
};
