/*
 * Grabs the X keyboard for a tiny window of its own, provided that the answered window has the
 * focus. A thread then polls the focus and the mouse buttons over the same connection, and ends
 * the grab itself, even while the main thread is blocked. Assigning to m_grab stops and joins that
 * thread, so the old grab has ended when the assignment returns.
 */
#include "dialogs/keyboard/KeyboardKeeper.h"

#include <QWidget>

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <mutex>

namespace {

constexpr std::chrono::milliseconds pause(20), longestGrab(3000);

// Asks the server and waits for the reply, which the caller of xcb must free. A failed request
// gives XCB_NONE.
xcb_window_t owner(xcb_connection_t* desktop) {
    xcb_get_input_focus_reply_t* focus = xcb_get_input_focus_reply(desktop, xcb_get_input_focus(desktop), nullptr);
    const xcb_window_t window = focus ? focus->focus : XCB_NONE;
    free(focus);
    return window;
}

// The server gives each client a range of ids: a base, plus the bits of the mask. With base
// 0x2400000 and mask 0x1FFFFF, window 0x2400007 is ours, and 0x2600007 isn't.
bool isOurs(xcb_connection_t* desktop, xcb_window_t window) {
    const xcb_setup_t* setup = xcb_get_setup(desktop);
    return (window & ~setup->resource_id_mask) == setup->resource_id_base;
}

// Whoever clicks may have gone to another program, and types there.
bool isClicked(xcb_connection_t* desktop) {
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(desktop)).data->root;
    xcb_query_pointer_reply_t* pointer = xcb_query_pointer_reply(desktop, xcb_query_pointer(desktop, root), nullptr);
    const bool isPressed = pointer && (pointer->mask & (XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3));
    free(pointer);
    return isPressed;
}

// The mutex guards no data: the condition variable needs it, and is used because a stop request
// ends its wait at once, not after the pause.
void endGrab(const std::stop_token& stop, xcb_connection_t* desktop, xcb_window_t answered) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any sleep;
    const auto end = std::chrono::steady_clock::now() + longestGrab;
    while (!stop.stop_requested() && std::chrono::steady_clock::now() < end) {
        sleep.wait_for(lock, stop, pause, [] { return false; });
        // The answered window is ours too and may keep the focus until it closes, so it doesn't
        // count as the next one.
        if (const xcb_window_t now = owner(desktop); now != answered && isOurs(desktop, now)) break;
        if (isClicked(desktop)) break;
    }
    // Without the flush the request could stay in the buffer, and the keyboard would remain
    // grabbed.
    xcb_ungrab_keyboard(desktop, XCB_CURRENT_TIME);
    xcb_flush(desktop);
}

}  // namespace

KeyboardKeeper::KeyboardKeeper(xcb_connection_t* desktop)
    : m_desktop(desktop),
      m_root(xcb_setup_roots_iterator(xcb_get_setup(desktop)).data->root),
      m_window(xcb_generate_id(desktop)) {
    // The values must stand in the order of their mask bits: override-redirect, then the events.
    // Override-redirect keeps the window manager away from the window.
    const uint32_t values[] = {true, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE};
    xcb_create_window(desktop, XCB_COPY_FROM_PARENT, m_window, m_root, -1, -1, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
    // The server refuses a grab for a window that isn't mapped.
    xcb_map_window(desktop, m_window);
}

bool KeyboardKeeper::takeFrom(const QWidget& window) {
    const auto answered = xcb_window_t(window.winId());
    if (owner(m_desktop) != answered) return false;
    // The old thread must be finished before the new grab, or its ungrab would end the new one.
    letGo();
    xcb_grab_keyboard_reply_t* grab = xcb_grab_keyboard_reply(
        m_desktop,
        xcb_grab_keyboard(m_desktop, false, m_window, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
        nullptr);
    const bool isGrabbed = grab && grab->status == XCB_GRAB_STATUS_SUCCESS;
    free(grab);
    if (isGrabbed) m_grab = std::jthread(endGrab, m_desktop, answered);
    return isGrabbed;
}

// The X server refuses a window that isn't on the screen yet.
void KeyboardKeeper::offerTo(const QWidget& window) {
    const xcb_window_t now = owner(m_desktop);
    if (now != XCB_NONE && now != XCB_INPUT_FOCUS_POINTER_ROOT && now != m_root) return;
    // The checked request returns a refusal here, where it is freed, instead of putting it among
    // the events.
    free(xcb_request_check(m_desktop, xcb_set_input_focus_checked(m_desktop, XCB_INPUT_FOCUS_PARENT,
                                                                  xcb_window_t(window.winId()), XCB_CURRENT_TIME)));
}
