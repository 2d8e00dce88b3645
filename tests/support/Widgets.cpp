// Keyboard focus and pictures for widget tests.
#include "support/Widgets.h"

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPixmap>
#include <QPointer>
#include <QWidget>
#include <QWindow>

// Gives up waiting after five seconds without an error; a test then notices by the missing focus.
void activate(QWidget* widget) {
    QWidget* window = widget->window();
    window->show();
    window->activateWindow();
    QElapsedTimer timer;
    timer.start();
    while (!window->isActiveWindow() && timer.elapsed() < 5000) QApplication::processEvents(QEventLoop::AllEvents, 20);
    // A widget that takes no focus leaves it where the window had put it.
    if (widget->focusPolicy() != Qt::NoFocus) widget->setFocus();
    QApplication::processEvents();
}

// An open popup, such as a menu, gets the keys before the focus widget, as Qt itself does it.
static QWidget* keyboardWidget() {
    QWidget* popup = QApplication::activePopupWidget();
    return popup ? popup : QApplication::focusWidget();
}

static void sendKeyEvent(QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString& text = {}) {
    // Looked up anew for each event: a press can move the focus, and its release then goes to the
    // new widget.
    QWidget* target = keyboardWidget();
    if (!target && type == QEvent::KeyRelease) return;  // the key closed the window
    if (!target) qFatal("no widget has the keyboard");
    QKeyEvent event(type, key, modifiers, text);
    QApplication::sendEvent(target, &event);
    QApplication::processEvents();
}

// A hand presses Ctrl before S, and Shift before a capital letter: windows hear of these keys, too.
static void sendKey(int key, Qt::KeyboardModifiers modifiers, const QString& text) {
    static constexpr std::pair<Qt::KeyboardModifier, Qt::Key> held[] = {
        {Qt::ControlModifier, Qt::Key_Control}, {Qt::AltModifier, Qt::Key_Alt}, {Qt::ShiftModifier, Qt::Key_Shift}};
    // Judged by the text, because the key code is that of the capital for both cases. "a" arrives
    // as Key_A without Shift; "A" brings a press of Shift, then Key_A with Shift held, then both
    // releases.
    const bool isCapital = !text.isEmpty() && text[0].isUpper();
    const Qt::KeyboardModifiers hand = isCapital ? modifiers | Qt::ShiftModifier : modifiers;
    for (const auto& [modifier, name] : held)
        if (hand.testFlag(modifier)) sendKeyEvent(QEvent::KeyPress, name, modifier);
    sendKeyEvent(QEvent::KeyPress, key, hand, text);
    sendKeyEvent(QEvent::KeyRelease, key, hand, text);
    for (const auto& [modifier, name] : held)
        if (hand.testFlag(modifier)) sendKeyEvent(QEvent::KeyRelease, name, Qt::NoModifier);
}

void typeKey(int key, Qt::KeyboardModifiers modifiers) {
    // Space alone carries text here. A letter sent by typeKey() has none, so it suits shortcuts,
    // and typeText() is for writing.
    sendKey(key, modifiers, key == Qt::Key_Space ? QStringLiteral(" ") : QString());
}

// Nothing sets this back, so it holds for the rest of the process.
static bool isComposed = false;

void composeText() {
    isComposed = true;
}

void typeText(const QString& text) {
    for (const QChar letter : text) {
        QWidget* target = keyboardWidget();
        // Without a target, or where the widget accepts no input method, the letter goes the way
        // of plain keys; sendKey() then ends the program if nothing has the keyboard.
        if (!isComposed || !target || !target->testAttribute(Qt::WA_InputMethodEnabled)) {
            sendKey(letter.toUpper().unicode(), Qt::NoModifier, letter);
            continue;
        }
        QInputMethodEvent finished;
        // Each letter is committed by an event of its own, with no preedit text before it and no
        // key event.
        finished.setCommitString(letter);
        QApplication::sendEvent(target, &finished);
        QApplication::processEvents();
    }
}

void click(QWidget* widget, const QPoint& position) {
    drag(widget, position, position);
}

void drag(QWidget* widget, const QPoint& from, const QPoint& to) {
    if (!widget->isVisible()) qFatal("nobody sees what is clicked");
    // The press may close and delete the window. The guarded pointer turns null then, and the
    // later events are dropped.
    const QPointer<QWidget> window = widget->window();
    const QPointF start = widget->mapTo(window, from), end = widget->mapTo(window, to);
    const auto send = [&](QEvent::Type type, const QPointF& place, Qt::MouseButton button, Qt::MouseButtons held) {
        QApplication::processEvents();
        if (!window) return;
        QMouseEvent event(type, place, window->mapToGlobal(place), button, held, Qt::NoModifier);
        // Sent to the native window instead of the widget, so that Qt finds the child under the
        // pointer and sets the focus as with a real mouse.
        QApplication::sendEvent(window->windowHandle(), &event);
    };
    send(QEvent::MouseButtonPress, start, Qt::LeftButton, Qt::LeftButton);
    // Equal points send no move, which is what makes a click() of it.
    if (from != to) send(QEvent::MouseMove, end, Qt::NoButton, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, end, Qt::LeftButton, Qt::NoButton);
    QApplication::processEvents();
}

// One full click comes first, then the second press as a double click, a move of one pixel and the
// release. These three go straight to the child under the pointer.
void doubleClick(QWidget* widget, const QPoint& position) {
    const QPointer<QWidget> window = widget->window();
    const QPoint place = widget->mapTo(window, position), beside(1, 0);  // no hand is quite still
    click(widget, position);
    // Looked up after the first click, which may have closed the window or put another widget at
    // this place, such as an editor. With no child there, nothing more is sent.
    const QPointer<QWidget> hit = window ? window->childAt(place) : nullptr;
    const auto send = [&](QEvent::Type type, const QPoint& travel, Qt::MouseButton button, Qt::MouseButtons held) {
        if (!hit) return;
        const QPointF there = hit->mapFrom(window, place + travel);
        QMouseEvent event(type, there, hit->mapToGlobal(there), button, held, Qt::NoModifier);
        QApplication::sendEvent(hit, &event);
        QApplication::processEvents();
    };
    send(QEvent::MouseButtonDblClick, {}, Qt::LeftButton, Qt::LeftButton);
    send(QEvent::MouseMove, beside, Qt::NoButton, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, beside, Qt::LeftButton, Qt::NoButton);
}

QImage savePicture(QWidget* widget, const QString& name, const QString& below) {
    const QDir folder((below.isEmpty() ? QStringLiteral(SUITE_SOURCE_DIR) : below) + QStringLiteral("/build/pictures"));
    // Makes the missing parent folders, too; save() would not.
    folder.mkpath(QStringLiteral("."));
    // Lets pending layout and paint work finish before the picture is taken.
    QApplication::processEvents();
    const QImage picture = widget->grab().toImage();
    picture.save(folder.filePath(name + QStringLiteral(".png")));
    return picture;
}
