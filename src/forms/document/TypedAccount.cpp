/*
 * Looks up typed text among the company's accounts, and tells by a column's kind and a number's
 * form whether an amount is meant instead.
 */
#include "forms/document/TypedAccount.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/Typist.h"
#include "pickers/TypedText.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

TypedAccount TypedAccount::find(const QString& typed) {
    const QString code = StripSeparators(typed);
    const bool isFigure = std::ranges::all_of(code, [](QChar letter) { return letter.isDigit(); });
    // "Ali" becomes "Ali%", but "12" stays whole and matches only a name that is exactly that.
    // Empty text counts as digits too, so it doesn't match every name.
    const QString start = likeEscaped(typed) + (isFigure ? QString() : QStringLiteral("%"));
    // Several accounts may match, so the order decides: the exact code first, then the exact name,
    // then the lowest code.
    const TZyQuery found =
        companyRecords(sql("Select Top 1 SubjectCode,SubjectName From Subject a "
                           "Where (SubjectCode In (%s,%s) Or Mokhafaf=%s Or SubjectName Like %s Or FullName Like %s) "
                           "And Not Exists (Select 1 From Subject c Where c.ParentCode=a.SubjectCode) "
                           "Order By Case When SubjectCode=%s Then 0 When SubjectName=%s Then 1 Else 2 End,SubjectCode",
                           code, latinKeys(code), code, start, start, code, typed));
    return {found.text(u"SubjectCode").trimmed(), found.text(u"SubjectName").trimmed()};
}

bool isAmountThere(const DocumentCall& call, const TZyColumn& column, const QString& typed) {
    constexpr int shortestCode = 5;
    const QString number = StripSeparators(typed);
    const bool isShort = number.size() < shortestCode && !call.view.typist().hasForgottenSave();
    // In a money column 1500 and 12500 are amounts, while 12345 may be a code. After a forgotten
    // save 1234 may be one too, but 1500 still ends in 00.
    return column.isNumber() && (isShort || (number.endsWith(u"00") && !countsGoods(column)));
}

bool takesAccounts(const TZyColumn& column) {
    return roleOf(column).table == u"Subject";
}

bool holdsMoney(const QString& code) {
    return !companyRecords(
                sql("Select SubjectCode From Subject Where SubjectCode=%s And %c", code.trimmed(), cashBoxesAndBanks()))
                .atEnd();
}
