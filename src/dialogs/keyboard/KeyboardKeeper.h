// Keeps the keyboard while the program has no window that could, so that no key is lost or goes into another program.
// The desktop would give the keyboard to any window, so it is grabbed, as by an open menu. A thread of its own gives
// the keyboard back, since a program that is busy or hangs must not keep it from others.
#pragma once

#include <thread>

#include <xcb/xcb.h>

class QWidget;

class KeyboardKeeper {
public:
    explicit KeyboardKeeper(xcb_connection_t* desktop);

    // Takes the keyboard from a window, until another window of the program has it. False: `window` hasn't got the
    // keyboard, since the user works elsewhere.
    bool takeFrom(const QWidget& window);
    void letGo() { m_grab = {}; }         // called before the program ends
    void offerTo(const QWidget& window);  // gives the keyboard to a new window if no window manager does

    bool gets(const xcb_key_press_event_t& key) const { return key.event == m_window; }

private:
    xcb_connection_t* m_desktop;
    xcb_window_t m_root, m_window;
    std::jthread m_grab;
};
