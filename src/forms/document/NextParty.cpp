#include "forms/document/NextParty.h"

#include "actions/engines/messages/PaperName.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/LongAgo.h"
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

// A row of the tables below: what the user did, and what he means by that.
struct Rule {
    bool holds;
    Meant meant;
};

// Meaning by the first rule that holds. The last one of each table always does.
Meant meaningBy(std::initializer_list<Rule> rules) {
    return std::ranges::find(rules, true, &Rule::holds)->meant;
}

// Whether the user has typed into rows that are still there, or the rows differ from the stored ones.
bool hasNewRows(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    bool isTyped = false;
    for (const int row : grid.dataRows()) isTyped |= call.state.typed.rows.contains(grid.rowId(row));
    return isTyped || call.state.storedRows.changeOf(grid) != StoredRows::Change::None;
}

// Table for a stored paper in which the user has entered the party.
Meant meantByParty(const DocumentCall& call, const TZyColumn& party, bool hasDay, bool hasRows) {
    using enum Meant;
    // A second "All cash" in a return would pay it out twice, so payments count in sales only.
    const bool isSold = isSale(call.form), pays = isSold && hasEnteredPayment(call),
               paysAll = pays && leftToPay(call).isZero(), wasPaid = pays && isClosed(call),
               getsName = isSold && isWalkIn(call, call.view.savedHeader(party).trimmed());
    return meaningBy({{hasDay, NextPaper},
                      {getsName && (hasRows || paysAll), EitherPaper},
                      {getsName, ThisPaper},
                      {hasRows, NextPaper},
                      {wasPaid, NextPaper},  // the next pupil takes the same books
                      {paysAll, EitherPaper},
                      {true, ThisPaper}});
}

// Table for a stored paper in which the user has entered the day, but not the party.
Meant meantByDay(const DocumentCall& call, const QString& day, bool hasRows) {
    using enum Meant;
    constexpr int lengthOfMonth = 7;  // a month is a text such as "1405/01"
    const TZyQuery stored = storedHeader(call);
    const QString before = stored.text(u"FactorDate").trimmed(), written = stored.text(u"UserDate").trimmed();
    const bool closes = closesBill(call);
    const bool isAfterWriting = day > std::max(before, written);
    const bool isWeekLater =
        HasDateTextShape(before) && ShamsiTextToDate(before).daysTo(ShamsiTextToDate(day)) >= daysToNextVisit;
    const bool isOtherMonth = day.left(lengthOfMonth) != before.left(lengthOfMonth);
    const bool hasVoucher = stored.hasField(u"SanadNum") && stored.integer(u"SanadNum") != 0;
    const bool isOrder = isInvoice(call.form, saleOrderKind) || isInvoice(call.form, supplierOrderKind);
    const bool isOfOneDay = hasParty(call.form) && !isOrder;  // orders and counts are changed on later days
    return meaningBy({{closes && isWeekLater, EitherPaper},   // a guest leaves, or a weekly customer comes again
                      {closes, ThisPaper},
                      {hasRows && isOfOneDay, NextPaper},
                      {isAfterWriting && isOrder && !hasRows, EitherPaper},  // the order is put off
                      {isAfterWriting, NextPaper},                           // last month's rent gets today's date
                      {isOtherMonth && hasVoucher, EitherPaper},  // a count, which has none, gets its right day
                      {true, ThisPaper}});
}

// Table for text that is typed into one of partyFields().
Meant meantInPartyField(const DocumentCall& call) {
    using enum Meant;
    // Goods that were scanned behind the save are the next party's, too: the next save parts them from the stored rows.
    const bool hasHisGoods =
        call.state.hasScans && call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::OnlyAdded;
    return meaningBy({{!call.view.typist().isSaved(), ThisPaper},
                      {hasHisGoods, ThisPaper},
                      {hasParty(call.form), NextAtOnce},
                      {true, NextPaper}});
}

