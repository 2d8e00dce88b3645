/*
 * Replaces names in braces by the texts of [let], and the names inside those texts too.
 * expandAll() takes a setting with the lines below it, and expand() a single line; linesOf()
 * fetches the text of a name and sends it through expand() and expandChildren() again. The lines
 * above travel along, so that checkGuarded() can see an IfNext in front of a name.
 */
#include "Macros.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

// A name begins with a letter, so "{1}" stays in the text as it is.
const QRegularExpression nameInBraces(QStringLiteral(R"(\{([A-Za-z]\w*)\})"));

// "CARD" of a line that is nothing but "{CARD}".
QString wholeName(const QString& line) {
    // "  {CARD} " matches six characters and has six when trimmed, so it is whole. "{A} {B}"
    // matches three of seven and is not.
    const auto whole = nameInBraces.match(line);
    return whole.capturedLength() == line.trimmed().size() ? whole.captured(1) : QString();
}

// Such lines may follow each other in one.
bool isStep(const QString& line) {
    return line.endsWith(u'#');
}

}  // namespace

void Macros::set(const QString& name, const QString& text) {
    m_values[name] = {{}, text, {}};
}

QStringList Macros::linesOf(const QString& name, const Place& place, int depth) const {
    const auto value = m_values.find(name);
    if (value == m_values.end())
        throw SourceError(place, QStringLiteral("{%1} is nowhere set in a section [let]").arg(name));
    // Each text inside another adds one to the depth, so a text that names itself gets here
    // instead of recursing forever.
    if (depth > 10) throw SourceError(place, QStringLiteral("{%1} contains itself").arg(name));
    QStringList lines;
    // An empty text with lines below it gives no blank line of its own. One without any gives a
    // single empty line, which expand() recognizes.
    if (!value->second.text.isEmpty() || value->second.children.empty())
        lines << expand(value->second.text, place, depth + 1);
    return expandChildren(value->second, depth + 1, lines);
}

// "IfNext" guards one step. The second one of a text would run in any case, and behind an empty text the next step
// would be guarded.
void Macros::checkGuarded(const QString& before, const QString& name, const Place& place,
                          const QStringList& text) const {
    static const QRegularExpression guard(QStringLiteral(R"((?:^|#)\s*IfNext1?#[^#]*#\s*$)"));
    // "A#1#B#2#" has four signs and so two steps; an empty text has none. Behind a guard both are
    // refused.
    const qsizetype steps = text.join(u'\n').count(u'#') / 2;  // "Name#P1;P2;P3#"
    if (steps == 1 || !guard.match(before).hasMatch()) return;
    const Place& ofText = m_values.at(name).place;
    throw SourceError(
        ofText.file.isEmpty() ? place : ofText,
        QStringLiteral("{%1} stands behind IfNext, which guards one step, and has %2").arg(name).arg(steps));
}

QStringList Macros::expandChildren(const SourceLine& value, int depth, QStringList lines) const {
    for (const SourceLine& child : value.children) {
        // The lines so far go along, because an IfNext may end the line above. What lies below a
        // child is indented by two blanks for each level.
        lines << expand(child.text, child.place, depth, lines);
        for (const QString& deeper : expandChildren(child, depth)) lines << QStringLiteral("  ") + deeper;
    }
    return lines;
}

QStringList Macros::expand(const QString& line, const Place& place, int depth, const QStringList& before) const {
    auto found = nameInBraces.globalMatch(line);
    if (!found.hasNext()) return {line};
    const QString above = before.join(u'\n') + u'\n';
    if (const QString whole = wholeName(line); !whole.isEmpty()) {
        const QStringList lines = linesOf(whole, place, depth);
        checkGuarded(above, whole, place, lines);
        // A name with an empty text takes its line away instead of leaving a blank one.
        return lines == QStringList{QString()} ? QStringList() : lines;
    }

    QString text;
    qsizetype end = 0;
    while (found.hasNext()) {
        const auto match = found.next();
        const QString name = match.captured(1);
        const QStringList lines = linesOf(name, place, depth);
        // Inside a line, several lines are accepted if each ends with "#": "A#1#" and "B#2#"
        // become "A#1#B#2#".
        if (lines.size() != 1 && !std::ranges::all_of(lines, isStep))
            throw SourceError(place, QStringLiteral("{%1} has several lines and needs a line of its own").arg(name));
        text += line.mid(end, match.capturedStart() - end);
        // The text in front on the same line counts as well, as in "IfNext#1#{STEP}".
        checkGuarded(above + text, name, place, lines);
        text += lines.join(QString());
        end = match.capturedEnd();
    }
    return {text + line.mid(end)};
}

QString Macros::expandAll(const SourceLine& value) const {
    const QStringList first = value.text.isEmpty() ? QStringList() : expand(value.text, value.place);
    return expandChildren(value, 0, first).join(QLatin1Char('\n'));
}
