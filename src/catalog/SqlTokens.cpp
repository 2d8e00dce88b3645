/*
 * Fills the bracketed tokens of a statement with values, each written to suit the place where it
 * lands. expandSql passes the text between tokens to a Statement, which scans it letter by letter
 * and so knows at each token whether a literal or a comment is open. Values go through the same
 * scan, so a quote inside one moves the state along.
 */
#include "catalog/SqlTokens.h"

#include "sqlserver/Server.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>

namespace {

// A statement that grows, and knows whether its end lies in a literal or a comment.
class Statement {
public:
    explicit Statement(qsizetype size) { m_text.reserve(size * 2); }

    void add(QStringView piece, LineBreaks breaks = LineBreaks::Keep) {
        qsizetype copied = 0;
        for (qsizetype i = 0; i < piece.size(); ++i) {
            const char16_t letter = piece[i].unicode();
            const bool isBreak = letter == u'\r' || letter == u'\n';
            // The break that ends a line comment must stay, or the rest of the statement would
            // join the comment. After "--x\r\n" the \r has already ended it, and m_last lets the
            // \n stay as well.
            const bool endsComment = m_place == Place::LineComment || (m_last == u'\r' && letter == u'\n');
            // A dropped letter leaves m_last alone, because the state follows the text as it is
            // written out.
            if (breaks == LineBreaks::Drop && (letter == 0 || (isBreak && !endsComment))) {
                m_text += piece.mid(copied, i - copied);
                copied = i + 1;
            } else if (letter > u'/' || letter == u' ') {  // these open and close nothing
                m_last = letter;
            } else {
                pass(letter);
            }
        }
        m_text += piece.mid(copied);
    }

    void addValue(const TokenValue& value) {
        if (m_place == Place::Quoted && !value.text.contains(QChar(m_quote))) return add(value.text);
        // Only the quote that opened the literal is doubled: between apostrophes "it's" becomes
        // "it''s", and a double quote stays single.
        if (m_place == Place::Quoted) return add(QString(value.text).replace(QChar(m_quote), QString(2, m_quote)));
        const QString text = bare(value);
        // "a-" and "-5" would begin a comment, and so would two signs with nothing between them.
        const bool touches = text.isEmpty() ? m_last == u'-' || m_last == u'/' : m_last == u'-' && text[0] == u'-';
        if (touches) add(u" ");
        add(text);
    }

    bool inComment() const { return m_place == Place::LineComment || m_place == Place::BlockComment; }
    const QString& text() const { return m_text; }

private:
    enum class Place { Bare, Quoted, LineComment, BlockComment };

    void pass(char16_t letter) {
        const char16_t before = std::exchange(m_last, letter);
        if (m_place == Place::Quoted) {
            // A doubled quote closes the literal and reopens it at once, so it needs no look
            // ahead.
            if (letter == m_quote) m_place = Place::Bare;
        } else if (m_place == Place::LineComment) {
            if (letter == u'\r' || letter == u'\n') m_place = Place::Bare;
        } else if (before == u'/' && letter == u'*') {
            nest(+1);
        } else if (m_place == Place::BlockComment) {
            if (before == u'*' && letter == u'/') nest(-1);
        } else if (before == u'-' && letter == u'-') {
            m_place = Place::LineComment;
        } else if (letter == u'\'' || letter == u'"') {
            m_place = Place::Quoted;
            m_quote = letter;
        }
    }

    void nest(int step) {
        m_depth += step;
        m_place = m_depth > 0 ? Place::BlockComment : Place::Bare;
        m_last = 0;
    }

    QString bare(const TokenValue& value) const {
        if (value.kind == TokenValue::EmptyText) return QStringLiteral("''");
        // "Code = [x]" becomes "Code = 0" and stays a complete comparison; anywhere else an empty
        // value adds nothing.
        if (value.text.isEmpty()) return QStringView(m_text).trimmed().endsWith(u'=') ? QStringLiteral("0") : QString();
        if (value.kind == TokenValue::Sql || isListOfNumbers(value.text)) return value.text;
        const std::optional<QString> number = writtenNumber(value.text);
        return number ? *number : sqlserver::literal(value.text);
    }

    // Two or more whole numbers right behind "In (" go in unquoted, such as "3,-4, 5". In any
    // other place the same text is treated as one value. Only the last 40 letters are searched, so
    // the cost doesn't grow with the statement.
    bool isListOfNumbers(const QString& text) const {
        static const QRegularExpression opening(QStringLiteral(R"((?i)\bin\s*\(\s*\z)"));
        static const QRegularExpression numbers(QStringLiteral(R"(\A-?\d+(\s*,\s*-?\d+)+\z)"));
        return text.contains(u',') && opening.match(m_text.right(40)).hasMatch() && numbers.match(text).hasMatch();
    }

    QString m_text;
    Place m_place = Place::Bare;
    char16_t m_quote = 0, m_last = 0;
    int m_depth = 0;
};

}  // namespace

QString expandSql(QStringView statement, const TokenLookup& valueOf, LineBreaks breaks) {
    Statement result(statement.size());
    while (true) {
        const qsizetype open = statement.indexOf(u'[');
        result.add(open < 0 ? statement : statement.left(open), breaks);
        if (open < 0) return result.text();
        statement = statement.mid(open + 1);
        // The bracket goes back as plain text and its name isn't looked up. Scanning resumes right
        // behind it, so tokens after the comment are still filled.
        if (result.inComment()) {
            result.add(u"[");
            continue;
        }
        const qsizetype close = statement.indexOf(u']');
        result.addValue(valueOf(close < 0 ? statement : statement.left(close)));
        // Without a closing bracket the whole rest was the name, and the next round ends the loop.
        statement = close < 0 ? QStringView() : statement.mid(close + 1);
    }
}
