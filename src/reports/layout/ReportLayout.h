// A report as bands of elements, read from the rows of its definition. Places count from the edge where reading starts,
// and alignments are those of a right-to-left page: in English the whole page is mirrored.
#pragma once

#include "reports/ReportRequest.h"
#include "reports/pages/Page.h"
#include "toolkit/table/ZyColumn.h"

struct Definition;

bool printsLatinDigits();

namespace Ink {
inline const QColor grid{0x9A, 0x9A, 0x9A}, titles{0xEC, 0xEC, 0xEC}, band{0xF5, 0xF5, 0xF5};
}

struct ReportElement {
    enum Shape { Plain, Line, Box, Total, Barcode, Picture };  // Total: between two rules
    enum Type { Text, Number, Money };

    QRectF place = {};
    QString field = {};    // "*" in a list layout: the look of the grid's cells in this band
    QString caption = {};  // a text with [tokens]; beside a field, its label
    Shape shape = Plain;
    Type type = Text;
    TextLook look = {};
    QColor fill = {};
    TSummaryKind sum = fkNone;  // in a row: carried from page to page; elsewhere: taken over all rows
    int decimals = 4;           // at most
    int leastDecimals = 0;
    bool required = false;        // stays where it has no value
    bool literal = false;         // the caption is data: its brackets mean nothing
    bool hidesFrame = false;      // a cell of a table without lines
    bool staysOnOneLine = false;  // shrinks instead, however long it is
};

struct Band {
    std::vector<ReportElement> elements;
    double height() const;
    void append(const Band& lower, double gap = 0);
};

struct ReportLayout {
    int id = 0;
    QString name, statement;
    ReportPage page;
    bool rightToLeft = true, latinDigits = printsLatinDigits(), bandedRows = false;
    double width = 0, zoom = 1;  // the width that the elements have, and what brings it onto the paper
    Band title, header, detail, summary, footer;

    std::array<Band*, 5> bands() { return {&title, &header, &detail, &summary, &footer}; }
    std::array<const Band*, 5> bands() const { return {&title, &header, &detail, &summary, &footer}; }
    void stretchTo(double newWidth);
};

ReportElement readElement(const TDualList& row);
bool printsRightToLeft(const TDualList& object);  // by a report's row of Objects and the language
ReportLayout readLayout(const Definition& stored);
ReportLayout builtInListLayout(const QString& name, const ReportPage& page);
ReportLayout fitToPage(ReportLayout layout, const ReportPage& page);  // smaller on narrow paper, wider on wide paper
void addFields(Band& band, const ReportFields& fields, double width);
