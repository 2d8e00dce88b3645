// Printing the grid, or a stored report for some of its rows.
#include "actions/common/Printing.h"

#include "actions/Command.h"
#include "actions/engines/rows/Ticks.h"
#include "dialogs/pictures/Attachments.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/Splits.h"
#include "forms/frame/FormTitles.h"
#include "pickers/filter/FilterTags.h"
#include "reports/FrmReports.h"
#include "session/Services.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

namespace {

// Kept with the form between commands: setUpPage and "chaptasvir" fill it in, and later prints
// read it.
struct PageSetup {
    ReportPage page;
    // Nothing here sets it back to false, so once switched on it holds for the later grid prints
    // of this form.
    bool printsPicture = false;
};

// The common start of the requests here. The kept page replaces the one from titledRequest only
// after the set-up dialog has reported a change; otherwise an untouched PageSetup would override
// the report's page.
ReportRequest entryRequest(const EntryCall& call, PrintSource source) {
    ReportRequest request = titledRequest(call, call.state, source);
    if (call.state.PrintSettingsChanged) request.FQuickRep = call.form.own<PageSetup>().page;
    return request;
}

// The defaults print everything. The commands for the grid share printGrid and differ only in the
// one member that they switch off.
struct GridRule {
    bool withPanels = true, withTop = true;
};

void printGrid(EntryCall& call, const GridRule& rule) {
    // Totals are brought up to date before the request is built, so the paper doesn't show older
    // sums than the rows.
    call.grid().updateTotals();
    ReportRequest request = entryRequest(call, rule.withPanels ? PrintSource::GridAndPanels : PrintSource::Grid);
    request.ShowSubjectTiltes = call.state.ShowSubjectTitles;
    if (!rule.withTop) request.PnlTop.clear();
    // The sentence about the filter goes with the panels; a print of the rows alone leaves it out.
    if (rule.withPanels) request.filter = filterSentence(withYear(call.state, call.state.titleValues));
    if (call.form.own<PageSetup>().printsPicture)
        request.picture = attachmentFile(call.field(call.entry.pictureField()).trimmed());
    printReport(call, request);
}

void printStoredReport(EntryCall& call) {
    ReportRequest request = entryRequest(call, PrintSource::OwnData);
    // A condition that is true for each record, so the report's own data isn't narrowed down.
    request.SqlCommand = QStringLiteral("1=1");
    printReport(call, request);
}

void refuseUnsaved(EntryCall& call) {
    // A cell that is still being typed in has to reach the grid first, or Modify wouldn't tell of
    // that change.
    call.entry.gridWidget().protocol().storeEditor();
    if (!call.grid().Modify) return;
    sayNotSaved();
    call.stop();
}

void printMarkedDocuments(EntryCall& call) {
    GridTable& grid = call.grid();
    // Asked once, before the loop, so that one answer serves all the marked rows.
    const ReportChoice choice = chooseReport(call);
    // Tests the row the cursor is on before anything is printed: if it has no key, the command
    // ends with the message, even if other rows are marked.
    if (printKey(call).condition.isEmpty()) return sayNotSaved();
    for (const int row : grid.dataRows()) {
        if (grid.GetByName(u"BesF12", row).isEmpty()) continue;
        // printKey gets only the call and no row, so the cursor must stand on the row whose key is
        // wanted. Afterwards it stays on the last marked row.
        grid.placeCursor(grid.currentCol(), row);
        const PrintKey key = printKey(call);
        if (key.condition.isEmpty()) continue;
        ReportRequest request = entryRequest(call, PrintSource::OwnData);
        takeChoice(request, choice);
        request.SqlCommand = key.condition;
        request.SubjectCode = key.subjectCode;
        const int before = int(CleanTextToInt64(grid.GetByName(u"PrintNo", row)));
        // printCounted gets the old count and may return a new one. With 2 before and 3 returned,
        // countPrints gets 1; with nothing returned, the old count stands in and the difference is
        // 0.
        countPrints(grid, row, printCounted(call, request, before).value_or(before) - before);
        grid.SetByName(u"Selected", row, {});
    }
}

void printEachTicked(EntryCall& call) {
    static constexpr Phrase noReport{u"فرم چاپی پیدا نشد", u"No report was found", u"لم يعثر على نموذج الطباعة"},
        error{u"خطا", u"Error", u"خطأ"};
    // The third parameter is split at the hyphen: "A-B" takes the key from A and the account from
    // B. Without a second part, the account comes from SubjectCode.
    const NamePair fields = pairOf(call.p3, u'-');
    const QString account = fields.second.isEmpty() ? QStringLiteral("SubjectCode") : fields.second,
                  named = call.p1.trimmed();
    // A name in brackets is a field that holds the report's name. For "[Form]", six characters
    // long, mid(1, 4) gives "Form". A name without a bracket is used as it stands.
    const QString report = named.contains(u'[') ? call.field(named.mid(1, named.size() - 2)).trimmed() : named;
    if (report.isEmpty()) return void(ShowDialogBox(error, noReport, BoxIcon::Warning, BoxButtons::One));
    const auto print = [&](int row) {
        const QString key = call.grid().GetByField(fields.first, row).trimmed();
        // Without a key there is nothing to pick the record by, so the row is passed over and
        // keeps its tick.
        if (key.isEmpty()) return;
        ReportRequest request = entryRequest(call, PrintSource::OwnData);
        request.BaseReportName = report;
        request.ReportTitle.clear();
        request.SubjectCode = call.grid().GetByField(account, row);
        request.SqlCommand = sql("(%c=%u)", fields.first, key);
        // The tick goes only when printReport reports success, so rows that weren't printed stay
        // ticked for another try.
        if (printReport(call, request)) call.grid().SetByField(u"Selected", row, {});
    };
    // Ticked rows that a filter hides are printed too. If forTickedRows returns false, the current
    // row is printed instead.
    if (!forTickedRows(call.grid(), print, Ticked::AlsoHidden)) print(call.row());
}

void setUpPage(EntryCall& call) {
    // Without a report number there is nothing to set up, and the earlier settings stay. Otherwise
    // the dialog's result decides whether entryRequest uses the kept page.
    if (call.window.ReportID > 0)
        call.state.PrintSettingsChanged =
            TFrmPrinterOption::ShowForm(call.form.own<PageSetup>().page, call.window.ReportID);
}

}  // namespace

