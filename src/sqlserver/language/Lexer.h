// Cuts a text into tokens, and into what the statement cache needs: the text without its literals, and the literals.
// Both count literals alike, so the n-th literal of one is the n-th of the other.
#pragma once

#include <QString>
#include <QVarLengthArray>

#include <string>
#include <string_view>
#include <vector>

namespace sqlserver {

struct Literal {
    enum Kind : quint8 { Text, Integer, Decimal, Binary };

    Kind kind = Text;
    bool doubled = false;  // holds '' for '
    QStringView raw;       // of a text: between its quotes. Points into the batch.

    QString value() const;
    bool operator==(const Literal& other) const { return kind == other.kind && raw == other.raw; }
};

using Literals = QVarLengthArray<Literal, 32>;

// The text with one control character in place of each literal. Equal skeletons have equal syntax trees.
// The result stays valid until the next call in the same thread.
std::u16string_view skeletonOf(QStringView batch, Literals& literals);

enum class TokenKind : quint8 { End, Name, Quoted, Variable, Text, Number, Symbol, BatchEnd };

struct Token {
    TokenKind kind = TokenKind::End;
    int start = 0;  // in UTF-16 units from the start of the batch
    int end = 0;
    QStringView text;  // names without brackets
    int literal = -1;  // number among the batch's literals; -1: the token is no text or number

    bool is(QStringView word) const {
        return kind == TokenKind::Name && text.size() == word.size() && text.compare(word, Qt::CaseInsensitive) == 0;
    }
    bool isSymbol(QStringView symbol) const { return kind == TokenKind::Symbol && text == symbol; }
    QString name() const;  // ]] of a bracketed name is one ]
};

// Throws Error for a quote, bracket or comment that never ends and for a character that means nothing.
std::vector<Token> tokensOf(QStringView batch, Literals& literals);

}  // namespace sqlserver
