// Text that the user types over a stored paper may begin the next one. It moves there, and the stored paper gets its
// old value back. NextParty.h decides which paper is meant.
#include "actions/engines/messages/PaperName.h"
#include "actions/engines/rows/LeaveCell.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/PaperFields.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/NextParty.h"
#include "forms/document/SameAgain.h"
#include "forms/document/TypedAccount.h"
#include "forms/document/goods/StoreAbove.h"
#include "forms/frame/StrayFigures.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QPointer>
#include <QScopedValueRollback>

namespace {

// Field with the name of what the field's code stands for; of another field, the field itself.
QString nameFieldOf(const QString& field) {
    return QString(field).replace(QLatin1String("Code"), QLatin1String("Name"));
}

// Waits until the desktop gives the window its keyboard back after a question. Until then no field notices that it is
// entered or left.
void awaitKeyboard(QWidget& window) {
    constexpr int patienceMs = 1000;
    window.activateWindow();
    for (const QDeadlineTimer patience(patienceMs); !window.isActiveWindow() && !patience.hasExpired();)
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 20);
}

void press(const QWidget& window, int key, const QString& text = {}) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    if (window.focusWidget()) QApplication::sendEvent(window.focusWidget(), &event);
}

}  // namespace

// Puts the cursor where the next paper begins: into the field where Ctrl+N puts it, if that is the party's. In other
// forms, such as a stock count, typing goes on in the rows. An older paper that comes on show takes the cursor only out
// of a note, where the next party's name would stay unseen. `row`: the one that he was in, to which he may come back;
// the save of a production has left it.
void DocumentWindow::awaitNextPaper(int row) {
    const ColumnEditor* editor = columnEditor(focusWidget());
    const bool isInNote = editor && takesNotes(editor->column());
    if (!(typist().isSaved() || isInNote) || !withCall<DocumentCall>(&canBeginPaper)) return;
    const QScopedValueRollback noScripts(FormInfo.ActionActive, false);  // all that was typed is stored
    GridTable& rows = grid().table();
    for (const TZyColumn* field : partyFields(FormInfo)) {
        if (!field->IsSetFocus) continue;
        focusField(field->FieldName);
        rows.placeCursor(rows.currentCol(), std::min(row, rows.rowCount() - 1));
    }
}

bool DocumentWindow::awaitsNextPaper() {
    const ColumnEditor* field = columnEditor(focusWidget());
    // A question that came behind the typing of another party has taken the keys, but not the party.
    const auto hasNoOther = [&](const DocumentCall& call) {
        return ::awaitsNextPaper(call, field->column()) && enteredText(call, field->column().FieldName).isEmpty();
    };
    return field && typedKeys().text.isEmpty() && withCall<DocumentCall>(hasNoOther);
}

// An item behind a save is typed once more where the next paper begins, and not into the rows of the saved one, which
// would get it without a question.
void DocumentWindow::awaitAgain() {
    m_awaitsAgain = true;
    const auto isAwaited = [&](const DocumentCall& call) { return ::awaitsNextPaper(call, *m_leaving); };
    if (m_leaving && withCall<DocumentCall>(isAwaited)) return keepCursor();
    if (typist().isStored() && beginsWithParty(FormInfo) && withCall<DocumentCall>(&canBeginPaper)) {
        typist().paper = Typist::Paper::Saved;
        return awaitNextPaper(grid().table().currentRow());
    }
    typist().waitInNewRow();
    grid().setFocus();
}

// Where the cursor waits for the next paper, Enter was one too many. Up leads back to the row that was typed last, Down
// to the new one below it.
bool DocumentWindow::leavesNextPaper(const QKeyEvent& key) {
    if (!awaitsNextPaper()) return false;
    if (isPlainEnter(key)) return true;
    const bool goesUp = key.key() == Qt::Key_Up;
    if (!goesUp && key.key() != Qt::Key_Down) return false;
    grid().setFocus();
    GridTable& rows = grid().table();
    if (goesUp)
        rows.placeCursor(rows.currentCol(), rowMeant(rows));
    else if (!holdsOnlyProposals(rows, rows.currentRow()))
        typist().waitInNewRow();
    typist().userMovedCursor();
    return true;
}

