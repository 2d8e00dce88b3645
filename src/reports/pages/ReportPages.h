// Breaks rows into pages. Only the breaks and the carried totals are worked out at once; a page gets its marks when it
// is asked for, so a long list opens quickly and takes little memory. A row is never split, the summary never stands
// alone, and each document of a report over several (by FactorId) begins on a page 1 of its own.
#pragma once

#include "reports/layout/ReportValues.h"
#include "reports/pages/FilledBand.h"
#include "toolkit/values/Amount.h"

struct Paging {
    int rowsPerPage = 0;
    bool titleOnce = false;
};

class ReportPages {
public:
    // `strips` is a single layout, or a wide grid in strips that each show all rows.
    ReportPages(std::vector<ReportLayout> strips, std::shared_ptr<const ReportData> data, FixedValues values,
                Paging paging);

    int count() const { return int(m_sheets.size()); }
    Page page(int index) const;
    bool isRoll() const { return m_strips.front().page.isRoll(); }

private:
    using Totals = std::vector<Amount>;  // by element of the detail band
    struct Rows {
        int first = 0, end = 0;
    };
    struct Sheet {
        size_t strip = 0;
        Rows document = {}, rows = {};  // rows behind the document's end are blank
        int number = 1, of = 1;
        bool isLast = false;
        Totals before = {}, after = {};

        bool isFirst() const { return rows.first == document.first; }
    };

    std::vector<Rows> documents() const;
    void breakPages(size_t strip, Rows document);
    void number(size_t firstSheet);
    double rowHeight(const Sheet& sheet, int row) const;
    void addRow(Totals& totals, const Sheet& sheet, int row) const;

    ReportValue valueOf(const QString& name, const Sheet& sheet, int row) const;
    QString summed(const ReportElement& element, Rows rows) const;
    FilledElement fill(const ReportElement& element, const Sheet& sheet, int row, bool isDetail) const;
    FilledBand fill(const Band& band, const Sheet& sheet, int row) const;
    FilledBand title(const Sheet& sheet) const;
    FilledBand carried(const Sheet& sheet, const Totals& totals, const QString& words) const;

    std::vector<ReportLayout> m_strips;
    std::vector<Band> m_carried;  // of each strip; empty where nothing is summed
    std::shared_ptr<const ReportData> m_data;
    FixedValues m_values;
    Paging m_paging;
    QString m_broughtForward, m_carriedForward;
    std::vector<Sheet> m_sheets;
};
