/*
 * Sorts key events into kinds by key code, modifiers and the text they write, and sends finished
 * letters on as a key press. The tests build on each other: typesText() and isModifierKey() decide
 * much of what counts as a command or as an end of typing. AltGr and the keypad's mark are kept
 * out, so that they don't make a typed character look like a command.
 */
#include "toolkit/fields/Keys.h"

#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QWidget>

namespace {

bool isBetween(int first, int key, int last) {
    return key >= first && key <= last;
}

// The keypad's mark, and AltGr under X11.
constexpr Qt::KeyboardModifiers noneHeld = Qt::KeypadModifier | Qt::GroupSwitchModifier;

// Ctrl or Alt alone; both together are AltGr.
bool holdsCommand(const QKeyEvent& key) {
    return key.modifiers().testFlag(Qt::ControlModifier) != key.modifiers().testFlag(Qt::AltModifier);
}

}  // namespace

Qt::KeyboardModifiers heldKeys(const QKeyEvent& key) {
    return key.modifiers() & ~noneHeld;
}

bool isModifierKey(const QKeyEvent& key) {
    const bool changesLayout = key.key() == 0 && key.text().isEmpty();
    // Shift to ScrollLock lie in a row, with Ctrl, Meta and Alt among them; AltGr has a code far
    // off.
    return changesLayout || isBetween(Qt::Key_Shift, key.key(), Qt::Key_ScrollLock) || key.key() == Qt::Key_AltGr;
}

bool isEnterKey(int key) {
    return key == Qt::Key_Return || key == Qt::Key_Enter;
}

bool isEnter(const QKeyEvent& key) {
    return isEnterKey(key.key()) && !(key.modifiers() & Qt::ControlModifier);
}

bool isPlainEnter(const QKeyEvent& key) {
    return isEnterKey(key.key()) && !heldKeys(key);
}

bool endsEntry(const QKeyEvent& key) {
    return isEnterKey(key.key()) || key.key() == Qt::Key_Tab;
}

bool typesText(const QKeyEvent& key) {
    const QChar first = key.text().isEmpty() ? QChar() : key.text()[0];
    return !holdsCommand(key) && (first.isPrint() || first.isSurrogate() || first.category() == QChar::Other_Format);
}

bool typesLetter(const QKeyEvent& key) {
    return typesText(key) && !key.text()[0].isSpace();
}

bool IsCommandKey(int key, Qt::KeyboardModifiers modifiers) {
    // Home to PageDown includes the four arrows.
    return modifiers & ~noneHeld || isEnterKey(key) || key == Qt::Key_Escape || key == Qt::Key_Insert ||
           isBetween(Qt::Key_Home, key, Qt::Key_PageDown) || isBetween(Qt::Key_F1, key, Qt::Key_F12);
}

QChar heldDigit(const QKeyEvent& key) {
    // Codes from Key_Escape on are no characters. Cut to 16 bits, F1 (0x01000030) would pass for
    // "0".
    const QChar digit = key.key() < Qt::Key_Escape ? latinDigit(QChar(key.key())) : QChar();
    return heldKeys(key) == Qt::ControlModifier && isLatinDigit(digit) ? digit : QChar();
}

bool mayStartCommand(const QKeyEvent& key) {
    return isBetween(Qt::Key_F3, key.key(), Qt::Key_F35) || key.key() == Qt::Key_Insert ||
           (key.modifiers() & Qt::ControlModifier && !isModifierKey(key) && !typesText(key) && heldDigit(key).isNull());
}

bool isNoTyping(const QKeyEvent& key) {
    if (isModifierKey(key)) return false;
    const bool goesOn = endsEntry(key) || key.key() == Qt::Key_Backtab || key.key() == Qt::Key_Backspace ||
                        isBetween(Qt::Key_Left, key.key(), Qt::Key_Down);
    // A held Ctrl or Alt outweighs goesOn: Left goes on typing, Ctrl+Left doesn't.
    return holdsCommand(key) || (!goesOn && !typesText(key));
}

void pressLetters(QWidget& widget, const QString& letters) {
    if (letters.isEmpty()) return;
    QKeyEvent press(QEvent::KeyPress, letters.front().toUpper().unicode(), Qt::NoModifier, letters);
    // Handled before sendEvent() returns, so the event may live on the stack.
    QCoreApplication::sendEvent(&widget, &press);
}
