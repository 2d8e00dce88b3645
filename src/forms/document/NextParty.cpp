#include "forms/document/NextParty.h"

#include "actions/engines/messages/PaperName.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/TypedAccount.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "forms/frame/StrayFigures.h"
#include "forms/frame/Typist.h"
#include "posting/settling/OpenPapers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

bool hasVoucher(const TZyQuery& header) {
    return header.hasField(u"SanadNum") && header.integer(u"SanadNum") != 0;
}

// A cash box or bank may just be where the money goes, so it means Meant::EitherPaper. Its full code in a cell that
// takes no accounts has the `usual` meaning.
Meant meantByAccount(const TZyColumn& column, const TypedAccount& account, Meant usual) {
    return account.holdsMoney && (takesAccounts(column) || !account.isTypedByCode) ? Meant::EitherPaper : usual;
}

// For an account that begins a new row, where one more cash box or bank could stand. Who isn't one is the next party.
// Behind a save money for the bank is mostly taken there by the next paper, too.
Meant meantInPlaceOfRow(const TypedAccount& account, bool isSaved) {
    if (account.holdsMoney) return isSaved ? Meant::NextPaper : Meant::ThisPaper;
    return isSaved && account.isBelowMoney && account.isTypedInFull ? Meant::NextAtOnce : Meant::NextPaper;
}

// For cells in which the program has left the cursor after a save: text that is typed there may begin the next paper.
Meant meantWhereLed(const TZyColumn& column, const TypedAccount& account, Meant usual) {
    if (roleOf(column).findsGoods) return usual;
    if (!account.isNone()) return meantByAccount(column, account, usual);
    return column.isNumber() && typedKeys().isMisread ? Meant::ThisPaper : Meant::EitherPaper;
}

// For cells to which the user went himself, and papers that were only opened. Here only an account that can't stand in
// the cell may begin the next paper. In rows of goods, only the item's cell is searched for such an account, since
// other figures are prices and quantities.
Meant meantWhereHeWent(const DocumentCall& call, const TZyColumn& column, const TypedAccount& account,
                       const QString& typed) {
    const bool mayBeParty = !scanColumnsOf(*column.Grid()) || (roleOf(column).findsGoods && !isItem(typed));
    if (!mayBeParty || account.isNone() || account.mayStandIn(call, column)) return Meant::ThisPaper;
    return meantByAccount(column, account, Meant::NextPaper);
}

// Whether the papers of this form are about cheques. A cheque is collected or handed over once, so another date or bank
// in its paper is a correction.
bool hasCheques(const TFormInfo& form) {
    return form.SType == receivedChequeGroup || form.SType == issuedChequeGroup;
}

// Whether `day` is a week or more after `before`, the date of a stored bill. The bill may be paid only now, or be the
// model of a weekly customer's next one.
bool isWeekLater(const QString& day, const QString& before) {
    constexpr int week = 7;
    return HasDateTextShape(before) && ShamsiTextToDate(before).daysTo(ShamsiTextToDate(day)) >= week;
}

// For another date alone, and in papers that are finished on a later day, such as counts. `isPutOff`: an order that has
// nothing new but its date.
Meant meantByDay(const TZyQuery& stored, const QString& day, bool isPutOff) {
    const QString before = stored.text(u"FactorDate").trimmed(), written = stored.text(u"UserDate").trimmed();
    if (day == before) return Meant::ThisPaper;
    if (day > (written.isEmpty() ? before : written)) return isPutOff ? Meant::EitherPaper : Meant::NextPaper;
    constexpr int lengthOfMonth = 7;  // length of year and month, as in "1405/01"
    const bool isOtherMonth = day.left(lengthOfMonth) != before.left(lengthOfMonth);
    // An earlier date in a paper without a voucher is a correction.
    return isOtherMonth && (day > before || hasVoucher(stored)) ? Meant::EitherPaper : Meant::ThisPaper;
}

// For another party and a payment in a sale whose goods are left alone: the next pupil may take the same books. The
// stored sale may also get its right name and its money now, if nobody had paid it. Returns aren't asked about, since a
// second "All cash" there would pay them out twice.
Meant meantByPayment(const DocumentCall& call, bool getsName) {
    if (!isSale(call.form) || !hasEnteredPayment(call)) return Meant::ThisPaper;
    if (!getsName && isClosed(call)) return Meant::NextPaper;
    return leftToPay(call).isZero() ? Meant::EitherPaper : Meant::ThisPaper;
}

}  // namespace

