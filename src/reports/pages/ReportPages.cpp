/*
 * Cuts rows into sheets and turns a sheet into marks on demand. The constructor splits the rows
 * into documents, breaks each document once for every strip and then numbers the sheets of all its
 * strips together. A sheet holds ranges of rows and running totals, but no texts. breakPages()
 * measures and page() draws with the same fill functions, and both must reckon with the same
 * bands, or rows would run into the footer. Texts come from valueOf() for one row and from
 * summed() for a whole document.
 */
#include "reports/pages/ReportPages.h"

#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

namespace {

using Element = ReportElement;
constexpr double carriedHeight = 22;

// Elements with another sum, such as an average, get no total in the carried row.
bool isCarried(const Element& element) {
    return element.sum == fkSum || element.sum == fkNotSum;
}

// A cell for its words, then one below each element of the row from the first sum on.
Band carriedBand(const ReportLayout& layout) {
    // Starting from the full width finds the leftmost sum and also shows afterwards that there was
    // none.
    double firstSum = layout.width, top = 0;
    for (const Element& element : layout.detail.elements) {
        if (!isCarried(element) || element.place.left() >= firstSum) continue;
        firstSum = element.place.left();
        top = element.place.top();
    }
    if (firstSum == layout.width) return {};
    const Element words{.place = {0, 0, firstSum, carriedHeight}, .shape = Element::Box, .look = {.bold = true}};
    // The words come first, then a cell for every detail element, so element i has cell i + 1;
    // carried() relies on this. Elements left of the first sum or on another line keep their cell
    // with an empty place, which carried() skips.
    Band band{{words}};
    for (const Element& element : layout.detail.elements) {
        Element cell = words;
        cell.place = {element.place.left(), 0, element.place.width(), carriedHeight};
        if (element.place.left() < firstSum || element.place.top() != top) cell.place = {};
        cell.type = element.type;
        cell.look.alignment = element.look.alignment;
        band.elements.push_back(cell);
    }
    return band;
}

// Sums of quantities get separators, too, as in the footer of a grid.
QString formatted(const Element& element, const ReportValue& value, bool isSum) {
    if (element.type == Element::Text) return value.text;
    return amountText(value.text, element.decimals, element.type == Element::Money || (isSum && isCarried(element)),
                      element.leastDecimals);
}

}  // namespace

ReportPages::ReportPages(std::vector<ReportLayout> strips, std::shared_ptr<const ReportData> data, FixedValues values,
                         Paging paging)
    : m_strips(std::move(strips)),
      m_data(std::move(data)),
      m_values(std::move(values)),
      m_paging(paging),
      m_broughtForward(Phrase{u"نقل از صفحه قبل", u"Brought forward", u"منقول من الصفحة السابقة"}),
      m_carriedForward(Phrase{u"نقل به صفحه بعد", u"Carried forward", u"منقول إلى الصفحة التالية"}) {
    for (const ReportLayout& layout : m_strips) m_carried.push_back(carriedBand(layout));
    for (const Rows document : documents()) {
        const size_t first = m_sheets.size();
        for (size_t strip = 0; strip < m_strips.size(); ++strip) breakPages(strip, document);
        // Numbers have to wait until all strips are broken, as the count isn't known before. Two
        // strips of 3 sheets each give the pages 1 to 6.
        number(first);
    }
}

// Rows of each printed document. A report prints documents if its title shows values of the record, else a single list.
std::vector<ReportPages::Rows> ReportPages::documents() const {
    bool titled = false;
    // fillCaption() serves here just to visit the names in a caption; its result is dropped. A
    // name with a fixed value doesn't count, even if a column has the same name.
    const auto notice = [&](const QString& name) {
        titled |= m_data->column(name) >= 0 && !m_values.contains(name.toLower());
        return ReportValue();
    };
    for (const Element& element : m_strips.front().title.elements) {
        notice(element.field);
        if (!element.literal) fillCaption(element.caption, notice);
    }
    const int key = titled ? m_data->column(QStringLiteral("FactorId")) : -1;
    const std::vector<ReportRow>& rows = m_data->rows;
    // The empty range to begin with gives a report without rows one document, too, and so a page.
    std::vector<Rows> found{{0, 0}};
    for (size_t row = 0; row < rows.size(); ++row) {
        // Compares with the row before, so the rows of a document must stand together: the ids 7,
        // 7, 9 give two documents, but 7, 9, 7 give three.
        if (key >= 0 && row > 0 && rows[row].cells[key] != rows[row - 1].cells[key]) found.push_back({int(row), 0});
        found.back().end = int(row) + 1;
    }
    return found;
}

