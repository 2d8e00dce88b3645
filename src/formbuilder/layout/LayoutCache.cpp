// Sections "StartMainRow", "StartRow" and "StartGroup"; one record a column, its fields between "|", "$$" at its end.
// Values may hold line breaks, so a record ends only at a line that ends with "$$".
#include "formbuilder/layout/LayoutCache.h"

#include "session/WholeFile.h"

#include <QDir>
#include <QFileInfo>

namespace {

const QString masterMark = QStringLiteral("StartMainRow");
const QString gridMark = QStringLiteral("StartRow");
const QString groupMark = QStringLiteral("StartGroup");
const QString stateMark = QStringLiteral("StartState");
const QString endMark = QStringLiteral("$$");

// The two signs that would be taken for marks inside a value are written as letters that no text uses.
constexpr QChar barInValue(0xE07C), dollarInValue(0xE024);

// Only a pair of dollar signs is replaced, since a single one can't be taken for the end mark.
// "a|b$$" is stored with three replaced signs.
QString protectedValue(QString value) {
    return value.replace(QLatin1Char('|'), barInValue).replace(endMark, QString(2, dollarInValue));
}

// Undoes protectedValue(). Blanks around a value are lost, because it is trimmed first.
QString plainValue(QStringView value) {
    return value.trimmed().toString().replace(barInValue, QLatin1Char('|')).replace(dollarInValue, QLatin1Char('$'));
}

// Every value is followed by "|", the last one too, so a record always ends with "|$$".
// readColumns() relies on that when it cuts the end off.
QString columnRecord(const RawColumn& column) {
    QString record;
    for (const QString& value : column) record += protectedValue(value) + QLatin1Char('|');
    return record + endMark;
}

// Groups have no end mark and are read one a line, so simplified() must turn line breaks inside a
// value into blanks.
QString groupLine(const RawGroup& group) {
    QStringList values;
    for (const QString& value : group) values << protectedValue(value.simplified());
    return values.join(QLatin1Char('|'));
}

// The number of values must match the record exactly. A file written with a different number of
// fields is refused instead of shifting values into the wrong ones.
template <class Record>
bool split(QStringView line, Record& record) {
    const QList<QStringView> values = line.split(QLatin1Char('|'));
    if (values.size() != qsizetype(record.size())) return false;
    for (size_t index = 0; index < record.size(); ++index) record[index] = plainValue(values[qsizetype(index)]);
    return true;
}

// Reads the text from top to bottom, with m_next on the next unread line. One failure anywhere
// gives up the whole result, and readLayoutCache() then deletes the file.
class CacheReader {
public:
    explicit CacheReader(const QString& text) {
        m_lines = QString(text).replace(QLatin1String("\r\n"), QLatin1String("\n")).split(QLatin1Char('\n'));
        if (!m_lines.isEmpty()) m_lines.removeLast();  // behind the last line break
    }

    std::optional<RawDefinition> read() {
        RawDefinition result;
        result.fromCache = true;
        // Comes first because it also removes the two state lines, which would otherwise be read
        // as records of the last section.
        if (!takeState()) return {};
        if (takeMark(masterMark) && !readColumns(result.masterFields)) return {};
        if (takeMark(gridMark) && !readColumns(result.gridColumns)) return {};
        // Groups are the last section, so they run to the end of the lines and need no check for a
        // following mark.
        if (takeMark(groupMark))
            for (; m_next < m_lines.size(); ++m_next) {
                RawGroup group;
                if (!split(m_lines[m_next], group)) return {};
                result.groups.push_back(group);
            }
        if (m_next < m_lines.size()) return {};
        for (RawColumn& column : result.masterFields) settleVisibility(column);
        for (RawColumn& column : result.gridColumns) settleVisibility(column);
        return result;
    }

private:
    bool takeState() {  // the last two lines
        const qsizetype mark = m_lines.size() - 2;
        // A file cut short in writing fails here too, since the state is written last.
        if (mark < 0 || m_lines[mark] != stateMark || m_lines.last() != definitionState()) return false;
        m_lines.resize(mark);
        return true;
    }

    bool takeMark(const QString& mark) {
        // A missing mark leaves m_next where it is, so the same line is tried as the next section.
        // The writer leaves out the marks of empty column sections and of an empty group section.
        if (m_next >= m_lines.size() || m_lines[m_next].trimmed() != mark) return false;
        ++m_next;
        return true;
    }

    bool readColumns(std::vector<RawColumn>& columns) {
        while (m_next < m_lines.size()) {
            const QString start = m_lines[m_next].trimmed();
            // Marks are looked for only where a record starts. A line "StartRow" inside a value
            // that spans lines is joined to that value below.
            if (start == gridMark || start == groupMark) return true;
            QString record = start;  // ends with "|$$"
            while (!record.endsWith(endMark)) {
                if (++m_next >= m_lines.size()) return false;
                // A value "A", line break, "B" lies on two lines of the file and comes back with a
                // single carriage return between the letters. Blanks around the break are lost.
                record += QLatin1Char('\r') + m_lines[m_next].trimmed();
            }
            ++m_next;
            columns.emplace_back();
            // Cuts off the three signs "|$$". With the last "|" left in place, split() would find
            // one empty value too many and refuse the record.
            if (!split(QStringView(record).chopped(endMark.size() + 1), columns.back())) return false;
        }
        return true;
    }

    QStringList m_lines;
    qsizetype m_next = 0;
};

}  // namespace

std::optional<RawDefinition> readLayoutCache(int objectId) {
    QFile file(layoutCacheFile(objectId));
    if (!file.open(QIODevice::ReadOnly)) return {};
    std::optional<RawDefinition> result = CacheReader(QString::fromUtf8(file.readAll())).read();
    if (!result) file.remove();
    return result;
}

void writeLayoutCache(int objectId, const RawDefinition& definition) {
    QString text;
    const auto writeColumns = [&](const QString& mark, const std::vector<RawColumn>& columns) {
        if (!columns.empty()) text += mark + QLatin1String("\r\n");
        for (const RawColumn& column : columns) text += columnRecord(column) + QLatin1String("\r\n");
    };
    writeColumns(masterMark, definition.masterFields);
    writeColumns(gridMark, definition.gridColumns);
    if (!definition.groups.empty()) text += groupMark + QLatin1String("\r\n");
    for (const RawGroup& group : definition.groups) text += groupLine(group) + QLatin1String("\r\n");
    text += stateMark + QLatin1String("\r\n") + definitionState() + QLatin1String("\r\n");

    // The next opening is merely slower without the file, so a full disk is no reason to disturb anybody.
    const QString path = layoutCacheFile(objectId);
    QDir().mkpath(QFileInfo(path).path());
    WholeFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return;
    file.write(text.toUtf8());
    file.commit();
}
