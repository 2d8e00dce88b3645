// The print routine, and the print commands that are the same in every window.
#include "actions/common/Printing.h"

#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "catalog/OwnQueries.h"
#include "reports/FrmReports.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// Turns a command's parameters and its window into a ReportRequest and hands that to the report
// form. printWindow is the common path: request, condition, choice of report, copies, special
// totals, the rule's own adjustment, and then a counted or a plain print. Later steps overwrite
// what earlier ones filled in, so their order matters. Some state lives outside the request: the
// window's RunPrint, the counter and mode text in printState(), and the totals fields of the form.
constexpr Phrase attention{u"توجه", u"Attention", u"تنبيه"};
constexpr Phrase alreadyPrinting{u"گزارش جهت چاپ ارسال شده است", u"This report is being printed already. Please wait",
                                 u"يطبع هذا التقرير الآن. يرجى الانتظار"};
constexpr Phrase noWholeNumber{u"«%1» عدد صحیح نیست", u"\"%1\" is no whole number", u"«%1» ليس عددا صحيحا"};

// Persian or Arabic digits pass as well as Latin ones. An empty text, "2.5" or a number too large
// for an int throws, so a caller that allows an empty answer must test for it first, as askCopies
// does.
int wholeNumber(const QString& text) {
    bool isNumber = false;
    const int number = latinDigits(text).trimmed().toInt(&isNumber);
    if (!isNumber) throw ScriptError(noWholeNumber.text().arg(text.trimmed()));
    return number;
}

// Only "print" goes straight to paper; an empty or unknown mode previews.
bool previews(const QString& mode) {
    return !sameName(mode.trimmed(), u"print");
}

// The row "print" says whether to preview; of the others the last one names the report.
void chooseByTicks(const TFormInfo& form, bool namesOfForm, ReportChoice& choice) {
    // Drops what the mode in p2 gave: from here on only a ticked "print" row turns the preview on.
    choice.preview = false;
    for (TZyQuery ticks = companyRecords(QStringLiteral("Select * From TChap")); !ticks.atEnd(); ticks.next()) {
        const bool ticked = ticks.boolean(u"Tik");
        // Unticked rows name a report too: a tick picks PrintNameM or FieldName2, no tick
        // PrintNameBM or FieldName1. An empty name of the form leaves the choice of an earlier row
        // standing.
        const QString ofForm = (ticked ? form.PrintNameM : form.PrintNameBM).trimmed();
        if (!previews(ticks.text(u"FieldName1")))
            choice.preview |= ticked;
        else if (!namesOfForm)
            choice.report = ticks.text(ticked ? u"FieldName2" : u"FieldName1");
        else if (!ofForm.isEmpty())
            choice.report = ofForm;
    }
}

// In "?-[A]-[B]" the part before the first "-" is only the mark. A is the fallback; if both
// options say "*", B wins because the loop goes on to the end. The name without its brackets is
// then looked up in Dictionary.
QString reportOfOptions(const QString& choices) {
    const Items parts = itemsOf(choices, u"-");
    QString option = parts[1];
    for (const QString& part : parts.all().mid(1))
        if (part.startsWith(u'[') && ResolvePlaceholder(part).trimmed() == u"*") option = part;
    return companyQuery().ExecSQLScaler(
        sql("Select DicValue2 From Dictionary Where DicName=%s", option.remove(u'[').remove(u']')),
        QStringLiteral("DicValue2"));
}

QString keyCondition(const Call& call, const QString& name) {
    // The field is what follows the first dot: "Master.FactorId" with the value 12 gives
    // (FactorId=12). A name without a dot has no field and so gives no condition.
    const QString field = name.section(u'.', 1), value = field.isEmpty() ? QString() : call.value(name).trimmed();
    // 0 means "not saved" for FactorId only; in another field it is a value like the rest.
    const bool unsaved = value.isEmpty() || (value == u"0" && sameName(field, u"FactorId"));
    return unsaved ? QString() : sql("(%c=%n)", field, value);
}

QString headerAccount(const Call& call) {
    return call.form.MasterColumn.LocateField(u"SubjectCode") ? call.value(QStringLiteral("Master.SubjectCode"))
                                                              : QString();
}

// False: there is nothing to print.
bool takeCondition(Call& call, const PrintRule& rule, ReportRequest& request) {
    // Without a key, a rule that has no ownCondition prints with no condition at all, while an
    // ownCondition that comes back empty stops the print without a message.
    if (rule.condition == PrintCondition::None) {
        request.SubjectCode = headerAccount(call);
        if (rule.ownCondition) request.SqlCommand = rule.ownCondition(call);
        return !rule.ownCondition || !request.SqlCommand.isEmpty();
    }
    const PrintKey key = printKey(call, rule.condition);
    request.SqlCommand = key.condition;
    request.SubjectCode = key.subjectCode;
    // An optional key may be missing and the report still runs; the other kinds tell the user to
    // save first.
    if (!key.condition.isEmpty() || rule.condition == PrintCondition::OptionalKey) return true;
    sayNotSaved();
    return false;
}

