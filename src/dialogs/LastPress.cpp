#include "dialogs/LastPress.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>

namespace {

class LastPress : public QObject {
public:
    LastPress() : QObject(qApp) { qApp->installEventFilter(this); }

    bool isTyping = false;

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        const QEvent::Type type = event->type();
        if (type == QEvent::MouseButtonPress) isTyping = false;
        if (!receiver->isWindowType() || (type != QEvent::KeyPress && type != QEvent::ShortcutOverride)) return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        if (!isModifierKey(key)) isTyping = !isCommandKey(key) && !QApplication::activePopupWidget();
        return false;
    }
};

QPointer<LastPress> lastPress;

}  // namespace

bool isModifierKey(const QKeyEvent& key) {
    return (key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

bool isCommandKey(const QKeyEvent& key) {
    if (isModifierKey(key)) return false;
    const bool isHeld = key.modifiers().testFlag(Qt::ControlModifier) != key.modifiers().testFlag(Qt::AltModifier);
    switch (key.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
        case Qt::Key_Backspace:
        case Qt::Key_Left:
        case Qt::Key_Right:
        case Qt::Key_Up:
        case Qt::Key_Down:
            return isHeld;
        default:
            return isHeld || key.text().isEmpty() || !key.text()[0].isPrint();
    }
}

void watchPresses() {
    if (!lastPress) lastPress = new LastPress;
}

bool isAmidTyping() {
    return !lastPress || lastPress->isTyping;
}

void tookAsCommand() {
    if (lastPress) lastPress->isTyping = false;
}
