// The window as a card: the records of the definition's table that share a number in the active year. The number
// stands in the first row and on the panel above it. Turning to another card doesn't ask about unsaved changes.
#include "actions/Command.h"
#include "actions/engines/LastRow.h"
#include "actions/engines/WriteRows.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/entry/engines/PanelValues.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int questionTitle = 3, deleteQuestion = 22, deletedText = 36;
constexpr Phrase isSaved{u"%1 ذخيره شد", u"%1 is saved", u"تم حفظ %1"};

QString ofYear() {
    return sql("SanadYear=%n", session().ActiveYear);
}

// A condition that a script has left narrows it alike for showing, saving and deleting: a save would double the rows
// that are shown and not replaced.
QString ofCard(const QString& field, const QString& number) {
    const QString card = sql("%c And %c=%s", ofYear(), field, StripSeparators(number).trimmed());
    const QString extra = scriptState().NewSqlText.trimmed();
    return extra.isEmpty() ? card : sql("%c And (%c)", card, extra);
}

QString numberOnCard(const EntryCall& call) {
    return call.grid().GetByField(call.p1.trimmed(), 1);
}

TZyQuery recordsWhere(const EntryCall& call, const QString& condition, const QString& order) {
    TZyQuery records = call.source();
    records.ExecSQL(sql("Select * From %c Where %c", call.form.TableName, condition) +
                    (order.trimmed().isEmpty() ? QString() : " Order By " + order));
    return records;
}

// A window on the table of a production period begins its cards with that period's dates.
void takePeriodDates(const EntryCall& call) {
    if (call.state.AnalyzeTable.isEmpty()) return;
    TZyQuery period = call.books();
    period.ExecSQL(
        sql("Select TolidStart,TolidEnd From Doreh Where %c And TolidDoreh=%s", ofYear(), call.state.AnalyzeTable));
    for (const QStringView field : {u"TolidStart", u"TolidEnd"}) call.grid().SetByField(field, 1, period.text(field));
}

void showCard(const EntryCall& call, const QString& field, const QString& number, TZyQuery* records = nullptr) {
    GridTable& grid = call.grid();
    call.entry.rowsReplaced();
    grid.Readonly = false;
    grid.setRowCount(2);
    grid.ClearAll();
    if (records && records->recordCount() > 0)
        grid.FillGrid(*records, false);
    else
        takePeriodDates(call);
    grid.SetByField(field.trimmed(), 1, number);
    grid.placeCursor(grid.currentCol(), 1);
    grid.updateTotals();
    showOtherRowOnPanel(call);
    call.entry.markSaved();
}

void newCard(EntryCall& call) {
    qint64 largest = 0;
    TZyQuery used = call.source();
    used.ExecSQL(sql("Select Distinct %c From %c Where %c", call.p1, call.form.TableName, ofYear()));
    for (; !used.atEnd(); used.next()) largest = std::max(largest, CleanTextToInt64(used.text(0)));
    showCard(call, call.p1, QString::number(largest + 1));
}

void loadCard(EntryCall& call) {
    const QString field = QStringLiteral("FactorNum");
    TZyQuery records = recordsWhere(call, ofCard(field, call.p1), QStringLiteral("FactorId"));
    if (records.recordCount() > 0) showCard(call, field, call.p1.trimmed(), &records);
}

struct Turn {
    int by = 1;
};

void turnCard(EntryCall& call, const Turn& turn) {
    const qint64 number = CleanTextToInt64(numberOnCard(call)) + turn.by;
    if (turn.by < 0 && number < 1) return;
    TZyQuery records = recordsWhere(call, ofCard(call.p1, QString::number(number)), call.p2);
    showCard(call, call.p1, QString::number(number), &records);
}

void saveCard(EntryCall& call) {
    const GridTable& grid = call.grid();
    call.entry.storeTopPanel();
    RowWriting how{.table = call.form.TableName,
                   .replaced = call.p1 == u"All" ? ofYear() : ofCard(call.p1, numberOnCard(call))};
    how.fixed.AddItem("SanadYear", session().ActiveYear, ftInteger);
    std::vector<int> rows(size_t(grid.rowCount() - 1));
    std::iota(rows.begin(), rows.end(), 1);
    if (rows.size() > 1 && isUntouched(grid, rows.back())) rows.pop_back();  // it only waits for typing
    if (!writeRows(call, rows, how)) return;
    call.entry.markSaved();
    if (call.p2 != u"1") ShowInfoBox(isSaved.text().arg(call.state.LblLogo));
}

void deleteCard(EntryCall& call) {
    if (!mayChange(call, Right::Delete) || ShowDialogBox(messageText(questionTitle), messageText(deleteQuestion),
                                                         BoxIcon::Information, BoxButtons::YesNo, 1) != AnswerYes)
        return;
    call.entry.storeTopPanel();
    call.source().RunSQL(sql("Delete From %c Where %c", call.form.TableName, ofCard(call.p1, numberOnCard(call))));
    ShowInfoBox(messageText(deletedText));
}

void setRowsEditable(Call& call) {
    for (int row = 1; row < call.grid().rowCount(); ++row) call.grid().setRowCanEdit(row, call.p1 == u"True");
}

const Command commands[] = {
    {"NewData", In::Entries, "number field", "An empty card with the year's next number", newCard},
    {"LoadData", In::Entries, "number", "Shows the card with that FactorNum, when there is one", loadCard},
    {"NextData", In::Entries, "number field; order of the rows", "The card with the next number, or an empty one",
     with(turnCard, {})},
    {"PriorData", In::Entries, "number field; order of the rows", "The one before it, down to 1",
     with(turnCard, {.by = -1})},
    {"SaveData", In::Entries, "number field, or All; 1 for no message",
     "Replaces the card's records, or all of the year, by the rows", saveCard},
    {"DelData", In::Entries, "number field", "Asks, and deletes the card's records; it stays on show", deleteCard},
    {"UpdateGrid", singleEntries, "", "The fields above the grid go into every row",
     [](EntryCall& call) { call.entry.storeTopPanel(); }},
    {"UpdateGridRow", singleEntries, "", "They go into the current row",
     [](Call& call) { SavePanelToCurrentRow(call.window.panels().gridTop, call.grid()); }},
    {"SetEditing", In::Entries, "True or False", "Whether the rows that stand in the grid can be typed into",
     setRowsEditable},
};

}  // namespace

CommandFamily entryCardCommands() {
    return {"One numbered card at a time", commands};
}
