/*
 * Fills code cells from names after a sheet has been read into the grid. The constructor must run
 * before that reading, because it notes which names and codes stood in the window; find then uses
 * these notes to tell a code that was changed in the sheet from one that means something else in
 * the books. Goods and accounts go through the same steps, and the state of the code and name
 * columns decides between typed codes, findFixed and no work at all.
 */
#include "actions/engines/loading/CodesByName.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/OwnQueries.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// Names by typed code, short code or barcode. The name of a group is "", since no save takes a group.
QHash<QString, QString> knownCodes(const QString& table, const QSet<QString>& typed) {
    QStringList texts;
    for (const QString& code : typed) texts << sql("%s", code);
    QHash<QString, QString> known;
    if (texts.isEmpty()) return known;
    const QString code = table + "Code", all = texts.join(u',');
    // The order of the first three columns matters, as the loop below lets later ones overwrite
    // earlier ones. If "12" is the short code of one item and the code of another, known["12"]
    // ends as the name of the second.
    TZyQuery found = companyRecords(sql(
        "Select Mokhafaf1,Mokhafaf,%i,Case When Exists(Select 1 From %i c Where c.ParentCode=t.%i) Then '' Else %i End "
        "From %i t Where %i In (%c) Or Mokhafaf In (%c) Or Mokhafaf1 In (%c)",
        code, table, code, table + "Name", table, code, all, all, all));
    for (int col = 0; col < 3; ++col)  // an item's own code wins over the same short code of another item
        for (found.first(); !found.atEnd(); found.next()) known[found.text(col).trimmed()] = found.text(3).trimmed();
    return known;
}

QHash<QString, QString> codesOfNames(const QString& table) {  // "" for a name that several have
    QHash<QString, QString> codes;
    TZyQuery all =
        companyRecords(sql("Select %i,%i From %i t Where Not Exists(Select 1 From %i c Where c.ParentCode=t.%i)",
                           table + "Code", table + "Name", table, table, table + "Code"));
    for (; !all.atEnd(); all.next()) {
        const QString name = comparableText(all.text(1));
        // The name stays in the hash with "" as its code, so a third item of this name can't bring
        // a code back.
        codes.insert(name, codes.contains(name) ? QString() : all.text(0).trimmed());
    }
    return codes;
}

const QStringList namedTables{"Material", "Subject"};

}  // namespace

CodesByName::CodesByName(GridTable& grid) : m_grid(grid) {
    for (const QString& table : namedTables)
        for (const int row : grid.dataRows()) {
            // One set holds two kinds of entries: the bare name, and code, tab and name together.
            const QString name = comparableText(grid.GetByField(table + "Name", row));
            m_before << name << grid.GetByField(table + "Code", row).trimmed() + u'\t' + name;
        }
}

void CodesByName::find(bool codesAreFixed) const {
    GridTable& grid = m_grid;
    const int cursorColumn = grid.currentCol(), cursorRow = grid.currentRow();
    OtherNames others;
    for (const QString& table : namedTables) {
        const Column code = Column::byField(grid, table + "Code"), name = Column::byField(grid, table + "Name");
        if (!code.exists() || !name.exists()) continue;
        if (!grid.column(name.index()).ReadOnly) continue;
        if (grid.column(code.index()).ReadOnly) {
            if (codesAreFixed) findFixed(table, code, name);
            continue;
        }
        QSet<QString> typed;
        for (const int row : grid.dataRows())
            if (!code.text(row).isEmpty()) typed << code.text(row);
        const QHash<QString, QString> known = knownCodes(table, typed);
        QHash<QString, QString> codes;
        std::vector<int> unnamed;
        for (const int row : grid.dataRows()) {
            // The code cell may itself hold a name. If it says "Ali", no code is "Ali" and one
            // account "105" has that name, the cell becomes "105" and the name is emptied, which
            // puts the row among the unnamed.
            const QString own = code.text(row), text = own.isEmpty() ? name.text(row) : own;
            const bool isKnown = !own.isEmpty() && known.contains(own);
            if (text.isEmpty()) continue;
            // A pair that stood in the window before is no news. A name that stood there beside
            // another code is the old name left by a changed code, so it isn't reported either.
            if (const QString said = comparableText(name.text(row));
                isKnown && areOtherNames(known[own], said) && !m_before.contains(own + u'\t' + said)) {
                if (!m_before.contains(said)) others.add(own, known[own], name.text(row));
                if (table == u"Subject") name.set(row, known[own]);
            }
            // The names of the whole table are read only once a row needs them.
            if (!isKnown && codes.isEmpty()) codes = codesOfNames(table);
            const QString found = isKnown ? QString() : codes.value(comparableText(text));
            if (!found.isEmpty()) {
                code.set(row, found);
                name.set(row, {});
            }
            if ((isKnown || !found.isEmpty()) && name.text(row).isEmpty()) unnamed.push_back(row);
        }
        if (table == u"Material") continue;  // an item's further fields are taken over later, behind the sheet's price
        for (const int row : unnamed) leaveCell(grid, code.index(), row);
    }
    // Puts the cursor back where it was before the rows were gone through.
    grid.placeCursor(cursorColumn, cursorRow);
    others.tell();
}

void CodesByName::findFixed(const QString& table, const Column& code, const Column& name) const {
    QHash<QString, QString> codes;
    for (const int row : m_grid.dataRows()) {
        const QString text = name.text(row);
        if (!code.text(row).isEmpty() || text.isEmpty()) continue;
        if (codes.isEmpty()) codes = codesOfNames(table);
        const QString found = codes.value(comparableText(text));
        // A name that is unknown, or that several have, goes into the code cell as it is, so that
        // the row still has a text there to be known by.
        code.set(row, found.isEmpty() ? text : found);
    }
}
