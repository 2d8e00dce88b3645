#include "forms/document/NextParty.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/FormInfo.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/StrayFigures.h"
#include "forms/frame/Typist.h"
#include "pickers/TypedText.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// An account that was typed, and what stands beside it.
struct Account {
    bool isNone() const { return code.isEmpty(); }
    QString code, name;
    bool isTypedByCode = false;  // not by its short code or name
    bool holdsMoney = false;     // a cash box or bank
    bool replacesMoney = false;  // one stood in the cell
    bool isLikeParty = false;    // of the paper's party's group
};

// As a search finds it: by code, short code, or what its name begins with. Nobody pays a group, and a figure alone is
// the beginning of no name.
Account accountTyped(const TFormInfo& form, const TZyColumn& column, const QString& text) {
    const QString typed = column.isNumber() ? StripSeparators(text) : text;
    const bool isFigure = std::ranges::all_of(typed, [](QChar letter) { return letter.isDigit(); });
    const QString start = likeEscaped(typed) + (isFigure ? QString() : QStringLiteral("%")),
                  before = leftCell() ? leftCell()->before.trimmed() : QString(), money = cashBoxesAndBanks();
    const TZyQuery found = companyRecords(
        sql("Select Top 1 SubjectCode,SubjectName,Case When %c Then 1 Else 0 End As Money,"
            "(Select Count(*) From Subject Where SubjectCode=%s And %c) As MoneyBefore,"
            "(Select Count(*) From Subject p Where p.SubjectCode=%s And p.ParentCode=a.ParentCode) As LikeParty "
            "From Subject a Where (SubjectCode In (%s,%s) Or Mokhafaf=%s Or SubjectName Like %s Or FullName Like %s) "
            "And Not Exists (Select 1 From Subject c Where c.ParentCode=a.SubjectCode) "
            "Order By Case When SubjectCode=%s Then 0 Else 1 End,SubjectCode",
            money, before, money, form.MasterColumn.ItemByField(u"SubjectCode").trimmed(), typed, latinKeys(typed),
            typed, start, start, typed));
    const QString code = found.text(u"SubjectCode").trimmed();
    return {code,
            found.text(u"SubjectName").trimmed(),
            !code.isEmpty() && (code == typed || code == latinKeys(typed)),
            found.integer(u"Money") > 0,
            found.integer(u"MoneyBefore") > 0,
            found.integer(u"LikeParty") > 0};
}

bool takesAccounts(const TZyColumn& column) {
    return roleOf(column).table == u"Subject";
}

// The accounts of the rows are those that the cell's list offers, and beside a cash box others and banks: staff and
// customers stand in the same list. A row that begins with an item or a cheque has none.
bool mayStandIn(const TZyColumn& column, const Account& account) {
    const GridTable& rows = *column.Grid();
    const bool isStored = !rows.GetByField(u"FacCode", rows.currentRow()).isEmpty(),  // it is corrected
        beginsRow = &column == namingColumn(rows) && !isStored;
    if (!takesAccounts(column)) return !beginsRow && !(account.isTypedByCode && account.isLikeParty);
    const bool isOffered =
                   column.OnButton.EventName != u"ShowObject" || account.code.startsWith(column.OnButton.Param2),
               isBesideMoney = beginsRow && account.replacesMoney && !account.holdsMoney;
    return isOffered && !isBesideMoney && !account.isLikeParty;
}

// Or what a search for one would show.
bool isItem(const QString& typed) {
    return !itemsWithBarcode(typed).atEnd() ||
           companyQuery().ExecSQL(
               sql("Select Top 1 MaterialCode From Material Where MaterialCode In (%s,%s) Or MaterialName Like %s",
                   typed, latinKeys(typed), u'%' + likeEscaped(typed) + u'%')) > 0;
}

// In rows of goods figures are prices and quantities.
bool mayBeParty(const TZyColumn& column, const QString& typed) {
    return !scanColumnsOf(*column.Grid()) || (roleOf(column).findsGoods && !isItem(typed));
}

// A bank mostly is the place of the money, and no party.
Meant meantByAccount(const TZyColumn& column, const Account& account, Meant usual) {
    return account.holdsMoney && (takesAccounts(column) || !account.isTypedByCode) ? Meant::EitherPaper : usual;
}

