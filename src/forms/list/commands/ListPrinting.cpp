// Printing the list itself, a stored report under its filter, or the documents of its ticked rows.
#include "actions/Command.h"
#include "actions/common/Printing.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/rows/Ticks.h"
#include "catalog/DmHesab.h"
#include "forms/frame/FormTitles.h"
#include "forms/list/ListRows.h"
#include "pickers/filter/FilterTags.h"
#include "reports/FrmReports.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// With both members left false the bare grid is printed, which is what an entry with {} in the
// table asks for.
struct ListRule {
    bool withPanels = false;      // the filter and the fields round the grid
    bool takesFoundRows = false;  // prints the found rows while the search shows these in a grid of their own
};

void printList(ListCall& call, const ListRule& rule) {
    // The row filter goes first because the totals are then worked out on the grid as it will be
    // printed.
    call.state.rowFilter.apply(call.grid());
    call.grid().updateTotals();
    ReportRequest request =
        titledRequest(call, call.state, rule.withPanels ? PrintSource::GridAndPanels : PrintSource::Grid);
    // Both the rule and the marker must agree, and foundRows may still answer null; in each other
    // case the list's own grid is printed. The looks of rows are given for that grid alone, since
    // lookOfRow counts the rows of the list and would mark the wrong ones among the found rows.
    // The callback holds call by reference, so the request must not outlive this method.
    const GridTable* found = rule.takesFoundRows && isSet(Marker::ListFindPanel) ? call.list.foundRows() : nullptr;
    if (found)
        request.MaGrid = found;
    else
        request.rowLook = [&call](int row) { return call.list.lookOfRow(row); };
    if (rule.withPanels) request.filter = filterSentence(withYear(call.state, call.list.filterInWords()));
    request.ShowSubjectTiltes = call.state.ShowDetail;  // paper names the one account even without title fields
    if (call.state.ShowSubjectTitles)
        for (const FilterWords& title : std::as_const(call.state.subjectTitles))
            request.PnlTitle.append({title.caption, title.text});
    printReport(call, request);
}

struct StoredRule {
    bool underFilter = false;  // false: the report has all its rows
};

void printStoredReport(ListCall& call, const StoredRule& rule) {
    // Accepts any spacing and case between the two words, and the word boundaries keep it from
    // matching inside a longer name.
    static const QRegularExpression order(QStringLiteral(R"(\border\s+by\b)"),
                                          QRegularExpression::CaseInsensitiveOption);
    ReportRequest request = titledRequest(call, call.state, PrintSource::OwnData);
    // The report's text needs some condition, so "all rows" is written as 1=1.
    request.SqlCommand = rule.underFilter ? call.state.SqlCommandFilter : QStringLiteral("1=1");
    // The order from p3 is added when the filter brings none, because a second Order By would make
    // the statement invalid. p3 must contain the words itself: "A=1" and "Order By B" give "A=1
    // Order By B".
    if (rule.underFilter && !request.SqlCommand.contains(order)) request.SqlCommand += u' ' + call.p3;
    printReport(call, request);
}

// How often paper came out. The report may show the count of the current row.
int printDocuments(const ListCall& call, ReportRequest request) {
    // The request is a copy, so title and count set here do not reach the caller's.
    request.ReportTitle = call.state.LblLogo.trimmed();
    // printCounted works from the count before printing, and the difference is returned: from 2 to
    // 5 gives 3. When it answers nothing, before stands in for it and the result is 0. The count
    // is read from the current row, which matters to both callers.
    const int before = int(CleanTextToInt64(call.grid().GetByName(u"PrintNo", call.grid().currentRow())));
    return printCounted(call, request, before).value_or(before) - before;
}

struct TickedRule {
    bool keepsTickAfterPrint = false;
};

void printEachTicked(ListCall& call, const TickedRule& rule) {
    // Asked once, ahead of the loop, so that one choice of report serves all the ticked rows.
    const ReportChoice choice = chooseReport(call);
    bool lacksKey = false;
    // printKey and printDocuments are not given the row; printDocuments reads the current one. The
    // walk must therefore keep the grid's current row equal to row.
    forTickedRows(call.grid(), [&](int row) {
        const PrintKey key = printKey(call);
        // A row without a key is passed over and the others still print. The message waits until
        // after the loop, so it comes once however many rows lacked a key.
        if (key.condition.isEmpty()) return void(lacksKey = true);
        // A new request for each row keeps the condition and account of one document out of the
        // next.
        ReportRequest request = windowRequest(call, PrintSource::OwnData);
        takeChoice(request, choice);
        request.SqlCommand = key.condition;
        request.SubjectCode = key.subjectCode;
        countPrints(call.grid(), row, printDocuments(call, request));
        // Rows passed over for want of a key never get here and keep their tick.
        if (!rule.keepsTickAfterPrint) call.grid().SetByName(u"Selected", row, {});
    });
    if (lacksKey) sayNotSaved();
}

