#include "Macros.h"

#include <QRegularExpression>

void Macros::set(const QString& name, const QString& text) {
    m_values[name] = {{}, text, {}};
}

QStringList Macros::linesOf(const QString& name, const Place& place, int depth) const {
    const auto value = m_values.find(name);
    if (value == m_values.end())
        throw SourceError(place, QStringLiteral("{%1} is nowhere set in a section [let]").arg(name));
    if (depth > 10) throw SourceError(place, QStringLiteral("{%1} contains itself").arg(name));
    QStringList lines;
    if (!value->second.text.isEmpty() || value->second.children.empty())
        lines << expand(value->second.text, place, depth + 1);
    return lines + expandChildren(value->second, depth + 1);
}

QStringList Macros::expandChildren(const SourceLine& value, int depth) const {
    QStringList lines;
    for (const SourceLine& child : value.children) {
        lines << expand(child.text, child.place, depth);
        for (const QString& deeper : expandChildren(child, depth)) lines << QStringLiteral("  ") + deeper;
    }
    return lines;
}

QStringList Macros::expand(const QString& line, const Place& place, int depth) const {
    static const QRegularExpression name(QStringLiteral(R"(\{([A-Za-z]\w*)\})"));
    const auto whole = name.match(line);
    if (whole.hasMatch() && whole.capturedLength() == line.trimmed().size()) {
        const QStringList lines = linesOf(whole.captured(1), place, depth);
        return lines == QStringList{QString()} ? QStringList() : lines;
    }

    QString text;
    qsizetype end = 0;
    for (auto found = name.globalMatch(line); found.hasNext();) {
        const auto match = found.next();
        const QStringList lines = linesOf(match.captured(1), place, depth);
        if (lines.size() != 1)
            throw SourceError(
                place, QStringLiteral("{%1} has several lines and needs a line of its own").arg(match.captured(1)));
        text += line.mid(end, match.capturedStart() - end) + lines.first();
        end = match.capturedEnd();
    }
    return {text + line.mid(end)};
}

QString Macros::expandAll(const SourceLine& value) const {
    QStringList lines = expandChildren(value, 0);
    if (!value.text.isEmpty() || lines.isEmpty()) lines = expand(value.text, value.place) + lines;
    return lines.join(QLatin1Char('\n'));
}
