#include "RowsFile.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

const QString noteColumn = QStringLiteral("#");

struct Constant {
    QString column;
    QString value;
    bool counts = false;
};

QStringList splitCells(const QString& line) {
    QStringList cells{QString()};
    for (qsizetype i = 0; i < line.size(); ++i) {
        if (line[i] == QLatin1Char('\\') && i + 1 < line.size())
            cells.last() += line.mid(i++, 2);
        else if (line[i] == QLatin1Char('|'))
            cells << QString();
        else
            cells.last() += line[i];
    }
    return cells;
}

QString unescaped(const QString& cell, const Place& place) {
    const QString trimmed = cell.trimmed();
    QString text;
    for (qsizetype i = 0; i < trimmed.size(); ++i) {
        if (trimmed[i] != QLatin1Char('\\')) {
            text += trimmed[i];
            continue;
        }
        const QChar mark = i + 1 < trimmed.size() ? trimmed[++i] : QChar();
        if (mark == QLatin1Char('n'))
            text += QLatin1Char('\n');
        else if (mark == QLatin1Char('s'))
            text += QLatin1Char(' ');
        else if (mark == QLatin1Char('|') || mark == QLatin1Char('\\'))
            text += mark;
        else
            throw SourceError(place, QStringLiteral("\"\\%1\" means nothing, write \\\\ for a backslash").arg(mark));
    }
    return text;
}

std::vector<Constant> readConstants(const QString& text, const Place& place) {
    static const QRegularExpression form(QStringLiteral(R"(^(\w+) = (.*?)(\+\+)?$)"));
    std::vector<Constant> constants;
    for (const QString& item : text.split(QStringLiteral(", "), Qt::SkipEmptyParts)) {
        const auto match = form.match(item.trimmed());
        if (!match.hasMatch())
            throw SourceError(place, QStringLiteral("\"%1\" should read \"Column = value\"").arg(item.trimmed()));
        constants.push_back({match.captured(1), unescaped(match.captured(2), place), !match.captured(3).isEmpty()});
    }
    return constants;
}

class Reader {
public:
    std::vector<SourceTable> tables;

    void take(const SourceLine& line) {
        static const QRegularExpression heading(QStringLiteral(R"(^\[(\w+)\]\s*(.*)$)"));
        if (const auto match = heading.match(line.text); match.hasMatch()) {
            tables.push_back({line.place, match.captured(1), {}, {}});
            m_constants = readConstants(match.captured(2), line.place);
            return;
        }
        if (tables.empty()) tables.push_back({line.place, {}, {}, {}});
        if (tables.back().columns.isEmpty())
            readColumns(line);
        else
            readRow(line);
    }

private:
    std::vector<Constant> m_constants;
    qsizetype m_written = 0;  // columns that the lines themselves fill
    bool m_hasNotes = false;

    void readColumns(const SourceLine& line) {
        SourceTable& table = tables.back();
        for (const QString& cell : splitCells(line.text)) table.columns << cell.trimmed();
        m_hasNotes = table.columns.last() == noteColumn;
        if (m_hasNotes) table.columns.removeLast();
        m_written = table.columns.size();
        for (const Constant& constant : m_constants) table.columns << constant.column;
        for (const QString& column : std::as_const(table.columns)) {
            if (table.columns.count(column) > 1)
                throw SourceError(line.place, QStringLiteral("the column \"%1\" is named twice").arg(column));
        }
    }

    void readRow(const SourceLine& line) {
        QStringList cells = splitCells(line.text);
        if (m_hasNotes && cells.size() == m_written + 1) cells.removeLast();
        if (cells.size() != m_written)
            throw SourceError(line.place, QStringLiteral("%1 cells, but the table has %2 columns")
                                              .arg(cells.size())
                                              .arg(m_written + (m_hasNotes ? 1 : 0)));
        for (QString& cell : cells) cell = unescaped(cell, line.place);
        if (!line.children.empty()) {
            QStringList parts = line.childTexts();
            if (!cells.last().isEmpty()) parts.prepend(cells.last());
            cells.last() = parts.join(QLatin1Char('\n'));
        }
        for (Constant& constant : m_constants) {
            cells << constant.value;
            if (constant.counts) constant.value = QString::number(constant.value.toLongLong() + 1);
        }
        tables.back().rows.push_back({line.place, cells});
    }
};

}  // namespace

int SourceTable::column(const QString& columnName) const {
    const auto found = std::find_if(columns.begin(), columns.end(), [&](const QString& column) {
        return column.compare(columnName, Qt::CaseInsensitive) == 0;
    });
    return found == columns.end() ? -1 : int(found - columns.begin());
}

std::vector<SourceTable> readRows(const QString& file) {
    Reader reader;
    for (const SourceLine& line : readLines(file)) reader.take(line);
    return std::move(reader.tables);
}
