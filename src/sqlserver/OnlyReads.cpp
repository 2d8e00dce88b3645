/*
 * Judges a statement by its parse and its tokens instead of searching its text; one that can't be
 * read counts as not only reading, while bareStatement hands it back unchanged.
 */
#include "sqlserver/OnlyReads.h"

#include "sqlserver/Error.h"
#include "sqlserver/language/Parser.h"

namespace sqlserver {

bool onlyReads(QStringView statement) {
    try {
        const Program program = Parser(statement).parse();
        if (program.batches.size() != 1 || program.batches[0].size() != 1 ||
            !std::holds_alternative<ast::Select>(program.batches[0][0].node))
            return false;
        Literals literals;
        // An INTO refuses the statement wherever it stands, in a subquery too.
        return std::ranges::none_of(tokensOf(statement, literals),
                                    [](const Token& token) { return token.is(u"into"); });
    } catch (const Error&) {
        return false;
    }
}

QString bareStatement(const QString& statement) {
    QString bare;
    try {
        Literals literals;
        qsizetype end = 0;
        for (const Token& token : tokensOf(statement, literals)) {
            const QString between = statement.sliced(end, token.start - end);
            // A gap with more than blanks in it holds a comment. One blank replaces it, or the
            // words on both sides would run together; what follows the last token is dropped.
            bare += between.trimmed().isEmpty() ? between : QStringLiteral(" ");
            bare += QStringView(statement).sliced(token.start, token.end - token.start);
            end = token.end;
        }
    } catch (const Error&) {
        return statement;
    }
    bare = bare.trimmed();
    while (bare.endsWith(u';')) bare = bare.chopped(1).trimmed();
    return bare;
}

}  // namespace sqlserver