extern const Commands entryPrintingCommands = {
    {"ControlSaved", In::PlainEntries, "", "Refuses unsaved rows, for a paper that somebody gets", refuseUnsaved},
    {"Print", In::Entries, "layout; print",
     "Previews the rows with the fields around them; with \"print\" prints at once", with(printGrid, {}),
     twoOrThreePacked},
    {"PrintNoTop", In::PlainEntries, "layout; print",
     "Previews the rows with the fields below them; with \"print\" prints at once", with(printGrid, {.withTop = false}),
     twoOrThreePacked},
    {"PrintSgMain", In::PlainEntries, "layout; print", "Previews the rows alone; with \"print\" prints at once",
     with(printGrid, {.withPanels = false}), twoOrThreePacked},
    {"PrintKhas", In::PlainEntries, "report; print", "Previews a stored report over all its own data",
     printStoredReport, twoOrThreePacked},
    {"PrintWithoutTitle", In::PlainEntries, "report; print or ctrlchk; key[-account]",
     "A stored report for each row with a value in BesF12; PrintNo counts the prints", printMarkedDocuments,
     threePacked},
    {"PrintWithoutTitleC", In::PlainEntries, "report or [field]; print; key field[-account field]",
     "A stored report for each ticked row, else for the current one", printEachTicked},
    {"PrintOption", In::Entries, "", "Opens the page set-up of the report that was printed last", setUpPage},
    {"chaptasvir", In::Picture, "", "From now on the row's picture is printed with the grid, fitted to its place",
     [](EntryCall& call) { call.form.own<PageSetup>().printsPicture = true; }},
};
