/*
 * Draws the bands of a design one below another and edits its rows in place by mouse and keyboard.
 * Element places are measured within their band from the side where reading starts; onScreen and
 * inBand convert them, using the width, direction and band tops that showDesign computes, so
 * showDesign has to run after a change from outside. A drag works from a copy of the design taken
 * at the press, and the band tops are recomputed at release. Results go out through callbacks;
 * chose may stay unset, but moved, opened and dropped are called unchecked.
 */
#include "designer/reports/LayoutCanvas.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "reports/layout/ReportValues.h"
#include "reports/pages/FilledBand.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QMouseEvent>
#include <QPainter>
#include <QRegularExpression>

namespace {

constexpr double desk = 6, strip = 20, spare = 16, leastRoom = 32, grip = 3;
const QColor outline(0xC8, 0xD0, 0xDA), gridDot(0xDD, 0xE1, 0xE6), unprinted(255, 255, 255, 170);

// On one line, with each name kept whole inside a Persian sentence; the braces of optional parts are left out.
QString withNames(QString text) {
    static const QRegularExpression name(QStringLiteral(R"((\[[^\]]*\]))"));
    // The spaces are replaced last, because simplified would turn no-break spaces back into plain
    // ones. U+2066 and U+2069 isolate a name from left to right, so its brackets don't flip in
    // Persian text.
    return text.remove(u'{').remove(u'}').simplified().replace(name, "\u2066\\1\u2069").replace(u' ', QChar::Nbsp);
}

}  // namespace

// The design is held by reference and has to outlive the canvas.
LayoutCanvas::LayoutCanvas(Design& design) : m_design(design) {
    setFocusPolicy(Qt::StrongFocus);
    // Without tracking, moves with no button down would not arrive, and the cursor could not show
    // the edges.
    setMouseTracking(true);
    setAcceptDrops(true);
}

void LayoutCanvas::showDesign() {
    // A design that changes in the middle of a drag ends it, since the drag's copy and index may
    // no longer fit.
    m_drag.reset();
    // The size test comes first, because element() indexes the rows. After that a chosen row that
    // lies in no band is let go, too.
    if (m_chosen >= std::ssize(m_design.rows) || (m_chosen >= 0 && bandOf(element()) < 0)) m_chosen = -1;
    if (m_chosen >= 0) m_band = bandOf(element());
    m_width = layoutWidth(m_design);
    m_rightToLeft = printsRightToLeft(m_design.object);
    // Each top is the one before plus the strip and the room. Content 10 high needs 26 with the
    // spare, so it gets the least room of 32, and the next band starts 52 further down.
    for (int band = 0; band < bandCount; ++band)
        m_tops[size_t(band) + 1] =
            m_tops[size_t(band)] + strip + std::max(leastRoom, bandHeight(m_design, band) + spare);
    setFixedSize(QSizeF(m_width + 2 * desk, m_tops.back()).toSize().boundedTo({QWIDGETSIZE_MAX, QWIDGETSIZE_MAX}));
    update();
}

// Takes -1 for no element. showDesign may still reject the index, so the callback should ask
// chosen() and not rely on what was passed.
void LayoutCanvas::choose(int element) {
    m_chosen = element;
    showDesign();
    if (chose) chose();
}

void LayoutCanvas::chooseBand(int band) {
    // The band is set first, because choose(-1) for an empty band leaves m_band as it is.
    m_band = std::clamp(band, 0, bandCount - 1);
    choose(elementsIn(m_design, m_band).value(0, -1));
}

// Printing from right to left mirrors the place: at a width of 700, a place from 100 to 300 starts
// at 700 - 300 = 400, plus the desk 406.
QRectF LayoutCanvas::onScreen(int band, const QRectF& place) const {
    const double left = m_rightToLeft ? m_width - place.right() : place.left();
    return {QPointF(desk + left, m_tops[size_t(band)] + strip + place.top()), place.size()};
}

// With no element chosen, this is an empty rectangle where the band starts, so the page can still
// scroll to it.
QRectF LayoutCanvas::chosenOnScreen() const {
    return onScreen(m_band, m_chosen >= 0 ? placeOf(element()) : QRectF());
}

// The reverse of onScreen for a point. In the mirrored example there, the right edge at 606 gives
// 700 + 6 - 606 = 100, the place's left again.
QPointF LayoutCanvas::inBand(int band, const QPointF& point) const {
    return {m_rightToLeft ? m_width + desk - point.x() : point.x() - desk, point.y() - m_tops[size_t(band)] - strip};
}

// A strip belongs to the band below it. Points above the first band or below the last go to those
// two, so the result is a valid index.
int LayoutCanvas::bandAt(double y) const {
    int band = 0;
    while (band + 1 < bandCount && y >= m_tops[size_t(band) + 1]) ++band;
    return band;
}

