/*
 * Cuts a text at its batch separators and rewrites the pieces for a SQL Server. The text is
 * tokenized once; remoteBatches() hands each run of tokens between separators to batchOf(), which
 * copies the source around the tokens it replaces, so comments and line breaks there survive. It
 * replaces text literals and BEGIN TRANSACTION, which gets the statements of lockStatements()
 * behind it, and gathers the flags by which a caller decides how to send the batch. tableRead()
 * works apart from that, on the parser.
 */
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

// How many tokens "BEGIN TRANSACTION [name]" has when the tokens start with it, else 0.
size_t lengthOfBegin(std::span<const Token> tokens) {
    if (tokens.size() < 2 || !tokens[0].is(u"begin") || !isOneOf(tokens[1], {u"tran", u"transaction"})) return 0;
    // A reserved word in third place starts the next statement and isn't the transaction's name:
    // BEGIN TRAN t gives 3, BEGIN TRAN before such a word gives 2.
    return tokens.size() > 2 && tokens[2].kind == TokenKind::Name && !isReserved(tokens[2].text) ? 3 : 2;
}

// One block, since the statement may be the whole branch of an IF.
QString lockedBegin(QStringView begin, size_t place, qint64 lockMilliseconds) {
    // The token's number keeps the name unique, since T-SQL refuses a second DECLARE of one name
    // in a batch. When the lock isn't granted, RETURN keeps the rest of the batch from running
    // without its transaction.
    const QString granted = u"@granted"_qs + QString::number(place);
    return u"BEGIN %1; %2; IF %3 < 0 BEGIN ROLLBACK TRANSACTION; RAISERROR(N'Another program is writing', 16, 1); "
           u"RETURN END END"_qs.arg(begin, lockStatements(granted, lockMilliseconds), granted);
}

RemoteBatch batchOf(const QString& source, std::span<const Token> tokens, const Literals& literals,
                    qint64 lockMilliseconds) {
    RemoteBatch batch{.text = {}, .start = tokens.front().start};
    batch.alone = tokens.size() > 1 && isOneOf(tokens[0], {u"create", u"alter"}) &&
                  isOneOf(tokens[1], {u"view", u"procedure", u"proc", u"trigger", u"function"});
    // A switch of the session outlives a failed transaction, so it must be possible to set it back there.
    batch.onlyReads = isOneOf(tokens.front(), {u"select", u"set"});
    // What the source holds before this position is already in the text, as it was or replaced.
    int copied = batch.start;
    for (size_t i = 0; i < tokens.size(); ++i) {
        const Token& token = tokens[i];
        // While a procedure or trigger is being defined, an insert in its body draws no identity
        // yet.
        if (token.is(u"insert") && !batch.alone) batch.inserts = true;
        if (isOneOf(token, {u"insert", u"update", u"delete", u"into", u"exec", u"execute", u"truncate", u"create",
                            u"alter", u"drop"}))
            batch.onlyReads = false;
        // A called procedure may create or drop a catalog unseen, so a call counts as well.
        if (isOneOf(token, {u"database", u"exec", u"execute"}) || token.text.startsWith(u"sp_", Qt::CaseInsensitive))
            batch.touchesCatalogs = true;
        if (const size_t length = lengthOfBegin(tokens.subspan(i))) {
            const int end = tokens[i + length - 1].end;
            batch.text += QStringView(source).sliced(copied, token.start - copied);
            batch.text += lockedBegin(QStringView(source).sliced(token.start, end - token.start), i, lockMilliseconds);
            copied = end;
        }
        if (token.kind != TokenKind::Text || (i > 0 && tokens[i - 1].is(u"as"))) continue;  // AS 'x' is a name
        batch.text += QStringView(source).sliced(copied, token.start - copied);
        // SELECT'x' is valid, but without the blank it would become SELECTN'x', where the N
        // belongs to the word before.
        if (i > 0 && tokens[i - 1].end == token.start && tokens[i - 1].kind != TokenKind::Symbol) batch.text += u' ';
        batch.text += u"N'"_qs + withPersianLetters(literals[token.literal].raw) + u'\'';
        copied = token.end;
    }
    batch.text += QStringView(source).sliced(copied, tokens.back().end - copied);
    return batch;
}

}  // namespace

// The lock belongs to the transaction and ends with it, so one must be open. Calling the procedure
// in master puts the lock there, whichever catalog is current.
QString lockStatements(const QString& variable, qint64 milliseconds) {
    return u"DECLARE %1 int; EXEC %1 = master.dbo.sp_getapplock @Resource = N'books', @LockMode = N'Exclusive', "
           u"@LockOwner = N'Transaction', @LockTimeout = %2"_qs.arg(variable, QString::number(milliseconds));
}

QList<RemoteBatch> remoteBatches(const QString& source, qint64 lockMilliseconds) {
    Literals literals;
    const std::vector<Token> tokens = tokensOf(source, literals);
    QList<RemoteBatch> batches;
    auto first = tokens.begin();
    for (auto token = first; token != tokens.end(); ++token) {
        if (token->kind != TokenKind::BatchEnd && token->kind != TokenKind::End) continue;
        // Two separators in a row leave an empty run, and batchOf() needs at least one token.
        if (first != token) batches += batchOf(source, {first, token}, literals, lockMilliseconds);
        first = std::next(token);
    }
    return batches;
}

QString tableRead(const QString& batch, const QString& catalog) {
    Program program;
    try {
        program = Parser(batch).parse();
    } catch (const Error&) {  // the remote server may know more of the language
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