Meant meantByChanges(const DocumentCall& call) {
    if (call.state.FactorMode != FmEditMode || call.view.typist().corrects) return Meant::ThisPaper;
    const TZyColumn* party = enteredParty(call);
    const QString day = enteredDay(call);
    const bool hasRows =
        !call.state.typed.rows.isEmpty() || call.state.storedRows.changeOf(call.grid()) != StoredRows::Change::None;
    if (hasCheques(call.form) && !hasRows) return Meant::ThisPaper;
    if (party) {
        if (!day.isEmpty()) return Meant::NextPaper;
        const bool getsName = isSale(call.form) && isWalkIn(call, call.view.savedHeader(*party).trimmed());
        if (!hasRows) return meantByPayment(call, getsName);
        return getsName ? Meant::EitherPaper : Meant::NextPaper;
    }
    if (day.isEmpty()) return Meant::ThisPaper;
    const TZyQuery stored = storedHeader(call);
    if (closesBill(call))
        return isWeekLater(day, stored.text(u"FactorDate").trimmed()) ? Meant::EitherPaper : Meant::ThisPaper;
    const bool isOrder = isInvoice(call.form, saleOrderKind) || isInvoice(call.form, supplierOrderKind);
    if (hasRows && hasParty(call.form) && !isOrder) return Meant::NextPaper;
    return meantByDay(stored, day, isOrder && !hasRows);
}

bool hasEnteredPayment(const DocumentCall& call) {
    const Entered& typed = call.state.typed;
    return call.state.rest.wasPressed || typed.has(u"C2") || typed.has(call.state.card.field);
}

bool closesBill(const DocumentCall& call) {
    const bool mayClose = call.state.FactorMode == FmEditMode && (isSale(call.form) || isPurchase(call));
    if (!mayClose || !hasEnteredPayment(call) || isClosed(call)) return false;
    const bool hasGrown = paidIn(call, "C1") > storedAs(storedHeader(call), "C1");
    return call.state.storedRows.keepsItems(call.grid()) && !(hasGrown && isPurchase(call));
}

bool isClosed(const DocumentCall& call) {
    const TZyQuery stored = storedHeader(call);
    if (stored.atEnd()) return false;
    if (storedAs(stored, "C1") <= paidAsStored(call, stored)) return true;
    if (call.state.storedRows.changeOf(call.grid()) != StoredRows::Change::None) return false;
    const QString party = stored.text(u"SubjectCode").trimmed();
    const std::optional<Amount> open = OpenPapers(DmHesab().connection(), session().ActiveYear, {party})
                                           .find(party, call.form.AType, stored.text(u"FactorNum"));
    return open && open->isZero();
}

Meant meantByTyping(const DocumentCall& call, const TZyColumn& column, const QString& typed) {
    const Typist& typist = call.view.typist();
    const bool isTick = column.ColumnType == EtBoolean;
    if (typed.isEmpty() || isTick || !mayBeFollowed(call.form, typist)) return Meant::ThisPaper;
    // A user with unsaved changes is probably still correcting the stored paper, so he is asked.
    const auto unlessChanged = [&](Meant usual) { return typist.hadChanges ? Meant::EitherPaper : usual; };
    const bool hasParty = ::hasParty(call.form);
    // After a save, another party mostly means the next paper, whether it is typed or picked. Goods that were scanned
    // before are his, too: the save parts them from the stored rows.
    if (partyFields(call.form).contains(&column)) {
        const bool hasHisGoods =
            call.state.hasScans && call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::OnlyAdded;
        if (!typist.isSaved() || hasHisGoods) return Meant::ThisPaper;
        return unlessChanged(hasParty ? Meant::NextAtOnce : Meant::NextPaper);
    }

    const bool isInRows = column.Grid() == call.form.Grid, isLed = typist.cursorWasPlacedByProgram(),
               hasKeys = !typedKeys().text.isEmpty(),
               isChanged = leftCell() && (leftCell()->changed || (column.isDate() && hasKeys)),
               isTyped = isInRows ? isChanged : isLed && hasKeys;
    if (!hasParty || !isTyped) return Meant::ThisPaper;
    const TypedAccount account = TypedAccount::find(call.form, column, typed);
    if (account.isSurelyParty(column, typed)) return unlessChanged(Meant::NextAtOnce);
    // True: the cell finds something by the typed text, such as a cheque by its number.
    const bool looksForSomething = column.FieldKind != fkData;
    // In a stored row of a paper that was only opened, just an account of the party's own group may begin the next
    // paper. Any other account is a correction, such as a supplier's over the cash box of a payment.
    const auto mayFollowOldRow = [&] {
        return account.isLikeParty || call.state.storedRows.isNew(call.grid(), call.grid().currentRow());
    };
    if (looksForSomething || !(typist.isSaved() || (isInRows && mayFollowOldRow()))) return Meant::ThisPaper;
    if (!typist.hadChanges && takesAccounts(column) && beginsRow(call, column) && !account.isNone())
        return meantInPlaceOfRow(account, typist.isSaved());
    if (typist.isSaved() && isLed) return meantWhereLed(column, account, unlessChanged(Meant::NextPaper));
    return typist.hadChanges ? Meant::ThisPaper : meantWhereHeWent(call, column, account, typed);
}

