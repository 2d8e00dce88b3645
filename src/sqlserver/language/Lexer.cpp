/*
 * Cuts a batch in two ways with one Scanner. skeletonOf copies the text and puts a mark where each
 * literal was, while tokensOf builds the list that the parser walks. Both collect literals as
 * views into the batch, so the batch must outlive them. Both test for a text, then a name, then a
 * number; a change to that order or to the Scanner has to serve both, or their literal numbers
 * drift apart. They differ on broken input: skeletonOf copies what is there and never reports it,
 * tokensOf throws an Error with the position.
 */
#include "sqlserver/language/Lexer.h"

#include "sqlserver/Error.h"

namespace sqlserver {
namespace {

// The order must follow the enum, as the kind is the index. Because each kind has its own mark, 1
// and 1.5 give different skeletons, while 1 and 2 give the same.
constexpr char16_t literalMarks[] = {u'\1', u'\2', u'\3', u'\4'};  // by Literal::Kind

bool isDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}

// Surrogates are accepted one half at a time, which lets characters beyond 16 bits into names. An
// @ is left out, so callers test for it themselves.
bool startsName(char16_t c) {
    if (c < 0x80) return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || c == u'_' || c == u'#';
    return QChar(c).isLetter() || QChar(c).isSurrogate();
}

// An @ may follow, which makes @@rowcount a single word. 0x200C is the zero-width non-joiner,
// neither a letter nor a mark to QChar.
bool continuesName(char16_t c) {
    if (c < 0x80) return startsName(c) || isDigit(c) || c == u'$' || c == u'@';
    return QChar(c).isLetterOrNumber() || QChar(c).isMark() || QChar(c).isSurrogate() || c == 0x200C;
}

// Counts all control characters as blank. 0xFEFF, the byte order mark, is no space to QChar and
// needs its own test.
bool isBlank(char16_t c) {
    return c <= u' ' || c == 0xA0 || c == 0xFEFF || (c >= 0x80 && QChar(c).isSpace());
}

// Finds where things end. Nothing here reads past the end of the text.
class Scanner {
public:
    explicit Scanner(QStringView text) : m_begin(text.utf16()), m_at(m_begin), m_end(m_begin + text.size()) {}

    bool atEnd() const { return m_at == m_end; }
    // Only valid while atEnd() is false; next() has no such condition and gives 0 behind the last
    // character.
    char16_t current() const { return *m_at; }
    char16_t next() const { return m_at + 1 < m_end ? m_at[1] : u'\0'; }
    int position() const { return int(m_at - m_begin); }
    const char16_t* pointer() const { return m_at; }
    void skip(int count = 1) { m_at += count; }

    void skipName() {
        while (m_at < m_end && continuesName(*m_at)) ++m_at;
    }
    void skipLine() {
        while (m_at < m_end && *m_at != u'\n' && *m_at != u'\r') ++m_at;
    }
    // Comments nest in Transact-SQL. False when one never ends.
    bool skipComment() {
        int depth = 0;
        while (m_at < m_end) {
            const char16_t follower = next();
            if (*m_at == u'/' && follower == u'*') {
                ++depth;
                m_at += 2;
            } else if (*m_at == u'*' && follower == u'/') {
                m_at += 2;
                if (--depth == 0) return true;
            } else {
                ++m_at;
            }
        }
        return false;
    }
    // From the opening to behind the closing mark; a doubled closing mark is part of the text.
    bool skipQuoted(char16_t closing, bool* doubled = nullptr) {
        // Starts by passing the opening mark. In 'it''s' the second quote is followed by another,
        // so both are passed and doubled is set; the last one stands alone and ends the text.
        for (++m_at; m_at < m_end; ++m_at) {
            if (*m_at != closing) continue;
            if (next() != closing || m_at + 1 >= m_end) {
                ++m_at;
                return true;
            }
            if (doubled) *doubled = true;
            ++m_at;
        }
        return false;
    }

    bool startsText() const {
        return current() == u'\'' || ((current() == u'N' || current() == u'n') && next() == u'\'');
    }
    bool startsNumber() const { return isDigit(current()) || (current() == u'.' && isDigit(next())); }

    // False when the text never ends.
    bool takeText(Literal& literal) {
        // Passes the N of N'abc'. It is kept neither in the literal nor in the skeleton, so N'abc'
        // and 'abc' look the same to both.
        if (current() != u'\'') ++m_at;
        const char16_t* const start = m_at + 1;
        literal.kind = Literal::Text;
        literal.doubled = false;
        if (!skipQuoted(u'\'', &literal.doubled)) return false;
        literal.raw = QStringView(start, m_at - 1);
        return true;
    }

