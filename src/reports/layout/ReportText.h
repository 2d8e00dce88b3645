// A printed layout as the lines of a file ".rpt": its id; "ReportHeader" and its row of Objects; "MainMenu" and its
// menu entries; "ReportDetail" and its elements. A row is one line of items "column~value", joined by "|".
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/query/DualList.h"

#include <optional>

struct ReportText {
    int objectId = 0;  // where it was written
    TDualList header;
    std::vector<TDualList> menus, elements;
};

std::optional<ReportText> readReportText(const QStringList& lines);  // nothing when they are no layout
// Why a layout from outside isn't taken: it would be a window, or do more than read its rows. Empty: it may come in.
QString reasonAgainst(const ReportText& report);
// Throws for a layout that couldn't come in again, and for a value that a line can't hold: one with "|", or with a line
// break outside a statement.
QStringList reportTextLines(const ReportText& report);
void writeReportFile(const QString& path, const QStringList& lines);  // UTF-8; whole or not at all

ReportText storedReportText(sqlserver::Connection& main, int objectId);

// Replaces the layout of that name (without a name: of that id), else adds one; answers its id. All or nothing. The
// name of a window is an error. No menu entry gets into another form's menu.
int storeReportText(sqlserver::Connection& main, const ReportText& report);
