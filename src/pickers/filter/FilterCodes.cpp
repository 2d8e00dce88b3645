/*
 * Gets from a field or a typed text to a row in one of the coded tables. codeTableOf yields the
 * table name, and the other functions build their column names from it: Subject has SubjectCode
 * and SubjectName. findCode tries ever looser conditions through onlyCode and opens a picker when
 * none of them fits exactly one row.
 */
#include "pickers/filter/FilterCodes.h"

#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "formbuilder/lookup/CodeSearch.h"
#include "pickers/TypedText.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// columns lists further field names that hold codes of this table, parted by single spaces.
struct CodedTable {
    QStringView table, picker, columns;
};
constexpr CodedTable codedTables[] = {
    {u"Subject", u"subject", u"SubjectCode AccCode CLevel0 CLevel1 CLevel2"},
    {u"SubjectFree", u"tafsil", u"SubjectFreeCode"},
    {u"Material", u"kala", u"MaterialCode"},
    {u"AnbarCol", u"anbarcolselect", u"AnbarColCode AnbarColCodeF"},
};

// Two rows are enough to see that a condition is ambiguous; then, as with no row, the answer is
// "". The condition enters the query as it stands, so its texts must be quoted beforehand. The
// last test looks at a column named after the current user's profile.
QString onlyCode(const QString& table, const QString& condition) {
    TZyQuery query = companyQuery();
    const int rows = query.ExecSQL(sql("Select Top 2 %cCode From %i Where (%c) And O%nS=1", table, table, condition,
                                       session().CurrentUserProfile));
    return rows == 1 ? query.text(0) : QString();
}

}  // namespace

// Either match is enough: CLevel1 leads to Subject without any look-up table.
QString codeTableOf(const QString& column, const QString& lookupTable) {
    for (const CodedTable& coded : codedTables)
        if (sameName(coded.table, lookupTable) ||
            coded.columns.toString().split(u' ').contains(column, Qt::CaseInsensitive))
            return coded.table.toString();
    return {};
}

CodeRow codeRow(const QString& table, const QString& code) {
    if (table.isEmpty() || code.isEmpty()) return {};
    TZyQuery query = companyQuery();
    if (query.ExecSQL(sql("Select %cName From %i Where %cCode=%s", table, table, table, code)) == 0) return {};
    return {query.text(0).trimmed(), !HasChildRows(table, code)};
}

QString findCode(const QString& table, const QString& typed) {
    const QString text = quotedText(typed), part = quotedText(u'%' + likeEscaped(typed) + u'%');
    // Without this test an empty text would become a pattern that fits every name. It goes
    // straight to the picker instead.
    if (!typed.isEmpty())
        for (const QString& probe : {sql("%cCode=%c", table, text), sql("Mokhafaf=%c", text),
                                     sql("%cName=%c", table, text), sql("%cName Like %c", table, part)})
            if (const QString code = onlyCode(table, probe); !code.isEmpty()) return code;
    // The comparison is exact here, so pass the table name as codeTableOf spells it.
    for (const CodedTable& coded : codedTables)
        if (coded.table == table)
            return SearchTableCode(coded.picker.toString() + u'-', table, typed, QStringLiteral("False")).code;
    return {};
}