// Splits the report name, so it must run after takeChoice has set it. "Sale$[A]$1" prints Sale
// with the totals [A] and the flag 1; "$[A]" falls back on the form's PrintName.
void takeSpecialTotals(TFormInfo& form, ReportRequest& request) {
    const Items parts = itemsOf(request.BaseReportName, u"$");
    request.BaseReportName = parts[0].trimmed().isEmpty() ? form.PrintName.trimmed() : parts[0];
    request.FormInfoH = &form;
    form.ChapKhas = parts.value(1, QStringLiteral("Takhfif-Hazineh-C1-C2-C4-C3-C5,[Takhfif]+[Hazineh],[C2]+[C4]+[C3]"));
    form.ChapKhasPF = parts.value(2, QStringLiteral("0"));
}

// The count goes straight into the books, so it gives the document nothing to save.
void printAndKeepCount(const Call& call, const ReportRequest& request) {
    const QString printNo = QStringLiteral("Master.PrintNo");
    const std::optional<int> count = printCounted(call, request, int(CleanTextToInt64(call.value(printNo))));
    // Nothing came out of the printer, so neither the database nor the header changes.
    if (!count) return;
    companyQuery().RunSQL(sql("Update %c Set PrintNo=%n Where FactorId=%n", call.form.BaseTable, *count,
                              call.value(QStringLiteral("Master.FactorId"))));
    // Puts Modify back at the end of the scope, after setValue and refreshEditors have run.
    const QScopedValueRollback modified(call.form.MasterColumn.Modify);
    call.setValue(printNo, QString::number(*count));
    call.window.refreshEditors();
}

void choosePrinter(Call& call) {
    frmReports().choosePrinter(ResolvePlaceholder(call.p1.trimmed()).trimmed());
}

void printStoredReport(Call& call) {
    ReportRequest request = windowRequest(call, PrintSource::OwnData);
    // Here p3 is one whole condition, so it isn't split at "-" as printKey would do.
    request.SqlCommand = call.form.ExpandSqlText(call.p3, true);
    request.FormInfoH = &call.form;
    printReport(call, request);
}

}  // namespace

extern const Commands printingCommands = {
    {"SetPrinter", In::Document | In::QuickSale | In::Entry, "printer or [option]",
     "Sends the next reports to this printer; one that isn't installed means the usual one", choosePrinter},
    {"Print", In::Library, "layout; print",
     "Previews the grid with the fields around it; with \"print\" prints at once",
     with(printWindow, {.source = PrintSource::GridAndPanels})},
    {"ShowReport", In::Library, "report; print; condition",
     "Previews a stored report over its own data; with \"print\" prints at once", printStoredReport},
};

void printWindow(Call& call, const PrintRule& rule) {
    // Clearing the text while leaving is what lets the next print through.
    if (rule.suppressible && printState().PrintModeText == u"Print Nashe") return printState().PrintModeText.clear();
    ReportRequest request = windowRequest(call, rule.source);
    request.ShowSubjectTiltes = rule.subjectTitles;
    if (!takeCondition(call, rule, request)) return;

    // A print is counted only if the rule wants it, the header has a PrintNo and, where a report
    // is chosen, its name had no "-".
    bool counted = rule.keepsPrintNo && call.form.MasterColumn.LocateField(u"PrintNo");
    if (rule.choosesReport) {
        const ReportChoice choice = chooseReport(call);
        takeChoice(request, choice);
        counted &= choice.counted;
    }
    if (rule.asksCopies) request.copies = askCopies();
    // An answer of 0 or less cancels the print.
    if (request.copies <= 0) return;

    // Set up before the special totals, so the flag goes back to "0" on each way out from here, an
    // exception included.
    const auto plainAgain = qScopeGuard([&] { call.form.ChapKhasPF = QStringLiteral("0"); });
    if (rule.specialTotals) takeSpecialTotals(call.form, request);
    // Runs after all other steps, so it sees the final report name and its changes stand.
    if (rule.adjust) rule.adjust(call, request);
    if (counted)
        printAndKeepCount(call, request);
    else
        printReport(call, request);
}

ReportChoice chooseReport(const Call& call) {
    // Options behind a "?" are names to choose from, not tokens to fill.
    const QString text = call.p1.contains(u'?') ? call.p1 : call.form.ExpandPlainText(call.p1);
    ReportChoice choice{.report = text.section(u'&', 0, 0), .preview = previews(call.p2)};
    // "Sale&20" is the report Sale with 20 rows a page. A negative number becomes 0; a text that
    // is no number throws.
    if (text.contains(u'&'))
        choice.rowsPerPage = std::max(0, wholeNumber(call.form.ExpandPlainText(text.section(u'&', 1, 1))));
    const QString mode = call.p2.trimmed().toLower();
    if (mode == u"ctrlchk" || mode == u"ctrltik") chooseByTicks(call.form, mode == u"ctrltik", choice);
    // Must come before the cut at "-", which would leave only "?" of "?-[A]-[B]".
    if (choice.report.contains(u'?')) choice.report = reportOfOptions(choice.report);
    // Read before the next line removes the evidence: "Sale-x" prints Sale, uncounted.
    choice.counted = !choice.report.contains(u'-');
    choice.report = choice.report.section(u'-', 0, 0).trimmed();
    return choice;
}