// The smallest of those under the mouse: a line can be taken from the box that it lies on.
int LayoutCanvas::elementAt(const QPointF& point) const {
    const int band = bandAt(point.y());
    int found = -1;
    double least = 0;
    for (const int index : elementsIn(m_design, band)) {
        const QRectF place = placeOf(m_design.rows[size_t(index)]);
        // A line has no area and would contain no point, so it is widened by the grip. Its area of
        // 0 then wins over that of a box.
        const double area = place.width() * place.height(), wider = area == 0 ? grip : 0;
        if (place.adjusted(-wider, -wider, wider, wider).contains(inBand(band, point)) && (found < 0 || area < least))
            found = index, least = area;
    }
    return found;
}

// Of the chosen element; the left edge is the one where reading starts. A line only gets longer or shorter.
Qt::Edges LayoutCanvas::edgesAt(const QPointF& point) const {
    if (m_chosen < 0) return {};
    const QRectF place = placeOf(element());
    const QPointF at = inBand(m_band, point);
    // An empty answer means either outside or in the middle; mousePressEvent then looks for the
    // element afresh.
    if (!place.adjusted(-grip, -grip, grip, grip).contains(at)) return {};
    Qt::Edges edges;
    // The right edge is tested before the left, so on an element narrower than two grips it wins,
    // and the element can still be made wider.
    if (place.width() > 0 && at.x() >= place.right() - grip)
        edges |= Qt::RightEdge;
    else if (place.width() > 0 && at.x() <= place.left() + grip)
        edges |= Qt::LeftEdge;
    if (place.height() > 0 && at.y() >= place.bottom() - grip)
        edges |= Qt::BottomEdge;
    else if (place.height() > 0 && at.y() <= place.top() + grip)
        edges |= Qt::TopEdge;
    return edges;
}

QRectF LayoutCanvas::withinPage(QRectF place) const {
    // An element wider than the page goes to 0 and sticks out at the end. There is no limit
    // downwards, since a band grows with its content.
    place.moveTo(std::max(0.0, std::min(place.left(), m_width - place.width())), std::max(0.0, place.top()));
    return place;
}

void LayoutCanvas::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    for (int band = 0; band < bandCount; ++band) paintBand(painter, band);
    // In a second pass, so the strip of the next band doesn't cover an element that reaches beyond
    // its own.
    for (int band = 0; band < bandCount; ++band) paintElements(painter, band);
    if (m_chosen >= 0) paintChoice(painter);
}

void LayoutCanvas::paintBand(QPainter& painter, int band) const {
    const QRectF head(0, m_tops[size_t(band)], width(), strip - 2);
    painter.fillRect(head, band == m_band ? theme().soft : theme().alt);
    painter.setFont(sessionFont(8.5));
    painter.setPen(band == m_band ? theme().accent : theme().text2);
    painter.drawText(head.adjusted(desk, 0, -desk, 0), leadingEdge(sessionDirection()), bandKinds[band].title);

    const double room = m_tops[size_t(band) + 1] - m_tops[size_t(band)] - strip;
    QList<QPointF> dots;
    // The limits keep the number of dots in bounds on very large layouts.
    for (int y = 0; y < std::min(room, 3000.0); y += gridPitch) {
        for (int x = 0; x <= std::min(m_width, 3000.0); x += gridPitch)
            dots += onScreen(band, QRectF(x, y, 0, 0)).topLeft();
    }
    painter.setPen(gridDot);
    painter.drawPoints(dots.data(), int(dots.size()));
}

// Paints each element as a band of its own: in one band elements would move down behind taller ones, as on paper.
void LayoutCanvas::paintElements(QPainter& painter, int band) const {
    ReportLayout layout;
    layout.width = m_width;
    layout.rightToLeft = m_rightToLeft;
    for (const int index : elementsIn(m_design, band)) {
        const TDualList& row = m_design.rows[size_t(index)];
        ReportElement drawn = readElement(row);
        // There is no value here to make a picture or a barcode from, so a box with the name
        // stands in.
        if (drawn.shape == ReportElement::Picture || drawn.shape == ReportElement::Barcode)
            drawn.shape = ReportElement::Box;
        FilledElement filled{.element = &drawn, .text = withNames(drawn.caption)};
        // The exchange moves the caption to the label and puts the field in its place: caption
        // "Fee" and field "Price" give the label "Fee" and the text "[Price]".
        if (!drawn.field.isEmpty()) filled.label = std::exchange(filled.text, withNames(u'[' + drawn.field + u']'));
        Page page{.size = {}, .origin = {desk, m_tops[size_t(band)] + strip}, .marks = {}};
        FilledBand({filled}).draw(page, layout, 0);

        const QRectF place = onScreen(band, drawn.place);
        painter.setPen(QPen(outline, 0));
        painter.drawRect(place);
        paint(painter, page);
        // A half-transparent white over the finished drawing fades an element that doesn't print,
        // so it has to come last.
        if (!isTrue(row.ByName(u"PrintVisible"))) painter.fillRect(place.adjusted(-1, -1, 1, 1), unprinted);
    }
}

