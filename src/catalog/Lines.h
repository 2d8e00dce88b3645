// Lines of a stored text. They end with CR LF, CR or LF, depending on the program that wrote them.
#pragma once

#include <QString>
#include <QStringList>

inline QStringList textLines(QString text) {
    text.replace(QStringLiteral("\r\n"), QStringLiteral("\r"));
    text.replace(u'\n', u'\r');
    return text.split(u'\r');
}
