// What kind of key was pressed: one answer for all windows.
#pragma once

#include <Qt>

class QKeyEvent;

Qt::KeyboardModifiers heldKeys(const QKeyEvent& key);  // Shift, Ctrl, Alt; the keypad's own mark isn't one
bool isModifierKey(const QKeyEvent& key);              // a mere Ctrl or Shift: another key follows

bool isEnterKey(int key);                 // either of the two
bool isEnter(const QKeyEvent& key);       // without Ctrl, which saves
bool isPlainEnter(const QKeyEvent& key);  // with nothing held
bool endsEntry(const QKeyEvent& key);     // Enter or Tab

bool typesText(const QKeyEvent& key);    // also with AltGr, which comes as Ctrl and Alt
bool typesLetter(const QKeyEvent& key);  // the same without the space bar, which also ticks and presses buttons

// Three kinds of command:
bool IsCommandKey(int key, Qt::KeyboardModifiers modifiers);  // menu entries of a window may be bound to it
bool mayStartCommand(const QKeyEvent& key);  // a shortcut: what stands half typed in a cell is completed before it
bool isNoTyping(const QKeyEvent& key);       // whoever presses it doesn't type on, as with text, Enter and arrows
