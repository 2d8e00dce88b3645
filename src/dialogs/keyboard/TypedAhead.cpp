#include "dialogs/keyboard/TypedAhead.h"

#include "dialogs/keyboard/InputHold.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "session/Services.h"
#include "toolkit/fields/PressedAt.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>

namespace {

constexpr Phrase gone{u"کلیدهایی که هنگام انتظار زدید به پنجره‌ای نرسید.",
                      u"The keys that you pressed while waiting reached no window.",
                      u"لم تصل المفاتيح التي ضغطتها أثناء الانتظار إلى أي نافذة."};

// Window that has the keyboard. Null while a new window waits for it, since the blocked opener would swallow the keys.
QWindow* windowWithKeyboard() {
    QWindow* focused = QGuiApplication::focusWindow();
    const QWidget *modal = QApplication::activeModalWidget(), *active = QApplication::activeWindow();
    const bool isBlocked = modal && modal != active && !modal->isAncestorOf(active);
    return isBlocked && !QApplication::activePopupWidget() ? nullptr : focused;
}

}  // namespace

TypedAhead& TypedAhead::keys() {
    static QPointer<TypedAhead> all;
    if (!all) all = new TypedAhead;
    return *all;
}

TypedAhead::TypedAhead() : QObject(qApp) {
    qApp->installEventFilter(this);
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, [this] {
        if (std::exchange(m_givesUp, false)) m_escape.start();  // the old rows may have taken long to come back
        if (m_events.empty() || InputHold::isAny() || std::exchange(m_isDue, true)) return;
        m_withoutWindow.start();  // not before: the work behind which the window opens may go on for long
        QMetaObject::invokeMethod(this, [this] { handOn(); }, Qt::QueuedConnection);
    });
}

bool TypedAhead::isKey(const QEvent& event) {
    return event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease ||
           event.type() == QEvent::InputMethod;
}

void TypedAhead::keep(const QEvent& event) {
    m_events.emplace_back(event.clone());
}

void TypedAhead::drop() {
    m_escape.start();
    m_givesUp = true;
    letGo();
}

void TypedAhead::letGo() {
    const bool hasPresses =
        std::ranges::any_of(m_events, [](const auto& event) { return event->type() != QEvent::KeyRelease; });
    m_events.clear();
    if (hasPresses) tellGone();
}

void TypedAhead::tellGone() {
    ShowAlertErr(gone);
}

// Hands on a single key, so that all that it sets off comes before the next key.
void TypedAhead::handOn() {
    m_isDue = false;
    if (m_events.empty() || InputHold::isAny()) return;
    QWindow* window = windowWithKeyboard();
    if (!window) {
        if (m_withoutWindow.elapsed() > focusPatienceMs) return letGo();
        m_isDue = true;
        return QTimer::singleShot(20, this, [this] { handOn(); });
    }
    if (tellsUser(QApplication::activeWindow())) return letGo();
    const std::unique_ptr<QEvent> event = std::move(m_events.front());
    m_events.pop_front();
    QObject* receiver = event->type() == QEvent::InputMethod ? QGuiApplication::focusObject() : window;
    if (receiver) QCoreApplication::sendEvent(receiver, event.get());
}

bool TypedAhead::isSpentEscape(const QEvent& event) {
    if (event.type() != QEvent::KeyPress || !m_escape.isValid()) return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    if (key.key() != Qt::Key_Escape) {
        if (!m_givesUp) m_escape.invalidate();  // the user has typed on: the next Esc is a new one
        return false;
    }
    const qint64 late = millisecondsNow() - pressedAt(key);
    if (!m_givesUp && m_escape.elapsed() - late > QApplication::doubleClickInterval()) return false;
    m_escape.start();
    return true;
}

bool TypedAhead::eventFilter(QObject*, QEvent* event) {
    if (InputHold::isAny()) return false;
    if (isSpentEscape(*event)) return true;
    if (m_events.empty() || !event->spontaneous()) return false;
    if (event->type() == QEvent::ShortcutOverride) return event->accept(), true;
    if (!isKey(*event)) return false;
    keep(*event);
    return true;
}
