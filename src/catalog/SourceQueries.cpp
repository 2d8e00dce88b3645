/*
 * Picks the company's books or the main catalog by a Source number and asks simple questions
 * there. HasChildRows takes no such number and reads the company's books.
 */
#include "catalog/SourceQueries.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

bool isCompanySource(int source) {
    return (source >= 0 && source <= 2) || source == 5;
}

TZyQuery GetSourceQuery(int source) {
    return isCompanySource(source) ? companyQuery() : mainQuery();
}

bool HasChildRows(const QString& table, const QString& code) {
    return companyQuery().ExecSQL(sql("Select top 1 ParentCode from %c where ParentCode = %s", table, code)) > 0;
}

// One more than the highest value, so gaps stay: 3 and 7 give 8, and no rows give 1. The number
// isn't reserved; it counts as taken only once a row with it is stored.
int GetNextFieldValue(const QString& table, const QString& field, const QString& where, int source) {
    TZyQuery query = GetSourceQuery(source);
    const int rows = query.ExecSQL(sql("SELECT TOP 1 %c FROM %c WHERE (%c) ORDER BY %c DESC", field, table,
                                       where.isEmpty() ? QStringLiteral("1=1") : where, field));
    return rows == 0 ? 1 : query.integer(field) + 1;
}

bool RecordExistsByList(const QString& table, const TDualList& values, int source) {
    QStringList conditions;
    for (const TDualItem& item : values) {
        if (item.CanNull) continue;
        // The brackets round each condition let "And" join them without blanks, as in
        // (A=1)And(B=2).
        conditions +=
            item.FieldType == ftInteger ? sql("(%c=%n)", item.Name, item.Value) : sql("(%c=%s)", item.Name, item.Value);
    }
    if (conditions.isEmpty()) return false;
    return GetSourceQuery(source).ExecSQLScaler(
               sql("Select Count(*) as Con From %c Where %c", table, conditions.join(QStringLiteral("And"))), "Con") !=
           u"0";
}
