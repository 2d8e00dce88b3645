#include "forms/document/TypedAccount.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/NextParty.h"
#include "forms/frame/StrayFigures.h"
#include "forms/frame/Typist.h"
#include "pickers/TypedText.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

TypedAccount TypedAccount::find(const TFormInfo& form, const TZyColumn& column, const QString& text) {
    const QString typed = column.isNumber() ? StripSeparators(text) : text;
    if (roleOf(column).findsGoods && isItem(typed)) return {};
    const bool isFigure = std::ranges::all_of(typed, [](QChar letter) { return letter.isDigit(); });
    const QString start = likeEscaped(typed) + (isFigure ? QString() : QStringLiteral("%")),
                  money = cashBoxesAndBanks();
    const QString above = column.ValueRow(column.Grid()->currentRow() - 1).trimmed();
    const TZyQuery found = companyRecords(
        sql("Select Top 1 SubjectCode,SubjectName,Case When SubjectCode In (%s,%s) Then 1 Else 0 End As ByCode,"
            "Case When %c Then 1 Else 0 End As Money,"
            "(Select Count(*) From Subject Where SubjectCode=%s And %c) As MoneyAbove,"
            "(Select Count(*) From Subject p Where p.SubjectCode=%s And p.ParentCode=a.ParentCode) As LikeParty "
            "From Subject a Where (SubjectCode In (%s,%s) Or Mokhafaf=%s Or SubjectName Like %s Or FullName Like %s) "
            "And Not Exists (Select 1 From Subject c Where c.ParentCode=a.SubjectCode) "
            "Order By Case When SubjectCode=%s Then 0 When SubjectName=%s Then 1 Else 2 End,SubjectCode",
            typed, latinKeys(typed), money, above, money, form.MasterColumn.ItemByField(u"SubjectCode").trimmed(),
            typed, latinKeys(typed), typed, start, start, typed, typed));
    const QString name = found.text(u"SubjectName").trimmed();
    const bool isCode = found.integer(u"ByCode") > 0;
    return {.text = typed,
            .code = found.text(u"SubjectCode").trimmed(),
            .name = name,
            .isTypedByCode = isCode,
            .isTypedInFull = isCode || sameName(name, typed),
            .holdsMoney = found.integer(u"Money") > 0,
            .isBelowMoney = found.integer(u"MoneyAbove") > 0,
            .isLikeParty = found.integer(u"LikeParty") > 0};
}

bool isAmountThere(const DocumentCall& call, const TZyColumn& column, const QString& typed) {
    constexpr int shortestCode = 5;
    const QString number = StripSeparators(typed);
    const bool isShort = number.size() < shortestCode && !call.view.typist().hasForgottenSave();
    return column.isNumber() && (isShort || number.endsWith(u"00"));
}

bool TypedAccount::mayStandIn(const DocumentCall& call, const TZyColumn& column) const {
    const Typist& typist = call.view.typist();
    const bool isForgotten = typist.hasForgottenSave();
    if (takesAccounts(column)) {
        const bool isNextRow = isBelowMoney && beginsRow(call, column);
        return holdsMoney || !(isLikeParty || isNextRow || (isForgotten && isPerson(code)));
    }
    if (column.isNumber()) return isTypedByCode && isAmountThere(call, column, text);
    // Where the field looks for a cheque, a number may be that of one. Nobody notes a person's code. Other numbers may
    // be notes, such as a room's, in a new paper and where the user went himself.
    const bool looksForCheque = column.FieldKind != fkData,
               goesOn = typist.isStored() && typist.cursorWasPlacedByProgram();
    const bool isParty =
        isForgotten || (looksForCheque ? !isCheque(text) : isPerson(code) || goesOn || hasTypedAhead(call, column));
    return !(column.isDate() || roleOf(column).findsGoods || ((isTypedByCode || looksForCheque) && isParty));
}

bool TypedAccount::mayBeNotedIn(const DocumentCall& call, const TZyColumn& column) const {
    return takesNotes(column) && (holdsMoney || (isPerson(code) && !isPerson(call.header(u"SubjectCode"))));
}

bool isMisread(const TZyColumn& column) {
    return typedKeys().isMisread || (column.isDate() && typedKeys().hasLetters());
}

bool takesAccounts(const TZyColumn& column) {
    return roleOf(column).table == u"Subject";
}

bool beginsRow(const DocumentCall& call, const TZyColumn& column) {
    const GridTable& rows = *column.Grid();
    return &column == namingColumn(rows) && call.state.storedRows.isNew(rows, rows.currentRow());
}

bool isAccountCode(const QString& typed) {
    const QString code = StripSeparators(typed);
    return !companyRecords(sql("Select SubjectCode From Subject Where SubjectCode In (%s,%s)", code, latinKeys(code)))
                .atEnd();
}

bool isItem(const QString& typed) {
    return !itemsWithBarcode(typed).atEnd() ||
           companyQuery().ExecSQL(
               sql("Select Top 1 MaterialCode From Material Where MaterialCode In (%s,%s) Or MaterialName Like %s",
                   typed, latinKeys(typed), u'%' + likeEscaped(typed) + u'%')) > 0;
}

bool isCheque(const QString& typed) {
    return !companyRecords(sql("Select Top 1 F8 From Documents Where F8=%s", typed)).atEnd();
}
