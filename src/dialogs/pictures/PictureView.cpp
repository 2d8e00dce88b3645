/*
 * Draws a picture fitted into the widget, enlarged in steps and moved within its edges, or an icon
 * with a note in its place. New content passes through setPicture(), which resets zoom, shift and
 * note; keys, wheel and mouse end in zoom() or shift(), which limit the values and ask for a
 * repaint. paintEvent() works out the place from them and keeps a reduced copy of the picture for
 * later repaints.
 */
#include "dialogs/pictures/PictureView.h"

#include "dialogs/pictures/Attachments.h"
#include "session/Texts.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QFileInfo>
#include <QPainter>
#include <QWheelEvent>

#include <cmath>

namespace {

constexpr int mostZoom = 10, keyStep = 40;
constexpr Phrase missing{u"فایل پیدا نشد", u"The file was not found", u"الملف غير موجود"};

}  // namespace

PictureView::PictureView(QWidget* parent) : QWidget(parent) {
    setFocusPolicy(Qt::StrongFocus);
    setMinimumSize(80, 60);
}

void PictureView::setPicture(const QImage& picture) {
    m_picture = picture;
    // The reduced copy is recognised by its size alone, so a new picture of the same size would be
    // drawn with the old one's copy.
    m_fitted = {};
    m_icon = QStringLiteral("image");
    m_note.clear();
    m_zoom = 0;
    m_shift = {};
    update();
}

void PictureView::setNote(const QString& iconName, const QString& note) {
    // This comes first because it resets the icon and the note.
    setPicture({});
    m_icon = iconName;
    m_note = note;
}

void PictureView::setFile(const QString& stored) {
    const QString file = attachmentFile(stored);
    setPicture(loadPicture(file));
    // An empty cell leaves the bare icon, without a note. A file that exists but is no picture
    // shows its name instead.
    if (file.isEmpty() || !m_picture.isNull()) return;
    if (!QFileInfo::exists(file))
        return setNote(QStringLiteral("image"), QStringLiteral("%1\n\u200E%2\u200E").arg(missing.text(), stored));
    setNote(QLatin1String(isPdf(file) ? "file-earmark-pdf" : "paperclip"), QFileInfo(file).fileName());
}

void PictureView::zoom(int steps) {
    const int before = std::exchange(m_zoom, std::clamp(m_zoom + steps, 0, mostZoom));
    // The shift grows with the picture, so the point in the middle of the view stays there: from
    // step 2 to 3 a shift of 40 becomes 50. At either limit the step difference is 0 and the
    // factor 1.
    m_shift *= std::pow(1.25, m_zoom - before);
    // Moves nothing by itself, but brings the shift back within the edges of a picture that has
    // become smaller, and repaints.
    shift({});
}

void PictureView::turn() {
    if (!m_picture.isNull()) setPicture(m_picture.transformed(QTransform().rotate(90)));
}

QSizeF PictureView::shownSize() const {
    // Step 0 fits the picture with 4 pixels to spare on each side, enlarging small ones too. Step
    // 10 is about 9.3 times that.
    return QSizeF(m_picture.size()).scaled(size() - QSize(8, 8), Qt::KeepAspectRatio) * std::pow(1.25, m_zoom);
}

void PictureView::shift(const QPointF& by) {
    // Half of what sticks out is the way the picture can go to either side: 1000 wide in a view of
    // 600 allows 200. Where nothing sticks out this is 0, and the picture stays centred.
    const QSizeF spare = ((shownSize() - size()) / 2).expandedTo({0, 0});
    m_shift = {std::clamp(m_shift.x() + by.x(), -spare.width(), spare.width()),
               std::clamp(m_shift.y() + by.y(), -spare.height(), spare.height())};
    update();
}

void PictureView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    drawBox(&painter, rect(), theme().canvas, theme().line);
    if (m_picture.isNull()) {
        drawIcon(&painter, m_icon, QRectF(width() / 2.0 - 20, height() / 2.0 - 48, 40, 40), theme().text3);
        painter.setPen(theme().text2);
        painter.drawText(rect().adjusted(12, height() / 2 + 4, -12, 0), Qt::AlignHCenter,
                         wrapped(m_note, painter.font(), width() - 24));
    } else {
        QRectF place({}, shownSize());
        place.moveCenter(QRectF(rect()).center() + m_shift);
        // The painter skips pixels when it makes a picture much smaller, and the print of a scan would crumble.
        const QSize pixels = (place.size() * devicePixelRatio()).toSize();
        // Compared in pixels of the screen: 800 units at a ratio of 2 are 1600 pixels, so a
        // picture 4000 wide is reduced first, and one of 1200 is drawn directly.
        const bool smaller = pixels.width() < m_picture.width();
        if (smaller && m_fitted.size() != pixels)
            m_fitted = m_picture.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        painter.drawImage(place, smaller ? m_fitted : m_picture);
    }
    if (hasFocus()) drawFocusRing(&painter, rect());
}

void PictureView::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    // The arrows move the view, so the picture goes the other way: Left gives +1 and shifts it to
    // the right.
    const QPointF way((key == Qt::Key_Left) - (key == Qt::Key_Right), (key == Qt::Key_Up) - (key == Qt::Key_Down));
    if (key == Qt::Key_Plus || key == Qt::Key_Equal) return zoom(1);
    if (key == Qt::Key_Minus) return zoom(-1);
    if (m_zoom > 0 && !way.isNull()) return shift(way * keyStep);
    // Keys without use here, among them the arrows while the picture is whole, go on to the
    // parent.
    event->ignore();
}

void PictureView::wheelEvent(QWheelEvent* event) {
    if (event->angleDelta().y() != 0) zoom(event->angleDelta().y() > 0 ? 1 : -1);
}

void PictureView::mousePressEvent(QMouseEvent* event) {
    m_grip = event->position();
}

void PictureView::mouseMoveEvent(QMouseEvent* event) {
    // The grip follows the mouse with each move, so only the latest step is added. Past an edge
    // the picture stops, and it moves again as soon as the mouse turns back.
    shift(event->position() - std::exchange(m_grip, event->position()));
}
