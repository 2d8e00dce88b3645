/*
 * Reads and writes the places of a layout's elements in the rows of its draft, and works out where
 * an element may go. Elements are named by their index in design.rows and bands by their index in
 * bandKinds; a row whose class is no band is passed over. Searches for a free place or a neighbour
 * go through elementsIn, which sets the reading order. Stops collects the edges once, when it is
 * built, so it must be built anew after elements have changed.
 */
#include "designer/reports/Elements.h"

#include "reports/ReportPage.h"
#include "toolkit/values/Texts.h"

namespace {

// Half of gridPitch, which is also the farthest that rounding to the grid can move an edge.
constexpr double reach = 4;  // from here an edge of another element wins over the grid

// How far two stretches are apart; less than 0 where they overlap.
double gap(double start, double end, double otherStart, double otherEnd) {
    // 0 to 10 and 25 to 40 are 15 apart; 0 to 30 and 25 to 40 give -5.
    return std::max(otherStart - end, start - otherEnd);
}

}  // namespace

int bandOf(const TDualList& row) {
    const QString name = row.ByName(u"ClassName").trimmed();
    for (int band = 0; band < bandCount; ++band) {
        if (sameName(name, QString::fromLatin1(bandKinds[band].className))) return band;
    }
    return -1;
}

QRectF placeOf(const TDualList& row) {
    const auto number = [&](QStringView column) { return row.ByName(column).toDouble(); };
    return {number(u"PrintLeft"), number(u"PrintTop"), number(u"PrintWidth"), number(u"PrintHeight")};
}

// The band must be a valid index, not the -1 of bandOf. Dots are stored whole and the comparison
// reads them back, so a move from 24 to 24.3 stores 24 again and reports no change.
bool setPlace(TDualList& row, int band, const QRectF& place) {
    const std::pair before(bandOf(row), placeOf(row));
    const std::pair<const char*, double> measures[] = {{"PrintLeft", place.left()},
                                                       {"PrintTop", place.top()},
                                                       {"PrintWidth", place.width()},
                                                       {"PrintHeight", place.height()}};
    for (const auto& [column, dots] : measures) setValue(row, column, QString::number(qRound(dots)));
    setValue(row, "ClassName", bandKinds[band].className);
    return before != std::pair(band, placeOf(row));
}

QList<int> elementsIn(const Design& design, int band) {
    QList<int> elements;
    for (int index = 0; index < std::ssize(design.rows); ++index) {
        if (bandOf(design.rows[size_t(index)]) == band) elements += index;
    }
    // By top, then from the start of the line. Tops are compared exactly, so an element at top 16
    // comes before one at 17 that starts further to the front.
    std::ranges::stable_sort(elements, {}, [&](int index) {
        const QRectF place = placeOf(design.rows[size_t(index)]);
        return std::pair(place.top(), place.left());
    });
    return elements;
}

double bandHeight(const Design& design, int band) {
    double bottom = 0;
    for (const TDualList& row : design.rows) {
        if (bandOf(row) == band) bottom = std::max(bottom, placeOf(row).bottom());
    }
    return bottom;
}

double layoutWidth(const Design& design) {
    // Rounded down to whole dots, so that the limit itself lies inside the margins.
    double width = std::floor(storedPage(design.object).printableWidth());
    for (const TDualList& row : design.rows) {
        if (bandOf(row) >= 0) width = std::max(width, placeOf(row).right());
    }
    return width;
}

