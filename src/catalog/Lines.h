// Lines of a stored text. It may end them with CR LF, CR or LF, depending on who wrote it.
#pragma once

#include <QString>
#include <QStringList>

inline QStringList textLines(QString text) {
    text.replace(QStringLiteral("\r\n"), QStringLiteral("\r"));
    text.replace(u'\n', u'\r');
    return text.split(u'\r');
}