void LayoutCanvas::paintChoice(QPainter& painter) const {
    const QRectF place = chosenOnScreen();
    painter.setPen(QPen(theme().accent, hasFocus() ? 2 : 1));
    painter.drawRect(place);
    for (const QPointF& corner : {place.topLeft(), place.topRight(), place.bottomLeft(), place.bottomRight()})
        painter.fillRect(QRectF(corner - QPointF(grip, grip), QSizeF(2 * grip, 2 * grip)), theme().accent);
}

void LayoutCanvas::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const Qt::Edges edges = edgesAt(event->position());
    // Pressing an edge keeps the chosen element, even where a smaller one lies under the mouse.
    if (!edges) {
        m_band = bandAt(event->position().y());
        m_chosen = elementAt(event->position());
    }
    if (m_chosen >= 0) {
        // The copy of the design is taken before anything moves. A chose handler that called
        // showDesign would end this drag at once.
        m_drag = Drag{inBand(m_band, event->position()) - placeOf(element()).topLeft(),
                      event->globalPosition().toPoint(), edges, m_design};
    }
    update();
    if (chose) chose();
}

void LayoutCanvas::mouseMoveEvent(QMouseEvent* event) {
    if (m_drag) {
        // Keeps a click with a shaky hand from moving the element: 2 across and 1 down is not
        // enough, 2 and 2 begins the drag. Once begun it stays so, even back at the start.
        m_drag->hasBegun |= (event->globalPosition().toPoint() - m_drag->pressed).manhattanLength() > grip;
        if (m_drag->hasBegun) dragTo(event->position(), !(event->modifiers() & Qt::AltModifier));
        return;
    }
    const Qt::Edges edges = edgesAt(event->position());
    const bool across = edges.testAnyFlags(Qt::LeftEdge | Qt::RightEdge),
               down = edges.testAnyFlags(Qt::TopEdge | Qt::BottomEdge);
    // True where the diagonal runs from top left to bottom right on the screen. Left with top does
    // so, but when mirrored that corner is at the top right, hence the last comparison.
    const bool falls = (edges.testFlag(Qt::LeftEdge) == edges.testFlag(Qt::TopEdge)) != m_rightToLeft;
    if (across && down)
        setCursor(falls ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor);
    else
        setCursor(across ? Qt::SizeHorCursor : down ? Qt::SizeVerCursor : Qt::ArrowCursor);
}

// Where the element came from is a stop too: a drag straight down doesn't shift it sideways.
void LayoutCanvas::dragTo(const QPointF& point, bool snaps) {
    const Qt::Edges edges = m_drag->edges;
    // A carried element follows the mouse into other bands; one that is being sized stays in its
    // band.
    if (!edges) m_band = bandAt(point.y());
    const auto rested = [&](Qt::Orientation along, const QList<double>& lines) {
        // pull gives the shift that brings one of the lines to a stop, and it is added to the
        // first. With edges at 98 and 198 and a shift of 2, the left edge goes to 100.
        return lines.first() + (snaps ? Stops(m_drag->before, m_band, along).pull(lines) : 0);
    };
    // Each move starts again from the place before the drag, so snapping and limits don't add up
    // along the way.
    QRectF place = placeOf(m_drag->before.rows[size_t(m_chosen)]);
    const QRectF carried(inBand(m_band, point) - m_drag->grip, place.size());
    if (!edges) {
        place.moveTo(rested(Qt::Horizontal, {carried.left(), carried.right()}),
                     rested(Qt::Vertical, {carried.top(), carried.bottom()}));
        place = withinPage(place);
    }
    // If the limits cross, the lower one wins; std::clamp would be undefined there. They can cross
    // for an element smaller than gridPitch.
    const auto between = [](double least, double value, double most) { return std::max(least, std::min(value, most)); };
    if (edges & Qt::LeftEdge)
        place.setLeft(between(0, rested(Qt::Horizontal, {carried.left()}), place.right() - gridPitch));
    if (edges & Qt::RightEdge)
        place.setRight(between(place.left() + gridPitch, rested(Qt::Horizontal, {carried.right()}), m_width));
    if (edges & Qt::TopEdge)
        place.setTop(between(0, rested(Qt::Vertical, {carried.top()}), place.bottom() - gridPitch));
    if (edges & Qt::BottomEdge)
        place.setBottom(std::max(place.top() + gridPitch, rested(Qt::Vertical, {carried.bottom()})));
    // The row changes at once, but showDesign waits for the release, so the bands don't shift
    // under the mouse.
    setPlace(element(), m_band, place);
    update();
}

