#include "reports/Printing.h"

#include "dialogs/keyboard/InputHold.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/UserPath.h"
#include "session/WholeFile.h"

#include <QCoreApplication>
#include <QDir>
#include <QLibrary>
#include <QPdfWriter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>

#include <cerrno>
#include <stdexcept>

namespace {

constexpr int pagesWithoutProgress = 20;
constexpr double dotsPerPoint = 96 / 72.0;
const QString printerGroup = QStringLiteral("Printers");
constexpr Phrase cannotWrite{u"نوشتن در «\u2066%1\u2069» ممکن نیست", u"Can't write to \"%1\"",
                             u"تعذرت الكتابة إلى «\u2066%1\u2069»"};
constexpr Phrase refused{u"چاپگر «%1» چاپ را نپذیرفت", u"The printer \"%1\" didn't accept the print",
                         u"لم تقبل الطابعة «%1» الطباعة"};
constexpr Phrase paused{
    u"چاپگر «%1» متوقف است؛ چاپ در صف می‌ماند تا راه بیفتد",
    u"The printer \"%1\" is stopped; the print waits in its queue",
    u"الطابعة «%1» متوقفة؛ تبقى الطباعة في قائمة انتظارها"};
constexpr Phrase missing{u"چاپگر «%1» پیدا نشد؛ چاپ به «%2» می‌رود",
                         u"The printer \"%1\" wasn't found; the print goes to \"%2\"",
                         u"لم يعثر على الطابعة «%1»؛ تذهب الطباعة إلى «%2»"};
constexpr Phrase escapeStops{u"با Esc متوقف می‌شود", u"Esc stops it", u"Esc للإيقاف"};

[[noreturn]] void fail(const QString& target, const QString& reason) {
    throw std::runtime_error((cannotWrite.text().arg(target) + QStringLiteral(": ") + reason).toStdString());
}

QPageSize paperOf(const Page& page) {
    const QSizeF size = page.size / dotsPerMillimetre;
    return QPageSize(page.landscape ? size.transposed() : size, QPageSize::Millimeter);
}

// One by one: a printer that can't print up to the edge refuses a whole page layout without margins.
void setPaper(QPagedPaintDevice& device, const Page& page, const QPageSize& paper) {
    device.setPageSize(paper);
    device.setPageOrientation(page.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    device.setPageMargins({});
}

// A roll is cut behind the text. Other printers take the shortest of their lengths that will do, and an office's
// printer its usual sheet: it would stop and wait for a strip of paper.
QPageSize rollPaper(const QPrinterInfo& printer, const QPageSize& cut) {
    const QSize needed = cut.sizePoints();
    QPageSize chosen = printer.defaultPageSize();
    if (chosen.sizePoints().width() > needed.width() * 3 / 2) return chosen;
    if (printer.supportsCustomPageSizes()) {
        const QSize least = printer.minimumPhysicalPageSize().sizePoints(),
                    most = printer.maximumPhysicalPageSize().sizePoints();
        const QSize possible = most.isEmpty() ? needed : needed.expandedTo(least).boundedTo(most);
        return possible == needed ? cut : QPageSize(QSizeF(possible), QPageSize::Point);
    }
    for (const QPageSize& paper : printer.supportedPageSizes()) {
        const int height = paper.sizePoints().height(), best = chosen.sizePoints().height();
        if (paper.sizePoints().width() != chosen.sizePoints().width()) continue;
        if (best < needed.height() ? height > best : height >= needed.height() && height < best) chosen = paper;
    }
    return chosen;
}

// A receipt that is longer than the printer's papers goes on several of them; null: none is.
std::shared_ptr<const ReportPages> onSheets(const PrintJob& job, const ReportPages& pages,
                                            const QPrinterInfo& printer) {
    for (int index = 0; index < pages.count(); ++index) {
        const Page receipt = pages.page(index);
        const QPageSize paper = rollPaper(printer, paperOf(receipt));
        if (paperOf(receipt).sizePoints().height() <= paper.sizePoints().height() + 1) continue;  // rounded
        const QSizeF sheet = paper.size(QPageSize::Millimeter);
        const double side = std::max(0.0, (sheet.width() - job.page.width) / 2);
        ReportPage page = job.page;
        page.width = sheet.width();
        page.height = sheet.height();
        page.margins += QMarginsF(side, 0, side, 0);
        return job.layOut(page);
    }
    return nullptr;
}

// In the middle, inside the edges that stay white; what would not fit there is made smaller.
void placeOnPaper(QPainter& painter, QPageLayout layout, const Page& page) {
    layout.setUnits(QPageLayout::Point);
    const QSizeF paper = layout.fullRect().size() * dotsPerPoint;
    const QRectF room = QRectF({}, paper).marginsRemoved(layout.minimumMargins() * dotsPerPoint);
    const QSizeF text = page.size - 2 * QSizeF(page.origin.x(), page.origin.y());
    const double zoom = std::min({1.0, room.width() / text.width(), room.height() / text.height()});
    const auto within = [&](double wished, double first, double last) {
        return std::max(first, std::min(wished, last));
    };
    painter.translate(
        within((paper.width() - text.width() * zoom) / 2, room.left(), room.right() - text.width() * zoom),
        within(page.origin.y(), room.top(), room.bottom() - text.height() * zoom));
    painter.scale(zoom, zoom);
    painter.translate(-page.origin);
}

// Qt doesn't say whether the print queue took the pages. The queue's own library, which Qt has loaded, does.
bool wasRefused() {
    constexpr int mostSuccessful = 0xFF;
    static const auto lastStatus =
        reinterpret_cast<int (*)()>(QLibrary::resolve(QStringLiteral("cups"), 2, "cupsLastError"));
    return lastStatus && lastStatus() > mostSuccessful;
}

// A job of a printer has one paper: of a roll, whose pages differ in length, each is a job of its own. With `input`,
// Esc ends the painting: of a file only, since a printer would get the pages that are ready.
bool paintPages(QPagedPaintDevice& device, const ReportPages& pages, int first, int end, int rounds,
                const QPrinterInfo* rollPrinter = nullptr, const InputHold* input = nullptr) {
    const int each = end - first, total = each * rounds;
    std::optional<WaitBoxGuard> waiting;
    if (total > pagesWithoutProgress) waiting.emplace(total);
    QPainter painter;
    for (int done = 0; done < total; ++done) {
        const Page page = pages.page(first + done % each);
        const bool begins = done == 0 || rollPrinter;
        if (begins && done > 0 && (!painter.end() || wasRefused())) return false;
        if (begins || pages.isRoll())
            setPaper(device, page, rollPrinter ? rollPaper(*rollPrinter, paperOf(page)) : paperOf(page));
        if (!(begins ? painter.begin(&device) : device.newPage())) return false;
        painter.resetTransform();
        painter.scale(device.logicalDpiX() / 96.0, device.logicalDpiY() / 96.0);
        if (rollPrinter) placeOnPaper(painter, device.pageLayout(), page);
        paint(painter, page);
        if (waiting) SetWaitDProgressText(done + 1, input ? escapeStops.text() : QString());
        if (!waiting || !input) continue;
        QCoreApplication::processEvents();
        if (input->escapes() > 0) return false;
    }
    return painter.end();
}

void prepare(QPrinter& printer, const PrintJob& job, const ReportPages& pages) {
    const QString name = job.printer.isEmpty() ? stationPrinter(job.reportName) : job.printer;
    if (!name.isEmpty()) printer.setPrinterName(name);  // an unknown name leaves the default printer
    const QString taken = printer.printerName();
    if (!name.isEmpty() && taken != name) ShowAlertErr(missing.text().arg(name, taken));
    printer.setDocName(job.title);
    printer.setFullPage(true);
    printer.setCopyCount(job.copies);
    setPaper(printer, pages.page(0), paperOf(pages.page(0)));
}

// Qt writes them into a file first, and without a word sends the printer an empty one when the disk was full.
void findRoomFor(int pages) {
    constexpr qint64 letters = 1 << 20, eachPage = 50'000;
    if (!hasRoom(QDir::tempPath(), letters + pages * eachPage)) fail(QDir::tempPath(), qt_error_string(ENOSPC));
}

void print(QPrinter& printer, const PrintJob& job, const ReportPages& pages) {
    const int first = std::clamp(printer.fromPage() - 1, 0, pages.count() - 1);
    const int end = printer.toPage() > 0 ? std::clamp(printer.toPage(), first + 1, pages.count()) : pages.count();
    findRoomFor(end - first);
    const QString name = printer.printerName();
    const QPrinterInfo info(printer);
    const bool isRoll = pages.isRoll(), isWhole = end - first == pages.count();
    const std::shared_ptr<const ReportPages> sheets = isRoll && isWhole ? onSheets(job, pages, info) : nullptr;
    const int copies = printer.copyCount();
    const int rounds = printer.supportsMultipleCopies() ? 1 : copies;
    const bool painted = (sheets ? paintPages(printer, *sheets, 0, sheets->count(), rounds)
                                 : paintPages(printer, pages, first, end, rounds, isRoll ? &info : nullptr)) &&
                         printer.printerState() != QPrinter::Error;
    if (!painted || wasRefused()) throw std::runtime_error(refused.text().arg(name).toStdString());
    printState().PrintCounter += copies;
    if (QPrinterInfo::printerInfo(name).state() == QPrinter::Error) ShowAlertErr(paused.text().arg(name));
}

}  // namespace

void printAtOnce(const PrintJob& job, const ReportPages& pages) {
    QPrinter printer(QPrinter::HighResolution);
    prepare(printer, job, pages);
    print(printer, job, pages);
}

bool printAfterAsking(const PrintJob& job, const ReportPages& pages, QWidget* parent) {
    QPrinter printer(QPrinter::HighResolution);
    prepare(printer, job, pages);
    QPrintDialog dialog(&printer, parent);
    dialog.setOption(QPrintDialog::PrintToFile, false);  // Qt's file window would write over any file
    dialog.setMinMax(1, pages.count());
    dialog.setFromTo(1, pages.count());
    // Qt's field for a list of pages refuses Persian digits, in English.
    for (const char* name : {"pagesRadioButton", "pagesLineEdit"})
        if (auto* part = dialog.findChild<QWidget*>(QLatin1String(name))) part->hide();
    if (dialog.exec() != QDialog::Accepted) return false;
    print(printer, job, pages);
    return true;
}

bool savePdf(const ReportPages& pages, const QString& title, const QString& file) {
    WholeFile saved(file);
    if (!saved.open(QIODevice::WriteOnly)) fail(file, saved.errorString());
    QPdfWriter writer(&saved);
    writer.setTitle(title);
    const InputHold input(InputHold::Timers::Wait);
    const bool painted = paintPages(writer, pages, 0, pages.count(), 1, nullptr, &input);
    if (input.escapes() > 0) return false;
    if (!painted || !saved.commit()) fail(file, saved.errorString());
    return true;
}

QString stationPrinter(const QString& reportName) {
    return setting(printerGroup, reportName);
}

void setStationPrinter(const QString& reportName, const QString& printer) {
    setSetting(printerGroup, reportName, printer);
}
