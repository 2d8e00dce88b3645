// Names in brackets in texts that people read: captions, templates, parameters. Statements go through SqlTokens.h.
// What a name stands for is the caller's business. A bracket that is never closed takes the rest of the text.
#pragma once

#include <QString>

#include <algorithm>

struct Token {
    QChar open;        // the bracket it stood in
    QStringView name;  // without the brackets
};

// value(const Token&) answers what stands in the token's place. Values are not read again.
template <class Value>
QString expand(QStringView text, QStringView brackets, Value&& value) {
    const auto nextBracket = [&](qsizetype from) {
        qsizetype next = text.size();
        for (const QChar bracket : brackets) {
            const qsizetype found = text.left(next).indexOf(bracket, from);
            if (found >= 0) next = found;
        }
        return next;
    };
    QString result;
    result.reserve(text.size() * 2);
    qsizetype copied = 0;
    for (qsizetype open = nextBracket(0); open < text.size(); open = nextBracket(copied)) {
        result += text.mid(copied, open - copied);
        qsizetype close = text.indexOf(text[open] == u'{' ? u'}' : u']', open + 1);
        if (close < 0) close = text.size();
        result += value(Token{text[open], text.mid(open + 1, close - open - 1)});
        copied = std::min(close + 1, text.size());
    }
    return result += text.mid(copied);
}
