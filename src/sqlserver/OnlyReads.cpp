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
        int end = 0;
        for (const Token& token : tokensOf(statement, literals)) {
            const bool isPlainName = token.kind != TokenKind::Quoted || !token.text.contains(u'\'');
            if (!statement.sliced(end, token.start - end).trimmed().isEmpty() || token.is(u"into") || !isPlainName)
                return false;
            end = token.end;
        }
        return true;
    } catch (const Error&) {
        return false;
    }
}

}  // namespace sqlserver
