/*
 * Shows pictures in two reused windows: a large preview that fits itself to the picture, and a
 * small one on top that takes no focus. Both hand the drawing to a PictureView. Before one opens,
 * joinModalWindow() puts it under the active modal window, if there is one, so that it can be
 * used; size and place are set only while a window is hidden.
 */
#include "dialogs/pictures/PictureWindows.h"

#include "dialogs/SharedWindow.h"
#include "session/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QScreen>

namespace {

constexpr Phrase pictureCaption{u"تصویر", u"Picture", u"صورة"};

// Becomes null by itself when the window is destroyed, for instance together with a modal parent.
QPointer<TFrmShowPicture> floating;

void fillWith(QWidget* window, PictureView* view) {
    auto* all = new QVBoxLayout(window);
    all->setContentsMargins(0, 0, 0, 0);
    all->addWidget(view);
}

// A modal window locks out all others but its own children.
void joinModalWindow(QWidget& window) {
    QWidget* modal = QApplication::activeModalWidget();
    // setParent() hides the window, so it is called only for a change of parent, and the callers
    // show the window afterwards. Without its flags the window would become a part inside the
    // parent. If no modal window is active, the parent is removed again.
    if (modal != &window && window.parentWidget() != modal) window.setParent(modal, window.windowFlags());
}

}  // namespace

TFrmPreview::TFrmPreview(QWidget* parent) : QDialog(parent), Image(new PictureView(this)) {
    fillWith(this, Image);
}

void TFrmPreview::setPicture(const QImage& picture, const QString& hint) {
    Image->setPicture(picture);
    Image->setToolTip(hint);
    setWindowTitle(hint.isEmpty() ? pictureCaption.text() : hint);
    // A visible window keeps the size the user gave it. A picture of 200 x 100 opens at 480 x 360;
    // one of 4000 x 3000 on a free area of 1920 x 1080 opens at 1536 x 864.
    if (!isVisible()) resize(picture.size().expandedTo({480, 360}).boundedTo(screen()->availableSize() * 0.8));
}

void ShowImagePreview(const QPixmap& picture, const QString& hint) {
    static QPointer<TFrmPreview> window;
    joinModalWindow(sharedWindow(window));
    window->setPicture(picture.toImage(), hint);
    window->show();
    window->raise();
}

TFrmShowPicture::TFrmShowPicture()
    : QWidget(nullptr, Qt::Tool | Qt::WindowStaysOnTopHint | Qt::WindowDoesNotAcceptFocus),
      ImgSgmain(new PictureView(this)) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    // PictureView asks for the focus by itself, which would let a click take the keyboard.
    ImgSgmain->setFocusPolicy(Qt::NoFocus);
    fillWith(this, ImgSgmain);
}

void TFrmShowPicture::showFile(const QString& stored, const QRect& bounds) {
    ImgSgmain->setFile(stored);
    if (isVisible()) return;
    joinModalWindow(*this);
    setWindowTitle(pictureCaption);
    const QRect room = screen()->availableGeometry();  // stored places may come from a larger screen
    // Never larger than the screen, or the lower limit of the clamps below would exceed the upper
    // one.
    const QSize fitted = (bounds.isEmpty() ? QSize(200, 180) : bounds.size()).boundedTo(room.size());
    resize(fitted);
    // right() is the last pixel inside, hence the + 1: on a screen from 0 to 1919 a window of 200
    // may start at 1720 at most.
    move(std::clamp(bounds.left(), room.left(), room.right() + 1 - fitted.width()),
         std::clamp(bounds.top(), room.top(), room.bottom() + 1 - fitted.height()));
    show();
}

TFrmShowPicture& FrmShowPicture() {
    return sharedWindow(floating);
}

void closePictureWindow() {
    // Asks the pointer rather than FrmShowPicture(), so closing needs no window to exist.
    if (floating) floating->close();
}
