/*
 * Records print jobs in memory in place of a printer. A new capture becomes the current one and
 * its destructor brings back the one before, so nested captures must end in the reverse order of
 * their making. take() lays a job out and keeps the pages in a Printout, which gives them back as
 * text or as an image.
 */
#include "reports/PrintCapture.h"

#include "reports/FrmReports.h"
#include "reports/Printing.h"
#include "session/Session.h"

namespace {
PrintCapture* capturing = nullptr;
}

int Printout::pageCount() const {
    return pages ? pages->count() : 0;
}

QString Printout::text(int page) const {
    return page >= 0 && page < pageCount() ? pageText(pages->page(page)) : QString();
}

QString Printout::text() const {
    QStringList all;
    for (int page = 0; page < pageCount(); ++page) all << text(page);
    return all.join(u'\n');
}

QImage Printout::picture(int page, double scale) const {
    if (page < 0 || page >= pageCount()) return {};
    const Page shown = pages->page(page);
    QImage image((shown.size * scale).toSize(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.scale(scale, scale);
    paint(painter, shown);
    return image;
}

PrintCapture::PrintCapture(const QString& pdfFolder) : m_folder(pdfFolder), m_before(std::exchange(capturing, this)) {}

PrintCapture::~PrintCapture() {
    capturing = m_before;
    frmReports().PrinterIndex = -1;  // the index belonged to the capture's own list of printers
}

PrintCapture* PrintCapture::current() {
    return capturing;
}

void PrintCapture::take(const PrintJob& job, bool preview) {
    const bool printed = !preview || printsFromPreview;
    printouts.push_back({job.reportName, job.title, job.printer, preview, printed, job.copies, job.layOut(job.page)});
    if (!printed) return;
    // The file's number is the count of printouts so far, with unprinted previews among them: a
    // print that follows one such preview becomes 2.pdf.
    if (!m_folder.isEmpty())
        savePdf(*printouts.back().pages, job.title, QStringLiteral("%1/%2.pdf").arg(m_folder).arg(printouts.size()));
    printState().PrintCounter += job.copies;
}