    void takeNumber(Literal& literal) {
        const char16_t* const start = m_at;
        literal.kind = Literal::Integer;
        literal.doubled = false;
        // The 0x stays in raw, and "0x" without digits is a Binary too.
        if (*m_at == u'0' && (next() == u'x' || next() == u'X')) {
            literal.kind = Literal::Binary;
            m_at += 2;
            while (m_at < m_end && isHexDigit(*m_at)) ++m_at;
            literal.raw = QStringView(start, m_at);
            return;
        }
        skipDigits();
        if (m_at < m_end && *m_at == u'.') {
            literal.kind = Literal::Decimal;
            ++m_at;
            skipDigits();
        }
        // The e belongs to the number only when a digit follows, with or without a sign: 1e5 and
        // 1e-5 are Decimal, but 1else is the number 1 and then the word else.
        if (m_at < m_end && (*m_at == u'e' || *m_at == u'E')) {
            const bool sign = next() == u'+' || next() == u'-';
            const char16_t* const exponent = m_at + (sign ? 2 : 1);
            if (exponent < m_end && isDigit(*exponent)) {
                literal.kind = Literal::Decimal;
                m_at = exponent;
                skipDigits();
            }
        }
        // 18 digits always fit into 64 bits and 19 may not, so a longer whole number becomes a
        // Decimal. Code that converts an Integer can therefore rely on it not overflowing.
        if (m_at - start > 18) literal.kind = Literal::Decimal;
        literal.raw = QStringView(start, m_at);
    }

private:
    // Setting bit 0x20 turns A to F into a to f, so one range covers both cases.
    static bool isHexDigit(char16_t c) { return isDigit(c) || ((c | 0x20) >= u'a' && (c | 0x20) <= u'f'); }
    void skipDigits() {
        while (m_at < m_end && isDigit(*m_at)) ++m_at;
    }

    const char16_t* m_begin;
    const char16_t* m_at;
    const char16_t* m_end;
};

class Skeleton {
public:
    // The buffer only grows and is shared by all calls of a thread. The batch's size is enough,
    // and add() and copy() needn't check, because every step writes at most as many characters as
    // it read.
    explicit Skeleton(qsizetype size) {
        if (size_t(size) > m_text.size()) m_text.resize(size);
        m_out = m_text.data();
    }
    void copy(const char16_t* from, const char16_t* to) {
        const size_t count = to - from;
        std::char_traits<char16_t>::copy(m_out, from, count);
        m_out += count;
    }
    void add(char16_t c) { *m_out++ = c; }
    std::u16string_view view() const { return {m_text.data(), size_t(m_out - m_text.data())}; }

private:
    static thread_local std::u16string m_text;
    char16_t* m_out;
};

thread_local std::u16string Skeleton::m_text;

// A line that holds nothing but "go" ends a batch.
bool isAloneOnLine(QStringView batch, int start, int end) {
    // The \r of a Windows line end counts as blank, so it doesn't hide a "go". Anything else on
    // the line does, even a comment or a semicolon.
    while (start > 0 && batch[start - 1] != u'\n') {
        if (!isBlank(batch[--start].unicode())) return false;
    }
    while (end < batch.size() && batch[end] != u'\n') {
        if (!isBlank(batch[end++].unicode())) return false;
    }
    return true;
}

constexpr std::u16string_view wideSymbols[] = {u"<>", u"<=", u">=", u"!=", u"!<", u"!>", u"+=", u"-=", u"*=", u"/="};
constexpr std::u16string_view symbols = u"()+-*/%,.;=<>!&|^~:{}";

}  // namespace

QString Literal::value() const {
    QString text = raw.toString();
    // Only a text flagged as doubled needs the search: it''s becomes it's.
    if (doubled) text.replace(QStringLiteral("''"), QStringLiteral("'"));
    return text;
}

QString Token::name() const {
    QString result = text.toString();
    if (kind == TokenKind::Quoted) result.replace(QStringLiteral("]]"), QStringLiteral("]"));
    return result;
}