// Where the program has left the cursor, whatever is typed may begin the next paper. Notes and amounts mostly correct.
Meant meantWhereLed(const TFormInfo& form, const TZyColumn& column, const QString& typed, Meant usual) {
    if (roleOf(column).findsGoods) return usual;
    const Account account = accountTyped(form, column, typed);
    if (!account.isNone()) return meantByAccount(column, account, usual);
    return column.isNumber() && typedKeys().isMisread ? Meant::ThisPaper : Meant::EitherPaper;
}

// Where he went himself, and in new rows, only a party does that can't stand there.
Meant meantWhereHeWent(const TFormInfo& form, const TZyColumn& column, const QString& typed) {
    const Account account = accountTyped(form, column, typed);
    const bool belongsHere = account.isNone() || mayStandIn(column, account);
    return belongsHere ? Meant::ThisPaper : meantByAccount(column, account, Meant::NextPaper);
}

// What isn't stored looks for something, such as a cheque by its number.
Meant meantWhereSought(const TFormInfo& form, const TZyColumn& column, const QString& typed, Meant usual) {
    const Account account = accountTyped(form, column, typed);
    return account.isTypedByCode && account.isLikeParty ? usual : Meant::ThisPaper;
}

}  // namespace

Meant paperMeant(const TFormInfo& form, const Typist& typist, const TZyColumn& column, const QString& typed) {
    if (typed.isEmpty() || column.ColumnType == EtBoolean) return Meant::ThisPaper;  // a tick begins no paper
    // Who has changed the saved paper is still at it.
    const Meant usual = typist.hadChanges ? Meant::EitherPaper : Meant::NextPaper;
    // Another party is another paper, or a correction, however he came to that field: it may be picked, too.
    if (partyFields(form).contains(&column)) return usual;

    const bool isInRows = column.Grid() == form.Grid, isLed = typist.isLed(),
               isTyped = isInRows ? leftCell() && leftCell()->changed : isLed && !typedKeys().text.isEmpty();
    if (!hasParty(form) || !isTyped) return Meant::ThisPaper;
    if (!isLed && (typist.hadChanges || !mayBeParty(column, typed))) return Meant::ThisPaper;
    if (column.FieldKind != fkData) return meantWhereSought(form, column, typed, usual);
    return isLed ? meantWhereLed(form, column, typed, usual) : meantWhereHeWent(form, column, typed);
}

QString nextPartyIn(const TFormInfo& form, const Typist& typist, const TZyColumn& column) {
    if (!typist.hasForgottenSave()) return {};
    const bool isInRows = column.Grid() == form.Grid, mayBeAccount = isInRows && takesAccounts(column);
    const QString typed = isInRows ? column.Value().trimmed() : typedKeys().text;
    const bool isRound = typed.endsWith(u"00");  // amounts mostly are, codes aren't
    if (typed.isEmpty() || isRound || !(mayBeAccount || takesNotes(column) || column.isNumber())) return {};
    const Account account = accountTyped(form, column, typed);
    const bool isStray = account.isTypedByCode && !(mayBeAccount && mayStandIn(column, account));
    return isStray ? account.name : QString();
}

QList<const TZyColumn*> partyFields(const TFormInfo& form) {
    QList<const TZyColumn*> codes;
    for (int index = 0; index < form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = form.MasterColumn.column(index);
        if (!field.Visible()) continue;
        const bool isKept = field.FieldKind == fkData && !field.ReadOnly && mustBeFilled(field);
        const QString table = isKept ? roleOf(field).table : QString();
        // Where a member pays, the account behind him is the cash box.
        if (sameName(field.FieldName, u"SubjectCode") || table == u"SubjectFree") return {&field};
        if (!table.isEmpty()) codes << &field;
    }
    return codes;
}

bool hasParty(const TFormInfo& form) {
    const QList<const TZyColumn*> fields = partyFields(form);
    return !fields.isEmpty() && sameName(fields[0]->FieldName, u"SubjectCode");
}

bool mayBeFollowed(const TFormInfo& form, const Typist& typist) {
    return typist.isSaved() && !typist.corrects && !partyFields(form).isEmpty() &&
           keyEvent(form, QStringLiteral("Ctrl+N"));
}