// Whether a figure was typed for the next party, and no account has it as its code. It is a mistyped code, or puts
// right the figure that was typed last: Up leads to that one's cell. The saved paper stays as it was.
bool DocumentWindow::refusesFigure(TZyColumn& field, const QString& typed) {
    static constexpr Phrase noAccount{
        u"هیچ حسابی کد %1 ندارد.\rکلید بالا به سطرهای برگه ذخیره‌شده برمی‌گردد.",
        u"No account has the code %1.\rUp leads back to the rows of the saved document.",
        u"لا يوجد حساب بالرمز %1.\rمفتاح الأعلى يعود إلى سطور المستند المحفوظ."};
    const bool isFigure = !typed.isEmpty() && std::ranges::all_of(typed, [](QChar letter) { return letter.isDigit(); });
    if (!isFigure || !hasParty(FormInfo) || !TypedAccount::find(typed).isNone()) return false;
    field.setValue(savedHeader(field));
    m_state.typed.fields.remove(field.FieldName.toLower());
    keepCursor();
    refreshEditors();
    ShowInfoBox(noAccount.text().arg(typed));
    const QScopedValueRollback noScripts(FormInfo.ActionActive, false);  // the rows are saved
    grid().table().placeCursor(m_typedCol, grid().table().currentRow());
    return true;
}

// A party that is typed behind the save is the next paper's. It is typed there anew, since its field runs its script
// only for what was typed after the cursor came.
bool DocumentWindow::beginNextPaper(TZyColumn& field) {
    if (!partyFields(FormInfo).contains(&field)) return false;
    typist().hadChanges = hasCorrections(field.FieldName);
    const QString typed = field.Value().trimmed();
    const Meant meant = withCall<DocumentCall>(&meantByNaming);
    if (meant == Meant::ThisPaper) return false;
    if (refusesFigure(field, typed)) return true;
    // A party that was typed before the present one's name stands together with that in the field.
    const QString keys = typedKeys().text.isEmpty() ? typed : typedKeys().text;
    const QPointer<QWidget> next = focusWidget();  // by this key or a click the cursor is on its way there
    const int leftBy = scriptState().LastKey;
    typist().userMovedCursor();
    if (!withCall<DocumentCall>([&](const DocumentCall& call) { return isNextPaper(call, meant, keys); })) return false;

    field.setValue(savedHeader(field));
    m_state.typed.fields.remove(field.FieldName.toLower());
    awaitKeyboard(*this);
    focusField(field.FieldName);
    m_keepsPayment = false;
    if (!startNextPaper()) {
        if (!m_keepsPayment) return keepCursor(), true;
        field.setValue(typed);  // the payment and the party both correct this paper
        m_state.typed.fields << field.FieldName.toLower();
        typist().corrects = true;
        return false;
    }
    focusField(field.FieldName);
    press(*this, 0, keys);
    scriptState().LastKey = leftBy;
    if (next) next->setFocus(Qt::TabFocusReason);  // the editor of a cell has gone with its paper
    refreshEditors();
    return true;
}

bool DocumentWindow::saveForgotten() {
    static constexpr Phrase stillToEnter{u"برگه %1 ذخیره نشد؛ «%2» هنوز وارد نشده است",
                                         u"Document %1 wasn't saved; \"%2\" is still to be entered",
                                         u"لم يحفظ المستند %1؛ ولم يدخل «%2» بعد"};
    const Entered typed = m_state.typed;
    TZyColumn& party = *FormInfo.MasterColumn.ColumnByField(u"SubjectCode");
    typedKeys().text.clear();
    if (const Entered::PartyInRow& inRow = typed.partyInRow; !inRow.code.isEmpty()) {
        GridTable& rows = grid().table();
        const int col = rows.currentCol(), row = rows.currentRow();
        typeInto(rows, inRow.column, inRow.row, inRow.before);
        rows.placeCursor(col, row);  // text typed behind a refused save is no price
        party.setValue(inRow.code);
    }
    const QString number = QString::number(m_state.MasterNum), next = nameOfCode(party, party.Value());
    QMap<int, QString> ofRows{{party.index(), typed.headerOfRows[party.index()]}},
        ofNext{{party.index(), party.Value()}};
    for (const int index : typed.sinceRows) {
        ofRows[index] = typed.headerOfRows[index];
        ofNext[index] = FormInfo.MasterColumn.column(index).Value();
    }
    const auto type = [&](const QMap<int, QString>& texts) {
        for (const auto& [index, text] : texts.asKeyValueRange()) {
            TZyColumn& field = FormInfo.MasterColumn.column(index);
            if (text.isEmpty() && field.Value().isEmpty()) continue;  // an empty party would open the list
            typedKeys().entered = field.Value();
            field.setValue(text);
            fireColumnEvent(field, ColumnEvent::Exit);
        }
        refreshEditors();
    };
    typist().corrects = true;  // rows that were added to a stored paper stay in it
    type(ofRows);
    typist().hadChanges = true;
    if (!savePaper() || !startNextPaper()) return ShowAlert(stillToEnter.text().arg(number, next)), false;
    type(ofNext);
    return true;
}

