/*
 * Saves the rows of a grid as text, one file for each object and day, and loads such a file into a
 * memory table. Writing and reading share one line format, and the first line holds the field
 * names by which the reader finds its columns again. Failures to open or save end in a ScriptError
 * that names the file.
 */
#include "forms/list/engines/DayCache.h"

#include "actions/ScriptError.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "forms/list/ListRows.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/WholeFile.h"

#include <QDir>

namespace {

// The values of all columns but the first one, which is the row's state.
template <class Text>
QString lineOf(const GridTable& grid, Text text) {
    // Bars and line breaks inside a value become spaces, so "a|b" is stored as "a b" and isn't
    // restored on reading. Otherwise one value could shift the columns or split the row.
    QString line;
    for (int index = 1; index < grid.columnCount(); ++index) {
        QString value = text(index).trimmed();
        line += u'|' + value.replace(u'|', u' ').replace(u'\r', u' ').replace(u'\n', u' ');
    }
    return line + QStringLiteral("\r\n");
}

// Each value has a bar before it, so the first one is dropped: "|A|B" gives A and B, without an
// empty value in front.
QStringList valuesOf(const QString& line) {
    return line.mid(1).split(u'|');
}

}  // namespace

// Object 12 on 1403/01/05 gets the file 12_14030105.txt, in the folder of the current database.
QString dayCacheFile(int objectId, const QString& day) {
    return mappedPath(QStringLiteral("CashFiles\\%1\\%2_%3.txt")
                          .arg(DmHesab().ServerDatabase)
                          .arg(objectId)
                          .arg(QString(day).remove(u'/')));
}

void writeDayCache(const GridTable& grid, const QString& file) {
    QString text = lineOf(grid, [&](int index) { return grid.column(index).FieldName; });
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row)
        text += lineOf(grid, [&](int index) { return grid.cell(index, row); });
    QDir().mkpath(QFileInfo(file).path());
    WholeFile saved(file);
    if (!saved.open(QIODevice::WriteOnly) || saved.write(text.toUtf8()) < 0 || !saved.commit())
        throw ScriptError(file + QStringLiteral(": ") + saved.errorString());
}

void readDayCache(const QString& file, const GridTable& grid, TRamTable& rows) {
    QFile stored(file);
    if (!stored.open(QIODevice::ReadOnly | QIODevice::Text))
        throw ScriptError(file + QStringLiteral(": ") + stored.errorString());
    // Skips the empty piece after the last line break. A row of empty values still has its bars
    // and is kept.
    const QStringList lines = QString::fromUtf8(stored.readAll()).split(u'\n', Qt::SkipEmptyParts);
    rows.Assign(grid);
    rows.setRowCount(1);
    rows.setRowCount(std::max(1, int(lines.size())));
    std::vector<int> columns;
    for (const QString& field : valuesOf(lines.value(0))) columns.push_back(rows.fieldIndex(field));
    const int tag = rows.fieldIndex(u"Tag");
    for (const int row : rows.dataRows()) {
        const QStringList values = valuesOf(lines[row]);
        // A line with too few values leaves the remaining columns empty.
        for (size_t item = 0; item < columns.size(); ++item)
            rows.setShown(columns[item], row, values.value(qsizetype(item)));
        // Set after the stored values, so that it replaces a Tag from the file.
        rows.setShown(tag, row, QStringLiteral("2"));
    }
}

// The flag is cleared before writing, so a second call writes nothing, even after a failure.
void finishDayCache(ListState& state, const TFormInfo& form) {
    if (!std::exchange(state.writesDayCache, false)) return;
    writeDayCache(*form.Grid, dayCacheFile(form.ObjectId, optionText(u"Beroozresan")));
}
