#include "forms/document/NextParty.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/PaperName.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/DocumentKinds.h"
#include "catalog/LongAgo.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/TypedAccount.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/Percentages.h"
#include "forms/document/commands/payments/PaperInBooks.h"
#include "forms/document/goods/StoreAbove.h"
#include "forms/frame/StrayFigures.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Whether the user has typed into rows that are still there, or the rows differ from the stored ones.
bool hasNewRows(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    bool isTyped = false;
    for (const int row : grid.dataRows()) isTyped |= call.state.typed.rows.contains(grid.rowId(row));
    return isTyped || call.state.storedRows.changeOf(grid) != StoredRows::Change::None;
}

// Header fields of payments in cash and by card.
QStringList paymentFields(const DocumentCall& call) {
    return {invoiceMoney::inCash, call.state.card.field};
}

// Whether the user has entered cash or a card payment, typed or by key, since the paper was read or saved.
bool hasEnteredPayment(const DocumentCall& call) {
    const auto isTyped = [&](const QString& field) { return call.state.typed.has(field); };
    return call.state.rest.wasPressed || std::ranges::any_of(paymentFields(call), isTyped);
}

// Rows that the user has added to the stored paper since it was read or saved. The one that he is typing isn't among
// them.
QList<int> addedRows(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    QList<int> rows;
    for (const int row : grid.dataRows())
        if (call.state.typed.rows.contains(grid.rowId(row)) && call.state.storedRows.isNew(grid, row) &&
            !holdsOnlyProposals(grid, row))
            rows << row;
    return rows;
}

// Whether the user has finished the stored paper: he has just saved or paid it.
bool isFinished(const DocumentCall& call) {
    return call.view.typist().isSaved() || hasNewPayment(call);
}

// Whether what the user types there may be a number that happens to be an account's code. A name is none.
bool takesFigures(const TZyColumn& column) {
    return column.FieldKind == fkData && (column.isNumber() || takesNotes(column));
}

// Whether the papers of this form are about cheques. One is collected or handed over once, so another date or bank in
// its paper is a correction.
bool hasCheques(const TFormInfo& form) {
    return form.SType == receivedChequeGroup || form.SType == issuedChequeGroup;
}

// Whether such a payment is for that cost. Costs may be taken off what comes in, but they pay nobody.
bool isPaidCost(const DocumentCall& call, const QString& code) {
    return call.form.SType == cashPaidGroup && code.startsWith(u'8');
}

// The party whose code was typed into a row last, as its price or note. That row may have gone since, or somebody else
// been named above it.
const Entered::PartyInRow& partyInRow(const DocumentCall& call, const TZyColumn& party) {
    Entered::PartyInRow& typed = call.state.typed.partyInRow;
    const GridTable& rows = call.grid();
    const QString named = party.Value().trimmed();
    const bool isOthers = named != typed.code && named != call.state.typed.headerOfRows.value(party.index()).trimmed();
    const bool isThere =
        typed.row < rows.rowCount() && StripSeparators(rows.cell(typed.column, typed.row)) == typed.code;
    if (isOthers || !isThere) typed = {};
    return typed;
}

// Whether the rows, typed below this party, are nobody's yet: a sale at the counter often gets its name last.
bool mayGetName(const DocumentCall& call, const QString& party) {
    const bool isNamed = call.state.typed.hasNamedRows || call.state.rest.wasPressed;
    return party.isEmpty() || (isWalkIn(call, party) && !isNamed);
}

// The tables. Each row says what the user did and what he means by that; the first one that holds is taken. NextParty.h
// says what he has entered, and when he is behind a save.
//
//   ThisPaper    he corrects the stored paper, and isn't asked
//   EitherPaper  he is asked, and Enter answers "No": he corrects it
//   NextPaper    he is asked, and Enter answers "Yes": the next paper begins, and the stored one stays as it was
//   NextAtOnce   the next paper begins, and he is asked only if he saves it with the party alone
//
// Other questions come besides. If the day of a stored paper is corrected, he is asked whether it goes to a new
// voucher, and Enter answers "Yes". An open bill that gets its money follows its day unasked.
struct Rule {
    bool holds;
    Meant meant;
};
Meant meaningBy(std::initializer_list<Rule> rules) {
    return std::ranges::find(rules, true, &Rule::holds)->meant;
}

