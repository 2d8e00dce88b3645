/*
 * Arranges the filled elements of a band and turns them into marks on a page. The constructor
 * sorts them from top to bottom, settles each one below those above it, and then lets the boxes at
 * the bottom end level. Each has two places: the drawn one in its ReportElement, which stays as it
 * is, and the settled one in FilledElement. draw() changes neither; it shifts and mirrors copies,
 * so a band can be drawn more than once. The band holds plain pointers to the layout's elements,
 * which must outlive it.
 */
#include "reports/pages/FilledBand.h"

namespace {

using Element = ReportElement;
constexpr int mostLines = 24;  // longer texts shrink, so that each row fits on a page
// Slack for comparing edges, so that rounding doesn't make neighbours overlap.
constexpr double touch = 0.01;
// How many times wider than its place a single word may be and still stay on one line; paintText()
// then shrinks it to fit.
constexpr double mostShrunk = 1.6;

double paddingOf(const Element& element) {
    const bool labelled = !element.field.isEmpty() && !element.caption.isEmpty();
    return labelled || element.shape == Element::Box || element.shape == Element::Total ? 4 : 0;
}

// Both must share some width, too: cells from 0 to 100 and from 100 to 200 only touch, so neither
// pushes the other down.
bool standsAbove(const QRectF& upper, const QRectF& lower) {
    return upper.bottom() <= lower.top() + touch && upper.left() < lower.right() - touch &&
           lower.left() < upper.right() - touch;
}

// Numbers keep units under units in both directions.
Qt::AlignmentFlag sideOf(Qt::AlignmentFlag stored, bool isNumber, bool rightToLeft) {
    // Sides are stored as a right-to-left page needs them. A left-to-right page swaps them, but
    // numbers always go to the right.
    if (rightToLeft || stored == Qt::AlignHCenter) return stored;
    return isNumber || stored == Qt::AlignLeft ? Qt::AlignRight : Qt::AlignLeft;
}

// Beside a label a figure has half of the room, or the width of the column that it stands under. For a longer one the
// label gives way, as far as it can still be read.
double figureWidth(const Element& figure, const ReportLayout& layout, double needed) {
    // In a place of 200 the figure gets 100. One that needs 130 gets 130, and one that needs 180
    // stops at 140, which leaves 60 for the label.
    constexpr double most = 0.7;
    double width = figure.place.width() / 2;
    for (const Element& cell : layout.detail.elements)
        if (cell.shape == Element::Box && std::abs(cell.place.right() - figure.place.right()) < touch)
            width = std::min(width, cell.place.width());
    return std::max(width, std::min(needed, figure.place.width() * most));
}

void drawShape(Page& page, const Element& element, const QRectF& place, bool hasText) {
    const auto line = [&](double y) {
        page.marks.push_back({.kind = Mark::Line, .place = {place.left(), y, place.width(), 0}});
    };
    // A box that hides its frame still shows its fill: the mark is made with an invalid colour,
    // which paintMark() takes as no frame.
    const bool framed = element.shape == Element::Box && !element.hidesFrame;
    if (framed || element.fill.isValid())
        page.marks.push_back({Mark::Box, place, {}, {.color = framed ? Ink::grid : QColor()}, element.fill});
    // Without text a Line element is the rule itself, in its own look; with text it becomes a rule
    // below the text.
    if (element.shape == Element::Line && !hasText) page.marks.push_back({Mark::Line, place, {}, element.look});
    if (element.shape == Element::Total) line(place.top());
    if (element.shape == Element::Total || (element.shape == Element::Line && hasText)) line(place.bottom());
}

}  // namespace

int FilledBand::linesOf(const Element& element, const QString& text) {
    if (text.isEmpty() || element.shape == Element::Barcode || element.shape == Element::Picture) return 1;
    if (element.staysOnOneLine) return 1;
    const double width = element.place.width() - 2 * paddingOf(element);
    // Amounts, dates and codes shrink, but a code never until nobody can read it.
    const bool isOneWord = !text.contains(u' ') && !text.contains(u'\n');
    // Amounts, dates and codes of another type than Text never wrap. A single word of type Text
    // wraps once it is too long even for the widened place.
    if (isOneWord && (element.type != Element::Text || linesNeeded(text, element.look, width * mostShrunk) == 1))
        return 1;
    return std::min(mostLines, linesNeeded(text, element.look, width));
}

