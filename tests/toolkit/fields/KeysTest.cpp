// Each press as X11 brings it, and what the windows take it for.
#include "toolkit/fields/Keys.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

namespace {

// The kinds exclude each other: each press is put to all the questions, and only the one of its
// kind may say yes. Backspace stands for the keys that get no from all of them, though it brings a
// control character as its text.
TEST(Keys, AreToldApart) {
    enum Kind { Text, Modifier, Command, Enter, Other };
    const auto altGr = Qt::GroupSwitchModifier, keypad = Qt::KeypadModifier;
    const struct {
        const char* what;
        int key;
        Qt::KeyboardModifiers modifiers;
        const char16_t* text;
        Kind kind;
        // What heldKeys() must return. The keypad and the AltGr group don't count as held, so
        // those presses keep the empty default.
        Qt::KeyboardModifiers held = {};
    } presses[] = {
        {"a Persian digit", 0x6F5, {}, u"۵", Text},
        {"a digit of the keypad", Qt::Key_5, keypad, u"5", Text},
        {"AltGr+Q", Qt::Key_At, altGr, u"@", Text},
        {"AltGr+Q, as Ctrl and Alt", Qt::Key_At, Qt::ControlModifier | Qt::AltModifier, u"@", Text,
         Qt::ControlModifier | Qt::AltModifier},
        {"the B of a scanner that writes Persian", 0x200C, Qt::ShiftModifier, u"\u200C", Text, Qt::ShiftModifier},
        {"AltGr alone", Qt::Key_AltGr, altGr, u"", Modifier},
        {"the keyboard's next language", 0, Qt::AltModifier, u"", Modifier, Qt::AltModifier},
        {"Ctrl+-, which has a text", Qt::Key_Minus, Qt::ControlModifier, u"-", Command, Qt::ControlModifier},
        {"Ctrl+S", Qt::Key_S, Qt::ControlModifier, u"\x13", Command, Qt::ControlModifier},
        {"the keypad's Enter", Qt::Key_Enter, keypad, u"\r", Enter},
        {"Backspace", Qt::Key_Backspace, {}, u"\b", Other},
    };
    for (const auto& each : presses) {
        const QKeyEvent key(QEvent::KeyPress, each.key, each.modifiers, QString::fromUtf16(each.text));
        EXPECT_EQ(typesText(key), each.kind == Text) << each.what;
        EXPECT_EQ(isModifierKey(key), each.kind == Modifier) << each.what;
        // A text alone doesn't make typing: Ctrl+- brings "-" and is still a command, while Ctrl
        // and Alt together with "@" are typing, because AltGr may arrive that way.
        EXPECT_EQ(mayStartCommand(key), each.kind == Command) << each.what;
        EXPECT_EQ(isNoTyping(key), each.kind == Command) << each.what;
        EXPECT_EQ(isPlainEnter(key), each.kind == Enter) << each.what;
        EXPECT_EQ(heldKeys(key), each.held) << each.what;
    }
}

}  // namespace