// Before a save: he has entered the party, perhaps with the day or rows.
Meant meantByParty(const DocumentCall& call, const TZyColumn& party, bool hasDay, bool hasRows) {
    using enum Meant;
    // A second "All cash" in a return would pay it out twice, so payments count in sales only.
    const bool isSold = isSale(call.form), paysAll = isSold && hasEnteredPayment(call) && leftToPay(call).isZero();
    const bool wasWalkIns = isSold && isWalkIn(call, call.savedHeader(party.FieldName));
    return meaningBy({{hasDay, NextPaper},
                      {!hasRows && !paysAll, ThisPaper},  // only the name was wrong
                      {wasWalkIns, EitherPaper},          // a sale at the counter gets a name, and more goods
                      {hasRows, NextPaper},
                      {paysAll && isClosed(call), NextPaper},  // the next pupil takes and pays the same books
                      {true, EitherPaper}});                   // an open sale is paid, and its name may have been wrong
}

// Before a save: he has entered the day, perhaps with rows, but not the party.
Meant meantByDay(const DocumentCall& call, const QString& day, bool hasRows) {
    using enum Meant;
    constexpr int lengthOfMonth = 7;  // a month is a text such as "1405/01"
    const TZyQuery stored = storedHeader(call);
    const QString before = stored.text(u"FactorDate").trimmed(), written = stored.text(u"UserDate").trimmed();
    const bool isCount = isInvoice(call.form, stockCountKind);
    const bool isOrder = isInvoice(call.form, saleOrderKind) || isInvoice(call.form, supplierOrderKind);
    const bool closes = closesBill(call);
    const bool isWeekLater = day >= dayAfter(before, daysToNextVisit);
    const bool isOtherMonth = day.left(lengthOfMonth) != before.left(lengthOfMonth);
    const bool isAfterWriting = day > std::max(before, written);  // the day hadn't come when the paper was written
    return meaningBy({{isCount, ThisPaper},                       // it is finished on a later day
                      {closes && isWeekLater, EitherPaper},       // a guest leaves, or a weekly customer comes again
                      {closes, ThisPaper},                        // an open bill gets its money, and the day of that
                      {hasRows && day < before, EitherPaper},     // day and amount were wrong
                      // Two of these three: an invoice's other goods, next week's order, last month's rent today.
                      {hasRows + !isOrder + isAfterWriting >= 2, NextPaper},
                      {isAfterWriting, EitherPaper},  // an order is put off
                      {isOtherMonth, EitherPaper},    // rents of several months, written in one sitting
                      {true, ThisPaper}});
}

}  // namespace

Meant meantByNaming(const DocumentCall& call) {
    using enum Meant;
    // Goods that were added behind the save are the next party's, too: the next save parts them from the stored rows.
    const bool hasHisGoods = call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::OnlyAdded;
    const bool mayBeNext = mayBeFollowed(call) && isFinished(call) && !hasHisGoods;
    return meaningBy({{!mayBeNext, ThisPaper},  // in an older paper meantByParty() judges before the save
                      {call.view.typist().hadChanges, EitherPaper},  // he is probably still correcting it
                      {hasParty(call.form), NextAtOnce},
                      {true, NextPaper}});  // a production's next product, a transfer's next store
}

Meant meantByScan(const DocumentCall& call) {
    using enum Meant;
    const Typist& typist = call.view.typist();
    const bool isCustomers = isSale(call.form) || isInvoice(call.form, saleReturnKind);
    // The save asks whether another party, who is named already, has begun the next paper. These goods are his.
    if (!isCustomers || !isUndecided(call) || isEntered(call, u"SubjectCode")) return ThisPaper;
    const bool hasFinished = isFinished(call), isPaid = isClosed(call);
    const bool mayBeLookedUp = isPaid && !typist.hadChanges && !isWalkIn(call, call.header(u"SubjectCode"));
    return meaningBy({{!hasFinished && !mayBeLookedUp, ThisPaper},  // an older, open bill grows, or goods are exchanged
                      {!hasFinished, EitherPaper},                  // a named customer has paid, and should owe no more
                      {typist.hadChanges, EitherPaper},             // a quantity was typed: he may still be correcting
                      {isPaid, NextAtOnce},  // the next customer at the till: a walk-in customer's is always paid
                      {true, NextPaper}});   // an open invoice may get more goods
}