void ReportPages::breakPages(size_t strip, Rows document) {
    const ReportLayout& layout = m_strips[strip];
    const int perPage = m_paging.rowsPerPage, count = document.end - document.first;
    // Blank rows fill up the last page: 7 rows at 5 per page give 5 - 2 = 3 blank ones. The outer
    // remainder keeps 10 rows from getting 5 more.
    const int end = document.end + (perPage > 0 ? (perPage - count % perPage) % perPage : 0);
    Sheet sheet{.strip = strip, .document = document, .rows = {document.first, document.first}};
    sheet.after.resize(layout.detail.elements.size());

    const auto heightOf = [&](const Band& band) { return fill(band, sheet, document.first).height(); };
    // A roll has no end, so its height never forces a break; rowsPerPage still can. Bands are
    // measured before zooming, hence the division.
    const double paper = isRoll() ? 1e12 : layout.page.printableHeight() / layout.zoom;
    const double body = paper - heightOf(layout.header) - heightOf(layout.footer) - 4;
    // The sheet still begins at the document's first row here, so the title has its height even if
    // it is printed once.
    const double heading = title(sheet).height(), summary = heightOf(layout.summary);
    const double carry = m_carried[strip].height();
    double room = body - heading;
    for (int row = document.first; row < end; ++row) {
        const double height = rowHeight(sheet, row);
        const int onPage = row - sheet.rows.first;
        // A row must leave room for what follows it: the carried line, or the summary from the
        // last real row on. With 40 left, a row of 20 moves on if a carried line of 22 follows,
        // but stays before a summary of 20.
        const bool fits = height + (row >= document.end - 1 ? summary : carry) <= room;
        const bool isFull = !fits || (perPage > 0 && onPage == perPage);
        if (isFull && row >= document.end) break;  // blank rows never make a page of their own
        // A row too high for an empty page is put there all the same; breaking again would only
        // yield a sheet without rows.
        if (isFull && onPage > 0) {
            m_sheets.push_back(sheet);
            sheet.rows.first = row;
            // The totals run on through the document, so a page begins with what the one before it
            // ended with.
            sheet.before = sheet.after;
            // Later pages lose the height of the brought forward line, and that of the title
            // unless it is printed once.
            room = body - carry - (m_paging.titleOnce ? 0 : heading);
        }
        room -= height;
        sheet.rows.end = row + 1;
        if (row < document.end) addRow(sheet.after, sheet, row);
    }
    // Each strip has a last sheet of its own, and with it the summary. An empty document gets here
    // without a pass through the loop.
    sheet.isLast = true;
    m_sheets.push_back(sheet);
}

void ReportPages::number(size_t firstSheet) {
    for (size_t index = firstSheet; index < m_sheets.size(); ++index) {
        m_sheets[index].number = int(index - firstSheet) + 1;
        m_sheets[index].of = int(m_sheets.size() - firstSheet);
    }
}

// Most rows are as high as they were drawn, which is seen without filling them.
double ReportPages::rowHeight(const Sheet& sheet, int row) const {
    const Band& detail = m_strips[sheet.strip].detail;
    for (const Element& element : detail.elements) {
        if (element.type == Element::Text && FilledBand::linesOf(element, fill(element, sheet, row, true).text) > 1)
            return fill(detail, sheet, row).height();
    }
    return detail.height();
}

