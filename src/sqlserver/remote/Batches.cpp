#include "sqlserver/remote/Batches.h"

#include "sqlserver/Collation.h"
#include "sqlserver/Server.h"
#include "sqlserver/language/Parser.h"

#include <span>

namespace sqlserver {
namespace {

bool isOneOf(const Token& token, std::initializer_list<QStringView> words) {
    return std::ranges::any_of(words, [&](QStringView word) { return token.is(word); });
}

RemoteBatch batchOf(const QString& source, std::span<const Token> tokens, const Literals& literals) {
    RemoteBatch batch{.text = {}, .start = tokens.front().start};
    batch.alone = tokens.size() > 1 && isOneOf(tokens[0], {u"create", u"alter"}) &&
                  isOneOf(tokens[1], {u"view", u"procedure", u"proc", u"trigger", u"function"});
    // A switch of the session outlives a failed transaction, so it must be possible to set it back there.
    batch.onlyReads = isOneOf(tokens.front(), {u"select", u"set"});
    int copied = batch.start;
    for (size_t i = 0; i < tokens.size(); ++i) {
        const Token& token = tokens[i];
        if (token.is(u"insert") && !batch.alone) batch.inserts = true;
        if (isOneOf(token, {u"insert", u"update", u"delete", u"into", u"exec", u"execute", u"truncate", u"create",
                            u"alter", u"drop"}))
            batch.onlyReads = false;
        if (isOneOf(token, {u"database", u"exec", u"execute"}) || token.text.startsWith(u"sp_", Qt::CaseInsensitive))
            batch.touchesCatalogs = true;
        if (token.kind != TokenKind::Text || (i > 0 && tokens[i - 1].is(u"as"))) continue;  // AS 'x' is a name
        batch.text += QStringView(source).sliced(copied, token.start - copied);
        if (i > 0 && tokens[i - 1].end == token.start && tokens[i - 1].kind != TokenKind::Symbol) batch.text += u' ';
        batch.text += u"N'"_qs + withPersianLetters(literals[token.literal].raw) + u'\'';
        copied = token.end;
    }
    batch.text += QStringView(source).sliced(copied, tokens.back().end - copied);
    return batch;
}

}  // namespace

QList<RemoteBatch> remoteBatches(const QString& source) {
    Literals literals;
    const std::vector<Token> tokens = tokensOf(source, literals);
    QList<RemoteBatch> batches;
    auto first = tokens.begin();
    for (auto token = first; token != tokens.end(); ++token) {
        if (token->kind != TokenKind::BatchEnd && token->kind != TokenKind::End) continue;
        if (first != token) batches += batchOf(source, {first, token}, literals);
        first = std::next(token);
    }
    return batches;
}

QString tableRead(const QString& batch, const QString& catalog) {
    Program program;
    try {
        program = Parser(batch).parse();
    } catch (const Error&) {  // the other server knows more of the language
        return {};
    }
    if (program.batches.size() != 1 || program.batches.front().size() != 1) return {};
    const auto* select = std::get_if<ast::Select>(&program.batches.front().front().node);
    if (!select || select->query->parts.size() != 1 || !select->query->with.empty()) return {};
    const ast::Selection& part = select->query->parts.front();
    if (part.distinct || !part.groupBy.empty() || part.from.size() != 1 ||
        part.from.front().kind != ast::TableSource::Named)
        return {};
    const ast::ObjectName& table = part.from.front().name;
    if (table.isTemporary()) return identifier(table.name);
    return identifier(table.catalog.isEmpty() ? catalog : table.catalog) + u".dbo."_qs + identifier(table.name);
}

}  // namespace sqlserver
