/*
 * Swallows the application's input while a hold exists and the modal widget found at its
 * construction, or none, is still the active one. Swallowed keys go to TypedAhead or are lost, as
 * the hold's Keys say. Nested holds share their counters: the outermost resets the Esc count, and
 * the end of the last one reports dropped keys.
 */
#include "dialogs/keyboard/InputHold.h"

#include "dialogs/keyboard/LastPress.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "toolkit/fields/Keys.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

int openHolds = 0, escapeCount = 0;
bool hasDropped = false;

}  // namespace

InputHold::InputHold(Timers timers, Keys keys)
    : m_modal(QApplication::activeModalWidget()),
      m_outermost(openHolds++ == 0),
      m_timersWait(timers == Timers::Wait),
      m_keys(keys) {
    if (m_outermost) escapeCount = 0;
    qApp->installEventFilter(this);
}

InputHold::~InputHold() {
    // Queued, so that the message comes from the event loop and not from within a destructor.
    if (--openHolds == 0 && std::exchange(hasDropped, false))
        QMetaObject::invokeMethod(qApp, [] { TypedAhead::tellGone(); }, Qt::QueuedConnection);
}

int InputHold::escapes() const {
    return escapeCount;
}

bool InputHold::holds() const {
    return QApplication::activeModalWidget() == m_modal;
}

bool InputHold::isAny() {
    return openHolds > 0;
}

bool InputHold::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (m_timersWait && (type == QEvent::Timer || type == QEvent::SockAct)) return holds();
    // InputMethod and Shortcut are no QInputEvents, so they are named here. A close is held back
    // only if the window system asks for it.
    if (!event->isInputEvent() && type != QEvent::InputMethod && type != QEvent::Shortcut &&
        !(type == QEvent::Close && event->spontaneous()))
        return false;
    // Qt hands a key to the QWindow before the widget, so both count as receivers. A Shortcut goes
    // to an object that may be neither.
    if (!holds() || (!receiver->isWidgetType() && !receiver->isWindowType() && type != QEvent::Shortcut)) return false;
    const auto* key = type == QEvent::KeyPress || type == QEvent::KeyRelease ? static_cast<QKeyEvent*>(event) : nullptr;
    const bool isTypedAhead =
        key && m_keys == Keys::WaitButEsc && event->spontaneous() && key->timestamp() <= typedAheadUntil;
    const bool isEscape = key && key->key() == Qt::Key_Escape && !isTypedAhead;
    // An Esc that is held down counts once.
    if (isEscape && type == QEvent::KeyPress && !key->isAutoRepeat()) ++escapeCount;
    if (TypedAhead::isKey(*event) && (m_keys == Keys::Wait || (m_keys == Keys::WaitButEsc && !isEscape)))
        TypedAhead::keys().keep(*event);
    if (m_keys == Keys::Dropped && type == QEvent::KeyPress && !isEscape && !isModifierKey(*key)) hasDropped = true;
    event->setAccepted(type != QEvent::Close);  // accepted, a key is no shortcut either
    return true;
}
