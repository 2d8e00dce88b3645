// Ticking columns of a grid: those to group a list by, or those that go into a spreadsheet or come from one.
// A cancelled dialog answers "", and so does every Command but "Show".
#pragma once

#include <QString>

class GridTable;

class TFrmSelectItem {
public:
    // The ticked field names, joined by ":".
    static QString ShowForm(GridTable& Grid, const QString& Command = QStringLiteral("Show"));
    // Hidden columns are offered too. All are ticked at first, and one at least is needed: each field name followed by
    // "-". NoOpt "1" is for reading a sheet: the answer is each title behind a "-".
    static QString ShowFormExecl(GridTable& Grid, const QString& Command = QStringLiteral("Show"),
                                 const QString& NoOpt = {});
};
