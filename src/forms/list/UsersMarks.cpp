/*
 * Carries ticks and typed texts over a reload by matching rows on texts that the user can't
 * change. The constructor copies the rows and indexes them by these texts; writeTo() looks up each
 * new row there and fills in what the user had entered. findRows() must be asked in between, since
 * marks are not reliable with blank or repeated names.
 */
#include "forms/list/UsersMarks.h"

#include "toolkit/values/Texts.h"

namespace {

// Identifies a row by its stored texts that nobody can type over.
QStringList nameOf(const GridTable& rows, int row) {
    QStringList texts;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        const bool isKept = column.ReadOnly || column.FieldName.endsWith(u"Code", Qt::CaseInsensitive);
        if (column.FieldKind == fkData && isKept && !isAmount(column)) texts << rows.cell(index, row);
    }
    return texts;
}

}  // namespace

UsersMarks::UsersMarks(const GridTable& rows) {
    m_rows.Assign(rows);
    for (const int row : m_rows.dataRows()) {
        const QStringList name = nameOf(m_rows, row);
        m_findsRows &= !name.join(QString()).isEmpty() && !m_places.contains(name);
        m_places[name] = row;
    }
}

void UsersMarks::writeTo(GridTable& rows) const {
    for (const int row : rows.dataRows()) {
        // A row that is new since then gives 0, which is no data row.
        const int before = m_places.value(nameOf(rows, row));
        if (before == 0) continue;
        bool owesTheSame = true;
        for (int index = 1; index < rows.columnCount(); ++index)
            owesTheSame &= !isAmount(rows.column(index)) || rows.cell(index, row) == m_rows.cell(index, before);
        for (int index = 1; index < rows.columnCount(); ++index) {
            const TZyColumn& column = rows.column(index);
            // Stored columns get the typed text back if all amounts are unchanged; others, such as
            // ticks, if the load left the cell empty.
            const bool isUsers =
                column.FieldKind == fkData ? !column.ReadOnly && owesTheSame : rows.cell(index, row).isEmpty();
            if (isUsers && !isAmount(column)) rows.setCell(index, row, m_rows.cell(index, before));
        }
    }
}