Meant meantByChanges(const DocumentCall& call) {
    if (!mayBeFollowed(call)) return Meant::ThisPaper;
    const bool hasRows = hasNewRows(call);
    if (!hasRows && hasCheques(call.form)) return Meant::ThisPaper;  // a cheque is handed over once
    const bool hasDay = isEntered(call, u"FactorDate");
    if (const TZyColumn* party = enteredParty(call)) return meantByParty(call, *party, hasDay, hasRows);
    const QString day = dayOfChanges(call);
    return day.isEmpty() ? Meant::ThisPaper : meantByDay(call, day, hasRows);
}

QString dayOfChanges(const DocumentCall& call) {
    const QString day = enteredText(call, u"FactorDate"), today = session().WorkingDate;
    const bool isOnlyLonger = call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::OnlyAdded;
    if (!day.isEmpty() || !isOnlyLonger || beginsWithParty(call.form)) return day;
    const TZyQuery stored = storedHeader(call);
    const QString before = workingDateOf(stored);
    return before < today && before == stored.text(u"FactorDate").trimmed() ? today : day;
}

bool closesBill(const DocumentCall& call) {
    const bool mayGrow = !isPurchase(call) || totalOf(call) <= totalOf(storedHeader(call));
    return hasEnteredPayment(call) && !isClosed(call) && mayGrow && call.state.storedRows.keepsItems(call.grid());
}

bool hasNewPayment(const DocumentCall& call) {
    if (!hasEnteredPayment(call)) return false;
    const TZyQuery stored = storedHeader(call);
    const auto differs = [&](const QString& field) { return headerAmount(call, field) != storedAs(stored, field); };
    return std::ranges::any_of(paymentFields(call), differs);
}

bool isClosed(const DocumentCall& call) {
    const PaperInBooks books(call);
    const bool hasStoredRows = call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::None;
    return books.unpaid() <= Amount() || (hasStoredRows && books.openToday().isZero());
}

void noteWhoseRows(const DocumentCall& call) {
    call.state.typed.headerOfRows.clear();
    call.state.typed.sinceRows.clear();
    call.state.typed.partyInRow = {};
    call.state.typed.hasNamedRows = call.state.typed.has(u"SubjectCode");
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index)
        call.state.typed.headerOfRows << call.form.MasterColumn.column(index).Value();
}

void noteHeaderOfRows(const DocumentCall& call) {
    const QStringList ofNext = fieldsAhead(call.form) << QStringLiteral("SubjectCode");
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = call.form.MasterColumn.column(index);
        if (field.RowTops() == 1 && ofNext.contains(field.FieldName, Qt::CaseInsensitive)) continue;
        call.state.typed.headerOfRows[index] = field.Value();
        call.state.typed.sinceRows.remove(index);
    }
}

void noteStrayFigure(const DocumentCall& call) {
    if (!hasParty(call.form) || call.state.FactorMode != FmNewMode) return;
    const TZyColumn& party = *call.headerField(u"SubjectCode");
    const QString ofRows = call.state.typed.headerOfRows.value(party.index()).trimmed();
    const bool hasRows = !call.state.typed.rows.isEmpty();
    if (hasRows && ofRows != party.Value().trimmed() && !mayGetName(call, ofRows)) call.state.typed.isWhoseOpen = true;
}

int askWhose(const QString& question) {
    static constexpr Phrase isTakenBack{u"آنچه آخر نوشتید وارد نشد؛ آن را دوباره بنویسید",
                                        u"What you typed last isn't entered; type it once more",
                                        u"لم يدخل ما كتبته أخيرا؛ اكتبه مرة أخرى"};
    constexpr int standingOnCancel = 3;
    const int answer = ShowDialogBox({}, question, BoxIcon::Question, BoxButtons::YesNoCancel, standingOnCancel);
    if (answer == AnswerCancel) ShowAlert(isTakenBack);
    return answer;
}

