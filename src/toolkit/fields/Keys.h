// Tells kinds of keys apart, alike for all windows.
#pragma once

#include <Qt>

class QChar;
class QKeyEvent;
class QString;
class QWidget;

Qt::KeyboardModifiers heldKeys(const QKeyEvent& key);  // Shift, Ctrl, Alt; neither AltGr nor the keypad's own mark
bool isModifierKey(const QKeyEvent& key);  // a mere Ctrl or Shift, or the keyboard's next language: another key follows

bool isEnterKey(int key);                 // either of the two
bool isEnter(const QKeyEvent& key);       // without Ctrl, which saves
bool isPlainEnter(const QKeyEvent& key);  // with nothing held
bool endsEntry(const QKeyEvent& key);     // Enter or Tab

// Also with AltGr, which may come as Ctrl and Alt, and the invisible joiners that Persian words need: a scanner's "B"
// is one, too.
bool typesText(const QKeyEvent& key);
bool typesLetter(const QKeyEvent& key);  // typesText() without the space bar, which also ticks and presses buttons

// A digit that counts though Ctrl is held: one hand still holds the Ctrl of Ctrl+S when the other types the next
// code, or presses it before the last digit of an amount. No window binds a command to it. Null for other keys.
QChar heldDigit(const QKeyEvent& key);

// Three kinds of command:
bool IsCommandKey(int key, Qt::KeyboardModifiers modifiers);  // menu entries of a window may be bound to it
bool mayStartCommand(const QKeyEvent& key);  // a shortcut: what stands half typed in a cell is completed before it
bool isNoTyping(const QKeyEvent& key);       // whoever presses it doesn't type on, as with text, Enter and arrows

// Finished letters of an input method go the way of a key: the window is asked first whose they are. Lam with Alef, one
// key of Arabic keyboards, come so, and on some desktops all that is typed.
void pressLetters(QWidget& widget, const QString& letters);