// Table for text that is typed into any other field or cell, where it may name the next party.
Meant meantInCell(const DocumentCall& call, const TZyColumn& column, const QString& typed) {
    using enum Meant;
    const Typist& typist = call.view.typist();
    const TypedAccount account = TypedAccount::find(call.form, column, typed);
    const bool isSaved = typist.isSaved(), isLed = isSaved && typist.cursorWasPlacedByProgram();
    const bool isAccount = !account.isNone(), findsGoods = roleOf(column).findsGoods;
    const bool beginsRow = isAccount && takesAccounts(column) && ::beginsRow(call, column);
    const bool isBank = account.holdsMoney && (takesAccounts(column) || !account.isTypedByCode);
    const bool looksForSomething = column.FieldKind != fkData;  // such as a cheque by its number
    // In a stored row of a paper that was only opened, an account of another group than the party's is a correction,
    // such as a supplier's over the cash box of a payment.
    const GridTable& rows = call.grid();
    const bool mayFollow = isSaved || (column.Grid() == &rows &&
                                       (account.isLikeParty || call.state.storedRows.isNew(rows, rows.currentRow())));
    // In rows of goods, figures beside the item are prices and quantities.
    const bool isStray = isAccount && !account.mayStandIn(call, column) &&
                         (!scanColumnsOf(*column.Grid()) || (findsGoods && !isItem(typed)));
    return meaningBy({{account.isSurelyParty(column, typed), NextAtOnce},
                      {looksForSomething || !mayFollow, ThisPaper},
                      {!isLed && typist.hadChanges, ThisPaper},
                      {beginsRow && isBank, isSaved ? NextPaper : ThisPaper},  // the till's money is taken to the bank
                      {beginsRow && isSaved && account.isBelowMoney && account.isTypedInFull, NextAtOnce},
                      {beginsRow, NextPaper},
                      {!isLed && !isStray, ThisPaper},
                      {findsGoods, NextPaper},
                      {isBank, EitherPaper},
                      {isAccount, NextPaper},
                      {column.isNumber() && typedKeys().isMisread, ThisPaper},
                      {true, EitherPaper}});
}

// Whether the user has typed in the cell or field, and hasn't just passed it.
bool isTypedIn(const DocumentCall& call, const TZyColumn& column) {
    const bool hasKeys = !typedKeys().text.isEmpty();
    if (column.Grid() != call.form.Grid) return hasKeys && call.view.typist().cursorWasPlacedByProgram();
    return leftCell() && (leftCell()->changed || (column.isDate() && hasKeys));
}

// Whether the papers of this form are about cheques. A cheque is collected or handed over once, so another date or bank
// in its paper is a correction.
bool hasCheques(const TFormInfo& form) {
    return form.SType == receivedChequeGroup || form.SType == issuedChequeGroup;
}

}  // namespace

Meant meantByChanges(const DocumentCall& call) {
    if (call.state.FactorMode != FmEditMode || call.view.typist().corrects) return Meant::ThisPaper;
    const bool hasRows = hasNewRows(call);
    if (hasCheques(call.form) && !hasRows) return Meant::ThisPaper;
    const QString day = enteredDay(call);
    if (const TZyColumn* party = enteredParty(call)) return meantByParty(call, *party, !day.isEmpty(), hasRows);
    return day.isEmpty() ? Meant::ThisPaper : meantByDay(call, day, hasRows);
}

bool hasEnteredPayment(const DocumentCall& call) {
    const Entered& typed = call.state.typed;
    return call.state.rest.wasPressed || typed.has(invoiceMoney::inCash) || typed.has(call.state.card.field);
}

bool closesBill(const DocumentCall& call) {
    const bool mayClose = call.state.FactorMode == FmEditMode && (isSale(call.form) || isPurchase(call));
    if (!mayClose || !hasEnteredPayment(call) || isClosed(call)) return false;
    const bool hasGrown = totalOf(call) > totalOf(storedHeader(call));
    return call.state.storedRows.keepsItems(call.grid()) && !(hasGrown && isPurchase(call));
}

bool isClosed(const DocumentCall& call) {
    const TZyQuery stored = storedHeader(call);
    if (stored.atEnd()) return false;
    if (totalOf(stored) <= paidAsStored(call, stored)) return true;
    if (call.state.storedRows.changeOf(call.grid()) != StoredRows::Change::None) return false;
    const QString party = stored.text(u"SubjectCode").trimmed();
    const std::optional<Amount> open = OpenPapers(DmHesab().connection(), session().ActiveYear, {party})
                                           .find(party, call.form.AType, stored.text(u"FactorNum"));
    return open && open->isZero();
}

Meant meantByTyping(const DocumentCall& call, const TZyColumn& column, const QString& typed) {
    const Typist& typist = call.view.typist();
    const bool isTick = column.ColumnType == EtBoolean, isParty = partyFields(call.form).contains(&column);
    if (typed.isEmpty() || isTick || !mayBeFollowed(call.form, typist)) return Meant::ThisPaper;
    if (!isParty && !(hasParty(call.form) && isTypedIn(call, column))) return Meant::ThisPaper;
    const Meant meant = isParty ? meantInPartyField(call) : meantInCell(call, column, typed);
    // A user with unsaved changes is probably still correcting the stored paper.
    return typist.hadChanges ? std::min(meant, Meant::EitherPaper) : meant;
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
