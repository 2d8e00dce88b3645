#include "dialogs/keyboard/OpeningKeys.h"

#include "dialogs/keyboard/KeyboardKeeper.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "toolkit/fields/KeyboardLayout.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QEvent>
#include <QPointer>
#include <QTimer>
#include <QWidget>
#include <QWindow>

#include <xcb/xcb.h>

#include <algorithm>
#include <deque>

namespace {

constexpr int tickMs = 100, patientTicks = 30;  // counted in ticks, since a busy program doesn't wait

int kindOf(const xcb_key_press_event_t& key) {
    return key.response_type & 0x7F;  // the highest bit tells that a program has sent it
}

constexpr int groupPlace = 13, groupBits = 3 << groupPlace;  // the keyboard's layout, in the state of a key

unsigned long newestKey = 0;

struct WaitingKey {
    xcb_key_press_event_t event;
    uint32_t request;  // last request of the program that the X server had done before the key
};

// State of a key with its keyboard layout. A key that was pressed before the program changed the layout gets the new
// layout, which is that of the field that it reaches. Later keys keep the user's layout.
uint16_t stateOf(const WaitingKey& key) {
    const LayoutChange& change = lastLayoutChange();
    const bool isOlder = change.request != 0 && int32_t(key.request - change.request) < 0;
    return isOlder ? uint16_t((key.event.state & ~groupBits) | change.group << groupPlace) : key.event.state;
}

xcb_connection_t* desktop() {
    const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

// Queue that gives keys to Qt one by one. Qt would read all keys that have come, and hand them to the window to which
// each was sent, though the first key may open a window that the others are meant for.
class OpeningKeys : public QObject, QAbstractNativeEventFilter {
public:
    explicit OpeningKeys(QObject* program);

    void keepForNextWindow(const QWidget& answered);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;
    bool isNext(const QWidget& window) const;
    bool comesBack(const xcb_key_press_event_t& key);
    bool isFor(xcb_window_t sentTo) const;
    static bool isOnShow(xcb_window_t sentTo);
    void handToQt();
    const QWindow* window() const;
    void sendOn();
    void waitForWindow();
    void letGo();

    KeyboardKeeper m_keeper{desktop()};
    bool m_isBetween = false;     // one window was answered, the next isn't on show yet
    QPointer<QWidget> m_opening;  // window on show that hasn't had the keyboard yet
    QPointer<QWindow> m_last;     // this program's last window with the keyboard
    std::deque<WaitingKey> m_keys;
    enum class First { Waits, IsSent, IsWithQt } m_first = First::Waits;
    QTimer m_patience;
    int m_ticks = 0;
};

OpeningKeys::OpeningKeys(QObject* program) : QObject(program) {
    m_patience.setInterval(tickMs);
    m_patience.callOnTimeout(this, [this] {
        if (m_opening) m_keeper.offerTo(*m_opening);
        if (++m_ticks < patientTicks) return;
        m_first = First::Waits;
        const bool isMissing = m_opening || m_isBetween || !window();
        m_opening = nullptr;
        m_isBetween = false;
        isMissing ? letGo() : sendOn();
    });
    connect(qApp, &QGuiApplication::focusWindowChanged, this, [this](QWindow* window) {
        if (!window) return;
        m_last = window;
        const bool isActivated =
            !QApplication::activePopupWidget();  // a menu on top gets the keys without being the active window
        if (!isActivated && m_opening && m_opening->windowHandle() == window) m_opening = nullptr;
    });
    connect(qApp, &QCoreApplication::aboutToQuit, this, [this] { m_keeper.letGo(); });
    // Queued, so that the field has its keyboard layout before the keys come.
    connect(qApp, &QGuiApplication::focusWindowChanged, this, &OpeningKeys::sendOn, Qt::QueuedConnection);
    qApp->installEventFilter(this);
    qApp->installNativeEventFilter(this);
}

bool OpeningKeys::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Show && !event->spontaneous()) {
        auto* window = qobject_cast<QWidget*>(watched);
        if (window && window->isWindow() && (window->isModal() || isNext(*window))) {
            m_opening = window;
            m_isBetween = false;
        }
    } else if (watched == m_opening && (type == QEvent::WindowActivate || type == QEvent::Hide)) {
        m_opening = nullptr;
        if (type == QEvent::Hide || tellsUser(watched)) letGo();
    }
    return false;
}

