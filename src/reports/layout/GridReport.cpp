/*
 * Turns a grid into report layouts and the rows of data that they print. The constructor picks the
 * printed columns, copies the rows as text, and keeps the cell, title, group and total of each
 * column behind a leading one for row numbers. suitablePage() may turn the paper, and strips()
 * shares out columns that don't fit among several layouts, each built by strip() from titles(),
 * cells() and totals(). The layouts refer to the data by field names, "#0", "#1" and so on, so
 * columns, fields and cells must keep the same order.
 */
#include "reports/layout/GridReport.h"

#include "reports/layout/ReportValues.h"
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/table/UntouchedRow.h"

namespace {

using Element = ReportElement;
// leastZoom is how far print may shrink before the page is turned or columns move to another
// strip.
constexpr double leastZoom = 0.8, groupsHeight = 20;
constexpr double leastLine = 0.8;  // of its height: letters of the lines above and below don't touch yet
constexpr Phrase rowTitle{u"ردیف", u"Row", u"م"}, totalTitle{u"جمع", u"Total", u"المجموع"};
// In the order of ReportRequest::DtLine, whose number is compared with these.
enum DetailLines { AllLines, NoLines, Bands };

bool isPicture(const TZyColumn& column) {
    return column.ColumnType == EtImage || column.ColumnType == EtTasvir;
}

int printWidth(const TZyColumn& column) {
    return column.PrintWidth > 0 ? column.PrintWidth : column.Width;
}

// A grid that nobody has chosen printed columns for prints those on show.
std::vector<const TZyColumn*> printedColumns(const GridTable& grid) {
    std::vector<const TZyColumn*> chosen, shown;
    // Column 0 is left out, and so are the columns of the panels, whose RowTops isn't 0:
    // printedFields() takes those.
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.RowTops() != 0 || printWidth(column) <= 0) continue;
        if (!isPrintedAsText(column) && !isPicture(column)) continue;
        // A hidden column may still be printed if PrintVisible is set, but not when its TitleName
        // has a "[".
        const bool switchedOff = !column.Visible() && column.TitleName.contains(u'[');
        if (column.PrintVisible && !switchedOff) chosen.push_back(&column);
        if (column.Visible()) shown.push_back(&column);
    }
    // Stable, so columns with the same PrintOrder stay in the grid's order.
    std::ranges::stable_sort(chosen, {}, &TZyColumn::PrintOrder);
    return chosen.empty() ? shown : chosen;
}

// The usual stored size means that nobody chose one.
void takeFont(TextLook& look, const FontSpec& font) {
    if (font.size > 0 && font.size != FontSpec{}.size) look.points = font.size;
    // Bold is only ever added, so titles on a bold sample stay bold; italic, underline and colour
    // replace the sample's.
    look.bold |= font.bold;
    look.italic = font.italic;
    look.underline = font.underline;
    look.color = storedColor(font.color);
}

Element cellOf(const TZyColumn& column, const QString& field) {
    Element cell{.place = {0, 0, double(printWidth(column)), 0}, .field = field};
    if (column.isNumber() && !column.isCombo()) {
        cell.type = column.ColumnType == EtCurency || isQuantity(column) ? Element::Money : Element::Number;
        cell.decimals = column.ColumnType == EtCurency ? std::max(0, numberFormat().roundNumber) : 6;
        // Capped by decimals, so that the least number of decimals can't exceed the most.
        if (column.ColumnType == EtCurency) cell.leastDecimals = std::min(cell.decimals, numberFormat().roundFactor);
        if (column.FooterKind == fkSum || column.FooterKind == fkNotSum) cell.sum = column.FooterKind;
    }
    if (isPicture(column)) cell.shape = Element::Picture;
    // Must come before takeFont(), which sets a size only if one was chosen. A 0 that remains is
    // filled in from the sample by cells().
    cell.look.points = 0;  // the layout's
    takeFont(cell.look, column.PrintFont);
    cell.look.latin = column.Language == laEnglish;
    if (column.Alignment == taCenter && cell.type != Element::Money) cell.look.alignment = Qt::AlignHCenter;
    // Black (0) and white count as no colour and leave the cell without a fill.
    if (column.PrintColor > 0 && column.PrintColor < 0xFFFFFF) cell.fill = storedColor(column.PrintColor);
    return cell;
}

