// A grid as a report: its printed columns become the table between the title and the foot of a stored layout. Columns
// that don't fit shrink to 80 %, then turn the paper, then go on in a second strip of pages.
#pragma once

#include "reports/layout/ReportData.h"

int printedWidth(const GridTable& grid);

class GridReport {
public:
    GridReport(const ReportRequest& request, const GridTable& rows);  // copies all it needs

    ReportPage suitablePage(ReportPage stored) const;
    std::vector<ReportLayout> strips(const ReportLayout& base, const ReportPage& page) const;
    std::shared_ptr<const ReportData> data() const { return m_data; }

private:
    struct Column {
        ReportElement cell = {};
        QString title = {}, group = {};
        std::optional<QString> total = {};  // empty: the cell's sum over the printed rows
        FontSpec titleFont = {};
    };
    using Columns = std::vector<Column>;

    static double widthOf(const Columns& columns);
    ReportLayout strip(ReportLayout layout, Columns columns, const ReportPage& page) const;
    Band titles(const Columns& columns, const ReportElement& sample) const;
    Band cells(const Columns& columns, const ReportElement& sample) const;
    Band totals(const Columns& columns, const ReportElement& sample) const;

    Columns m_columns;  // the row number first
    std::shared_ptr<const ReportData> m_data;
    ReportFields m_above, m_below;
    int m_lines, m_rowHeight;
};
