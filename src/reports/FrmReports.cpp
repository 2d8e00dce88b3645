/*
 * Turns a request into a PrintJob and hands it to a test's capture, a printer or the preview. The
 * layout is chosen by name or id, and makeJob() then reads the data and packs them into the
 * function `layOut`, which can build the pages again for another page set-up. deliver() alone
 * decides where the job goes. The one engine from frmReports() keeps its printer and grid settings
 * from report to report, while show() resets those meant for a single report.
 */
#include "reports/FrmReports.h"

#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "reports/PrintCapture.h"
#include "reports/Printing.h"
#include "reports/layout/GridReport.h"
#include "reports/windows/PreviewWindow.h"
#include "session/Direction.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QPrinterInfo>
#include <QScopeGuard>

namespace {

constexpr int widestUpright = 690;  // columns that are wider together go on the landscape layout
constexpr double pictureHeight = 380;
const QString listReport = QStringLiteral("ListReport"), listReportEng = QStringLiteral("ListReportEng"),
              landscapeReport = QStringLiteral("LandscapeReport");

constexpr Phrase noSuchReport{u"گزارشی با نام %1 در لیست گزارش ها وجود ندارد", u"There is no report named %1",
                              u"لا يوجد تقرير باسم %1"};
constexpr Phrase noPrinter{
    u"چاپگری نصب نیست؛ گزارش را می‌توانید به صورت PDF ذخیره کنید",
    u"No printer is installed; you can save the report as PDF", u"لا توجد طابعة؛ يمكن حفظ التقرير بصيغة PDF"};

// Gives -1 for an unknown name; findLayout() passes that on to definition() and falls back to a
// built-in layout if nothing comes back.
int storedReportId(const QString& name) {
    TZyQuery query = mainQuery();
    const bool found = query.ExecSQL(sql("Select ObjectID From Objects Where Model = 2 And Name = %u", name)) > 0;
    return found ? query.integer(u"ObjectID") : -1;
}

QString uprightName() {
    return readsFromLeft() ? listReportEng : listReport;
}

// The request's own name wins, then the name set in the session for the width, then the standard
// list. A grid of exactly 690 still goes upright, one of 691 landscape; without a grid the upright
// name is taken.
QString layoutName(const ReportRequest& request) {
    if (!request.BaseReportName.trimmed().isEmpty()) return request.BaseReportName.trimmed();
    const bool wide = request.MaGrid && printedWidth(*request.MaGrid) > widestUpright;
    const QString ofMenu = (wide ? session().LandscapeName : session().PortraitName).trimmed();
    if (!ofMenu.isEmpty()) return ofMenu;
    return wide ? landscapeReport : uprightName();
}

// Lists print even where the catalog has lost their layouts.
std::optional<ReportLayout> findLayout(const QString& name) {
    if (const auto stored = definition(storedReportId(name))) return readLayout(*stored);
    if (sameName(name, listReport) || sameName(name, listReportEng)) return builtInListLayout(name, ReportPage{});
    if (sameName(name, landscapeReport)) return builtInListLayout(name, ReportPage{.landscape = true});
    return std::nullopt;
}

// The number of the printed document, or the account of a statement. It names the PDF file and the job in the printer's
// queue.
QString ownNumber(const ReportRequest& request, const ReportData& data) {
    const int column = data.column(QStringLiteral("FactorNum"));
    if (column < 0 || data.rows.empty()) {
        const bool isNamed = request.ShowSubjectTiltes && !request.SubjectCode.isEmpty();
        return isNamed ? request.SubjectCode : request.answer->SubjectLimit;
    }
    // Only the first and the last row are compared. If both say 57, the number is 57; if they say
    // 57 and 60, the report covers several documents and gets none.
    const QString first = data.rows.front().cells[column];
    return first == data.rows.back().cells[column] ? first : QString();
}

// Everything is read here, once: the page set-up of the preview lays the same rows out again.
PrintJob makeJob(const TfrmReports& engine, ReportLayout layout, const ReportRequest& request) {
    if (request.FQuickRep) {
        // The exchange puts the requested page in and returns the old one, whose margins are then
        // restored: the request sets the paper, but the margins stay those of the layout.
        const QMarginsF margins = std::exchange(layout.page, *request.FQuickRep).margins;
        layout.page.margins = margins;
    }
    PrintJob job{.reportId = layout.id, .reportName = layout.name, .title = request.ReportTitle.trimmed()};
    job.page = layout.page;
    job.copies = request.copies;
    if (engine.PrinterIndex >= 0) job.printer = engine.Printers().value(engine.PrinterIndex);  // asking takes a while

    // A grid brings its own rows, so data are read for it only if the request has an SqlCommand as
    // well.
    const bool readsData = !request.MaGrid || !request.SqlCommand.trimmed().isEmpty();
    auto data = std::make_shared<const ReportData>(readsData ? readData(layout, request.SqlCommand, request.FormInfoH)
                                                             : ReportData());
    // An untitled report stays untitled, even if it has a number.
    if (!job.title.isEmpty()) job.title = (job.title + u' ' + ownNumber(request, *data)).trimmed();
    const FixedValues values = fixedValues(layout, request, *data);
    const Paging paging{.rowsPerPage = request.rowsPerPage, .titleOnce = request.MaGrid && engine.KindReport == 1};
    if (!request.MaGrid) {
        // The function outlives this call and may run several times, so it captures by value; the
        // rows are shared through a pointer, not copied. Each run fits a fresh copy of the layout,
        // so changes for one page size don't add up in the next.
        job.layOut = [=, above = accountFields(request)](const ReportPage& page) {
            ReportLayout fitted = fitToPage(layout, page);
            addFields(fitted.title, above, fitted.width);
            return std::make_shared<const ReportPages>(std::vector{fitted}, data, values, paging);
        };
        return job;
    }
    // The picture becomes a band of the title, so it has to be added before `layOut` captures the
    // layout.
    if (!request.picture.isEmpty())
        layout.title.append({{{.place = {0, 0, layout.width, pictureHeight},
                               .caption = request.picture,
                               .shape = ReportElement::Picture,
                               .literal = true}}});
    const GridReport grid(request, engine.GridAdo ? *engine.GridAdo : *request.MaGrid);
    // A page set by the request wins; otherwise the grid chooses one, starting from the layout's.
    job.page = request.FQuickRep ? layout.page : grid.suitablePage(layout.page);
    job.layOut = [=](const ReportPage& page) {
        return std::make_shared<const ReportPages>(grid.strips(layout, page), grid.data(), values, paging);
    };
    return job;
}

int show(TfrmReports& engine, const std::optional<ReportLayout>& layout, const ReportRequest& request) {
    // Runs on every way out, also after an exception or without a layout, so that the settings for
    // this report don't reach the next one.
    const auto forOneReportOnly = qScopeGuard([&] { engine.KindReport = printState().ReportRowHeight = 0; });
    if (!layout) return -1;
    // With 0 copies nothing is read or delivered, but the id is still returned.
    if (request.copies > 0) deliver(makeJob(engine, *layout, request), request.WithDelay);
    return layout->id;
}

}  // namespace

