// Stands in for printer and preview while it exists, and keeps what they were given. For tests and cases:
//
//     PrintCapture paper;
//     ... print ...
//     EXPECT_TRUE(paper.last().text().contains("1,250,000"));
#pragma once

#include <QImage>
#include <QStringList>

#include <memory>
#include <vector>

class ReportPages;
struct PrintJob;

struct Printout {
    QString report, title, printer;  // printer: the one chosen by name, else empty
    bool previewed = false, printed = false;
    int copies = 0;
    std::shared_ptr<const ReportPages> pages;  // null in the printout of nothing

    int pageCount() const;
    // What stands on a page (from 0), a line of the paper a line, its texts in reading order with " | " between them.
    // Amounts read "-1,250,000.5" in every language.
    QString text(int page) const;
    QString text() const;  // of all pages
    QImage picture(int page, double scale = 1.25) const;
};

class PrintCapture {
public:
    explicit PrintCapture(const QString& pdfFolder = {});  // with a folder, prints also go there: 1.pdf, 2.pdf …
    ~PrintCapture();
    PrintCapture(const PrintCapture&) = delete;
    PrintCapture& operator=(const PrintCapture&) = delete;

    bool printsFromPreview = false;  // true: the user prints from each preview; false: he only closes it
    QStringList printers{QStringLiteral("Office"), QStringLiteral("Till")};  // stand for the installed printers
    std::vector<Printout> printouts;
    Printout last() const { return printouts.empty() ? Printout() : printouts.back(); }

    static PrintCapture* current();
    void take(const PrintJob& job, bool preview);

private:
    QString m_folder;
    PrintCapture* m_before;
};
