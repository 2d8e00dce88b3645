// Keyboard focus and pictures for widget tests.
#include "support/Widgets.h"

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPixmap>
#include <QPointer>
#include <QWidget>
#include <QWindow>

void activate(QWidget* widget) {
    QWidget* window = widget->window();
    window->show();
    window->activateWindow();
    QElapsedTimer timer;
    timer.start();
    while (!window->isActiveWindow() && timer.elapsed() < 5000) QApplication::processEvents(QEventLoop::AllEvents, 20);
    if (widget->focusPolicy() != Qt::NoFocus) widget->setFocus();
    QApplication::processEvents();
}

static void sendKey(int key, Qt::KeyboardModifiers modifiers, const QString& text) {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QWidget* popup = QApplication::activePopupWidget();
        QWidget* target = popup ? popup : QApplication::focusWidget();
        if (!target && type == QEvent::KeyRelease) return;  // the key closed the window
        if (!target) qFatal("no widget has the keyboard");
        QKeyEvent event(type, key, modifiers, text);
        QApplication::sendEvent(target, &event);
        QApplication::processEvents();
    }
}

void typeKey(int key, Qt::KeyboardModifiers modifiers) {
    sendKey(key, modifiers, key == Qt::Key_Space ? QStringLiteral(" ") : QString());
}

void typeText(const QString& text) {
    for (const QChar letter : text) sendKey(letter.toUpper().unicode(), Qt::NoModifier, letter);
}

// Through the window, as from a hand: each event goes to whatever lies there by then.
static void moveMouse(QWidget* widget, std::initializer_list<std::pair<QEvent::Type, QPoint>> steps) {
    if (!widget->isVisible()) qFatal("nobody sees what is clicked");
    const QPointer<QWidget> window = widget->window();
    const QPoint corner = widget->mapTo(window, QPoint());
    for (const auto& [type, position] : steps) {
        QApplication::processEvents();
        if (!window) return;
        const QPointF place = corner + position;
        QMouseEvent event(type, place, window->mapToGlobal(place),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(window->windowHandle(), &event);
    }
    QApplication::processEvents();
}

void click(QWidget* widget, const QPoint& position) {
    moveMouse(widget, {{QEvent::MouseButtonPress, position}, {QEvent::MouseButtonRelease, position}});
}

void doubleClick(QWidget* widget, const QPoint& position) {
    moveMouse(widget, {{QEvent::MouseButtonPress, position},
                       {QEvent::MouseButtonRelease, position},
                       {QEvent::MouseButtonDblClick, position},
                       {QEvent::MouseButtonRelease, position}});
}

void drag(QWidget* widget, const QPoint& from, const QPoint& to) {
    moveMouse(widget, {{QEvent::MouseButtonPress, from}, {QEvent::MouseMove, to}, {QEvent::MouseButtonRelease, to}});
}

QImage savePicture(QWidget* widget, const QString& name, const QString& below) {
    const QDir folder((below.isEmpty() ? QStringLiteral(SUITE_SOURCE_DIR) : below) + QStringLiteral("/build/pictures"));
    folder.mkpath(QStringLiteral("."));
    QApplication::processEvents();
    const QImage picture = widget->grab().toImage();
    picture.save(folder.filePath(name + QStringLiteral(".png")));
    return picture;
}