QList<const TZyColumn*> partyFields(const TFormInfo& form) {
    QList<const TZyColumn*> codes;
    for (int index = 0; index < form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = form.MasterColumn.column(index);
        if (!field.Visible()) continue;
        const bool isKept = field.FieldKind == fkData && !field.ReadOnly && mustBeFilled(field);
        const QString table = isKept ? roleOf(field).table : QString();
        // In share papers the member, a detail account, is the party, since SubjectCode names a cash box or bank.
        if (sameName(field.FieldName, u"SubjectCode") || table == u"SubjectFree") return {&field};
        if (!table.isEmpty()) codes << &field;
    }
    return codes;
}

bool hasParty(const TFormInfo& form) {
    const QList<const TZyColumn*> fields = partyFields(form);
    return !fields.isEmpty() && sameName(fields[0]->FieldName, u"SubjectCode");
}

QString nameOfCode(const TZyColumn& field, const QString& code) {
    const QString table = sameName(field.FieldName, u"SubjectCode") ? QStringLiteral("Subject") : roleOf(field).table;
    const QString name = code.isEmpty() ? code : codeTableValue(table, table + "Name", code).trimmed();
    return name.isEmpty() ? code : name;
}

bool isEntered(const DocumentCall& call, const TZyColumn& field) {
    return call.state.typed.has(field.FieldName) || field.Value().trimmed() != call.view.savedHeader(field).trimmed();
}

const TZyColumn* enteredParty(const DocumentCall& call) {
    QList<const TZyColumn*> fields = partyFields(call.form);
    // Each branch has a rent of its own, also where one landlord gets them all.
    if (const TZyColumn* centre = call.form.MasterColumn.ColumnByField(u"SubjectFreeCode"); centre && centre->Visible())
        fields << centre;
    // Who corrects a production mostly begins with its product, the same as before.
    const bool mayBeSame = hasParty(call.form);
    for (const TZyColumn* field : fields) {
        const QString before = call.view.savedHeader(*field).trimmed();
        const bool isOther = before != field->Value().trimmed();
        if (!before.isEmpty() && (isOther || (mayBeSame && isEntered(call, *field)))) return field;
    }
    return nullptr;
}

QString enteredDay(const DocumentCall& call) {
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(u"FactorDate");
    return field && isEntered(call, *field) ? field->Value().trimmed() : QString();
}

bool canBeginPaper(const DocumentCall& call) {
    return call.window.UserAccess.CanInsert && keyEvent(call.form, QStringLiteral("Ctrl+N"));
}

bool mayBeFollowed(const TFormInfo& form, const Typist& typist) {
    return typist.isStored() && !typist.corrects && !partyFields(form).isEmpty() &&
           keyEvent(form, QStringLiteral("Ctrl+N"));
}

bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith) {
    static constexpr Phrase question{
        u"این برگه ذخیره شده است.\rآیا «%1» آغاز برگه بعدی است؟\r«خیر» یعنی اصلاح همین برگه.",
        u"This document is saved.\rDoes \"%1\" begin the next one?\r\"No\" corrects this one.",
        u"تم حفظ هذا المستند.\rهل يبدأ «%1» المستند التالي؟\r«لا» يعني تصحيح هذا المستند."};
    if (meant == Meant::ThisPaper || !canBeginPaper(call)) return false;
    if (meant == Meant::NextAtOnce) return true;
    const TZyColumn* day = call.form.MasterColumn.ColumnByField(u"FactorDate");
    const QList<const TZyColumn*> fields = partyFields(call.form);
    const QString party =
        fields.isEmpty() ? QString() : nameOfCode(*fields[0], call.view.savedHeader(*fields[0]).trimmed());
    const QString text =
        paperName(QString::number(call.state.MasterNum), day ? call.view.savedHeader(*day) : QString(), party) +
        question.text().arg(begunWith);
    const bool isNext = meant == Meant::NextPaper ? confirmUsual(text) : confirm(text);
    call.view.typist().corrects = !isNext;
    return isNext;
}

QString nextPartyIn(const DocumentCall& call, const TZyColumn& column) {
    if (!call.view.typist().hasForgottenSave()) return {};
    const bool isInRows = column.Grid() == call.form.Grid, mayBeAccount = isInRows && takesAccounts(column);
    const QString typed = isInRows ? column.Value().trimmed() : typedKeys().text;
    const bool isRound = typed.endsWith(u"00");  // probably an amount, since few codes end in zeros
    if (typed.isEmpty() || isRound || !(mayBeAccount || takesNotes(column) || column.isNumber())) return {};
    const TypedAccount account = TypedAccount::find(call.form, column, typed);
    const bool isStray = account.isTypedByCode && !(mayBeAccount && account.mayStandIn(call, column));
    return isStray ? account.name : QString();
}