// Moves the row that was just begun into the next paper, if the save of the one on show was forgotten. True: it isn't
// in this paper any more.
bool DocumentWindow::beginNextWithRow(const TZyColumn& column, int row) {
    GridTable& rows = grid().table();
    // Enter in an empty cell opens the list of goods or accounts, which fills more of the row than can be taken back.
    const bool opensList = scriptState().LastKey == enterKey && !roleOf(column).table.isEmpty() &&
                           rows.cell(column.index(), row).isEmpty();
    // Who types the same once more means it, too: the proposed till, or the next one's fee over the former one's.
    const bool isTyped = leftCell() && (leftCell()->changed || (!typedKeys().text.isEmpty() && grid().isEditing()));
    const bool isNew = row > 1 && holdsOnlyProposals(rows, row, Zero::IsEmpty, column.index());
    // An item over another one, or an amount of money, below another name: he believes that he is in a new document. In
    // a stored one he corrects it, or its save asks.
    const TZyColumn* naming = namingColumn(rows);
    const bool tellsRows =
        &column == naming || (naming && takesAccounts(*naming) && sameName(column.FieldName, u"Price"));
    const bool isReplaced = tellsRows && m_state.FactorMode == FmNewMode && isTyped &&
                            !leftCell()->before.trimmed().isEmpty() && !rows.cell(column.index(), row).isEmpty();
    const bool isBegun = isReplaced || (isNew && (isTyped || (leftCell() && opensList)));
    const int isForgotten = isBegun ? withCall<DocumentCall>(&askWhoseRows) : AnswerNo;
    if (isForgotten == AnswerNo) return false;
    const QString typed = rows.cell(column.index(), row);
    rows.setCell(column.index(), row, leftCell()->before);
    const bool isSaved = isForgotten == AnswerYes && saveForgotten();
    if (TableFace* face = rows.face()) face->closeEditor(false);
    grid().setFocus();
    if (isSaved) return typeInto(rows, column.index(), 1, typed), true;
    keepCursor();
    return typedKeys().taken = true;  // a refused save has put the cursor where something is to be mended
}

// The same where a number typed above the rows brings a row, such as a cheque's. True: the number isn't entered.
bool DocumentWindow::beginNextWithNumber(TZyColumn& field) {
    const QString typed = field.Value();
    const int isForgotten = bringsRows(field) && !typed.isEmpty() ? withCall<DocumentCall>(&askWhoseRows) : AnswerNo;
    if (isForgotten == AnswerNo) return false;
    const QScopedValueRollback leaving(field.ActionName);  // the next paper may put the cursor there
    field.setValue({});
    const bool isSaved = isForgotten == AnswerYes && saveForgotten();
    if (isSaved)
        field.setValue(typed);
    else
        keepCursor();
    refreshEditors();
    return !isSaved;
}

// Whether a list that is pasted, or read from a file, where the cursor waits is the next paper's. He brings it again
// once that has its party.
bool DocumentWindow::beginsWithList() {
    static constexpr Phrase thisList{u"این فهرست", u"this list", u"هذا الكشف"},
        stillToPaste{
            u"فهرست هنوز چسبانده نشده است: نخست خانه‌ای را که مکان‌نما در آن است پر کنید، سپس آن را دوباره بچسبانید یا فایلش را دوباره باز کنید",
            u"The list is still to be pasted: fill in the field with the cursor first, then paste it or open its file again",
            u"القائمة لم تلصق بعد: املأ أولا الخانة التي فيها المؤشر ثم ألصقها أو افتح ملفها من جديد"};
    const auto isNext = [](const DocumentCall& call) { return isNextPaper(call, Meant::NextPaper, thisList.text()); };
    const bool begins = withCall<DocumentCall>(isNext);
    awaitKeyboard(*this);  // also for the list that corrects this paper: it is pasted where the cursor is
    if (begins && startNextPaper()) ShowInfoBox(stillToPaste);
    return begins;
}

// Whether the stored paper has changes of its own. Some of its fields may have been typed for the next paper. A payment
// corrects nothing: it follows the total, or is entered last. `typedInto`: the field under the cursor.
bool DocumentWindow::hasCorrections(const QString& typedInto) const {
    return hasUnsavedWork(fieldsAhead(FormInfo) << invoiceMoney::inCash << m_state.card.field << typedInto);
}

