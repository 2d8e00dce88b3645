// Has the keyboard while the program has no window that could, so that no key goes nowhere, or into another program.
// Where it goes then is up to the desktop, so it is grabbed, as by an open menu. A thread of its own gives it back,
// since a program that is busy, or hangs, must not keep it from the others.
#pragma once

#include <thread>

#include <xcb/xcb.h>

class QWidget;

class KeyboardKeeper {
public:
    explicit KeyboardKeeper(xcb_connection_t* desktop);

    // Until another window of the program has it. False: this one hasn't got it, the user works elsewhere.
    bool takeFrom(const QWidget& window);
    void letGo() { m_grab = {}; }         // before the program ends
    void offerTo(const QWidget& window);  // where no window manager gives it to a new window

    bool gets(const xcb_key_press_event_t& key) const { return key.event == m_window; }

private:
    xcb_connection_t* m_desktop;
    xcb_window_t m_root, m_window;
    std::jthread m_grab;
};
