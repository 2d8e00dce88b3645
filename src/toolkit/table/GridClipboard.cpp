// Copying shows names instead of codes; pasting takes both.
#include "toolkit/table/GridClipboard.h"

#include "toolkit/table/GridTable.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QRegularExpression>

#include <algorithm>

namespace {

const QString columnsOfBlock = QStringLiteral("application/x-columns-of-block");  // beside the text

QString quoted(const QString& text) {
    // Only these letters would break the block when it is read again. A quote inside is doubled,
    // so a"b is written as "a""b".
    static const QRegularExpression special(QStringLiteral("[\t\r\n\"]"));
    if (!text.contains(special)) return text;
    return QLatin1Char('"') + QString(text).replace(QLatin1Char('"'), QStringLiteral("\"\"")) + QLatin1Char('"');
}

}  // namespace

std::vector<QStringList> readBlock(const QString& text) {
    // A cell stands in quotes as a whole or bare, up to a tab or the end of its line.
    static const QRegularExpression cell(
        QStringLiteral(R"re((?:"([^"]*+(?:""[^"]*+)*+)"(?=\r?[\t\n]))?([^\t\n]*)([\t\n]))re"));
    // Starts with one open row, and each line end opens another. The added line end closes the
    // last cell, so the row left over at the end is always empty and is dropped. An empty text
    // thus gives one row with one empty cell, on which isBlock and lineOf rely when they take the
    // front.
    std::vector<QStringList> rows{{}};
    for (const auto& next : cell.globalMatch(text.endsWith(u'\n') ? text : text + u'\n')) {
        const QString inQuotes = next.captured(1).replace(QStringLiteral("\"\""), QStringLiteral("\""));
        // At most one part holds the cell: quotes count only if a tab or line end follows the
        // closing one, otherwise they stay as ordinary letters in the bare part.
        rows.back() << inQuotes + next.captured(2).remove(u'\r');
        if (next.capturedView(3) == u'\n') rows.emplace_back();
    }
    rows.pop_back();
    return rows;
}

bool isBlock(const QString& text) {
    const std::vector<QStringList> rows = readBlock(text);
    return rows.size() > 1 || rows.front().size() > 1;
}

QString lineOf(const QString& text) {
    const QString cell = readBlock(text).front().front();
    // A single cell can hold a tab or line end only if it stood in quotes, as a bare one would
    // have ended there. Then the quotes are dropped; any other text keeps its own.
    const bool wasQuoted = !isBlock(text) && (cell.contains(QLatin1Char('\n')) || cell.contains(QLatin1Char('\t')));
    return (wasQuoted ? cell : text).simplified();
}

QString blockText(const QList<QStringList>& rows) {
    QStringList lines;
    for (QStringList cells : rows) {
        std::ranges::transform(cells, cells.begin(), quoted);
        lines += cells.join(u'\t');
    }
    return lines.join(u'\n');
}

QString blockText(const GridTable& table, const QRect& block) {
    QList<QStringList> rows;
    for (int row = block.top(); row <= block.bottom(); ++row) {
        // Hidden rows are left out, so the text can have fewer lines than the block has rows.
        if (table.rowState(row).Hidden) continue;
        QStringList& cells = rows.emplaceBack();
        for (int col = block.left(); col <= block.right(); ++col) {
            const TZyColumn& column = table.column(table.RealToColumn(col));
            const QString text = editorText(column, table.cell(column.index(), row));
            cells += column.ColumnType == EtCurency ? StripSeparators(text) : text;
        }
    }
    return blockText(rows);
}

void copyBlock(const GridTable& table, const QRect& block) {
    QStringList fields, titles;
    for (int col = block.left(); col <= block.right(); ++col) {
        fields << table.column(table.RealToColumn(col)).FieldName;
        titles << table.column(table.RealToColumn(col)).Title.simplified();
    }
    auto* copied = new QMimeData;
    copied->setText(blockText(table, block));
    // One list holds all field names and then all titles, in the same order; copiedCells splits it
    // in the middle.
    copied->setData(columnsOfBlock, (fields + titles).join(u'\t').toUtf8());
    // The clipboard takes ownership of the data, so nothing is deleted here.
    QGuiApplication::clipboard()->setMimeData(copied);
}

CopiedCells copiedCells() {
    const QMimeData* copied = QGuiApplication::clipboard()->mimeData();
    const QStringList columns = QString::fromUtf8(copied->data(columnsOfBlock)).split(u'\t');
    // Six parts give three fields and three titles. Without this format the split yields a single
    // empty part; adding the remainder skips it, and both lists stay empty.
    return {copied->text(), columns.mid(0, columns.size() / 2), columns.mid(columns.size() / 2 + columns.size() % 2)};
}
