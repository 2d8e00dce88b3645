#include "actions/engines/loading/CodesByName.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/OwnQueries.h"
#include "sheets/GridImport.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

QSet<QString> knownCodes(const QString& table, const QSet<QString>& typed) {
    QStringList texts;
    for (const QString& code : typed) texts << sql("%s", code);
    QSet<QString> known;
    if (texts.isEmpty()) return known;
    TZyQuery found = companyRecords(
        sql("Select %i,Mokhafaf,Mokhafaf1 From %i Where %i In (%c) Or Mokhafaf In (%c) Or Mokhafaf1 In (%c)",
            table + "Code", table, table + "Code", texts.join(u','), texts.join(u','), texts.join(u',')));
    for (; !found.atEnd(); found.next())
        for (int col = 0; col < 3; ++col) known << found.text(col).trimmed();
    return known;
}

QHash<QString, QString> codesOfNames(const QString& table) {  // "" for a name that several have
    QHash<QString, QString> codes;
    TZyQuery all =
        companyRecords(sql("Select %i,%i From %i t Where Not Exists(Select 1 From %i c Where c.ParentCode=t.%i)",
                           table + "Code", table + "Name", table, table, table + "Code"));
    for (; !all.atEnd(); all.next()) {
        const QString name = comparableText(all.text(1));
        codes.insert(name, codes.contains(name) ? QString() : all.text(0).trimmed());
    }
    return codes;
}

}  // namespace

void findCodesByName(GridTable& grid) {
    const int cursorColumn = grid.currentCol(), cursorRow = grid.currentRow();
    for (const QString& table : QStringList{"Material", "Subject"}) {
        const Column code = Column::byField(grid, table + "Code"), name = Column::byField(grid, table + "Name");
        if (!code.exists() || !name.exists()) continue;
        if (grid.column(code.index()).ReadOnly || !grid.column(name.index()).ReadOnly) continue;
        QSet<QString> typed;
        for (const int row : grid.dataRows())
            if (!code.text(row).isEmpty()) typed << code.text(row);
        const QSet<QString> known = knownCodes(table, typed);
        QHash<QString, QString> codes;
        std::vector<int> unnamed;
        for (const int row : grid.dataRows()) {
            const QString own = code.text(row), text = own.isEmpty() ? name.text(row) : own;
            const bool isKnown = !own.isEmpty() && known.contains(own);
            if (text.isEmpty()) continue;
            if (!isKnown && codes.isEmpty()) codes = codesOfNames(table);
            const QString found = isKnown ? QString() : codes.value(comparableText(text));
            if (!found.isEmpty()) {
                code.set(row, found);
                name.set(row, {});
            }
            if ((isKnown || !found.isEmpty()) && name.text(row).isEmpty()) unnamed.push_back(row);
        }
        if (table == u"Material") continue;  // what else a row takes from its item follows the sheet's price
        for (const int row : unnamed) leaveCell(grid, code.index(), row);
    }
    grid.placeCursor(cursorColumn, cursorRow);
}