bool OpeningKeys::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
    if (type != "xcb_generic_event_t") return false;
    const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
    if (kindOf(key) != XCB_KEY_PRESS && kindOf(key) != XCB_KEY_RELEASE) return false;
    const bool isBack = comesBack(key);
    if (!isBack) newestKey = key.time;
    if (m_opening == QApplication::activeWindow()) m_opening = nullptr;
    if (isBack && !isFor(key.event)) {
        m_keys.push_front({key, static_cast<const xcb_generic_event_t*>(message)->full_sequence});
        m_first = First::Waits;
        QMetaObject::invokeMethod(this, &OpeningKeys::sendOn, Qt::QueuedConnection);
        return true;
    }
    const bool isHeld = m_opening || m_isBetween || m_first != First::Waits || !m_keys.empty();
    const bool isLate = m_keeper.gets(key) || !isOnShow(key.event);  // the next window has the keyboard now
    if (isBack || (!isHeld && !isLate)) return handToQt(), false;
    m_keys.push_back({key, static_cast<const xcb_generic_event_t*>(message)->full_sequence});
    if (!m_patience.isActive()) waitForWindow();
    if (isLate) QMetaObject::invokeMethod(this, &OpeningKeys::sendOn, Qt::QueuedConnection);
    return true;
}

void OpeningKeys::keepForNextWindow(const QWidget& answered) {
    if (!m_keeper.takeFrom(answered)) return;
    m_isBetween = true;
    waitForWindow();
}

bool OpeningKeys::isNext(const QWidget& window) const {
    return m_isBetween && (window.windowType() == Qt::Window || window.windowType() == Qt::Dialog);
}

// True: this program has sent the key itself, and marked it by naming the window twice.
bool OpeningKeys::comesBack(const xcb_key_press_event_t& key) {
    return m_first == First::IsSent && (key.response_type & 0x80) && key.child == key.event;
}

// True: the key's window still has the keyboard. While the key was on its way, another key may have closed that window,
// or opened a window above it.
bool OpeningKeys::isFor(xcb_window_t sentTo) const {
    const QWindow* now = window();
    return !m_opening && !m_isBetween && now && now->winId() == sentTo;
}

// True: the key's window is still on show. It may have closed after an answer by a click, or by a letter that had to
// stay alone.
bool OpeningKeys::isOnShow(xcb_window_t sentTo) {
    return std::ranges::any_of(QGuiApplication::allWindows(),
                               [&](const QWindow* window) { return window->isVisible() && window->winId() == sentTo; });
}

// Leaves the present key to Qt. The next key is sent when all that this key sets off is done, or waits for the user in
// a new window.
void OpeningKeys::handToQt() {
    m_first = First::IsWithQt;
    QMetaObject::invokeMethod(
        this,
        [this] {
            m_first = First::Waits;
            sendOn();
        },
        Qt::QueuedConnection);
}

// Window that gets the keys. If the user has gone to another program, keys that he typed before still belong to this
// program's last window.
const QWindow* OpeningKeys::window() const {
    if (const QWindow* focused = QGuiApplication::focusWindow(); focused && focused->isVisible()) return focused;
    return m_last && m_last->isVisible() ? m_last : nullptr;
}

void OpeningKeys::sendOn() {
    if (m_keys.empty() && !m_opening && !m_isBetween) return m_patience.stop();
    const QWindow* target = window();
    if (m_opening || m_isBetween || m_first != First::Waits || !target) return;
    xcb_key_press_event_t key = m_keys.front().event;
    key.state = stateOf(m_keys.front());
    m_keys.pop_front();
    key.response_type = uint8_t(kindOf(key));
    key.event = key.child = xcb_window_t(target->winId());
    xcb_send_event(desktop(), false, key.event, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&key));
    xcb_flush(desktop());
    m_first = First::IsSent;
    waitForWindow();
}

void OpeningKeys::waitForWindow() {
    m_ticks = 0;
    m_patience.start();
}

void OpeningKeys::letGo() {
    const bool hasPresses =
        std::ranges::any_of(m_keys, [](const auto& key) { return kindOf(key.event) == XCB_KEY_PRESS; });
    m_keys.clear();
    m_patience.stop();
    if (hasPresses) TypedAhead::tellGone();
}

QPointer<OpeningKeys> openingKeys;

}  // namespace

void keepKeysForOpeningWindows() {
    if (!openingKeys && desktop()) openingKeys = new OpeningKeys(qApp);
}

void keepKeysForNextWindow(const QWidget& answered) {
    if (openingKeys) openingKeys->keepForNextWindow(answered);
}

unsigned long newestKeyTime() {
    return newestKey;
}
