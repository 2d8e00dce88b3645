#include "dialogs/InputHold.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

int openHolds = 0, escapeCount = 0;

}  // namespace

InputHold::InputHold(Timers timers)
    : m_modal(QApplication::activeModalWidget()), m_outermost(openHolds++ == 0), m_timersWait(timers == Timers::Wait) {
    if (m_outermost) escapeCount = 0;
    qApp->installEventFilter(this);
}

InputHold::~InputHold() {
    --openHolds;
}

int InputHold::escapes() const {
    return escapeCount;
}

bool InputHold::holds() const {
    return QApplication::activeModalWidget() == m_modal;
}

bool InputHold::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (m_timersWait && (type == QEvent::Timer || type == QEvent::SockAct)) return holds();
    if (!event->isInputEvent() && type != QEvent::Shortcut && !(type == QEvent::Close && event->spontaneous()))
        return false;
    if (!holds() || (!receiver->isWidgetType() && !receiver->isWindowType() && type != QEvent::Shortcut)) return false;
    if (type == QEvent::KeyPress) {
        const auto* key = static_cast<QKeyEvent*>(event);
        if (key->key() == Qt::Key_Escape && !key->isAutoRepeat()) ++escapeCount;
    }
    event->setAccepted(type != QEvent::Close);  // accepted, a key is no shortcut either
    return true;
}
