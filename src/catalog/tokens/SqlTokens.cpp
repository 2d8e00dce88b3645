/*
 * Fills bracketed names into a SQL statement in one pass from left to right. expandSql() cuts the
 * statement at each bracket and hands text and values in turn to one Statement, which copies them
 * and tracks whether its end is bare, quoted or in a comment. That state decides how the next
 * value is spelled, so the pieces have to arrive in order. Where a literal holds SQL that a call
 * runs, a second Statement reads the inner text gathered so far and spells the value for that
 * level first.
 */
#include "catalog/tokens/SqlTokens.h"

#include "sqlserver/Server.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>

namespace {

const QString constant = QStringLiteral(R"((?:-?\d++(?:\.\d++)?|[Nn]?'(?:[^']++|'')*+'))");

// By its rarest letter: a search without regard to case would cost more than the whole expansion.
bool mentionsExec(QStringView statement) {
    for (const QChar x : {u'x', u'X'})
        for (qsizetype at = statement.indexOf(x, 1); at > 0; at = statement.indexOf(x, at + 1))
            if (sameName(statement.mid(at - 1, 4), u"exec")) return true;
    return false;
}

// What stands before a literal that is run: the call, or an assignment to a variable that such a call names.
std::optional<QRegularExpression> openingOfRunText(QStringView statement) {
    if (!mentionsExec(statement)) return {};
    static const QString call = QStringLiteral(R"((?:\bexec(?:ute)?\s*\(|\bsp_executesql\b(?:\s*@stmt\s*=)?))");
    static const QRegularExpression withVariables(QStringLiteral(R"((?i)%1\s*((?:@\w+[\s+]*)+))").arg(call));
    static const QRegularExpression variable(QStringLiteral(R"(@\w+)"));
    QStringList openings{call};
    // For "exec(@a + @b)" the captured part is "@a + @b", and both names become openings, so that
    // "@a nvarchar(max) = N'" counts as the start of run text as well.
    for (const auto& run : withVariables.globalMatch(statement.toString())) {
        for (const auto& name : variable.globalMatch(run.captured(1)))
            openings << name.captured() + QStringLiteral(R"(\b(?:\s+n?varchar\s*\(\w+\))?\s*(?:\+?=|\+))");
    }
    return QRegularExpression(QStringLiteral(R"((?i)(?:%1)\s*N?\z)").arg(openings.join(u'|')));
}

// A statement that grows, and knows whether its end lies in a literal or a comment.
class Statement {
public:
    // The openings come from the whole statement, since the call that names a variable may stand
    // behind the assignment to it.
    explicit Statement(QStringView whole) : m_runOpening(openingOfRunText(whole)) { m_text.reserve(whole.size() * 2); }

    void add(QStringView piece, LineBreaks breaks = LineBreaks::Keep) {
        qsizetype copied = 0;
        for (qsizetype i = 0; i < piece.size(); ++i) {
            const qsizetype plain = i;
            while (i < piece.size() && isPlain(piece[i])) ++i;
            if (i > plain) m_last = piece[i - 1].unicode();
            if (i == piece.size()) break;
            const char16_t letter = piece[i].unicode();
            const bool isBreak = letter == u'\r' || letter == u'\n';
            // A dropped break doesn't reach pass() and so leaves m_last alone; the \n of a \r\n
            // that ends a comment is kept together with its \r.
            const bool endsComment = m_place == Place::LineComment || (m_last == u'\r' && letter == u'\n');
            if (breaks == LineBreaks::Drop && (letter == 0 || (isBreak && !endsComment))) {
                m_text += piece.mid(copied, i - copied);
                copied = i + 1;
            } else {
                if (letter == u'\'' && m_runOpening) {
                    // followRunText() measures and reads m_text, so all that precedes the
                    // apostrophe has to be in it by now.
                    m_text += piece.mid(copied, i - copied);
                    copied = i;
                    followRunText();
                }
                pass(letter);
            }
        }
        m_text += piece.mid(copied);
    }

    void addValue(const TokenValue& value) {
        if (m_place != Place::Quoted || m_isRun || value.text.contains(QChar(m_quote))) return add(spelled(value));
        m_text += value.text;  // the value can't end the literal around it
        if (!value.text.isEmpty()) m_last = value.text.back().unicode();
    }

    bool inComment() const { return m_place == Place::LineComment || m_place == Place::BlockComment; }
    bool inLiteral() const { return m_place == Place::Quoted && m_quote == u'\''; }
    const QString& text() const { return m_text; }

private:
    enum class Place { Bare, Quoted, LineComment, BlockComment };

    // The letters that pass() reacts to have codes up to that of "/"; a case added there for a
    // higher letter needs a change here, too.
    static bool isPlain(QChar letter) { return letter > u'/' || letter == u' '; }  // opens and closes nothing