// Whether a payment is all that a save of the stored paper would change. In a paid one, "All cash" changes nothing,
// unless it was paid by card.
bool DocumentWindow::hasOnlyPayment() {
    return withCall<DocumentCall>(&hasNewPayment) && !hasCorrections();
}

// Offers to save the paper on show before the next one begins: a new one whose save was forgotten, or a stored one in
// which only a payment was entered. False: the save was refused, so the paper stays.
bool DocumentWindow::savesForgotten() {
    static constexpr Phrase question{u"این برگه ذخیره نشده است. ذخیره شود؟", u"This document isn't saved. Save it?",
                                     u"لم يحفظ هذا المستند. هل يحفظ؟"},
        ofPayment{u"پرداخت آن ذخیره نشده است. ذخیره شود و برگه بعدی آغاز شود؟",
                  u"Its payment isn't saved. Save it and begin the next one?",
                  u"لم تحفظ دفعته. هل تحفظ ويبدأ المستند التالي؟"};
    const bool isNew = m_state.FactorMode == FmNewMode,
               isForgotten = isNew ? hasUnsavedWork() && !holdsOnlyProposals(grid().table(), 1) : hasOnlyPayment();
    if (!isForgotten || !keyEvent(FormInfo, QStringLiteral("Ctrl+S"))) return true;
    const QString party = FormInfo.GetValue(u"Master.SubjectName").trimmed();
    const bool saves =
        confirmUsual(paperName(QString::number(m_state.MasterNum), {}, party) + (isNew ? question : ofPayment));
    m_keepsPayment = !saves;
    return !saves || savePaper();
}

// Saves the paper as its key does, behind a question. False: the save was refused.
bool DocumentWindow::savePaper() {
    awaitKeyboard(*this);
    const MenuEvent save = keyEvent(FormInfo, QStringLiteral("Ctrl+S")).value();
    QString ignored;
    ActionForm(save.name, save.param1, save.param2, save.param3, ignored);
    return !hasUnsavedWork();
}

bool DocumentWindow::startNextPaper() {
    static constexpr Phrase begun{u"برگه %1 آغاز شد؛ برگه %2 به نام %3 می‌ماند",
                                  u"Document %1 has begun; %2 stays with %3", u"بدأ المستند %1؛ ويبقى %2 باسم %3"},
        begunWithoutParty{u"برگه %1 آغاز شد؛ برگه %2 ذخیره شده است", u"Document %1 has begun; %2 is saved",
                          u"بدأ المستند %1؛ والمستند %2 محفوظ"};
    // Without EnterNext, storing the typed cell doesn't move the cursor on: the new paper begins in its header.
    const QScopedValueRollback options(grid().table().AdvOptions, grid().table().AdvOptions & ~TAdvOptions(EnterNext));
    const MenuEvent event = keyEvent(FormInfo, QStringLiteral("Ctrl+N")).value();
    // The text typed last belongs to the next paper, so it is no change of this one.
    grid().table().Modify = typist().hadChanges;
    QMap<QString, QString> ahead;  // fields that were typed for the next paper
    QStringList store;
    Entered typedAhead;
    LastPaper last{.number = m_state.MasterNum, .rest = m_state.rest};
    withCall<DocumentCall>([&](const DocumentCall& call) {
        store = StoreAbove(call).entered();
        for (const QString& field : fieldsAhead(FormInfo)) {
            if (!m_state.typed.has(field)) continue;
            for (const QString& part : {field, nameFieldOf(field)}) ahead[part] = call.header(part);
            typedAhead.fields << field.toLower();
        }
        StoreAbove(call).takeBack();
        for (const QString& field : ahead.keys()) call.setHeader(field, call.savedHeader(field));
        last.party = call.savedHeader(u"SubjectCode");
    });
    m_state.typed.fields -= typedAhead.fields;  // the stored paper may still be saved, with its payment
    const bool isSomebodys = std::ranges::any_of(partyFields(FormInfo), &namesSomebody);
    const QString party = withCall<DocumentCall>(&formerParty);
    if (!hasOnlyPayment() && !typist().hadChanges)
        rememberHeader();  // totals that followed a typed VAT rate aren't lost
    QString ignored;
    ActionForm(event.name, event.param1, event.param2, event.param3, ignored);
    withCall<DocumentCall>([&](const DocumentCall& call) {
        for (const auto& [field, text] : ahead.asKeyValueRange()) call.setHeader(field, text);
        StoreAbove(call).name(store);
    });
    refreshEditors();
    if (m_state.FactorMode == FmEditMode) {
        m_state.typed.fields += typedAhead.fields;
        return false;
    }
    rememberHeader();
    m_state.typed.fields = typedAhead.fields;
    m_state.last = last;
    const QString number = QString::number(m_state.MasterNum), before = QString::number(last.number);
    ShowAlert(isSomebodys ? begun.text().arg(number, before, party) : begunWithoutParty.text().arg(number, before));
    return true;
}

