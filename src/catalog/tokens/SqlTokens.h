// The one way in which names in brackets are filled into a statement. It knows where each token stands:
//   in a literal   the value with its quotes doubled; brackets around no name ("[0-9]", "[%]") stay as they are
//   in a literal that Exec(…) or sp_executesql runs: first by its place in that inner statement
//   in a comment   the token stays as it is
//   bare           a number, or constants in the list of "In (", as such; any other value quoted; SQL as it is
// So nothing that a user typed can change the statement. An empty bare value is "0" after "=", else nothing.
#pragma once

#include <QString>

#include <functional>

struct TokenValue {
    enum Kind {
        Data,      // typed, or read from a row
        Sql,       // a table name or condition from a definition, a stored option or the filter
        EmptyText  // '' wherever it stands
    };
    QString text = {};
    Kind kind = Data;
};
using TokenLookup = std::function<TokenValue(QStringView name)>;

enum class LineBreaks { Keep, Drop };  // the one that ends a "--" comment is always kept
QString expandSql(QStringView statement, const TokenLookup& valueOf, LineBreaks breaks = LineBreaks::Keep);
