#include "admin/update/ScriptGuard.h"

#include "session/Texts.h"
#include "sqlserver/Error.h"
#include "sqlserver/language/Lexer.h"
#include "toolkit/values/Texts.h"

namespace {

using sqlserver::Token;
using sqlserver::TokenKind;

constexpr Phrase givesUp{
    u"دستورها تراکنش به روزرسانی را نیمه‌کاره پایان می‌دهند.",
    u"The script ends the transaction of the update half-way.", u"تنهي الأوامر معاملة التحديث قبل اكتمالها."};

std::vector<Token> tokensOf(const QString& script) {
    try {
        sqlserver::Literals literals;
        return sqlserver::tokensOf(script, literals);
    } catch (sqlserver::Error& error) {
        error.locate(script);
        throw;
    }
}

bool beginsDefinition(const std::vector<Token>& tokens, size_t at) {
    if (!tokens[at].is(u"create") && !tokens[at].is(u"alter")) return false;
    // There is always a next token, since the last one marks the end.
    const Token& kind = tokens[at + 1];
    return kind.is(u"proc") || kind.is(u"procedure") || kind.is(u"trigger") || kind.is(u"function");
}

// SQL that stands before a statement, and ends the script with an error if the condition holds. It also leaves a
// transaction open: by that the caller notices a script that has caught the error and gone on.
QString failWhen(const QString& condition) {
    return sql("If %c Begin Begin Transaction; Raiserror(%u,16,1); Return End Else ", condition, givesUp.text());
}

}  // namespace

QString withTransactionHeld(const QString& script, int held) {
    const std::vector<Token> tokens = tokensOf(script);
    QString guarded;
    int copied = 0;
    bool inDefinition = false;  // inside a procedure's or trigger's text, which reaches to the end of its batch
    for (size_t at = 0; at < tokens.size(); ++at) {
        const Token& token = tokens[at];
        inDefinition = token.kind != TokenKind::BatchEnd && (inDefinition || beginsDefinition(tokens, at));
        if (inDefinition || (!token.is(u"commit") && !token.is(u"rollback"))) continue;
        guarded += script.mid(copied, token.start - copied) + u' ' +
                   failWhen(token.is(u"commit") ? sql("@@TRANCOUNT<=%n", held) : QStringLiteral("1=1"));
        copied = token.start;
    }
    return guarded + script.mid(copied);
}