std::vector<ReportRow> rowsOf(const ReportRequest& request, const GridTable& source,
                              const std::vector<const TZyColumn*>& columns) {
    // Rows from another table than the grid are matched by FieldName; a column which that table
    // lacks prints blank.
    std::vector<int> indexes;
    for (const TZyColumn* column : columns)
        indexes.push_back(&source == request.MaGrid ? column->index() : source.fieldIndex(column->FieldName));
    const int notSum = source.fieldIndex(u"NotSum");
    std::vector<ReportRow> rows;
    for (const int row : source.dataRows()) {
        if (source.rowState(row).Hidden || waitsForTyping(source, row)) continue;
        ReportRow copy;
        for (size_t at = 0; at < columns.size(); ++at)
            copy.cells << (indexes[at] < 0 ? QString() : printedText(*columns[at], source.cell(indexes[at], row)));
        // A row with no text in any printed column is dropped. Without printed columns that is
        // true of every row, and the data stays empty.
        if (std::ranges::all_of(copy.cells, &QString::isEmpty)) continue;
        const RowLook look = request.rowLook ? request.rowLook(row) : RowLook::Data;
        if (notSum >= 0) copy.notSum = source.cell(notSum, row).trimmed();
        // Comes after the source's own NotSum and overrides it. Whatever text notSum holds, the
        // row also stands out.
        if (look == RowLook::Subtotal) copy.notSum = QStringLiteral("1");
        copy.standsOut = look != RowLook::Data || !copy.notSum.isEmpty();
        rows.push_back(std::move(copy));
    }
    return rows;
}

// Takes the element "*" out of the band.
Element takeSample(Band& band, Element usual) {
    const auto isSample = [](const Element& element) { return element.field == u"*"; };
    if (const auto sample = std::ranges::find_if(band.elements, isSample); sample != band.elements.end()) {
        // The copy has to be made before erase_if() removes the element it is taken from.
        usual = *sample;
        usual.field.clear();
        std::erase_if(band.elements, isSample);
    }
    usual.literal = usual.required = true;
    return usual;
}

Element rule(double top, double width) {
    return {.place = {0, top, width, 0}, .shape = Element::Line};
}

}  // namespace

// The sum of the columns' widths before any stretching or zoom; the column for row numbers, which
// GridReport adds, isn't in it.
int printedWidth(const GridTable& grid) {
    int width = 0;
    for (const TZyColumn* column : printedColumns(grid)) width += printWidth(*column);
    return width;
}

// The columns come from request.MaGrid, which must not be null even when the rows are those of
// another table.
GridReport::GridReport(const ReportRequest& request, const GridTable& rows)
    : m_above(accountFields(request) + request.PnlTitle + request.PnlTop),
      m_below(request.PnlBottom),
      m_lines(request.DtLine),
      m_rowHeight(printState().ReportRowHeight) {
    const std::vector<const TZyColumn*> columns = printedColumns(*request.MaGrid);
    ReportData data;
    data.rows = rowsOf(request, rows, columns);

    // Seven dots a digit and 10 to spare, for the digits of the row count: 1500 rows give 10 + 28
    // = 38, while counts of up to three digits stay at the least width of 34.
    const double numberWidth = std::max(34.0, 10 + 7.0 * double(QString::number(data.rows.size()).size()));
    m_columns.push_back({.cell = {.place = {0, 0, numberWidth, 0},
                                  .field = QStringLiteral("Row"),
                                  .look = {.points = 0, .alignment = Qt::AlignHCenter}},
                         .title = rowTitle});
    for (const TZyColumn* column : columns) {
        // Named by the number of fields before this one is added, so the first is "#0" and stands
        // for the first cell of each row.
        const QString field = QStringLiteral("#%1").arg(data.fields.size());
        data.addField(field, column->isNumber());
        Column printed{.cell = cellOf(*column, field), .title = column->Title, .titleFont = column->PrintTitleFont};
        if (const TGroupColumn* group = request.MaGrid->GroupByName(column->GroupName)) printed.group = group->Title;
        // A total has three states: none leaves the column out of the totals, an empty one on a
        // summed column makes totals() have it summed from the printed rows, and a text is printed
        // as the grid worked it out.
        if (column->FooterKind != fkNone) printed.total = column->FooterResult.trimmed();
        // A sum is the one on the screen, unless the grid hasn't worked it out: it sums only the columns on show.
        const bool unknown = &rows != request.MaGrid || !column->Visible() || isZero(column->FooterResult.trimmed());
        if (printed.cell.sum != fkNone && unknown) printed.total = QString();
        m_columns.push_back(printed);
    }
    m_data = std::make_shared<const ReportData>(std::move(data));
}