FilledBand::FilledBand(std::vector<FilledElement> elements) : m_elements(std::move(elements)) {
    // settle() relies on this order, since it looks only at the elements before its own. Equal
    // places keep the order they came in.
    std::ranges::stable_sort(m_elements, {}, [](const FilledElement& each) {
        return std::pair(each.element->place.top(), each.element->place.bottom());
    });
    double drawnHeight = 0;
    for (FilledElement& filled : m_elements) {
        settle(filled);
        drawnHeight = std::max(drawnHeight, filled.element->place.bottom());
        // Omitted elements add no height, so a band in which everything is omitted has a height of
        // 0.
        if (!filled.omitted) m_height = std::max(m_height, filled.place.bottom());
    }
    // The cells of a row grow together.
    for (FilledElement& filled : m_elements)
        if (filled.element->shape == Element::Box && filled.element->place.bottom() > drawnHeight - touch)
            filled.place.setBottom(m_height);
}

// Keeps the element's distance to the lowest of those above it, which are settled already.
void FilledBand::settle(FilledElement& filled) {
    // Say the upper element was drawn from 0 to 20 and now ends at 50: one drawn at 25 moves down
    // by 30 to 55 and keeps its distance of 5. If the upper one is omitted it ends at 0, and the
    // lower one moves up to 5.
    const Element& element = *filled.element;
    double drawnBottom = 0, bottom = 0;
    for (const FilledElement* upper = m_elements.data(); upper != &filled; ++upper) {
        if (!standsAbove(upper->element->place, element.place)) continue;
        drawnBottom = std::max(drawnBottom, upper->element->place.bottom());
        bottom = std::max(bottom, upper->place.bottom());
    }
    filled.place = element.place.translated(0, bottom - drawnBottom);
    // A labelled element stays on one line, because draw() divides its width between label and
    // figure.
    filled.lines = filled.label.isEmpty() ? linesOf(element, filled.text) : 1;
    if (filled.omitted)
        filled.place.setHeight(0);
    else if (filled.lines > 1)
        filled.place.setHeight(std::max(element.place.height(), filled.lines * element.look.lineHeight() + 6));
}

void FilledBand::draw(Page& page, const ReportLayout& layout, double top, const Emphasis& emphasis) const {
    // Pushed first, since boxes are painted in the order of their marks: the fills of single cells
    // must lie over this one.
    if (emphasis.fill.isValid())
        page.marks.push_back({Mark::Box, {0, top, layout.width, m_height}, {}, {.color = {}}, emphasis.fill});
    for (const FilledElement& filled : m_elements) {
        if (filled.omitted) continue;
        const Element& element = *filled.element;
        QRectF place = filled.place.translated(0, top);
        // Mirrors the place: in a width of 200, one from 10 to 60 goes to 140 to 190.
        if (layout.rightToLeft) place.moveRight(layout.width - place.left());
        // The element's field or caption decides, not its present value, so a rule stays at the
        // bottom when the value is empty.
        drawShape(page, element, place, !element.field.isEmpty() || !element.caption.isEmpty());

        const double padding = paddingOf(element);
        Mark mark{.place = place.adjusted(padding, 0, -padding, 0), .text = filled.text, .look = element.look};
        if (element.shape == Element::Barcode) mark.kind = Mark::Barcode;
        if (element.shape == Element::Picture) mark.kind = Mark::Picture;
        // The mark has its own copy of the look, so the emphasis doesn't reach the layout.
        mark.look.bold |= emphasis.bold;
        mark.look.latin |= layout.latinDigits;
        mark.wraps = filled.lines > 1;
        // pageText() joins marks with the same number into one line of text.
        mark.line = qRound(place.top());
        mark.look.alignment = sideOf(element.look.alignment, element.type != Element::Text, layout.rightToLeft);
        if (!filled.label.isEmpty()) {  // the label stands where reading starts
            Mark label = mark;
            label.text = filled.label;
            label.look.alignment = sideOf(Qt::AlignRight, false, layout.rightToLeft);
            const double figure = figureWidth(element, layout, textWidth(mark.text, mark.look) + 2 * padding);
            // Left to right, in a place from 0 to 200 with a padding of 4 and a figure of 100, the
            // border is at 100: the label runs from 4 to 96, the figure from 104 to 196.
            const double border = layout.rightToLeft ? place.left() + figure : place.right() - figure;
            (layout.rightToLeft ? label : mark).place.setLeft(border + padding);
            (layout.rightToLeft ? mark : label).place.setRight(border - padding);
            page.marks.push_back(label);
        }
        // An empty value leaves no mark, though its label above has been added already.
        if (!mark.text.isEmpty()) page.marks.push_back(mark);
    }
}
