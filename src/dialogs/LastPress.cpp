#include "dialogs/LastPress.h"

#include "toolkit/fields/HeldKey.h"
#include "toolkit/fields/Keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>

namespace {

class LastPress : public QObject {
public:
    LastPress() : QObject(qApp) { qApp->installEventFilter(this); }

    bool isTyping = false, repeats = false;

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        const QEvent::Type type = event->type();
        if (type == QEvent::MouseButtonPress) isTyping = repeats = false;
        if (type == QEvent::KeyRelease && receiver->isWindowType()) m_held.release(*static_cast<QKeyEvent*>(event));
        if (!receiver->isWindowType() || (type != QEvent::KeyPress && type != QEvent::ShortcutOverride)) return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        if (isModifierKey(key)) return false;
        isTyping = !isNoTyping(key) && !QApplication::activePopupWidget();
        repeats = m_held.isPressedBy(key);
        return false;
    }

    HeldKey m_held;
};

QPointer<LastPress> lastPress;

}  // namespace

void watchPresses() {
    if (!lastPress) lastPress = new LastPress;
}

bool isAmidTyping() {
    return !lastPress || lastPress->isTyping;
}

bool isCommandHeld() {
    return lastPress && lastPress->repeats && !lastPress->isTyping;
}

void tookAsCommand() {
    if (lastPress) lastPress->isTyping = false;
}
