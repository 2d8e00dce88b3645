// Values inside statement texts: nothing typed by a user ever becomes SQL.
#include "toolkit/query/SqlParts.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include "session/Texts.h"
#include "sqlserver/Error.h"
#include "sqlserver/Server.h"
#include "sqlserver/language/Lexer.h"

namespace {

// U+2066 and U+2069 enclose the quoted SQL in the right-to-left languages, so that it keeps its
// own left-to-right order.
constexpr Phrase foreignStatement{
    u"در این متن دستور دیگری آغاز می‌شود، و اجرا نشد:\n\u2066%1\u2069",
    u"Another statement begins in this text, so nothing was run:\n%1",
    u"يبدأ في هذا النص أمر آخر، فلم ينفذ:\n\u2066%1\u2069"};

// Words that no column can have as its name without brackets.
constexpr QStringView openings[] = {
    u"alter",    u"backup", u"begin",      u"bulk",     u"commit",  u"create",    u"dbcc",        u"declare",
    u"delete",   u"deny",   u"drop",       u"exec",     u"execute", u"goto",      u"grant",       u"if",
    u"insert",   u"into",   u"kill",       u"merge",    u"print",   u"raiserror", u"reconfigure", u"restore",
    u"return",   u"revert", u"revoke",     u"rollback", u"save",    u"set",       u"setuser",     u"shutdown",
    u"truncate", u"update", u"updatetext", u"use",      u"waitfor", u"while",     u"writetext"};

// The following token matters only for "enable" and "disable": alone they may be names, and only
// "trigger" behind them makes a statement.
bool opensStatement(const sqlserver::Token& token, const sqlserver::Token& next) {
    if (token.kind == sqlserver::TokenKind::BatchEnd || token.isSymbol(u";")) return true;
    if (token.kind != sqlserver::TokenKind::Name) return false;
    const bool switchesTrigger = (token.is(u"enable") || token.is(u"disable")) && next.is(u"trigger");
    return switchesTrigger || std::ranges::any_of(openings, [&](QStringView word) { return token.is(word); });
}

// Behind "--" the rest of the line around it would be lost.
bool endsInRemark(const QString& text, size_t tokens) {
    // The added x tells whether a remark is still open at the end. Behind "a = 1" it is one more
    // token, so the counts differ; behind "a = 1 --b" it belongs to the remark and the count stays
    // the same. A "--" inside a closed quote doesn't mislead this test.
    sqlserver::Literals literals;
    return text.contains(QLatin1String("--")) && sqlserver::tokensOf(QString(text + " x"), literals).size() == tokens;
}

}  // namespace

bool beginsStatement(const QString& text) {
    try {
        sqlserver::Literals literals;
        const std::vector<sqlserver::Token> tokens = sqlserver::tokensOf(text, literals);
        // The last token is only looked at as the follower of the one before it.
        for (size_t index = 0; index + 1 < tokens.size(); ++index)
            if (opensStatement(tokens[index], tokens[index + 1])) return true;
        return endsInRemark(text, tokens.size());
    } catch (const sqlserver::Error&) {  // a quote or remark that never ends
        return true;
    }
}

SqlValue::SqlValue(double value) : m_text(numberText(value)) {}

// An empty field counts as 0. What can't be parsed as an amount goes in as a literal, never as
// bare text, so it can't change the statement.
QString sqlNumber(QStringView text) {
    const QString number = StripSeparators(text).trimmed();
    if (number.isEmpty() || number == u".") return QStringLiteral("0");  // a field takes the point before any digit
    return Amount::parse(number) ? number : sqlserver::literal(number);
}

// Values are used up in the order of the markers, one for each %s, %u, %i, %c or %n, and none for
// %%; the caller has to pass as many as the text needs. Only the source is searched for markers,
// so a value such as "50%" goes in as it is.
QString sqlText(QAnyStringView text, std::initializer_list<SqlValue> values) {
    const QString source = text.toString();
    const auto* value = values.begin();
    QString result;
    for (qsizetype i = 0; i < source.size(); ++i) {
        if (source[i] != u'%') {
            result += source[i];
            continue;
        }
        // Moves on to the letter behind the percent sign, so the loop doesn't copy it as text
        // afterwards.
        const QChar kind = source[++i];
        if (kind == u'%') {
            result += kind;
            continue;
        }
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
                // "a = 1 --b" is refused at first, since its remark would swallow the rest of the
                // statement. With a line break behind it the remark ends and the part is accepted.
                // A part like "a = 1; drop" fails both tests, and the exception leaves the caller
                // without any statement to run.
                if (!beginsStatement(content))
                    result += content;
                else if (const QString line = content + u'\n'; !beginsStatement(line))
                    result += line;  // only a remark was open
                else
                    throw sqlserver::Error(sqlserver::ErrorKind::Syntax, foreignStatement.text().arg(content));
                break;
            default:  // %n
                // "a-" and "-5" would begin a comment.
                if (result.endsWith(u'-')) result += u' ';
                result += sqlNumber(content);
        }
    }
    return result;
}
