#include "dialogs/OpeningKeys.h"

#include "dialogs/MessageWindow.h"
#include "dialogs/TypedAhead.h"

#include <QApplication>
#include <QEvent>
#include <QWindow>

#include <xcb/xcb.h>

#include <algorithm>

namespace {

constexpr int focusPatienceMs = 3000, serverPatienceMs = 500;

int kindOf(const xcb_key_press_event_t& key) {
    return key.response_type & 0x7F;  // the highest bit tells that a program has sent it
}

xcb_connection_t* desktop() {
    const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

}  // namespace

OpeningKeys::OpeningKeys() {
    m_patience.setSingleShot(true);
    m_patience.callOnTimeout(this, [this] {
        m_underWay = 0;
        m_opening ? letGo() : sendOn();
    });
    if (!desktop()) return;
    qApp->installEventFilter(this);
    qApp->installNativeEventFilter(this);
}

OpeningKeys::~OpeningKeys() {
    qApp->removeNativeEventFilter(this);
}

bool OpeningKeys::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Show && !event->spontaneous()) {
        auto* window = qobject_cast<QWidget*>(watched);
        if (window && window->isWindow() && window->isModal()) m_opening = window;
    } else if (watched == m_opening && (type == QEvent::WindowActivate || type == QEvent::Hide)) {
        m_opening = nullptr;
        type == QEvent::Hide || dynamic_cast<MessageWindow*>(watched) ? letGo() : sendOn();
    }
    return false;
}

bool OpeningKeys::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
    if (type != "xcb_generic_event_t") return false;
    const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
    if (kindOf(key) != XCB_KEY_PRESS && kindOf(key) != XCB_KEY_RELEASE) return false;
    if (takesBack(key)) return false;
    if (!m_opening && m_underWay == 0 && m_keys.empty()) return false;
    m_keys.push_back(std::make_shared<xcb_key_press_event_t>(key));
    if (!m_patience.isActive()) m_patience.start(focusPatienceMs);
    return true;
}

// One of ours names its window twice. The last one lets those follow that stood in line behind them.
bool OpeningKeys::takesBack(const xcb_key_press_event_t& key) {
    if (m_underWay == 0 || !(key.response_type & 0x80) || key.child != key.event) return false;
    if (--m_underWay == 0)
        QMetaObject::invokeMethod(
            this, [this] { sendOn(); }, Qt::QueuedConnection);
    return true;
}

void OpeningKeys::sendOn() {
    if (m_opening || m_underWay > 0) return;
    m_patience.stop();
    const QWindow* window = QGuiApplication::focusWindow();
    if (m_keys.empty()) return;
    if (!window) return letGo();
    for (const auto& kept : std::exchange(m_keys, {})) {
        xcb_key_press_event_t key = *kept;
        key.response_type = uint8_t(kindOf(key));
        key.event = key.child = xcb_window_t(window->winId());
        xcb_send_event(desktop(), false, key.event, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&key));
        ++m_underWay;
    }
    xcb_flush(desktop());
    m_patience.start(serverPatienceMs);
}

void OpeningKeys::letGo() {
    const bool hasPresses = std::ranges::any_of(m_keys, [](const auto& key) { return kindOf(*key) == XCB_KEY_PRESS; });
    m_keys.clear();
    m_patience.stop();
    if (hasPresses) TypedAhead::tellGone();
}