void LayoutCanvas::mouseReleaseEvent(QMouseEvent*) {
    if (!m_drag) return;
    // Copied first, because showDesign drops m_drag and the old rows with it.
    const TDualList before = m_drag->before.rows[size_t(m_chosen)];
    showDesign();
    // A plain click changes nothing and must not leave a step to undo.
    if (bandOf(before) != m_band || placeOf(before) != placeOf(element())) moved();
}

void LayoutCanvas::mouseDoubleClickEvent(QMouseEvent*) {
    if (m_chosen >= 0) opened();
}

void LayoutCanvas::dragEnterEvent(QDragEnterEvent* event) {
    if (event->source()) event->accept();  // only the list of fields starts a drag in this window
}

void LayoutCanvas::dropEvent(QDropEvent* event) {
    const int band = bandAt(event->position().y());
    const QPointF at = inBand(band, event->position());
    // After a move, the item view that started the drag would remove its own row.
    event->setDropAction(Qt::CopyAction);
    event->accept();
    dropped(band, at + QPointF(Stops(m_design, band, Qt::Horizontal).pull({at.x()}),
                               Stops(m_design, band, Qt::Vertical).pull({at.y()})));
}

void LayoutCanvas::keyPressEvent(QKeyEvent* event) {
    const Qt::KeyboardModifiers held = heldKeys(*event);
    // Gives -1, 0 or 1, so the arrow is a unit step. It is mirrored for right to left: the left
    // key then means forward, as the places are measured.
    const auto way = [&](int back, int on) { return (event->key() == on) - (event->key() == back); };
    const QPoint arrow(way(Qt::Key_Left, Qt::Key_Right) * (m_rightToLeft ? -1 : 1), way(Qt::Key_Up, Qt::Key_Down));
    const int bands = way(Qt::Key_PageUp, Qt::Key_PageDown);
    // Other keys go on to the parent.
    if (arrow.isNull() && bands == 0) return event->ignore();
    // The drag counts on its copy and the chosen index, so keys do nothing until the mouse lets
    // go.
    if (m_drag) return;
    // Plain keys choose. Keys with a modifier change the element, but with none chosen they choose
    // as well.
    if (!held || m_chosen < 0) return bands ? chooseBand(m_band + bands) : walk(arrow);
    if (!bands) return step(arrow, held);
    if (const int band = m_band + bands; band >= 0 && band < bandCount) {
        const QRectF place = placeOf(element());
        // The element goes below what the other band holds: with a band 40 high and a top of 10 it
        // shifts by 30. Its sideways position stays.
        put(band, place.translated(0, bandHeight(m_design, band) - place.top()));
    }
}

// From the end of a band it goes on into the next.
void LayoutCanvas::walk(const QPoint& way) {
    if (const int next = m_chosen < 0 ? -1 : neighbour(m_design, m_chosen, way); next >= 0) return choose(next);
    const int on = way.x() + way.y(), band = m_band + on;
    if (band < 0 || band >= bandCount) return;
    m_band = band;
    const QList<int> elements = elementsIn(m_design, band);
    // Forward enters at the first element, backward at the last. An empty band gives -1, so the
    // band alone is chosen and the next key goes on from it.
    choose(elements.value(on > 0 ? 0 : elements.size() - 1, -1));
}

// With Shift the far edge goes, else the whole element; with Alt by one dot, else to the next stop.
void LayoutCanvas::step(const QPoint& way, Qt::KeyboardModifiers held) {
    QRectF place = placeOf(element());
    const bool sizes = held & Qt::ShiftModifier;
    QPointF corner = sizes ? place.bottomRight() : place.topLeft();
    if (held & Qt::AltModifier)
        corner += way;
    else if (way.x() != 0)
        corner.setX(Stops(m_design, m_band, Qt::Horizontal, m_chosen).next(corner.x(), way.x()));
    else
        corner.setY(Stops(m_design, m_band, Qt::Vertical, m_chosen).next(corner.y(), way.y()));
    if (sizes)
        place.setBottomRight(
            {std::max(place.left(), std::min(corner.x(), m_width)), std::max(place.top(), corner.y())});
    else
        place.moveTopLeft(corner);
    put(m_band, withinPage(place));
}

void LayoutCanvas::put(int band, const QRectF& place) {
    // If setPlace reports no change, moved isn't called and no step to undo arises.
    if (!setPlace(element(), band, place)) return;
    showDesign();
    moved();
}
