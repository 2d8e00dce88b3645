/*
 * Prints barcode labels as a report whose detail band is one row of labels and whose page is just
 * high enough for it. Both entry points settle the labels and the number of columns and hand over
 * to print(), which builds the layout and the data and delivers the job. Elements and data meet
 * through the names made by fieldOf(), such as "name0" or "code2", so addLabel() and rowsOf() must
 * use the same parts and column numbers.
 */
#include "reports/labels/Labels.h"

#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "reports/Printing.h"
#include "reports/pages/Barcode.h"
#include "session/Markers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr double labelWidth = 35, labelHeight = 25, narrowestBar = 0.25, quietZones = 20;
constexpr int stripLabels = 3, wideRoll = 200;
constexpr Phrase title{u"برچسب بارکد", u"Barcode labels", u"ملصقات الباركود"};

// A marker that is missing, not a number or not above 0 gives 8 points.
double captionSize() {
    const int stored = markerLines(Marker::LabelFont).value(0).trimmed().toInt();
    return stored > 0 ? stored : 8;
}

QString fieldOf(const char* part, int column) {
    return QLatin1String(part) + QString::number(column);
}

// The goods' name, the bars, their text and the seller, one below the other. The bars take what the lines leave.
void addLabel(Band& band, int column, const QRectF& place) {
    const TextLook look{.points = captionSize(), .alignment = Qt::AlignHCenter};
    // A line takes at most a fifth of the height, so three lines leave the bars at least two
    // fifths, however large the font.
    const double line = std::min(look.lineHeight(), place.height() / 5);
    double top = place.top();
    const auto add = [&](const char* part, double height) -> ReportElement& {
        // Each call moves top down by its height, so the order of the calls is the order on the
        // label. The reference returned holds only until the next call, which may move the
        // elements.
        band.elements.push_back({.place = {place.left(), std::exchange(top, top + height), place.width(), height},
                                 .field = fieldOf(part, column),
                                 .look = look,
                                 .required = true,
                                 .staysOnOneLine = true});
        return band.elements.back();
    };
    add("name", line).place.adjust(dotsPerMillimetre, 0, -dotsPerMillimetre, 0);
    add("code", place.height() - 3 * line).shape = ReportElement::Barcode;
    add("code", line).look.latin = true;
    add("seller", line);
}

std::shared_ptr<const ReportData> rowsOf(const QList<Label>& labels, int columns) {
    auto data = std::make_shared<ReportData>();
    for (int column = 0; column < columns; ++column)
        for (const char* part : {"name", "code", "seller"}) data->addField(fieldOf(part, column), false);
    for (qsizetype first = 0; first < labels.size(); first += columns) {
        QStringList& cells = data->rows.emplace_back().cells;
        for (int column = 0; column < columns; ++column) {
            // Past the end value() gives an empty Label, so the last row is filled up too: 7
            // labels in 3 columns make a third row with one label and two blanks. The cells go in
            // the order in which the fields were added above.
            const Label label = labels.value(first + column);
            cells << label.KalaName.simplified() << latinDigits(label.BarCodeTxt.trimmed()) << label.Desc.simplified();
        }
    }
    return data;
}

void print(const QString& name, const QList<Label>& labels, int columns, const LabelSheet& sheet, bool preview) {
    if (labels.isEmpty()) return;
    ReportLayout layout;
    layout.name = name;
    layout.rightToLeft = false;
    // Margintop is in both the height and the top margin, so 24 mm stay printable whatever its
    // value, enough for the 22 mm that a label's elements take.
    layout.page = {.paperSize = {},
                   .width = double(sheet.PaperWidth),
                   .height = labelHeight + sheet.Margintop,
                   .margins = {0, 1.0 + sheet.Margintop, 0, 0}};
    layout.width = layout.page.printableWidth();
    const double each = layout.width / columns, left = sheet.MarginLeft * dotsPerMillimetre;
    for (int column = 0; column < columns; ++column)
        addLabel(layout.detail, column, {column * each + left, 0, each - left, (labelHeight - 3) * dotsPerMillimetre});

    PrintJob job{.reportName = name, .title = title, .page = layout.page};
    // The job holds its own copy of the layout and a share of the rows, so layOut can run more
    // than once and for a page other than layout.page.
    job.layOut = [layout, data = rowsOf(labels, columns)](const ReportPage& page) {
        return std::make_shared<const ReportPages>(std::vector{fitToPage(layout, page)}, data, FixedValues(),
                                                   Paging{.rowsPerPage = 1});
    };
    deliver(std::move(job), preview);
}

// Stored layouts that print labels run over this table.
void fillLabelTable(int count) {
    sqlserver::Connection& catalog = DmLocal().connection();
    sqlserver::Transaction transaction(catalog);
    catalog.run(QStringLiteral("truncate table Barcode"));
    for (int label = 0; label < count; ++label) catalog.run(QStringLiteral("insert into Barcode Default values"));
    transaction.commit();
}

}  // namespace

void printLabelStrip(const QList<Label>& labels, bool preview) {
    print(QStringLiteral("BarCodeTSC"), labels, stripLabels, {.PaperWidth = int(stripLabels * labelWidth)}, preview);
}

void printLabelSheet(const Label& label, const LabelSheet& sheet, bool preview) {
    LabelSheet paper = sheet;
    // A width of 0 or less means one label of 35 mm, whatever the option says; the option replaces
    // only a width that was given.
    paper.PaperWidth = sheet.PaperWidth <= 0 ? int(labelWidth) : optionIs(u"Tsc35", u"1") ? wideRoll : sheet.PaperWidth;
    // A long barcode widens the columns: 100 modules need (100 + 20) * 0.25 = 30 mm, so a label
    // stays 35 mm wide and a roll of 200 takes 5; 160 modules need 45 mm, and it takes 4.
    const double picture = (code128(latinDigits(label.BarCodeTxt.trimmed())).modules + quietZones) * narrowestBar;
    const int columns = std::max(1, int(paper.PaperWidth / (sheet.MarginLeft + std::max(picture, labelWidth))));
    fillLabelTable(sheet.BarCodeCount);
    print(QStringLiteral("BarCodeTSC35"), QList<Label>(std::max(sheet.BarCodeCount, 0), label), columns, paper,
          preview);
}