// Unlike ShowReport(), this throws if there is no layout, delivers nothing and leaves KindReport
// as it is. A given `layout` is used without any search by name.
PrintJob printJobFor(const ReportRequest& request, const ReportLayout* layout) {
    const std::optional<ReportLayout> found = layout ? *layout : findLayout(layoutName(request));
    if (!found) throw std::runtime_error(noSuchReport.text().arg(layoutName(request)).toStdString());
    return makeJob(frmReports(), *found, request);
}

void deliver(PrintJob job, bool preview) {
    // The capture comes first, so that a test opens no window and needs no printer.
    if (PrintCapture* capture = PrintCapture::current()) return capture->take(job, preview);
    if (!preview && !QPrinterInfo::availablePrinterNames().isEmpty()) return printAtOnce(job, *job.layOut(job.page));
    // The preview lies over a window that stays on top, too.
    PreviewWindow window(std::move(job), QApplication::activeWindow());
    // Printing was asked for, but there is no printer: the user is told, and the preview takes the
    // place of the paper. standForPaper() must come before exec(), which returns only when the
    // window is closed.
    if (!preview) {
        ShowAlertErr(noPrinter);
        window.standForPaper();
    }
    window.exec();
}

TfrmReports& frmReports() {
    static TfrmReports engine;
    return engine;
}

int TfrmReports::ShowReport(const ReportRequest& request) {
    const QString name = layoutName(request);
    const std::optional<ReportLayout> layout = findLayout(name);
    if (!layout) ShowInfoBox(noSuchReport.text().arg(name));
    // Called even without a layout: show() then returns -1, but still resets the settings for one
    // report.
    return show(*this, layout, request);
}

int TfrmReports::ShowReport(const QString& SQLCommand, int FReportID, const QString& State, bool DataSet) {
    const auto stored = definition(FReportID);
    if (!stored) return -1;
    ReportLayout layout = readLayout(*stored);
    ReportRequest request{.ReportTitle = stored->object.ByName(u"Caption"),
                          .WithDelay = !sameName(State.trimmed(), u"print")};
    // A blank SQLCommand leaves the stored statement alone. Otherwise it goes into the request as
    // a condition or, without `DataSet`, replaces the layout's statement.
    if (!SQLCommand.trimmed().isEmpty()) (DataSet ? request.SqlCommand : layout.statement) = SQLCommand;
    return show(*this, layout, request);
}

int TfrmReports::FindReportID(const QString& BaseReportName) const {
    const QString name = BaseReportName.trimmed().isEmpty() ? uprightName() : BaseReportName.trimmed();
    // Only the catalog is asked, so a list that ShowReport() could print from its built-in layout
    // gives -1 here.
    const int id = storedReportId(name);
    if (id < 0) ShowInfoBox(noSuchReport.text().arg(name));
    return id;
}

QStringList TfrmReports::Printers() const {
    // PrinterIndex counts in this list, so an index chosen under a capture doesn't fit the
    // installed printers.
    return PrintCapture::current() ? PrintCapture::current()->printers : QPrinterInfo::availablePrinterNames();
}
