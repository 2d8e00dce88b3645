#include "dialogs/KeyLetters.h"

#include <QKeyEvent>

int latinKey(const QKeyEvent& event) {
    // Letters of the Persian standard keyboard in the places of the Latin ones, row by row.
    static const QString persian = QStringLiteral("ضصثقفغعهخحشسیبلاتنمظطزرذدپ");
    static const QString latin = QStringLiteral("QWERTYUIOPASDFGHJKLZXCVBNM");
    const QString text = event.text();
    const qsizetype place = text.size() == 1 ? persian.indexOf(text[0]) : -1;
    return place < 0 ? event.key() : latin[place].unicode();
}