// Asks once more whose the rows are, before a save decides it. False: the save has nothing left to do. Either nobody
// has said it now, or the rows are saved, and what was typed last is typed once more into the next party's paper.
bool DocumentWindow::isWhoseSettled() {
    static constexpr Phrase isUnsaved{u"برگه %1 ذخیره نشد", u"Document %1 isn't saved", u"لم يحفظ المستند %1"};
    const QPointer<QWidget> place = focusWidget();
    GridTable& rows = grid().table();
    const int col = rows.currentCol(), answer = withCall<DocumentCall>(&askWhoseRows);
    if (answer == AnswerYes && saveForgotten() && place) place->setFocus(), rows.placeCursor(col, 1);
    if (answer == AnswerCancel) ShowAlert(isUnsaved.text().arg(m_state.MasterNum)), typist().keepsChanges();
    return answer == AnswerNo;
}

// Decides before a save which paper the changes belong to. False: nothing can be saved now.
bool DocumentWindow::isPaperSettled() {
    if (m_state.typed.isWhoseOpen && !isWhoseSettled()) return false;
    // A cheque's number that isn't found leaves nothing on show, but the user has begun the next paper with it. A
    // shop's own key may begin each paper with the same goods or fee.
    const bool hasPartyAlone = m_state.typed.fields.size() + m_state.typed.rows.size() <= 1 &&
                               holdsOnlyProposals(grid().table(), 1) && !hasUnsavedWork();
    if (hasPartyAlone) return leaveTypedField() && putLastPartyRight();
    withCall<DocumentCall>([](DocumentCall& call) { settleWhichPaper(call); });
    return true;
}

// If a new paper is saved with nothing but a party, asks whether this party corrects that of the paper before it.
// Somebody who enters the same fee for many parties may type the parties alone: after a first "No", or when the same
// paper would be corrected again, Enter answers "No". False: the paper before couldn't be loaded, so nothing is saved.
bool DocumentWindow::putLastPartyRight() {
    static constexpr Phrase question{u"آیا اکنون باید به نام «%1» باشد؟", u"Should it be for %1 now?",
                                     u"هل يجب أن يكون الآن باسم «%1»؟"};
    // The walk-in customer is only proposed, for instance where the next paper began with a list that was dropped.
    const auto entered = [](const DocumentCall& call) { return enteredText(call, u"SubjectCode"); };
    const QString party = withCall<DocumentCall>(entered), name = FormInfo.GetValue(u"Master.SubjectName").trimmed();
    const LastPaper last = std::exchange(m_state.last, {});
    // Nothing to correct: the save goes on with the new paper.
    if (last.number == 0 || party.isEmpty() || party == last.party) return true;
    TZyColumn& field =
        *withCall<DocumentCall>([](const DocumentCall& call) { return call.headerField(u"SubjectCode"); });
    const QString text =
        paperName(QString::number(last.number), {}, nameOfCode(field, last.party)) + question.text().arg(name);
    m_entersEqualFees |= std::exchange(m_lastPutRight, last.number) == last.number;
    // A payment key behind the name means that this party pays, too.
    const bool isCorrected = m_entersEqualFees || m_state.rest.wasPressed ? confirm(text) : confirmUsual(text);
    if (!isCorrected) return m_entersEqualFees = true;
    withCall<DocumentCall>([&](DocumentCall& call) {
        return LoadMaster(call, m_state.numberField, QString::number(last.number),
                          kindCondition(FormInfo.SType, FormInfo.AType, FormInfo.VType));
    });
    if (m_state.FactorMode != FmEditMode) return false;
    m_state.rest = last.rest;
    typist().corrects = true;
    typist().goToNewRow();  // so that text typed next replaces no stored row
    field.setValue(party);
    fireColumnEvent(field, ColumnEvent::Exit);
    refreshEditors();
    return true;
}

QString DocumentWindow::nameOfFormerParty() {
    const TZyColumn* party = withCall<DocumentCall>(&enteredParty);
    const bool isOthers = party && hasParty(FormInfo) && party->Value().trimmed() != savedHeader(*party).trimmed();
    return isOthers && withCall<DocumentCall>(&isUndecided) ? nameOfCode(*party, savedHeader(*party).trimmed())
                                                            : QString();
}