// The first gap at the start of a line or behind an element; else a new line below all.
QRectF freePlace(const Design& design, int band, const QSizeF& size) {
    QList<QRectF> taken;
    for (const int index : elementsIn(design, band)) taken += placeOf(design.rows[size_t(index)]);
    // The room ends at the lowest element, so filling a gap never makes the band higher. In a
    // width of 700 with one element of 200 by 20, a new one of 100 by 20 goes to (200, 0), but one
    // 30 high goes to (0, 20).
    const QRectF room(0, 0, layoutWidth(design), bandHeight(design, band));
    for (const QRectF& other : std::as_const(taken)) {
        for (const QPointF& corner : {QPointF(0, other.top()), other.topRight()}) {
            const QRectF place(corner, size);
            // A rectangle without height intersects nothing in Qt; the extra 0.01 makes a flat
            // element count as taken.
            const auto covers = [&](const QRectF& each) { return place.intersects(each.adjusted(0, 0, 0, 0.01)); };
            if (room.contains(place) && std::ranges::none_of(taken, covers)) return place;
        }
    }
    return {QPointF(0, room.bottom()), size};
}

// The element that an arrow key leads to. Left and right follow the reading order, so that each element can be reached.
int neighbour(const Design& design, int element, const QPoint& way) {
    const TDualList& row = design.rows[size_t(element)];
    const QList<int> band = elementsIn(design, bandOf(row));
    // A step beyond either end of the band, also the -1 before the first element, gives the
    // default -1.
    if (way.x() != 0) return band.value(band.indexOf(element) + way.x(), -1);
    const QRectF from = placeOf(row);
    int nearest = -1;
    double least = 0;
    for (const int other : band) {
        const QRectF to = placeOf(design.rows[size_t(other)]);
        // along is positive only for elements that lie in the wanted direction, which also rules
        // out the element itself.
        const double along = (to.top() - from.top()) * way.y(),
                     aside = gap(from.left(), from.right(), to.left(), to.right());
        // Overlap counts far more than nearness: one straight below at 60 costs 60, one at 20 but
        // 5 to the side costs 1025. The last term only decides near ties, 200 dots of shift adding
        // 0.2.
        const double distance = along + (aside < 0 ? 0 : 1000 + aside) + std::abs(to.left() - from.left()) / 1000;
        if (along > 0 && (nearest < 0 || distance < least)) nearest = other, least = distance;
    }
    return nearest;
}

// Columns line up through all bands, lines only within their own.
Stops::Stops(const Design& design, int band, Qt::Orientation along, int without) {
    if (along == Qt::Horizontal) m_edges += layoutWidth(design);
    for (int index = 0; index < std::ssize(design.rows); ++index) {
        const TDualList& row = design.rows[size_t(index)];
        const QRectF place = placeOf(row);
        // The moved element is left out, or its own old edges would hold it where it is.
        if (index == without || bandOf(row) < 0) continue;
        if (along == Qt::Horizontal)
            m_edges << place.left() << place.right();
        else if (bandOf(row) == band)
            m_edges << place.top() << place.bottom();
    }
}

double Stops::next(double from, int way) const {
    // The next grid line strictly beyond from: 16 leads to 24 or back to 8, 20 to 24 or back to
    // 16. The result can be negative, so the caller has to keep the limits.
    double stop = (way > 0 ? std::floor(from / gridPitch) + 1 : std::ceil(from / gridPitch) - 1) * gridPitch;
    for (const double edge : m_edges) {
        // An edge wins if it lies between from and the stop found so far: from 16 with an edge at
        // 21 the step ends at 21 instead of 24.
        if ((edge - from) * way > 0 && (edge - stop) * way < 0) stop = edge;
    }
    return stop;
}

// Takes the smallest shift under reach for any of the given edges: 21 and 121 with a line at 124
// give 3. With the nearest line at 125 the distance of 4 is too far, and the first edge goes to
// the grid, from 21 to 24. The list must not be empty.
double Stops::pull(const QList<double>& edges) const {
    std::optional<double> least;
    for (const double moved : edges) {
        for (const double edge : m_edges) {
            if (std::abs(edge - moved) < std::abs(least.value_or(reach))) least = edge - moved;
        }
    }
    return least.value_or(std::round(edges.first() / gridPitch) * gridPitch - edges.first());
}
