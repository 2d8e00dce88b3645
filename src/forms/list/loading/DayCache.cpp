/*
 * Keeps the rows of a list in a text file for one object and one day, and reads them back into a
 * memory table. Writing puts one row on a line, its visible columns from last to first with a bar
 * before each value; reading undoes that order. Both sides must therefore agree on the separators
 * and on the column order. finishDayCache writes the file once the list that was marked as pending
 * is the one at hand.
 */
#include "forms/list/loading/DayCache.h"

#include "actions/ScriptError.h"
#include "catalog/Options.h"
#include "forms/list/ListRows.h"
#include "session/Markers.h"
#include "session/Session.h"

#include <QDir>
#include <QSaveFile>

// Object 7 on day 1403/05/12 gives 7_14030512.txt, since a slash can't stand in a file name.
QString dayCacheFile(int objectId, const QString& day) {
    return mappedPath(QStringLiteral("CashFiles\\%1_%2.txt").arg(objectId).arg(QString(day).remove(u'/')));
}

void writeDayCache(const GridTable& grid, const QString& file) {
    QString text;
    for (int row = 1, last = dataRows(grid); row <= last; ++row) {
        for (int col = grid.VisibleColumn() - 1; col >= 0; --col) {
            QString value = grid.cell(grid.RealToColumn(col), row).trimmed();
            // Bars and line ends inside a value would split it when read, so they become spaces
            // and don't come back.
            text += u'|' + value.replace(u'|', u' ').replace(u'\r', u' ').replace(u'\n', u' ');
        }
        text += u"\r\n";
    }
    QDir().mkpath(QFileInfo(file).path());
    // QSaveFile replaces the former file at commit, so a failed write leaves that one as it was.
    QSaveFile saved(file);
    if (!saved.open(QIODevice::WriteOnly) || saved.write(text.toUtf8()) < 0 || !saved.commit())
        throw ScriptError(file + QStringLiteral(": ") + saved.errorString());
}

void readDayCache(const QString& file, const GridTable& grid, TRamTable& rows) {
    QFile stored(file);
    if (!stored.open(QIODevice::ReadOnly | QIODevice::Text))
        throw ScriptError(file + QStringLiteral(": ") + stored.errorString());
    const QStringList lines = QString::fromUtf8(stored.readAll()).split(u'\n', Qt::SkipEmptyParts);
    rows.Assign(grid);
    rows.setRowCount(1);
    rows.setRowCount(int(lines.size()) + 1);
    const int tag = rows.fieldIndex(u"Tag");
    for (int row = 1; row < rows.rowCount(); ++row) {
        // mid(1) drops the leading bar, which would otherwise yield an empty first value and shift
        // the rest.
        const QStringList values = lines[row - 1].mid(1).split(u'|');
        const int last = int(values.size()) - 1;
        const int lowest = values.size() == grid.VisibleColumn() - 1 ? 1 : 0;  // older files lack the row's state
        // With VisibleColumn 5, a full line has 5 values and item 0 goes to position 4, item 4 to
        // position 0. An older line has 4: item 0 goes to 3 - 0 + 1 = 4 and item 3 to 1.
        for (int item = 0; item <= last; ++item)
            if (const int index = grid.RealToColumn(last - item + lowest)) rows.setShown(index, row, values[item]);
        rows.setShown(tag, row, QStringLiteral("2"));
    }
}

void finishDayCache(const TFormInfo& form) {
    QString& pending = filterState().ListCacheFlag;  // names the list, so that one opened from it leaves it alone
    if (pending != QString::number(form.ObjectId)) return;
    // Cleared before writing, so a failed write isn't tried again at the next call.
    pending.clear();
    writeDayCache(*form.Grid, dayCacheFile(form.ObjectId, optionText(u"Beroozresan")));
}
