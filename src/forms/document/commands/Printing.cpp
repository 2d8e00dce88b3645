// Commands that print the document: the grid as it stands, or a stored report that reads the saved document.
#include "actions/common/Printing.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/PaperBalances.h"
#include "toolkit/values/Texts.h"

namespace {

// Condition for the documents that the goods of the rows come from. A cell may hold several ids: "12-15" are the
// documents 12 and 15.
QString listedDocuments(Call& call) {
    const Column listed = Column::byField(call.grid(), goodsFrom::papers);
    QStringList terms;
    for (const int row : call.grid().dataRows())
        for (const QString& id : itemsOf(listed.text(row), u"-"))
            if (!id.isEmpty()) terms << sql("FactorId=%n", id);
    terms.removeDuplicates();
    return terms.join(u" Or ");
}

bool isDeleted(const DocumentCall& call) {  // whether a colleague has deleted the document on show
    const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
    return id != 0 &&
           call.query().ExecSQL(sql("Select FactorId From %c Where FactorId=%n", call.form.BaseTable, id)) == 0;
}

// Refuses unsaved changes, for instance before a print: a report reads the stored document, but its balances come from
// the window.
void refuseUnsaved(DocumentCall& call) {
    const bool isTyped = !call.view.finishCell();
    if (!isTyped && !call.view.hasUnsavedWork() && !isDeleted(call)) return;
    if (!isTyped) sayNotSaved();
    call.stop();
}

void printPaper(DocumentCall& call, const PrintRule& rule) {
    showPaperBalances(call);
    printWindow(call, rule);
}

constexpr const char* chosenReport = "report[&rows a page][-]; print, ctrlchk or ctrltik; key or condition[-account]";

}  // namespace

extern const Commands documentPrintingCommands = {
    {"ControlSaved", In::Documents, "", "Refuses a document with unsaved changes", refuseUnsaved},
    {"Print", In::Document | In::QuickSale, "layout; print",
     "Previews the rows with the fields around them; with \"print\" prints at once. SetSelected may call it off",
     with(printWindow, {.source = PrintSource::GridAndPanels, .subjectTitles = true, .suppressible = true})},
    {"Print", In::Document2, "layout; print", "Previews the rows with the fields around them, or prints them at once",
     with(printWindow, {.source = PrintSource::GridAndPanels, .subjectTitles = true})},
    {"PrintS", In::Documents, "layout; print; key[-account]", "The rows without the fields, under the account's name",
     with(printWindow, {.source = PrintSource::Grid, .condition = PrintCondition::OptionalKey, .subjectTitles = true})},
    {"PrintWithoutTitle", In::Documents, chosenReport, "A stored report of the saved document; counts in PrintNo",
     with(printPaper, {.condition = PrintCondition::KeyOrExpression, .choosesReport = true, .keepsPrintNo = true})},
    {"^PrintWithoutTitle", In::Document, chosenReport,
     "Asks how many copies, then makes a stored report of the saved document; counts in PrintNo",
     with(printPaper, {.condition = PrintCondition::KeyOrExpression,
                       .choosesReport = true,
                       .keepsPrintNo = true,
                       .asksCopies = true})},
    {"PrintWithoutTitleS", In::Documents, "[report][$totals[$flag]]; print; key[-account]",
     "A stored report, at first the form's, that also shows header fields and totals; counts in PrintNo",
     with(printPaper, {.condition = PrintCondition::Key, .specialTotals = true, .keepsPrintNo = true})},
    {"PrintKhas", In::Documents, "report; print", "One report of all documents whose ids stand in the column FC20",
     with(printWindow, {.ownCondition = listedDocuments})},
    {"PrintM", In::Documents, "report; print; key[-account]", "A stored report under the account's name, not counted",
     with(printPaper, {.condition = PrintCondition::Key, .subjectTitles = true})},
};
