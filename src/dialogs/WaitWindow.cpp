/*
 * Shows a small frameless box with a caption and either a gauge or a longer text, while the caller
 * keeps the thread busy. Opening it paints at once and lets the desktop put it on the screen;
 * later steps store their values and repaint when enough time has passed since the last paint. One
 * clock, m_painted, serves both: it spaces the repaints and tells whether a box belongs to the
 * same run of work as the one before.
 */
#include "dialogs/WaitWindow.h"

#include "session/Direction.h"
#include "session/MessageNumbers.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QCoreApplication>
#include <QGuiApplication>
#include <QPainter>
#include <QScreen>
#include <QStyle>
#include <QWindow>

namespace {

constexpr int repaintEvery = 40;  // milliseconds: more would cost the operation its time
constexpr int mostForDesktop = 200, sameWork = 1000;

constexpr Phrase waiting{u"لطفا چند لحظه صبر نمائيد ...", u"Please wait ...", u"يرجى الانتظار ..."};
constexpr Phrase progress{u"%1 از %2", u"%1 of %2", u"%1 من %2"};

}  // namespace

WaitWindow::WaitWindow(QWidget* parent) : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint) {
    // The keyboard stays with the window in which the user works.
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFixedSize(420, 92);
}

void WaitWindow::open(int maximum) {
    m_maximum = maximum;
    m_value = m_row = m_rows = 0;
    m_hasGauge = true;
    m_caption.clear();
    present();
}

// A maximum of 0 also leaves out the line with the count.
void WaitWindow::openNotice(const QString& text, const QString& caption) {
    m_maximum = 0;
    m_hasGauge = false;
    m_caption = caption;
    m_text = text;
    present();
}

void WaitWindow::present() {
    // Both are read first, since show() and the restart of the clock below would change them.
    // After a pause of more than 1000 ms the box counts as new work and may wait up to 200 ms for
    // the desktop; at that rate a thousand boxes in a row could cost 200 seconds.
    const bool wasVisible = isVisible(), isNewWork = !m_painted.isValid() || m_painted.hasExpired(sameWork);
    setLayoutDirection(sessionDirection());
    if (!wasVisible) place();
    show();
    repaint();
    m_painted.start();
    if (wasVisible) return;
    // The desktop puts it on the screen, and what comes next may keep the program busy for long. That takes a while, so
    // work that opens a box for each of a thousand documents waits for the first alone.
    do {
        // Keys and clicks stay in the queue, so the user can't start something else in the middle
        // of the operation; timers and other events do run here.
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    } while (isNewWork && !windowHandle()->isExposed() && !m_painted.hasExpired(mostForDesktop));
}

void WaitWindow::place() {
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    // With a height of 92 each level lies 100 pixels higher, so level 2 is 200 above the plain
    // box.
    move(screen.center().x() - width() / 2, screen.bottom() - height() - 130 - m_level * (height() + 8));
}

// An empty caption keeps the one before. Just the exact maximum closes the box: a value beyond it
// leaves it open with a full gauge.
void WaitWindow::step(int value, const QString& caption) {
    m_value = value;
    if (!caption.isEmpty()) m_caption = caption;
    if (value == m_maximum) return close();
    paintIfDue();
}

void WaitWindow::startRows(int count) {
    m_rows = count;
    stepRows(0);
}

void WaitWindow::stepRows(int row) {
    m_row = row;
    paintIfDue();
}

void WaitWindow::paintIfDue() {
    // Steps at 10, 30 and 45 ms after a paint give one repaint, at 45. The values of the others
    // are stored, and the next paint shows the latest.
    if (!isVisible() || m_painted.elapsed() < repaintEvery) return;
    repaint();
    m_painted.restart();
}

// Hides QWidget::close(), so there is no close event and the same window can be opened again.
void WaitWindow::close() {
    hide();
}

void WaitWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.setRenderHint(QPainter::Antialiasing);
    drawBox(&painter, rect(), theme().surface, theme().edge, 1, Measure::floatRadius);

    const QRect inside = rect().adjusted(16, 14, -16, -14);
    const auto lead = QStyle::visualAlignment(layoutDirection(), Qt::AlignLeading | Qt::AlignTop);
    const auto trail = QStyle::visualAlignment(layoutDirection(), Qt::AlignTrailing | Qt::AlignTop);
    const QString stock = messageText(messages::pleaseWait).trimmed();
    painter.setFont(textFont(10, true));
    painter.setPen(theme().text);
    // The caller's caption goes first, then the program's own message, then the phrase built in
    // here.
    painter.drawText(inside, int(lead), !m_caption.isEmpty() ? m_caption : stock.isEmpty() ? waiting.text() : stock);
    if (m_maximum > 0) {
        painter.setFont(textFont(9));
        painter.setPen(theme().text2);
        painter.drawText(inside.translated(0, 24), int(trail), progress.text().arg(m_value).arg(m_maximum));
    }
    if (!m_hasGauge) {
        painter.setFont(textFont());
        painter.setPen(theme().text2);
        painter.drawText(inside.adjusted(0, 26, 0, 0), int(lead), wrapped(m_text, painter.font(), inside.width()));
        return;
    }
    const QRectF track(inside.left(), inside.bottom() - 4, inside.width(), 4);
    drawGauge(painter, track, m_value, m_maximum);
    // The rows get a thinner gauge above: the main track runs from 73 to 77, this one from 65 to
    // 67.
    if (m_rows > 0) drawGauge(painter, track.adjusted(0, -8, 0, -10), m_row, m_rows);
}

void WaitWindow::drawGauge(QPainter& painter, const QRectF& track, int value, int maximum) const {
    // 312 of 500 is 0.624, which fills 242 of the track's 388 pixels. A maximum of 0 gives an
    // empty gauge instead of a division by zero.
    const double part = maximum > 0 ? std::clamp(double(value) / maximum, 0.0, 1.0) : 0;
    QRectF done = track;
    done.setWidth(track.width() * part);
    // From right to left the filled part grows from the right edge.
    if (layoutDirection() == Qt::RightToLeft) done.moveRight(track.right());
    painter.setPen(Qt::NoPen);
    painter.setBrush(theme().alt);
    painter.drawRoundedRect(track, 2, 2);
    painter.setBrush(theme().accent);
    painter.drawRoundedRect(done, 2, 2);
}
