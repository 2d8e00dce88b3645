// The one scanner for texts with names in brackets: statements, captions, templates. What a name stands for is the
// caller's business. A bracket that is never closed takes the rest of the text.
#pragma once

#include <QString>

struct Token {
    QChar open;         // the bracket it stood in
    QStringView name;   // without the brackets
    QStringView plain;  // the text between the token before and this one
};

// value(const Token&, const QString& resultSoFar) answers what stands in the token's place. Values are not read again.
template <class Value>
QString expand(QStringView text, QStringView brackets, Value&& value) {
    QString result;
    result.reserve(text.size() * 2);
    qsizetype copied = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar open = text[i];
        if (open != brackets[0] && (brackets.size() < 2 || open != brackets[1])) continue;
        const QChar close = open == QLatin1Char('{') ? QLatin1Char('}') : QLatin1Char(']');
        qsizetype end = text.indexOf(close, i + 1);
        if (end < 0) end = text.size();
        const QStringView plain = text.mid(copied, i - copied);
        result += plain;
        result += value(Token{open, text.mid(i + 1, end - i - 1), plain}, result);
        copied = end + 1;
        i = end;
    }
    if (copied < text.size()) result += text.mid(copied);
    return result;
}