int askWhoseRows(const DocumentCall& call) {
    static constexpr Phrase ofAllRows{
        u"آیا سطرهایی که تا اینجا وارد شده هنوز برای «%1» است؟\r«بلی» آن‌ها را ذخیره و برگه دیگری برای «%2» آغاز می‌کند.\r«خیر» یعنی همه این برگه برای «%2» است.",
        u"Are the rows entered so far still for \"%1\"?\r\"Yes\" saves them, and begins another document for \"%2\".\r"
        u"\"No\" means that all of this is for \"%2\".",
        u"هل الأسطر المدخلة حتى الآن ما زالت لـ «%1»؟\r«نعم» تحفظها وتبدأ مستندا آخر باسم «%2».\r«لا» تعني أن كل هذا المستند باسم «%2»."},
        ofNewRows{
            u"آیا سطرهای تازه (%3 سطر، از «%4» به بعد) هنوز برای «%1» است؟\r«بلی» آن‌ها را در همان برگه ذخیره و برگه دیگری برای «%2» آغاز می‌کند.\r«خیر» یعنی این سطرها برای «%2» است.",
            u"Are the new rows (%3, from \"%4\" on) still for \"%1\"?\r\"Yes\" saves them there, and begins another "
            u"document for \"%2\".\r\"No\" means that they are for \"%2\".",
            u"هل الأسطر الجديدة (%3، بدءا من «%4») ما زالت لـ «%1»؟\r«نعم» تحفظها هناك وتبدأ مستندا آخر باسم «%2».\r«لا» تعني أنها باسم «%2»."},
        ofCode{
            u"%3 در «%4» کد «%2» هم هست.\rآیا آغاز برگه بعدی است؟ «بلی» سطرهای «%1» را بدون آن ذخیره می‌کند.\r«خیر» یعنی %3 همان «%4» است.",
            u"%3 in \"%4\" is the code of \"%2\", too.\rDoes it begin the next one? \"Yes\" saves the rows of \"%1\" "
            u"without it.\r\"No\" means that %3 is the \"%4\".",
            u"%3 في «%4» هو رمز «%2» أيضا.\rهل يبدأ به المستند التالي؟ «نعم» تحفظ أسطر «%1» بدونه.\r«لا» تعني أن %3 هو «%4»."},
        somebodyElse{u"شخص دیگری", u"somebody else", u"شخص آخر"};
    call.state.typed.isWhoseOpen = false;
    if (!hasParty(call.form) || holdsOnlyProposals(call.grid(), 1)) return AnswerNo;
    const TZyColumn& party = *call.headerField(u"SubjectCode");
    const Entered::PartyInRow& inRow = partyInRow(call, party);
    const bool isInRow = !inRow.code.isEmpty();
    const QString former = call.state.typed.headerOfRows.value(party.index()).trimmed(),
                  next = isInRow ? inRow.code : party.Value().trimmed();
    const bool isOthers = !former.isEmpty() && former != next && (isInRow || !mayGetName(call, former));
    // Whose the stored rows of a saved paper are is settled before its next save.
    const bool isStored = isUndecided(call),
               maySave = canBeginPaper(call) && keyEvent(call.form, QStringLiteral("Ctrl+S"));
    const QList<int> added = isStored ? addedRows(call) : QList<int>();
    if (!isOthers || !maySave || (isStored && added.isEmpty())) return AnswerNo;
    const QString from = nameOfCode(party, former), to = next.isEmpty() ? somebodyElse.text() : nameOfCode(party, next);
    const auto question = [&] {
        if (isInRow) return ofCode.text().arg(from, to, next, call.grid().column(inRow.column).Title);
        if (added.isEmpty()) return ofAllRows.text().arg(from, to);
        const QString first = nameOfRow(call.grid(), added.first());
        return ofNewRows.text().arg(from, to, QString::number(added.size()), first);
    };
    const int answer = askWhose(question());
    call.state.typed.isWhoseOpen = answer == AnswerCancel;
    if (answer != AnswerNo) return answer;
    // Whoever numbers rooms or bills in his notes is asked once a document.
    if (isInRow) call.state.typed.answered << call.grid().column(inRow.column).FieldName.toLower();
    noteWhoseRows(call);
    return answer;
}