double GridReport::widthOf(const Columns& columns) {
    double width = 0;
    for (const Column& column : columns) width += column.cell.place.width();
    return width;
}

ReportPage GridReport::suitablePage(ReportPage stored) const {
    // Columns of 1000 dots need 800 at the least zoom; upright A4 with margins of 10 mm has about
    // 718, so the page is turned.
    if (widthOf(m_columns) * leastZoom > stored.printableWidth()) stored.landscape = true;
    return stored;
}

std::vector<ReportLayout> GridReport::strips(const ReportLayout& base, const ReportPage& page) const {
    std::vector<ReportLayout> layouts;
    Columns columns{m_columns.front()};
    for (size_t index = 1; index < m_columns.size(); ++index) {
        const double width = widthOf(columns) + m_columns[index].cell.place.width();
        // With 718 printable dots a strip holds columns of up to about 897. Each strip starts
        // again with the row numbers, by which its rows can be matched to the others'. The size
        // check keeps a strip from having nothing but those numbers, so a column that is too wide
        // alone still gets a strip and is shrunk further.
        if (columns.size() > 1 && width * leastZoom > page.printableWidth())
            layouts.push_back(strip(base, std::exchange(columns, {m_columns.front()}), page));
        columns.push_back(m_columns[index]);
    }
    layouts.push_back(strip(base, columns, page));
    return layouts;
}

ReportLayout GridReport::strip(ReportLayout layout, Columns columns, const ReportPage& page) const {
    layout.page = page;
    layout.zoom = std::min(1.0, page.printableWidth() / widthOf(columns));
    // The width is measured before the zoom: at a zoom of 0.8, a page of 718 dots takes a layout
    // of about 897, which fills it once shrunk.
    layout.stretchTo(page.printableWidth() / layout.zoom);
    layout.bandedRows = m_lines == Bands;

    const double numbers = columns.front().cell.place.width();
    // Only the data columns share the spare width: with 34 dots of numbers, 333 of data and a
    // layout of 700, each grows by 666 / 333 = 2. The floor of 1 avoids a division by zero when
    // there are no data columns.
    const double stretch = (layout.width - numbers) / std::max(1.0, widthOf(columns) - numbers);
    double left = 0;
    for (Column& column : columns) {
        // The number column is the one that starts at 0, and it keeps its width.
        column.cell.place = {left, 0, column.cell.place.width() * (left == 0 ? 1 : stretch), 0};
        left = column.cell.place.right();
    }

    const Element strong{.place = {0, 0, 0, 26}, .shape = Element::Box, .look = {.bold = true}, .fill = Ink::titles};
    addFields(layout.title, m_above, layout.width);
    // Header and detail are replaced whole, so only the sample of each lives on. The summary keeps
    // its other elements, which follow the totals and the lower fields.
    layout.header = titles(columns, takeSample(layout.header, strong));
    layout.detail = cells(columns, takeSample(layout.detail, {.place = {0, 0, 0, 25}, .shape = Element::Box}));
    Band summary = totals(columns, takeSample(layout.summary, strong));
    addFields(summary, m_below, layout.width);
    summary.append(layout.summary);
    layout.summary = summary;
    return layout;
}

