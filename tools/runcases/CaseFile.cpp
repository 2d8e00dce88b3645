/*
 * Cuts files of cases by how each line begins: "== " starts a case, "#" a remark, a space
 * continues the block above, and anything else is a word with its rest. The cases of all files
 * land in one list, so lines before the first title of a second file belong to the last case of
 * the first.
 */
#include "CaseFile.h"

#include "toolkit/values/Texts.h"

static void readLines(const QString& path, Case& head, std::vector<Case>& cases) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw CaseFailure(file.errorString());
    int number = 0;
    for (const QString& line : QString::fromUtf8(file.readAll()).split(u'\n')) {
        ++number;
        std::vector<CaseLine>& lines = cases.empty() ? head.lines : cases.back().lines;
        if (line.trimmed().isEmpty() || line.startsWith(u'#')) continue;
        if (line.startsWith(u"== ")) {
            // The case starts with a copy of the head's lines, so they run before its own.
            cases.push_back({line.mid(3), head.lines});
        } else if (!line.front().isSpace()) {
            lines.push_back({number, line.section(u' ', 0, 0), line.section(u' ', 1).trimmed(), {}});
        } else if (!lines.empty()) {
            lines.back().block << line.trimmed();
        }
    }
}

std::vector<Case> readCases(const QStringList& paths) {
    Case head;
    std::vector<Case> cases;
    for (const QString& path : paths) readLines(path, head, cases);
    if (cases.empty()) throw CaseFailure(QStringLiteral("no case in this file"));
    return cases;
}

QStringList cellsOf(const QString& line) {
    return SplitText(line, u"|");
}

std::pair<QString, QString> nameAndValue(const QString& line) {
    if (!line.contains(u'=')) throw CaseFailure(QStringLiteral("NAME = VALUE expected: ") + line);
    // Only the first sign divides: "a = b = c" gives "a" and "b = c".
    return {line.section(u'=', 0, 0).trimmed(), line.section(u'=', 1).trimmed()};
}