bool bringsRows(const TZyColumn& field) {
    return field.RowTops() == 1 && field.FieldKind == fkCalculated && field.IsSetFocus;
}

void noteBroughtRows(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    for (const int row : grid.dataRows())
        if (call.state.storedRows.isNew(grid, row) && !holdsOnlyProposals(grid, row))
            call.state.typed.rows << grid.rowId(row);
    noteWhoseRows(call);
}

QStringList fieldsAhead(const TFormInfo& form) {
    return {QStringLiteral("FactorDate"), QStringLiteral("ArzeshAfzoode"), storeFieldOf(form),
            QStringLiteral("SubjectFreeCode")};
}

QList<const TZyColumn*> partyFields(const TFormInfo& form) {
    QList<const TZyColumn*> codes;
    for (int index = 0; index < form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = form.MasterColumn.column(index);
        if (!field.Visible() || field.ReadOnly) continue;
        const bool isKept = field.FieldKind == fkData && mustBeFilled(field);
        const QString table = isKept ? roleOf(field).table : QString();
        // In share papers the member, a detail account, is the party, since SubjectCode names a cash box or bank.
        if (sameName(field.FieldName, u"SubjectCode") || table == u"SubjectFree") return {&field};
        if (!table.isEmpty()) codes << &field;
    }
    return codes;
}

bool awaitsNextPaper(const DocumentCall& call, const TZyColumn& field) {
    return call.view.typist().isSaved() && mayBeFollowed(call) && partyFields(call.form).contains(&field);
}

bool beginsWithParty(const TFormInfo& form) {
    return std::ranges::any_of(partyFields(form), &TZyColumn::IsSetFocus);
}

bool hasParty(const TFormInfo& form) {
    const QList<const TZyColumn*> fields = partyFields(form);
    return !fields.isEmpty() && sameName(fields[0]->FieldName, u"SubjectCode");
}

bool namesSomebody(const TZyColumn* field) {
    return field->FieldName.startsWith(u"Subject", Qt::CaseInsensitive);
}

QString nameOfCode(const TZyColumn& field, const QString& code) {
    constexpr int lengthOfCode = 4;  // of the word "Code" behind the name of the table
    const QString table = namesSomebody(&field) ? field.FieldName.chopped(lengthOfCode) : roleOf(field).table;
    const QString name = codeTableValue(table, table + "Name", code).trimmed();
    return name.isEmpty() ? code : name;
}

bool isEntered(const DocumentCall& call, QStringView field) {
    return call.state.typed.has(field) || (call.header(field) != call.savedHeader(field) && !followsSum(call, field));
}

const TZyColumn* enteredParty(const DocumentCall& call) {
    QList<const TZyColumn*> fields = partyFields(call.form);
    // Each branch has a rent of its own, also where one landlord gets them all.
    if (const TZyColumn* centre = call.headerField(u"SubjectFreeCode"); centre && centre->Visible()) fields << centre;
    for (const TZyColumn* field : fields) {
        const QString before = call.savedHeader(field->FieldName);
        // Who corrects a production mostly begins with its product, the same as before.
        const bool isAnew =
            hasParty(call.form) ? isEntered(call, field->FieldName) : before != field->Value().trimmed();
        if (isAnew && !before.isEmpty()) return field;
    }
    return nullptr;
}

QString enteredText(const DocumentCall& call, QStringView field) {
    return isEntered(call, field) ? call.header(field) : QString();
}

bool canBeginPaper(const DocumentCall& call) {
    return call.window.UserAccess.CanInsert && keyEvent(call.form, QStringLiteral("Ctrl+N"));
}

bool isUndecided(const DocumentCall& call) {
    return call.state.FactorMode == FmEditMode && !call.view.typist().corrects;
}

bool mayBeFollowed(const DocumentCall& call) {
    return isUndecided(call) && canBeginPaper(call);
}

QString formerParty(const DocumentCall& call) {
    const QList<const TZyColumn*> fields = partyFields(call.form);
    return fields.isEmpty() ? QString() : nameOfCode(*fields[0], call.savedHeader(fields[0]->FieldName));
}

bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith, const QString& more) {
    static constexpr Phrase question{
        u"این برگه ذخیره شده است.\rآیا «%1» آغاز برگه بعدی است؟\r«خیر» یعنی اصلاح همین برگه.",
        u"This document is saved.\rDoes \"%1\" begin the next one?\r\"No\" corrects this one.",
        u"تم حفظ هذا المستند.\rهل يبدأ «%1» المستند التالي؟\r«لا» يعني تصحيح هذا المستند."};
    if (meant == Meant::NextAtOnce) return true;
    const QString text =
        paperName(QString::number(call.state.MasterNum), call.savedHeader(u"FactorDate"), formerParty(call)) +
        question.text().arg(begunWith) + more;
    const bool isNext = meant == Meant::NextPaper ? confirmUsual(text) : confirm(text);
    call.view.typist().corrects = !isNext;
    return isNext;
}

QString nextPartyIn(const DocumentCall& call, const TZyColumn& column) {
    const QString& typed = typedKeys().text;
    if (typed.isEmpty() || call.state.scans) return {};  // a message would swallow the next scan
    const bool isForgotten = call.view.typist().hasForgottenSave(), isInRows = column.Grid() == call.form.Grid;
    // Most papers of cheques have a single row, and "All cash" comes last: another party behind either means that the
    // save was forgotten.
    const bool mayBeForgotten = isForgotten || hasCheques(call.form) || call.state.rest.wasPressed;
    // A price may well look like a party's code, a quantity hardly. In the header, the party's field still has the
    // proposed or stored one: an Enter too many has passed it.
    const bool isAwaited = mayBeForgotten || (isInRows && countsGoods(column)) || !isEntered(call, u"SubjectCode");
    const bool isAccount = isInRows && takesAccounts(column),
               isFigure = isAwaited && takesFigures(column) && typed.at(0).isDigit();
    // The books are asked last, since this runs at each cell that is left.
    if (!(isAccount || isFigure) || isAmountThere(call, column, typed)) return {};
    const TypedAccount account = TypedAccount::find(typed);
    if (isForgotten && isFigure) return account.name;
    const auto isBehindMoney = [&] { return holdsMoney(column.ValueRow(column.Grid()->currentRow() - 1)); };
    const bool isStray = isPerson(account.code) ? isFigure || mayBeForgotten || isBehindMoney()
                                                : isAccount && isPaidCost(call, account.code) && isBehindMoney();
    return isStray ? account.name : QString();
}

void tellOfOtherParty(const DocumentCall& call, const TZyColumn& column) {
    static constexpr Phrase isCodeToo{u"%1 در «%2» کد «%3» هم هست", u"%1 in \"%2\" is the code of \"%3\", too",
                                      u"%1 في «%2» هو رمز «%3» أيضا"},
        isNameToo{u"«%1» در «%2» نام طرف حساب هم هست", u"\"%1\" in \"%2\" is a party's name, too",
                  u"«%1» في «%2» هو اسم طرف حساب أيضا"};
    const bool isTyped = column.Grid() == call.form.Grid && !typedKeys().isPasted;
    const QString text = isTyped && takesFigures(column) && !countsGoods(column)
                             ? column.ValueRow(column.Grid()->currentRow()).trimmed()
                             : QString();
    if (text.isEmpty() || isAmountThere(call, column, text)) return;
    const TypedAccount account = TypedAccount::find(text);
    const QString party = call.header(u"SubjectCode");
    // Notes of costs mostly name who got them.
    const bool isCode =
                   account.code == StripSeparators(text) && (isPerson(account.code) || isPaidCost(call, account.code)),
               isName =
                   isPerson(account.code) && isPerson(party) && account.name.compare(text, Qt::CaseInsensitive) == 0;
    if (!(isCode || isName) || account.code == party) return;
    if (isCode && !call.state.typed.answered.contains(column.FieldName.toLower()))
        call.state.typed.partyInRow = {account.code, leftCell()->before, column.index(), column.Grid()->currentRow()};
    ShowAlert(isCode ? isCodeToo.text().arg(account.code, column.Title, account.name)
                     : isNameToo.text().arg(account.name, column.Title));
}
