// Values inside statement texts: nothing typed by a user ever becomes SQL.
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include "sqlserver/Server.h"

#include <stdexcept>

SqlValue::SqlValue(double value) : m_text(numberText(value)) {}

QString sqlNumber(QStringView text) {
    const QString number = StripSeparators(text).trimmed();
    if (number.isEmpty() || number == u".") return QStringLiteral("0");  // a field takes the point before any digit
    return Amount::parse(number) ? number : sqlserver::literal(number);
}

QString sqlText(QAnyStringView text, std::initializer_list<SqlValue> values) {
    const QString source = text.toString();
    const auto* value = values.begin();
    QString result;
    for (qsizetype i = 0; i < source.size(); ++i) {
        if (source[i] != u'%') {
            result += source[i];
            continue;
        }
        const QChar kind = ++i < source.size() ? source[i] : QChar();
        if (kind == u'%') {
            result += kind;
            continue;
        }
        if (value == values.end()) throw std::logic_error("statement text with more places than values");
        const QString& content = (value++)->text();
        switch (kind.unicode()) {
            case u's':
                result += sqlserver::literal(content);
                break;
            case u'u':
                result += sqlserver::unicodeLiteral(content);
                break;
            case u'i':
                result += sqlserver::identifier(content);
                break;
            case u'c':
                result += content;
                break;
            case u'n':
                if (result.endsWith(u'-')) result += u' ';  // "a-" and "-5" would begin a comment
                result += sqlNumber(content);
                break;
            default:
                throw std::logic_error("unknown place in a statement text");
        }
    }
    if (value != values.end()) throw std::logic_error("statement text with fewer places than values");
    return result;
}
