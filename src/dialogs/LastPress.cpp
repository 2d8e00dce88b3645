#include "dialogs/LastPress.h"

#include "toolkit/fields/Keys.h"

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
        if (!isModifierKey(key)) isTyping = !isNoTyping(key) && !QApplication::activePopupWidget();
        return false;
    }
};

QPointer<LastPress> lastPress;

}  // namespace

void watchPresses() {
    if (!lastPress) lastPress = new LastPress;
}

bool isAmidTyping() {
    return !lastPress || lastPress->isTyping;
}

void tookAsCommand() {
    if (lastPress) lastPress->isTyping = false;
}
