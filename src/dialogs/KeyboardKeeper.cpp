#include "dialogs/KeyboardKeeper.h"

#include <QWidget>

#include <cstdlib>

bool KeyboardKeeper::takeFrom(const QWidget& window) {
    if (!isWith(xcb_window_t(window.winId()))) return false;
    if (m_window == XCB_NONE) {
        m_window = xcb_generate_id(m_desktop);
        const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(m_desktop)).data->root;
        const uint32_t values[] = {true, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE};
        xcb_create_window(m_desktop, XCB_COPY_FROM_PARENT, m_window, root, -1, -1, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
        xcb_map_window(m_desktop, m_window);
    }
    pass(m_window);
    return true;
}

void KeyboardKeeper::giveTo(const QWidget& window) {
    if (m_window != XCB_NONE && isWith(m_window)) pass(xcb_window_t(window.winId()));
}

bool KeyboardKeeper::isWith(xcb_window_t window) const {
    xcb_get_input_focus_reply_t* focus = xcb_get_input_focus_reply(m_desktop, xcb_get_input_focus(m_desktop), nullptr);
    const bool isSo = focus && focus->focus == window;
    free(focus);
    return isSo;
}

// The X server refuses a window that isn't on the screen yet.
void KeyboardKeeper::pass(xcb_window_t window) {
    free(xcb_request_check(
        m_desktop, xcb_set_input_focus_checked(m_desktop, XCB_INPUT_FOCUS_POINTER_ROOT, window, XCB_CURRENT_TIME)));
}