Band GridReport::titles(const Columns& columns, const Element& sample) const {
    constexpr double top = 6;
    const bool grouped = std::ranges::any_of(columns, [](const Column& column) { return !column.group.isEmpty(); });
    // With a sample 26 high the titles end at 32, or at 52 when a group makes room for a second
    // line above them.
    const double bottom = top + sample.place.height() + (grouped ? groupsHeight : 0);
    Band band;
    size_t groupAt = 0;
    for (size_t index = 0; index < columns.size(); ++index) {
        const Column& column = columns[index];
        Element title = sample;
        title.place = {column.cell.place.left(), top, column.cell.place.width(), groupsHeight};
        // Looking back one column is possible because the first one, the row numbers, has no
        // group. Only neighbours are joined: a group that is interrupted gets a second box.
        if (!column.group.isEmpty() && column.group == columns[index - 1].group) {
            band.elements[groupAt].place.setRight(title.place.right());
        } else if (!column.group.isEmpty()) {
            title.caption = column.group;
            title.look.alignment = Qt::AlignHCenter;
            // An index and not a reference, since later push_back calls may move the elements.
            groupAt = band.elements.size();
            band.elements.push_back(title);
        }
        // A title without a group takes the full height; one with a group starts below the group's
        // box.
        title.place.setBottom(bottom);
        if (!column.group.isEmpty()) title.place.setTop(top + groupsHeight);
        title.caption = column.title;
        title.type = column.cell.type;
        title.look.alignment = column.cell.look.alignment;
        takeFont(title.look, column.titleFont);
        band.elements.push_back(title);
    }
    const double width = columns.back().cell.place.right();
    band.elements.insert(band.elements.end(), {rule(top, width), rule(bottom, width)});
    return band;
}

Band GridReport::cells(const Columns& columns, const Element& sample) const {
    // The row height that is set goes before the sample's, but neither may be lower than four
    // fifths of a line in the largest font.
    double height = m_rowHeight > 0 ? m_rowHeight : sample.place.height();
    for (const Column& column : columns) height = std::max(height, column.cell.look.lineHeight() * leastLine);
    Band band;
    for (const Column& column : columns) {
        Element cell = column.cell;
        cell.place.setHeight(height);
        if (cell.look.points == 0) cell.look.points = sample.look.points;
        if (cell.shape != Element::Picture) cell.shape = Element::Box;
        cell.hidesFrame = m_lines == NoLines || m_lines == Bands;
        band.elements.push_back(cell);
    }
    return band;
}

// The columns before the first total make one cell, which says what the row is.
Band GridReport::totals(const Columns& columns, const Element& sample) const {
    const auto first = std::ranges::find_if(columns, [](const Column& column) { return column.total.has_value(); });
    // Without a single total there is no total line at all, not even its caption.
    if (first == columns.end()) return {};
    const double height = sample.place.height();
    Band band{{sample}};
    // Never empty, because the row numbers have no total and so always lie before the first one.
    band.elements[0].place = {0, 0, first->cell.place.left(), height};
    band.elements[0].caption = totalTitle;
    for (const Column& column : std::ranges::subrange(first, columns.end())) {
        Element total = sample;
        total.place = {column.cell.place.left(), 0, column.cell.place.width(), height};
        total.type = column.cell.type;
        total.decimals = column.cell.decimals;
        total.leastDecimals = column.cell.leastDecimals;
        total.look.alignment = column.cell.look.alignment;
        if (column.total == QString() && column.cell.sum != fkNone) {
            total.field = column.cell.field;
            total.sum = column.cell.sum;
        } else if (column.total) {
            const bool isNumber = total.type != Element::Text;
            // A number is formatted anew with the decimals of its column, so that it matches the
            // cells above; a total in a text column is printed as it stands.
            total.caption =
                isNumber ? amountText(*column.total, total.decimals, true, total.leastDecimals) : *column.total;
        }
        band.elements.push_back(total);
    }
    band.elements.push_back(rule(height, columns.back().cell.place.right()));
    return band;
}