void printTickedTogether(ListCall& call) {
    GridTable& grid = call.grid();
    // p3 has two parts, "field-column": the first goes into the condition, the second names the
    // grid column that supplies the values.
    const Items key = itemsOf(call.p3, u"-");
    std::vector<int> rows = tickedRows(grid);
    // Falling back on the current row also means that the list in In (...) is never empty, which
    // SQL would refuse.
    if (rows.empty()) rows = {grid.currentRow()};
    QStringList values;
    for (const int row : rows) values << sql("%s", grid.GetByName(key[1], row).trimmed());
    ReportRequest request = windowRequest(call, PrintSource::OwnData);
    // Field F with rows of 12 and 15 gives a condition of the form (F In (12,15)), each value
    // written as sql writes a text.
    request.SqlCommand = sql("(%c In (%c))", key[0], values.join(u','));
    const int prints = printDocuments(call, request);
    // One report holds all the documents, so the same number is added to each row. If the current
    // row's count went from 2 to 3, every row gets 1 more, whatever its own count was.
    for (const int row : rows) countPrints(grid, row, prints);
}

void setUpPage(ListCall& call) {
    ReportPage page;
    // The window's ReportID is replaced even when no report is found; the page set-up opens for a
    // number above 0.
    call.window.ReportID = frmReports().FindReportID(call.form.DataType);
    if (call.window.ReportID > 0)
        call.state.PrintSettingsChanged = TFrmPrinterOption::ShowForm(page, call.window.ReportID);
}

void showAttachments(ListCall& call) {
    showAttachmentFolder(call.grid().GetByField(u"attachLink", call.grid().currentRow()).trimmed());
}

}  // namespace

// A script word may stand here several times, once for each kind of list, with another rule bound
// to it. The last two entries do nothing but keep their names known, so removing them would affect
// scripts that still use them.
extern const Commands listPrintingCommands = {
    {"Print", In::PlainLists, "layout; print", "Previews the list with its filter; with \"print\" prints at once",
     with(printList, {.withPanels = true, .takesFoundRows = true}), twoOrThreePacked},
    {"Print", In::TabbedList, "layout; print", "Previews the list with its filter; with \"print\" prints at once",
     with(printList, {.withPanels = true}), twoOrThreePacked},
    {"PrintSgMain", In::List, "layout; print", "Previews the rows alone; with \"print\" prints at once",
     with(printList, {}), twoOrThreePacked},
    {"PrintSgMain", In::List2, "layout; print",
     "Previews the list with its filter, never the found rows; with \"print\" prints at once",
     with(printList, {.withPanels = true}), twoOrThreePacked},
    {"PrintKhas", In::List, "report; print", "Previews a stored report over all its own data",
     with(printStoredReport, {}), twoOrThreePacked},
    {"PrintKhasFilter", In::List, "report; print; order", "Previews a stored report under the list's filter",
     with(printStoredReport, {.underFilter = true}), twoOrThreePacked},
    {"PrintWithoutTitle", In::List, "report[&rows a page]; print or ctrlchk; key or condition[-account]",
     "Prints the document of each ticked row", with(printEachTicked, {.keepsTickAfterPrint = true}), threePacked},
    {"PrintWithoutTitle", In::List2, "report[&rows a page]; print or ctrlchk; key or condition[-account]",
     "Prints the document of each ticked row and clears the tick", with(printEachTicked, {}), threePacked},
    {"PrintWithoutTitleKhas", In::PlainLists, "report; print; field-column",
     "Prints the documents of the ticked rows, or of the current one, in one report", printTickedTogether, threePacked},
    {"PrintOption", In::Lists, "", "Opens the page set-up of the report that the definition's DataType names",
     setUpPage},
    {"ShowAttachmentLink", In::List, "", "Shows the folder that the row's column attachLink names", showAttachments},
    {"ConfirmAlarm", In::List, "", "Nothing; stored scripts name it", [](Call&) {}},
    {"PrintAttachment", In::List, "", "Nothing; stored scripts name it", [](Call&) {}},
};