// The totals have the index of their detail element. The row must be a real one, as its data is
// read without a check.
void ReportPages::addRow(Totals& totals, const Sheet& sheet, int row) const {
    const std::vector<Element>& elements = m_strips[sheet.strip].detail.elements;
    for (size_t index = 0; index < elements.size(); ++index)
        if (isCarried(elements[index]) && m_data->rows[size_t(row)].countsFor(elements[index].sum))
            totals[index] += amountOrZero(valueOf(elements[index].field, sheet, row).text);
}

// The order decides when names clash: page and row numbers go before fixed values, and these
// before columns. Row numbers run on over the pages of a document. The check against the
// document's end also covers an empty document, whose first row doesn't exist.
ReportValue ReportPages::valueOf(const QString& name, const Sheet& sheet, int row) const {
    if (name == u"Row") return {QString::number(row - sheet.document.first + 1)};
    if (name == u"Page") return {QString::number(sheet.number)};
    if (name == u"Pages") return {QString::number(sheet.of)};
    if (const auto fixed = m_values.constFind(name.toLower()); fixed != m_values.constEnd()) return *fixed;
    const int column = m_data->column(name);
    if (column < 0 || row >= sheet.document.end) return {};
    return {m_data->rows[size_t(row)].cells[column], m_data->isAmount[size_t(column)], m_data->isMoney[size_t(column)]};
}

QString ReportPages::summed(const Element& element, Rows rows) const {
    const int column = m_data->column(element.field);
    if (column < 0 || rows.first == rows.end) return QStringLiteral("0");
    const auto cell = [&](int row) { return m_data->rows[size_t(row)].cells[column]; };
    // First and last take the cell as it is, even an empty one or one in a row that doesn't count
    // for sums.
    if (element.sum == fkFirst || element.sum == fkEnd) return cell(element.sum == fkFirst ? rows.first : rows.end - 1);
    Amount sum;
    std::optional<Amount> least, most;
    int count = 0;
    for (int row = rows.first; row < rows.end; ++row) {
        // Empty cells don't count as zero: 10, empty and 20 have the average 15 and the count 2.
        if (cell(row).isEmpty() || !m_data->rows[size_t(row)].countsFor(element.sum)) continue;
        const Amount value = amountOrZero(cell(row));
        sum += value;
        least = std::min(least.value_or(value), value);
        most = std::max(most.value_or(value), value);
        ++count;
    }
    if (element.sum == fkCount) return QString::number(count);
    if (element.sum == fkAverage) return (sum / Amount(double(count))).text();
    // Without a value, least and most are unset and give zero.
    return (element.sum == fkMinimum ? least : element.sum == fkMaximum ? most : sum).value_or(Amount()).text();
}

// With a field, the value becomes the text and the caption its label. Sums cover the whole
// document, not the page. The result points to `element`, which must therefore outlive it. Blank
// elements outside the detail band are omitted unless required, while cells of a row stay, so that
// the grid keeps its frames.
FilledElement ReportPages::fill(const Element& element, const Sheet& sheet, int row, bool isDetail) const {
    FilledElement filled{.element = &element};
    if (isDetail && row >= sheet.document.end) return filled;
    std::optional<QString> caption = element.caption;
    if (!element.literal && !element.caption.isEmpty())
        caption = fillCaption(element.caption, [&](const QString& name) { return valueOf(name, sheet, row); });
    bool blank = !caption;
    filled.text = caption.value_or(QString());
    // A gap to a value that is missing would push the text from its margin.
    while (filled.text.endsWith(u' ')) filled.text.chop(1);
    if (!element.field.isEmpty()) {
        const bool sums = !isDetail && element.sum != fkNone && element.sum != fkResult;
        const ReportValue value{sums ? summed(element, sheet.document) : valueOf(element.field, sheet, row).text,
                                element.type != Element::Text};
        filled.label = std::exchange(filled.text, formatted(element, value, sums));
        blank = !isDetail && value.isBlank();
    }
    filled.omitted = blank && !isDetail && !element.required;
    return filled;
}