// Replaces the report and preview that windowRequest took unread from p1 and p2, so it has to
// follow that call.
void takeChoice(ReportRequest& request, const ReportChoice& choice) {
    request.BaseReportName = choice.report;
    request.WithDelay = choice.preview;
    request.rowsPerPage = choice.rowsPerPage;
}

PrintKey printKey(const Call& call, PrintCondition kind) {
    const Items parts = itemsOf(call.p3, u"-");
    const QString account = parts.value(1);
    const bool continues = account.startsWith(u'^');
    PrintKey key;
    if (kind == PrintCondition::KeyOrExpression && parts[0].contains(u'[')) {
        const QString expression = call.form.ExpandSqlText(parts[0], true).trimmed();
        if (!expression.isEmpty()) key.condition = sql("(%c)", expression);
    } else {
        key.condition = keyCondition(call, parts[0]);
        // "Master.FactorId-^And SType=1" becomes "(FactorId=12) And SType=1". Without a key the
        // addition is dropped too, so the condition stays empty and the caller can tell.
        if (continues && !key.condition.isEmpty()) key.condition += u' ' + account.mid(1);
    }
    // Only a p3 without a second part falls back on the header's account; "Null" and "^text" leave
    // the account empty.
    if (parts.size() == 1)
        key.subjectCode = headerAccount(call);
    else if (account != u"Null" && !continues)
        key.subjectCode = call.value(account);
    return key;
}

void sayNotSaved() {
    ShowInfoBox(messageText(messages::saveFirst));
}

int askCopies() {
    const QString answer = askValue(Phrase{u"تعداد دفعات چاپ را مشخص نمایید", u"How many copies?", u"حدد عدد النسخ"},
                                    Phrase{u"تعداد", u"Copies", u"العدد"});
    // An empty answer means one copy.
    return answer.trimmed().isEmpty() ? 1 : wholeNumber(answer);
}

ReportRequest windowRequest(const Call& call, PrintSource source) {
    constexpr int upper = 1, lower = 2;
    const QWidget* window = call.window.widget();
    // The request points to the form's filter and to the grid instead of holding them, so it must
    // be used while the call lasts.
    ReportRequest request{.BaseReportName = call.p1,
                          .ReportTitle = (window ? window->windowTitle() : call.form.Caption).trimmed(),
                          .WithDelay = previews(call.p2),
                          .answer = &call.form.filter,
                          .DtLine = call.form.DetailBand};
    if (source != PrintSource::OwnData) request.MaGrid = &call.grid();
    if (source != PrintSource::GridAndPanels) return request;
    request.PnlTitle = printedFields(call.form.MasterColumn, upper);
    request.PnlTop = printedFields(call.grid(), upper);
    // At the bottom the grid's fields come before those of the header.
    request.PnlBottom = printedFields(call.grid(), lower) + printedFields(call.form.MasterColumn, lower);
    return request;
}

bool printReport(const Call& call, const ReportRequest& request) {
    if (call.window.RunPrint) {
        ShowDialogBox(attention, alreadyPrinting, BoxIcon::Warning, BoxButtons::One);
        return false;
    }
    // Marks the window as busy while the report runs, which is what the test above meets when a
    // second print starts meanwhile. The old value returns even after an exception.
    const QScopedValueRollback printing(call.window.RunPrint, true);
    if (request.MaGrid)
        printState().ReportRowHeight = call.form.PrintRowHeight;
    else
        frmReports().KindReport = 1;
    call.window.ReportID = frmReports().ShowReport(request);
    return true;
}

std::optional<int> printCounted(const Call& call, const ReportRequest& request, int before) {
    int& counter = printState().PrintCounter;
    if (!call.window.RunPrint) counter = before;  // a print that is under way keeps its own counter
    // The counter is shared, and a change in it is the only sign of a real print: with before = 3,
    // a counter of 4 gives 4, and one still at 3 gives nothing. printReport must stand first,
    // since the counter is compared after it.
    return printReport(call, request) && counter != before ? std::optional(counter) : std::nullopt;
}

void countPrints(GridTable& grid, int row, int prints) {
    constexpr TColor printedColor = 0xFFDEDD;
    if (prints == 0 || grid.nameIndex(u"PrintNo") < 0) return;
    // Adds to what the row shows: 2 with 3 new prints is 5, and the same number goes to the
    // document and back into the cell.
    const qint64 count = CleanTextToInt64(grid.GetByName(u"PrintNo", row)) + prints;
    companyQuery().RunSQL(
        sql("Update Factor Set PrintNo=%n,FlagPrint=1 Where FactorId=%n", count, grid.GetByField(u"FactorId", row)));
    grid.setRowColor(row, printedColor);
    grid.SetByName(u"PrintNo", row, QString::number(count));
    grid.SetByName(u"FlagPrint", row, grid.GetByName(u"Selected", row));
}
