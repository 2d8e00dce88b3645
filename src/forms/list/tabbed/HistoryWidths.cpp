/*
 * Keeps the column widths of a history grid in two places. storeHistoryWidths writes them into the
 * rows of the object's definition in the local database. rememberHistoryWidths and
 * recallHistoryWidths keep them as one line of text in the settings, under the name of a table,
 * and share its format.
 */
#include "forms/list/tabbed/HistoryWidths.h"

#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "session/SettingsFile.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

namespace {

const QString settingsGroup = QStringLiteral("HistoryWidths");

}  // namespace

void storeHistoryWidths(const GridTable& history, int objectId) {
    const auto stored = definition(objectId);
    if (!stored) return;
    QStringList changes;
    for (const TDualList& row : stored->rows) {
        const QString field = row.ByName(u"FieldName").trimmed();
        const int index = history.fieldIndex(field);
        // Rows of another class are passed over, and so are fields that the grid doesn't show at
        // index 1 or above.
        if (row.ByName(u"ClassName").trimmed() != u"RowH" || field.isEmpty() || index < 1) continue;
        const TZyColumn& column = history.column(index);
        // A hidden column keeps its stored width. Its row is then written only if Orderbys has to
        // go back to 0.
        const int width = column.Visible() ? column.Width : row.ByName(u"RowWidth").toInt();
        if (width != row.ByName(u"RowWidth").toInt() || row.ByName(u"Orderbys").toInt() != 0)
            changes << sql(
                "Update ObjectRows Set Orderbys=0,RowWidth=%n Where ClassName='RowH' And ObjectID=%n And FieldName=%s",
                width, objectId, field);
    }
    if (changes.isEmpty()) return;
    DmLocal().connection().run(changes.join(u'\n'));
}

// "F30:65 F1:80"
void rememberHistoryWidths(const GridTable& history, const QString& table) {
    QStringList widths;
    for (int index = 1; index < history.columnCount(); ++index)
        widths << history.column(index).FieldName + u':' + QString::number(history.column(index).Width);
    const QString text = widths.join(u' ');
    // A grid without columns doesn't wipe what was remembered, and an unchanged text isn't written
    // again.
    if (!text.isEmpty() && text != setting(settingsGroup, table)) setSetting(settingsGroup, table, text);
}

void recallHistoryWidths(GridTable& history, const QString& table) {
    for (const QString& pair : setting(settingsGroup, table).split(u' ', Qt::SkipEmptyParts)) {
        // "F30:65" gives field F30 and width 65. A width that isn't a number reads as 0 and is
        // ignored, like a field the grid lacks; columns not named keep their width.
        const int index = history.fieldIndex(pair.section(u':', 0, 0)), width = pair.section(u':', 1).toInt();
        if (index > 0 && width > 0) history.column(index).Width = width;
    }
    history.columnsChanged();
}
