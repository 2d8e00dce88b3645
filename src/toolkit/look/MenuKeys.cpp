/*
 * Gives a menu a second chance at a typed letter or digit that is no entry's own access key. Both
 * sides are reduced to their Latin key, and the first entry that matches has its key sent to the
 * menu as a new press.
 */
#include "toolkit/look/MenuKeys.h"

#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/values/Texts.h"

#include <QAction>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QWidget>

namespace {

QChar accessKey(const QAction& action) {
    const QKeySequence keys = QKeySequence::mnemonic(action.text());
    return keys.isEmpty() ? QChar() : QChar(char16_t(keys[0].key()));
}

QString keyOf(QChar letter) {
    return latinKeys(QString(latinDigit(letter))).toUpper();
}

}  // namespace

bool takeKeyOfOtherLayout(QWidget& menu, const QEvent& event) {
    if (event.type() != QEvent::KeyPress) return false;
    const auto& typed = static_cast<const QKeyEvent&>(event);
    if (typed.text().size() != 1 || !typed.text()[0].isLetterOrNumber()) return false;
    const QChar letter = typed.text()[0].toUpper();
    QChar meant;
    for (const QAction* action : menu.actions()) {
        const QChar key = accessKey(*action);
        // An entry's own key wins even over an earlier match, and ends the resent press here if it
        // comes back.
        if (key == letter) return false;
        if (!key.isNull() && meant.isNull() && keyOf(key) == keyOf(letter)) meant = key;
    }
    if (meant.isNull()) return false;
    QKeyEvent press(QEvent::KeyPress, meant.unicode(), typed.modifiers(), QString(meant));
    QCoreApplication::sendEvent(&menu, &press);
    return true;
}