    void pass(char16_t letter) {
        const char16_t before = std::exchange(m_last, letter);
        if (m_place == Place::Quoted) {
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

    // At an apostrophe that is about to be added: gathers what the literals that are run spell, joined by "+".
    void followRunText() {
        if (inLiteral()) {
            // The text of exec('a''b') is gathered in steps: "a" at the second apostrophe, one
            // quote at the third, "b" at the last.
            if (m_isRun) m_runText += QStringView(m_text).mid(m_literalStart);
            m_literalEnd = m_text.size() + 1;
        } else if (m_place == Place::Bare) {
            if (m_last == u'\'') {  // a doubled quote
                if (m_isRun) m_runText += u'\'';
            } else if (!joinsRunText()) {
                const QRegularExpressionMatch opening = m_runOpening->match(m_text.right(120));
                m_isRun = opening.hasMatch();
                // "@q += '" goes on with the text gathered before, while "@q = '" begins a new
                // one.
                if (m_isRun && !opening.captured().contains(u'+')) m_runText.clear();
            }
            m_literalStart = m_text.size() + 1;
        }
    }

    // Behind a literal that is run, with nothing but variables and calls added since.
    bool joinsRunText() const {
        // Matches " + @t + quotename(@n) + " between two literals; (?1) applies the bracket group
        // again to brackets within brackets.
        static const QRegularExpression sum(
            QStringLiteral(R"(\A(?:\s*\+\s*[@\w]+\s*(\((?:[^()]|(?1))*\))?)*\s*\+\s*[Nn]?\z)"));
        return m_isRun && sum.match(m_text.mid(m_literalEnd)).hasMatch();
    }

    QString spelledInRunText(const TokenValue& value, QStringView openLiteral) const {
        const QString text = m_runText + openLiteral.toString();
        Statement inner(text);
        inner.add(text);
        return inner.spelled(value);
    }

    QString spelled(const TokenValue& value) const {
        // expandSql() doesn't ask for values in comments, so this serves run text that ends in
        // one.
        if (inComment()) return {};
        if (m_place == Place::Quoted) {
            QString text =
                inLiteral() && m_isRun ? spelledInRunText(value, QStringView(m_text).mid(m_literalStart)) : value.text;
            // In exec('… N=''[x]''') the value it's becomes it''s for the inner statement and
            // it''''s here.
            return text.replace(QChar(m_quote), QString(2, m_quote));
        }
        // After "exec('…' + " the token is an operand: the value is spelled for the inner
        // statement, and that spelling becomes a literal. SQL stays an expression.
        if (joinsRunText() && value.kind != TokenValue::Sql) return sqlserver::literal(spelledInRunText(value, {}));
        const QString text = bare(value);
        // "a-" and "-5" would begin a comment, and so would two signs with nothing between them.
        const bool touches = text.isEmpty() ? m_last == u'-' || m_last == u'/' : m_last == u'-' && text[0] == u'-';
        return touches ? u' ' + text : text;
    }

    QString bare(const TokenValue& value) const {
        if (value.kind == TokenValue::EmptyText) return QStringLiteral("''");
        // Comes before the test for SQL, so an empty condition or table name takes this way, too.
        // A ">=" also ends in "=".
        if (value.text.isEmpty()) return QStringView(m_text).trimmed().endsWith(u'=') ? QStringLiteral("0") : QString();
        if (value.kind == TokenValue::Sql) return value.text;
        if (const std::optional<QString> list = asListItems(value.text)) return *list;
        const std::optional<QString> number = writtenNumber(value.text);
        return number ? *number : sqlserver::literal(value.text);
    }

    // In a list "101,102" are two codes, not a number with a separator.
    std::optional<QString> asListItems(const QString& text) const {
        static const QRegularExpression opening(QStringLiteral(R"((?i)\bin\s*\(\s*(?:%1\s*,\s*)*\z)").arg(constant));
        static const QRegularExpression items(QStringLiteral(R"(\A%1(?:\s*,\s*%1)*\z)").arg(constant));
        const bool hasTexts = text.contains(u'\'');
        const QString list = hasTexts ? text : latinDigits(text).replace(u'،', u',');
        if (!hasTexts && !list.contains(u',')) return {};
        // Each item has to be a whole constant, or the text is no list. Constants may precede the
        // token, so "In (1, [x]" is an opening as well.
        return items.match(list).hasMatch() && opening.match(m_text).hasMatch() ? std::optional(list) : std::nullopt;
    }

    QString m_text;
    Place m_place = Place::Bare;
    char16_t m_quote = 0, m_last = 0;
    int m_depth = 0;

    std::optional<QRegularExpression> m_runOpening;
    bool m_isRun = false;  // the last literal
    QString m_runText;     // up to m_literalStart
    // Indexes into m_text: the first letter behind an opening apostrophe, and the place just
    // behind a closing one.
    qsizetype m_literalStart = 0, m_literalEnd = 0;
};

// The length of the name that a literal's bracket begins, or -1: a literal may hold a pattern, or data that were filled
// in before, and their bracket must not swallow what follows.
qsizetype nameInLiteral(QStringView behindBracket) {
    const auto end = std::find_if(behindBracket.begin(), behindBracket.end(),
                                  [](QChar letter) { return letter == u']' || letter == u'[' || letter == u'\''; });
    if (end == behindBracket.end() || *end != u']' || !behindBracket[0].isLetter()) return -1;
    const qsizetype length = end - behindBracket.begin();
    // "[a-z]" has a dash as its second letter and is a range; "[Variable.X]" gives 10.
    const bool isRange = length >= 3 && behindBracket[1] == u'-';
    return isRange ? -1 : length;
}

}  // namespace

QString expandSql(QStringView statement, const TokenLookup& valueOf, LineBreaks breaks) {
    Statement result(statement);
    while (true) {
        const qsizetype open = statement.indexOf(u'[');
        result.add(open < 0 ? statement : statement.left(open), breaks);
        if (open < 0) return result.text();
        statement = statement.mid(open + 1);
        const qsizetype close = result.inLiteral() ? nameInLiteral(statement) : statement.indexOf(u']');
        if (result.inComment() || (result.inLiteral() && close < 0)) {
            // Adds only the bracket and scans on right behind it, so that a quote or the end of
            // the comment there still counts.
            result.add(u"[");
            continue;
        }
        result.addValue(valueOf(close < 0 ? statement : statement.left(close)));
        statement = close < 0 ? QStringView() : statement.mid(close + 1);
    }
}
