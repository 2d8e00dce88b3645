// The number or letter in front of a menu's entry chooses it, whichever layout the keyboard has: the Persian one, which
// the program sets itself in Persian fields, types "۸" where the menu waits for "8".
#pragma once

class QEvent;
class QWidget;

// Whether the event was a key of another layout, which the menu then got as its own.
bool takeKeyOfOtherLayout(QWidget& menu, const QEvent& event);
