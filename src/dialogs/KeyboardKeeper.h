// A window of one dot that nobody sees. It has the keyboard while the program has no other window that could, so that
// no key goes nowhere, or into another program.
#pragma once

#include <xcb/xcb.h>

class QWidget;

class KeyboardKeeper {
public:
    explicit KeyboardKeeper(xcb_connection_t* desktop) : m_desktop(desktop) {}

    bool takeFrom(const QWidget& window);  // false: it hasn't got the keyboard, the user works elsewhere
    void giveTo(const QWidget& window);    // unless the user has gone elsewhere

private:
    bool isWith(xcb_window_t window) const;
    void pass(xcb_window_t window);

    xcb_connection_t* m_desktop;
    xcb_window_t m_window = XCB_NONE;
};