std::u16string_view skeletonOf(QStringView batch, Literals& literals) {
    literals.clear();
    Skeleton skeleton(batch.size());
    Scanner scanner(batch);
    while (!scanner.atEnd()) {
        const char16_t c = scanner.current();
        const char16_t* const start = scanner.pointer();
        if (scanner.startsText()) {
            Literal literal;
            if (!scanner.takeText(literal)) {  // an error that the parser will name
                skeleton.copy(start, scanner.pointer());
                break;
            }
            literals.append(literal);
            // A name is copied with its digits, so the 1 of t1 doesn't become a literal.
            skeleton.add(literalMarks[Literal::Text]);
        } else if (startsName(c) || c == u'@') {
            scanner.skip();
            scanner.skipName();
            skeleton.copy(start, scanner.pointer());
        } else if (scanner.startsNumber()) {
            Literal literal;
            scanner.takeNumber(literal);
            literals.append(literal);
            skeleton.add(literalMarks[literal.kind]);
        } else {
            // Quoted names and comments are copied whole, since a quote or digit in them starts no
            // literal. Texts that differ only in a comment thus have different skeletons. A mark
            // that never closes takes the rest of the batch.
            if (c == u'[')
                scanner.skipQuoted(u']');
            else if (c == u'"')
                scanner.skipQuoted(u'"');
            else if (c == u'-' && scanner.next() == u'-')
                scanner.skipLine();
            else if (c == u'/' && scanner.next() == u'*')
                scanner.skipComment();
            else
                scanner.skip();
            // A stray control character must not look like a literal.
            if (c <= literalMarks[Literal::Binary])
                skeleton.add(u' ');
            else
                skeleton.copy(start, scanner.pointer());
        }
    }
    return skeleton.view();
}

std::vector<Token> tokensOf(QStringView batch, Literals& literals) {
    literals.clear();
    std::vector<Token> tokens;
    tokens.reserve(batch.size() / 4 + 2);  // growing takes longer than reading
    Scanner scanner(batch);
    // The token's end is the scanner's position, so the scanner must have passed the token before
    // this is called.
    const auto add = [&](TokenKind kind, int start, QStringView text) {
        tokens.push_back({.kind = kind, .start = start, .end = scanner.position(), .text = text});
    };
    const auto addLiteral = [&](TokenKind kind, int start, const Literal& literal) {
        add(kind, start, literal.raw);
        // Read before the append, so the first literal gets number 0.
        tokens.back().literal = int(literals.size());
        literals.append(literal);
    };
    while (!scanner.atEnd()) {
        const char16_t c = scanner.current();
        const int start = scanner.position();
        if (isBlank(c)) {
            scanner.skip();
        } else if (scanner.startsText()) {
            Literal literal;
            if (!scanner.takeText(literal))
                throw Error(ErrorKind::Syntax, QStringLiteral("The text never ends: ' is missing."), start);
            addLiteral(TokenKind::Text, start, literal);
        } else if (startsName(c) || c == u'@') {
            scanner.skip();
            scanner.skipName();
            const QStringView text = batch.mid(start, scanner.position() - start);
            // This test comes before the others: a column named go, alone on its line, ends the
            // batch even in the middle of a statement, unless it stands in brackets.
            const bool go =
                text.compare(u"go", Qt::CaseInsensitive) == 0 && isAloneOnLine(batch, start, scanner.position());
            add(go ? TokenKind::BatchEnd : c == u'@' ? TokenKind::Variable : TokenKind::Name, start, text);
        } else if (scanner.startsNumber()) {
            Literal literal;
            scanner.takeNumber(literal);
            addLiteral(TokenKind::Number, start, literal);
        } else if (c == u'[' || c == u'"') {
            if (!scanner.skipQuoted(c == u'[' ? u']' : u'"'))
                throw Error(ErrorKind::Syntax,
                            QStringLiteral("The name never ends: %1 is missing.").arg(QChar(c == u'[' ? u']' : u'"')),
                            start);
            // Cuts off both marks: [a b] is 5 characters long and leaves the 3 from start + 1.
            add(TokenKind::Quoted, start, batch.mid(start + 1, scanner.position() - start - 2));
        } else if (c == u'-' && scanner.next() == u'-') {
            scanner.skipLine();
        } else if (c == u'/' && scanner.next() == u'*') {
            if (!scanner.skipComment())
                throw Error(ErrorKind::Syntax, QStringLiteral("The comment never ends: */ is missing."), start);
        } else {
            // Pairs are tried first, so <= is one symbol, while <- falls apart into < and -. At
            // the end of the batch the second character is 0, which is in no pair.
            const char16_t pair[] = {c, scanner.next()};
            const bool wide = std::ranges::find(wideSymbols, std::u16string_view(pair, 2)) != std::end(wideSymbols);
            if (!wide && symbols.find(c) == symbols.npos)
                throw Error(ErrorKind::Syntax, QStringLiteral("Unexpected character \"%1\".").arg(QChar(c)), start);
            scanner.skip(wide ? 2 : 1);
            add(TokenKind::Symbol, start, batch.mid(start, wide ? 2 : 1));
        }
    }
    // The list always closes with End, even for an empty batch. The parser stops on it instead of
    // checking the list's size.
    add(TokenKind::End, scanner.position(), {});
    return tokens;
}

}  // namespace sqlserver
