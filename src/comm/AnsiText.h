// Texts for devices that know one byte a letter: code page 1256, which has only the Arabic Yeh and Latin digits.
#pragma once

#include "toolkit/values/Texts.h"

#include <QStringEncoder>

inline QByteArray ansiText(const QString& text) {
    QByteArray bytes = QStringEncoder("windows-1256")(latinDigits(text).replace(u'ی', u'ي'));
    return bytes.replace('\x1a', '?');
}
