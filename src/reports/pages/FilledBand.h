// A band with its values in it. Elements float: one without a value leaves no gap, and one whose text needs more lines
// pushes down what stands below it.
#pragma once

#include "reports/layout/ReportLayout.h"

struct FilledElement {
    const ReportElement* element = nullptr;
    QString text = {}, label = {};
    bool omitted = false;
    QRectF place = {};
    int lines = 1;
};

class FilledBand {
public:
    FilledBand() = default;
    explicit FilledBand(std::vector<FilledElement> elements);

    static int linesOf(const ReportElement& element, const QString& text);
    double height() const { return m_height; }

    struct Emphasis {
        QColor fill = {};
        bool bold = false;
    };
    void draw(Page& page, const ReportLayout& layout, double top, const Emphasis& emphasis) const;
    void draw(Page& page, const ReportLayout& layout, double top) const { draw(page, layout, top, Emphasis()); }

private:
    void settle(FilledElement& filled);

    std::vector<FilledElement> m_elements;
    double m_height = 0;
};
