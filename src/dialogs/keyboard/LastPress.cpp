#include "dialogs/keyboard/LastPress.h"

#include "toolkit/fields/Keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>

#include <algorithm>

namespace {

// Paging, deleting, undoing and zooming go on while their keys are held. Esc may be meant twice.
bool actsOnce(const QKeyEvent& key) {
    static constexpr int repeated[] = {Qt::Key_Escape, Qt::Key_Backspace, Qt::Key_Delete, Qt::Key_Z,
                                       Qt::Key_Y,      Qt::Key_Plus,      Qt::Key_Minus,  Qt::Key_Equal};
    const bool moves = key.key() >= Qt::Key_Home && key.key() <= Qt::Key_PageDown;
    return isNoTyping(key) && !moves && std::ranges::find(repeated, key.key()) == std::end(repeated);
}

class LastPress : public QObject {
public:
    LastPress() : QObject(qApp) { qApp->installEventFilter(this); }

    bool isTyping = false, isHeld = false;

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        const QEvent::Type type = event->type();
        if (type == QEvent::MouseButtonPress) isTyping = false;
        if (!receiver->isWindowType()) return false;
        if (type == QEvent::KeyRelease) m_released = idOf(*static_cast<QKeyEvent*>(event));
        if (type != QEvent::KeyPress && type != QEvent::ShortcutOverride) return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        isHeld = isRepeated(key);
        if (isHeld && actsOnce(key)) return event->accept(), true;
        if (!isHeld) m_struck = key.timestamp();
        if (!isModifierKey(key)) isTyping = !isNoTyping(key) && !QApplication::activePopupWidget();
        return false;
    }

    static std::pair<int, quint64> idOf(const QKeyEvent& key) { return {key.key(), key.timestamp()}; }
    // True: the desktop repeats a key that is held down. Under X11 a held key is released and pressed again in the same
    // moment, and not always marked as repeated. Separate strikes that a slow line brings all at once look the same,
    // but no desktop repeats a key so soon.
    bool isRepeated(const QKeyEvent& key) const {
        if (key.timestamp() == 0) return key.isAutoRepeat();
        return key.timestamp() - m_struck > soonestMs && (key.isAutoRepeat() || m_released == idOf(key));
    }

    static constexpr quint64 soonestMs = 100;
    std::pair<int, quint64> m_released;  // last released key, and its time
    quint64 m_struck = 0;
};

QPointer<LastPress> lastPress;

}  // namespace

void watchPresses() {
    if (!lastPress) lastPress = new LastPress;
}

bool isAmidTyping() {
    return !lastPress || lastPress->isTyping;
}

bool isHeldDown(const QKeyEvent& key) {
    return key.isAutoRepeat() || (lastPress && lastPress->isHeld);
}

void tookAsCommand() {
    if (lastPress) lastPress->isTyping = false;
}
