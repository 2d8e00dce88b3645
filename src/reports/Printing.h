// Laid-out pages on their way to a printer or a PDF file. Failures are thrown; only what reached a printer is counted.
#pragma once

#include "reports/pages/ReportPages.h"

class QWidget;

struct PrintJob {
    int reportId = 0;
    QString reportName = {}, title = {};
    QString printer = {};  // empty: the station's choice for this report, else the default printer
    int copies = 1;
    ReportPage page = {};
    std::function<std::shared_ptr<const ReportPages>(const ReportPage&)> layOut = {};
};

// What ShowReport would deliver for the request; with a layout, on that in place of the stored one. Errors are thrown.
PrintJob printJobFor(const ReportRequest& request, const ReportLayout* layout = nullptr);
void deliver(PrintJob job, bool preview);  // a station without a printer gets the preview
void printAtOnce(const PrintJob& job, const ReportPages& pages);
bool printAfterAsking(const PrintJob& job, const ReportPages& pages, QWidget* parent);  // printer, pages, copies
bool savePdf(const ReportPages& pages, const QString& title, const QString& file);      // false: the user gave up

// Each station keeps a printer a report: receipts go to the till's, invoices to the office's.
QString stationPrinter(const QString& reportName);
void setStationPrinter(const QString& reportName, const QString& printer);
