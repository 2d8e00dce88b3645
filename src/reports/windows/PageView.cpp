/*
 * Draws one page, scaled and scrolled, and asks its owner for another at the edges. The page, the
 * zoom and the window's size determine scale(); setRanges() derives the scroll bars from it and
 * has to run whenever one of them changes. paper() turns scroll values into the place of the
 * sheet. Keys and wheel go through turnAtEdge() first and scroll as usual if no page was turned.
 */
#include "reports/windows/PageView.h"

#include "toolkit/look/Theme.h"

#include <QScrollBar>

namespace {
constexpr int desk = 18, wheelNotch = 120;
constexpr double largestFit = 2;
// Translucent, as it is painted over the text.
const QColor found(255, 214, 0, 110);
}  // namespace

PageView::PageView(QWidget* parent) : QAbstractScrollArea(parent) {
    setFrameShape(QFrame::NoFrame);
    // Scroll values then count from the left in every language, as paper() and setZoom() expect.
    setLayoutDirection(Qt::LeftToRight);
    for (QScrollBar* bar : {horizontalScrollBar(), verticalScrollBar()}) bar->setSingleStep(40);
}

void PageView::setPage(Page page) {
    m_page = std::move(page);
    // The old index belongs to the marks of the old page and could lie beyond the new ones.
    m_highlight = -1;
    setRanges();
    verticalScrollBar()->setValue(0);
}

void PageView::setZoom(double zoom) {
    m_zoom = zoom;
    setRanges();
    horizontalScrollBar()->setValue(m_page.rightToLeft ? horizontalScrollBar()->maximum() : 0);
}

double PageView::scale() const {
    if (m_zoom > 0 || m_page.size.isEmpty()) return m_zoom > 0 ? m_zoom : 1;
    // Room for the scroll bar is left whether it shows or not; otherwise its coming and going
    // would change the scale. A view of 850 with a bar of 14 has 800 for the paper: a page 302
    // wide would get 2.65 and is held at 2.
    const double across = (width() - 2 * desk - verticalScrollBar()->sizeHint().width()) / m_page.size.width();
    const double down = (height() - 2 * desk - 1) / m_page.size.height();
    return std::clamp(m_zoom == wholePage ? std::min(across, down) : across, 0.1, largestFit);
}

int PageView::widthOfPaper() const {
    return qCeil(m_page.size.width()) + 2 * desk + verticalScrollBar()->sizeHint().width();
}

QRectF PageView::paper() const {
    const QSizeF size = m_page.size * scale();
    // Centred if there is room: a sheet of 600 in 1000 begins at 200, one of 1200 at the desk's
    // 18.
    const double left = std::max<double>(desk, (viewport()->width() - size.width()) / 2);
    return {QPointF(qRound(left) - horizontalScrollBar()->value(), desk - verticalScrollBar()->value()), size};
}

void PageView::setRanges() {
    const QSize needed = (m_page.size * scale()).toSize() + QSize(2 * desk, 2 * desk);
    horizontalScrollBar()->setRange(0, std::max(0, needed.width() - viewport()->width()));
    horizontalScrollBar()->setPageStep(viewport()->width());
    verticalScrollBar()->setRange(0, std::max(0, needed.height() - viewport()->height()));
    verticalScrollBar()->setPageStep(viewport()->height());
    viewport()->update();
}

void PageView::highlight(int mark) {
    m_highlight = mark;
    viewport()->update();
    if (mark < 0) return;
    // The scroll bars cut off values beyond their range, so a mark near an edge is shown but not
    // centred.
    const QPointF middle = m_page.onPaper(m_page.marks[size_t(mark)].place).center() * scale();
    horizontalScrollBar()->setValue(qRound(middle.x()) + desk - viewport()->width() / 2);
    verticalScrollBar()->setValue(qRound(middle.y()) + desk - viewport()->height() / 2);
}

void PageView::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), theme().alt);
    const QRectF sheet = paper();
    // Five faint layers overlap most next to the sheet, which makes a soft shadow, a little lower
    // than the sheet.
    for (int spread = 1; spread <= 5; ++spread)
        painter.fillRect(sheet.adjusted(-spread, 1 - spread, spread, 1 + spread), QColor(0, 0, 0, 9));
    painter.fillRect(sheet, Qt::white);
    painter.setClipRect(sheet);
    painter.translate(sheet.topLeft());
    painter.scale(scale(), scale());
    paint(painter, m_page);
    if (m_highlight >= 0) painter.fillRect(m_page.onPaper(m_page.marks[size_t(m_highlight)].place), found);
}

void PageView::resizeEvent(QResizeEvent*) {
    setRanges();
}

bool PageView::turnAtEdge(int step) {
    QScrollBar* bar = verticalScrollBar();
    // A page that fits has both edges at once, so each step turns it.
    if (bar->value() != (step > 0 ? bar->maximum() : 0) || !turnPage || !turnPage(step)) return false;
    // Going back continues at the bottom of the new page, whose maximum is known only after
    // turning.
    if (step < 0) bar->setValue(bar->maximum());
    return true;
}

void PageView::keyPressEvent(QKeyEvent* event) {
    const bool down = event->key() == Qt::Key_PageDown || event->key() == Qt::Key_Down;
    const bool up = event->key() == Qt::Key_PageUp || event->key() == Qt::Key_Up;
    if (!((down || up) && turnAtEdge(down ? 1 : -1))) QAbstractScrollArea::keyPressEvent(event);
}

// A touch pad sends many small turns; together they count as notches.
void PageView::wheelEvent(QWheelEvent* event) {
    m_wheel += event->angleDelta().y();
    // Three turns of -50 make one notch and leave -30 for the next; division and remainder both
    // round towards zero.
    const int notches = m_wheel / wheelNotch;
    m_wheel %= wheelNotch;
    if (notches == 0 || !turnAtEdge(notches < 0 ? 1 : -1)) QAbstractScrollArea::wheelEvent(event);
}
