// What a window asks the report engine to print: a grid on a stored layout, or a stored report over its own data.
#pragma once

#include "reports/ReportPage.h"
#include "session/FilterAnswer.h"

#include <QList>

#include <functional>
#include <optional>
#include <vector>

class GridTable;
class TFormInfo;
enum class RowLook;

struct ReportField {  // a labelled value above or below the grid
    QString label, value;
    bool isAmount = false;
};
using ReportFields = QList<ReportField>;

ReportFields printedFields(const GridTable& columns, int rowTops);  // 1 the upper panel, 2 the lower one

struct ReportRequest {
    QString BaseReportName = {};  // empty: the list layout that suits the grid's width and the language
    QString ReportTitle = {};
    bool WithDelay = true;  // a modal preview; false: straight to the printer

    const GridTable* MaGrid = nullptr;  // with its column groups; null: the report reads its own data set
    ReportFields PnlTitle = {}, PnlTop = {}, PnlBottom = {};
    const FilterAnswer* answer = &noFilter;        // of the window's filter, for [DateFrom] and [DateTo]
    QString filter = {};                           // the filter's answer in words
    std::function<RowLook(int row)> rowLook = {};  // subtotals stand out and aren't carried forward
    int DtLine = 0;                                // 0 lines between the rows, 1 none, 2 bands

    QString SqlCommand = {};         // a condition, as SQL, for the report's statement; may end in an Order By
    TFormInfo* FormInfoH = nullptr;  // answers [Master.X] and the special totals of its ChapKhas
    QString SubjectCode = {};
    bool ShowSubjectTiltes = false;  // prints that account below the title

    std::optional<ReportPage> FQuickRep = {};  // paper in place of the stored one, from TFrmPrinterOption
    int rowsPerPage = 0;                       // above 0: so many rows on each page, the last filled with blank ones
    int copies = 1;
    QString picture = {};  // a file, printed between the title and the grid
};
