#include "dialogs/OpeningKeys.h"

#include "dialogs/TypedAhead.h"
#include "dialogs/prompts/ErrorWindow.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QEvent>
#include <QPointer>
#include <QTimer>
#include <QWidget>
#include <QWindow>

#include <xcb/xcb.h>

#include <algorithm>
#include <vector>

namespace {

constexpr int focusPatienceMs = 3000, serverPatienceMs = 500;

int kindOf(const xcb_key_press_event_t& key) {
    return key.response_type & 0x7F;  // the highest bit tells that a program has sent it
}

xcb_connection_t* desktop() {
    const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

class OpeningKeys : public QObject, QAbstractNativeEventFilter {
public:
    explicit OpeningKeys(QObject* program);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;
    bool takesBack(const xcb_key_press_event_t& key);
    void sendOn();
    void letGo();

    QPointer<QWidget> m_opening;  // on show, and never had the keyboard yet
    std::vector<xcb_key_press_event_t> m_keys;
    int m_underWay = 0;  // sent through the server, which puts them behind what was typed in the meantime
    QTimer m_patience;
};

OpeningKeys::OpeningKeys(QObject* program) : QObject(program) {
    m_patience.setSingleShot(true);
    m_patience.callOnTimeout(this, [this] {
        m_underWay = 0;
        std::exchange(m_opening, nullptr) ? letGo() : sendOn();  // it may never get the keyboard
    });
    qApp->installEventFilter(this);
    qApp->installNativeEventFilter(this);
}

bool OpeningKeys::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Show && !event->spontaneous()) {
        auto* window = qobject_cast<QWidget*>(watched);
        if (window && window->isWindow() && window->isModal()) m_opening = window;
    } else if (watched == m_opening && (type == QEvent::WindowActivate || type == QEvent::Hide)) {
        m_opening = nullptr;
        type == QEvent::Hide || tellsUser(watched) ? letGo() : sendOn();
    }
    return false;
}

bool OpeningKeys::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
    if (type != "xcb_generic_event_t") return false;
    const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
    if (kindOf(key) != XCB_KEY_PRESS && kindOf(key) != XCB_KEY_RELEASE) return false;
    if (takesBack(key)) return false;
    if (m_opening == QApplication::activeWindow()) m_opening = nullptr;
    if (!m_opening && m_underWay == 0 && m_keys.empty()) return false;
    m_keys.push_back(key);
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
    for (xcb_key_press_event_t key : std::exchange(m_keys, {})) {
        key.response_type = uint8_t(kindOf(key));
        key.event = key.child = xcb_window_t(window->winId());
        xcb_send_event(desktop(), false, key.event, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&key));
        ++m_underWay;
    }
    xcb_flush(desktop());
    m_patience.start(serverPatienceMs);
}

void OpeningKeys::letGo() {
    const bool hasPresses = std::ranges::any_of(m_keys, [](const auto& key) { return kindOf(key) == XCB_KEY_PRESS; });
    m_keys.clear();
    m_patience.stop();
    if (hasPresses) TypedAhead::tellGone();
}

}  // namespace

void keepKeysForOpeningWindows() {
    static QPointer<OpeningKeys> keys;
    if (!keys && desktop()) keys = new OpeningKeys(qApp);
}
