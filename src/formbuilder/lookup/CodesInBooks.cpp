/*
 * Looks up all pasted texts with one select over the code, name and, where the table has them,
 * abbreviation fields. The column decides which table is asked; without a column it is the
 * accounts. The rows are then read once per field to build a map from text to code, with names
 * and, for items, two prices kept by code. A text that leads to different codes is taken out again
 * at the end, so the caller never gets an arbitrary one of them.
 */
#include "formbuilder/lookup/CodesInBooks.h"

#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QSet>

KnownTexts codesInBooks(const TZyColumn* column, const QStringList& texts) {
    const ColumnRole role = column ? roleOf(*column) : ColumnRole();
    const bool areVoucherLines = column && column->OnExit.EventName.isEmpty() && !column->IsNull &&
                                 column->FieldName == u"SubjectCode";  // their window looks accounts up by itself
    const QString table = !column || areVoucherLines ? QStringLiteral("Subject")
                          : role.findsGoods          ? QStringLiteral("Material")
                                                     : role.table;
    QSet<QString> literals, shared;
    for (const QString& text : texts)
        if (!text.trimmed().isEmpty()) literals << sql("%s", latinDigits(text.simplified()));
    // Set before the early return: a column with a table holds codes even if nothing was pasted.
    KnownTexts known{.areCodes = !table.isEmpty()};
    if (table.isEmpty() || literals.isEmpty()) return known;
    QStringList fields{table + "Code", table + "Name"}, found;
    if (table == u"Subject") fields << "Mokhafaf";
    if (table == u"Material")
        fields << "Mokhafaf"
               << "Mokhafaf1"
               << "Mokhafaf2";
    const QString all = QStringList(literals.begin(), literals.end()).join(u',');
    for (const QString& field : fields) found << sql("%i In (%c)", field, all);
    // Groups have codes and names, too, and no row is for them.
    const QString leaves = role.takesGroups
                               ? QStringLiteral("1=1")
                               : sql("Not Exists(Select 1 From %i c Where c.ParentCode=t.%i)", table, table + "Code");
    const QStringList prices = table == u"Material" ? QStringList{"M2", "M3"} : QStringList();
    TZyQuery rows = companyRecords(
        sql("Select %c From %i t Where (%c) And %c", (fields + prices).join(u','), table, found.join(" Or "), leaves));
    // The fields form the outer loop, so every code is in the map before the first name or
    // abbreviation is tried.
    for (int field = 0; field < fields.size(); ++field)
        for (rows.first(); !rows.atEnd(); rows.next()) {
            const QString text = bareName(rows.text(field)), code = rows.text(0).trimmed();
            known.names[code] = rows.text(1).trimmed();
            if (!prices.isEmpty())
                known.prices[code] = {amountOrZero(rows.text(u"M2")), amountOrZero(rows.text(u"M3"))};
            // If "12" is the code of one row and the name of another, the code stays and nothing
            // is shared. If "Ali" names the codes 5 and 7, the map holds 5, which isn't the text
            // itself, so "Ali" becomes shared.
            const QString other = known.codes.value(text, code);  // a code counts before another one's name
            if (other != code && bareName(other) != text) shared << text;
            if (!known.codes.contains(text)) known.codes[text] = code;
        }
    // Removed only after the loops: taken out earlier, the text would enter the map again with a
    // third row that has it.
    for (const QString& text : shared) known.codes.remove(text);
    known.codes.remove(QString());
    return known;
}
