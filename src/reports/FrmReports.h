// The report engine's front door: finds the stored report, lays it out, and previews or prints it. Every real print
// adds one to printState().PrintCounter; a preview that is only closed does not.
//
//     frmReports().ShowReport({.ReportTitle = title, .MaGrid = &grid});
//     frmReports().ShowReport({.BaseReportName = "FormChap1", .WithDelay = false, .SqlCommand = "(FactorId=12)"});
//
// Tests see what was printed through PrintCapture.h.
#pragma once

#include "reports/ReportRequest.h"

class TfrmReports {
public:
    // The id of the report used; -1 when there is none of that name, which the user is told. Errors are thrown.
    int ShowReport(const ReportRequest& request);
    // Previews a stored report. SQLCommand is a condition for its own data set, or without `DataSet` a whole statement.
    // The State "print" prints at once.
    int ShowReport(const QString& SQLCommand, int FReportID, const QString& State = {}, bool DataSet = true);
    int FindReportID(const QString& BaseReportName) const;

    QStringList Printers() const;
    void choosePrinter(const QString& name) { PrinterIndex = int(Printers().indexOf(name)); }
    int PrinterIndex = -1;  // -1: this station's printer for the report, else the default printer

    int KindReport = 0;                  // 1: a list's title stands on its first page only; 0 again after each report
    const GridTable* GridAdo = nullptr;  // while set, its rows are printed in the columns of MaGrid
};

TfrmReports& frmReports();

class TFrmPrinterOption {
public:
    // Page set-up of a stored report, which keeps what is confirmed. Does nothing for an id of 0 or less.
    static bool ShowForm(ReportPage& FQuickRep, int FReportID);
};
