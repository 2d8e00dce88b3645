/*
 * Gives the upper-case Latin character if conversion changes a one-character text, and otherwise
 * the event's own key code.
 */
#include "dialogs/keyboard/KeyLetters.h"

#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/values/Texts.h"

#include <QKeyEvent>

int latinKey(const QKeyEvent& event) {
    const QString text = event.text(), latin = latinKeys(latinDigits(text));
    return text.size() == 1 && latin != text ? latin[0].toUpper().unicode() : event.key();
}