// The detail band is known by its address. A copy of it would be treated as another band, and its
// cells would show sums in place of the row's values.
FilledBand ReportPages::fill(const Band& band, const Sheet& sheet, int row) const {
    std::vector<FilledElement> elements;
    for (const Element& element : band.elements)
        elements.push_back(fill(element, sheet, row, &band == &m_strips[sheet.strip].detail));
    return FilledBand(std::move(elements));
}

FilledBand ReportPages::title(const Sheet& sheet) const {
    if (m_paging.titleOnce && !sheet.isFirst()) return {};
    return fill(m_strips[sheet.strip].title, sheet, sheet.document.first);
}

// Cells without a total are added with no text, which keeps the row of boxes closed.
FilledBand ReportPages::carried(const Sheet& sheet, const Totals& totals, const QString& words) const {
    const std::vector<Element>& cells = m_carried[sheet.strip].elements;
    if (cells.empty()) return {};
    std::vector<FilledElement> elements{{.element = &cells[0], .text = words}};
    for (size_t index = 0; index < totals.size(); ++index) {
        const Element& summed = m_strips[sheet.strip].detail.elements[index];
        if (cells[index + 1].place.isEmpty()) continue;
        elements.push_back(
            {&cells[index + 1], isCarried(summed) ? formatted(summed, {totals[index].text()}, true) : QString()});
    }
    return FilledBand(std::move(elements));
}

Page ReportPages::page(int index) const {
    const Sheet& sheet = m_sheets[size_t(index)];
    const ReportLayout& layout = m_strips[sheet.strip];
    const QMarginsF margins = layout.page.margins * dotsPerMillimetre;
    Page page{layout.page.size(), {margins.left(), margins.top()},
              layout.zoom,        layout.page.landscape && !isRoll(),
              layout.rightToLeft, {}};
    // `top` runs down the page, so the order of the calls below is the order on paper. A band
    // added here also has to be subtracted from the room in breakPages().
    double top = 0;
    const auto put = [&](const FilledBand& band, FilledBand::Emphasis emphasis = {}) {
        band.draw(page, layout, top, emphasis);
        top += band.height();
    };

    put(title(sheet));
    put(fill(layout.header, sheet, sheet.document.first));
    if (!sheet.isFirst()) put(carried(sheet, sheet.before, m_broughtForward), {.fill = Ink::band});
    for (int row = sheet.rows.first; row < sheet.rows.end; ++row) {
        const bool standsOut = row < sheet.document.end && m_data->rows[size_t(row)].standsOut;
        // Counts rows of the data, not of the page, so the stripes run on over a page break and
        // agree between strips.
        const bool shaded = standsOut || (layout.bandedRows && row % 2 == 1);
        put(fill(layout.detail, sheet, row), {shaded ? Ink::band : QColor(), standsOut});
    }
    if (!sheet.isLast) put(carried(sheet, sheet.after, m_carriedForward), {.fill = Ink::band});
    // Closes the table below its last row if the detail band has several boxes. The line goes
    // straight to the marks and is mirrored here: in a width of 700, a table from 0 to 600 begins
    // at 100 when read from the right.
    if (std::ranges::count(layout.detail.elements, Element::Box, &Element::shape) > 1) {
        QRectF table;
        for (const Element& cell : layout.detail.elements)
            if (cell.shape == Element::Box) table |= cell.place;
        const double left = layout.rightToLeft ? layout.width - table.right() : table.left();
        page.marks.push_back({.kind = Mark::Line, .place = {left, top, table.width(), 0}});
    }
    if (sheet.isLast) put(fill(layout.summary, sheet, sheet.document.first));

    const FilledBand footer = fill(layout.footer, sheet, sheet.document.first);
    // On a sheet the footer stands at the bottom, however few rows there are; on a roll it follows
    // the text.
    if (!isRoll()) top = layout.page.printableHeight() / layout.zoom - footer.height();
    put(footer);
    // A roll is cut to its content: 300 at zoom 1.5 with margins of 10 and 10 gives 470.
    if (isRoll()) page.size.setHeight(top * layout.zoom + margins.top() + margins.bottom());
    return page;
}
