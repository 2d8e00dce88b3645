#include "formbuilder/lookup/CodesInBooks.h"

#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/values/Texts.h"

#include <QSet>

QHash<QString, QString> codesInBooks(const TZyColumn* column, const QStringList& texts) {
    const ColumnRole role = column ? roleOf(*column) : ColumnRole();
    const QString table = !column           ? QStringLiteral("Subject")
                          : role.findsGoods ? QStringLiteral("Material")
                                            : role.table;
    QSet<QString> literals;
    for (const QString& text : texts)
        if (!text.trimmed().isEmpty()) literals << sql("%s", latinDigits(text.trimmed()));
    QHash<QString, QString> codes;
    if (table.isEmpty() || literals.isEmpty()) return codes;
    QStringList fields{table + "Code", table + "Name"}, found;
    if (table == u"Subject") fields << "Mokhafaf";
    if (table == u"Material")
        fields << "Mokhafaf"
               << "Mokhafaf1"
               << "Mokhafaf2";
    const QString all = QStringList(literals.begin(), literals.end()).join(u',');
    for (const QString& field : fields) found << sql("%i In (%c)", field, all);
    TZyQuery rows = companyRecords(sql("Select %c From %i Where %c", fields.join(u','), table, found.join(" Or ")));
    for (int field = 0; field < fields.size(); ++field)
        for (rows.first(); !rows.atEnd(); rows.next()) {
            const QString text = bareName(rows.text(field)), code = bareName(rows.text(0));
            codes[text] = codes.value(text, code) == code ? code : text;  // a code counts before another one's name
        }
    codes.remove(QString());
    return codes;
}
