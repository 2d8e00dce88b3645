#include "forms/document/saving/DocumentSave.h"

#include "actions/StatementsBehind.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/CurrentRow.h"
#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "dialogs/WaitNotices.h"
#include "forms/document/NextParty.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/prices/PurchasePrices.h"
#include "forms/document/goods/CountedPieces.h"
#include "forms/document/saving/DocumentStore.h"
#include "forms/document/saving/KeptAccounts.h"
#include "forms/document/saving/PieceChecks.h"
#include "forms/document/saving/RowChecks.h"
#include "forms/frame/Typist.h"
#include "posting/OldLines.h"
#include "posting/Reminders.h"
#include "posting/ScriptPosting.h"
#include "posting/vouchers/SaveQueue.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr Phrase keepsNumber{u"خطا ، امکان ذخیره به شماره جدید وجود ندارد ، به شماره قبلی ذخیره میشود",
                             u"It can't be saved under the new number and was saved under the previous one",
                             u"تعذر الحفظ بالرقم الجديد، وحفظ بالرقم السابق"},
    nextNumber{u"تغییر شماره برگه به %1", u"The document's number was changed to %1", u"تم تغيير رقم المستند إلى %1"},
    saved{u"%1 ذخيره شد", u"%1 Saved ", u"%1 حفظ"},
    beingPosted{u"ذخیره سازی سند برگه %1", u"Writing the voucher of %1", u"حفظ قيد المستند %1"},
    lacksVoucher{u"هشدار برگه %1 فاقد سند حسابداری می باشد", u"Alert %1 Lacks an accounting document",
                 u"تحذير: المستند %1 بلا قيد محاسبي"},
    showsPart{
        u"این فرم فقط بخشی از سطرهای برگه را نشان می‌دهد و ذخیره، بقیه را حذف می‌کند.\rبرگه را در فرم خودش باز کنید.",
        u"This window shows only a part of the document's rows, and saving would delete the others.\rOpen the "
        u"document in its own window.",
        u"تعرض هذه النافذة جزءا فقط من أسطر المستند، والحفظ يحذف الباقي.\rافتح المستند في نافذته."},
    unbalanced{u"خطا در ذخیره سازی سند برگه %1", u"The voucher of %1 doesn't balance", u"قيد %1 غير متوازن"};

const QString busy = QStringLiteral("Busy");

// Leaves the current cell before a save. False: the cursor must stay there. The end of an exit script clears the
// posting date and the last voucher, so both are put back for the save.
bool leaveCell(const DocumentCall& call, bool runsScript) {
    const QScopedValueRollback date(postingState().PostingDate);
    const QScopedValueRollback voucher(call.view.LastSanadNum());
    if (!call.view.finishCell()) return false;
    GridTable& grid = call.grid();
    TZyColumn* column = currentColumnWithExitScript(grid);
    if (!column) return true;
    if (grid.cell(column->index(), grid.currentRow()).trimmed().isEmpty()) return true;
    if (!runsScript || call.state.storedRows.isUntouched(grid, grid.currentRow())) return true;
    runExitScript(grid, *column);
    return column->IsMove;
}

bool begin(DocumentCall& call, const DocumentFields& fields, bool runsExitScript) {
    if (!leaveCell(call, runsExitScript)) {
        call.result = busy;
        return false;
    }
    if (!call.hasHeader(fields.number)) return false;
    documentFlags().ScriptAlive = true;
    return true;
}

QString headerOf(const DocumentFields& fields, qint64 id) {
    return id == 0 ? QString() : sql("%c=%n", fields.id, id);
}

// Writes the voucher lines, and their id (RasidNum) into the stored header, in one transaction. Refuses if others have
// deleted or posted the document meanwhile. `ofHeader`: condition for the header; empty: the document isn't stored.
bool post(DocumentCall& call, const PostingRequest& request, const QString& ofHeader, bool marksSaved,
          const std::function<void()>& beforeCommit) {
    const QString answer = postForScript(call.form, request, [&](const PostedDocument& posted) {
        QStringList values;
        QString asStored = ofHeader;
        if (call.hasHeader(u"RasidNum")) {
            values << sql("RasidNum=%n", posted.rasidNum);
            asStored += sql(" And IsNull(RasidNum,0) In (0,%n)", call.header(u"RasidNum"));
        }
        if (call.hasHeader(u"SanadNum")) values << sql("SanadNum=%n", posted.sanadNum);
        for (const QString& account : keptAccounts(call)) values << sql("%i=%s", account, call.header(account));
        if (marksSaved && !values.isEmpty()) values << sql("%cState='SAVE'", call.form.BaseTable);
        if (!ofHeader.isEmpty() && !values.isEmpty() &&
            call.query().RunSQL(sql("Update %c Set %c Where %c", call.form.BaseTable, values.join(u','), asStored)) ==
                0)
            refuseSavedByAnother();
        beforeCommit();  // runs last, since its statements may need the RasidNum in the header
    });
    if (call.hasHeader(u"SanadNum")) call.view.LastSanadNum() = int(CleanTextToInt64(call.header(u"SanadNum")));
    return answer == u"Ok";
}

QString captionOf(const DocumentCall& call, qint64 number, int language = session().CurrentLanguageId) {
    return kindWord(call.form.AType, call.form.ATypeText, language) + u' ' + QString::number(number);
}

// Opens a reminder (table Warning) that the voucher of a stored document is still to be written: the program may end
// before the posting.
void remind(const DocumentCall& call, const StoredDocument& document) {
    if (!session().ChkWarningFlag) return;
    const int language = booksLanguage();  // the reminder is for everybody, whatever language this user works in
    companyQuery().RunSQL(sql("Insert Into Warning(Sharh,Tik,SType,AType,VType,FactorId) Values(%u,0,%n,%n,%n,%n)",
                              phraseIn(language, beingPosted).arg(captionOf(call, document.number, language)),
                              call.form.SType, call.form.AType, call.form.VType, document.id));
    ++changedReminders;
}

void settleReminder(const DocumentCall& call, const StoredDocument& document) {
    companyQuery().RunSQL(
        sql("Update Warning Set Tik=1 Where Tik=0 And SType=%n And AType=%n And VType=%n And FactorId=%n",
            call.form.SType, call.form.AType, call.form.VType, document.id));
    ++changedReminders;
}

// After a refused posting: whether the document still lacks its voucher. Others may have posted or deleted it
// meanwhile.
bool lacksItsVoucher(const DocumentCall& call, const QString& ofHeader) {
    const QString unposted = call.hasHeader(u"SanadNum") ? "IsNull(SanadNum,0)=0" : "1=1";
    return !ofHeader.isEmpty() && call.query().ExecSQL(sql("Select Top 1 * From %c Where %c And %c",
                                                           call.form.BaseTable, ofHeader, unposted)) > 0;
}

void postWithReminder(DocumentCall& call, PostingRequest request, const QString& ofHeader,
                      const StoredDocument& document) {
    const TFormInfo& form = call.form;
    const QString number = QString::number(document.number);
    bool isBalanced = true;
    StatementsBehind statements(givenByPosting);
    request.setValue(number + "-MadrakNo");
    const bool posted = post(call, request, ofHeader, true, [&] {
        TZyQuery lines = companyRecords(sql(
            "Select Sum(Bedehkar) As Bed,Sum(Bestankar) As Bes From Documents d Where %c And MadrakNo=%n And Not %c",
            inActiveYear(kindCondition(form.SType, form.AType, form.VType)), number, linesOfOthers(call.form)));
        isBalanced = amountOrZero(lines.text(u"Bed")) == amountOrZero(lines.text(u"Bes"));
        if (isBalanced) settleReminder(call, document);
        statements.run(StatementsBehind::Refused::ComesAfterwards);
    });
    if (posted) statements.committed();
    if (!session().ChkWarningFlag || !saveRules(call.profile).tellsOfVoucher) return;
    const bool hasVoucher = call.hasHeader(u"SanadNum") ? CleanTextToInt64(call.header(u"SanadNum")) != 0 : posted;
    if (!hasVoucher && (posted || lacksItsVoucher(call, ofHeader)))
        ShowInfoBox(lacksVoucher.text().arg(captionOf(call, document.number)));
    else if (posted && !isBalanced)  // `isBalanced` is about the new lines, which a refused posting undoes
        ShowInfoBox(unbalanced.text().arg(captionOf(call, document.number)));
}

// Gives the window the id (RasidNum) of the voucher lines that the posting is to replace. If the window was filled from
// a document of other kinds, that document keeps its lines. Those of a copy that the window has saved are replaced, as
// they book the same money.
void takeVoucherLink(const DocumentCall& call, const StoredDocument& stored) {
    const bool hasLines = !stored.rasidNum.isEmpty();
    if (!hasLines && stored.original == 0) return;
    call.setHeader(u"RasidNum", hasLines ? stored.rasidNum : QStringLiteral("0"));
    call.setHeader(u"SanadNum", hasLines ? stored.sanadNum : QStringLiteral("0"));
}

// Finds the document for a posting without a save. It is posted under its stored number, even if the user has typed
// another. `id` 0: the document isn't stored, and is posted all the same.
StoredDocument documentToPost(const DocumentCall& call, const DocumentFields& fields) {
    StoredDocument stored = DocumentStore(call, fields, {}).find();
    if (stored.original == 0) {
        takeVoucherLink(call, stored);
    } else {
        stored.id = stored.original;
        // find() may have raised the number to a free one, as a copy needs. A document of the window's SType and AType
        // is posted under its stored number.
        const QString ofKind =
            sql("%c=%n And SType=%n And AType=%n", fields.id, stored.id, call.form.SType, call.form.AType);
        if (call.query().ExecSQL(sql("Select * From %c Where %c", call.form.BaseTable, ofKind)) > 0)
            stored.number -= stored.numbersPassed;
    }
    fillKeptAccounts(call, fields.id);
    return stored;
}

// The window gets the id and number of the document that it has stored, so that its next save finds this document.
void takeId(DocumentCall& call, const DocumentFields& fields, const StoredDocument& stored) {
    constexpr qint64 mostAlerts = 3;
    call.setHeader(fields.id, QString::number(stored.id));
    call.setHeader(fields.number, QString::number(stored.number));
    call.state.MasterNum = int(stored.number);
    if (stored.isWindowsOwn) {
        call.state.FactorMode = FmEditMode;
        call.state.lastEdit = stored.lastEdit;
    } else {
        call.state.copyId = stored.id;
    }
    if (stored.keptNumber) ShowInfoBox(keepsNumber);
    for (qint64 before = std::min(stored.numbersPassed, mostAlerts) - 1; before >= 0; --before)
        ShowAlert(nextNumber.text().arg(stored.number - before));
}

// All on show counts as stored before the posting, since that may fail.
void takeOver(DocumentCall& call, const DocumentFields& fields, const StoredDocument& stored) {
    takeId(call, fields, stored);
    call.state.untilSaved.clear();
    if (stored.isWindowsOwn && stored.original == 0) cardMoneyStored(call);
    call.state.bought.clear();
    call.state.scannedUnits.stored(stored.number);
    call.state.storedRows.note(call.grid());
    call.view.markSaved();
    call.grid().Modify = true;  // until its voucher is written, too
    call.view.typist().saved(stored.id);
}

// Ends a save or a posting. `isStored`: false if the window still has changes to save, as it may after a posting alone.
void finish(DocumentCall& call, bool isStored = true) {
    static constexpr Phrase onShowIsSaved{u"این برگه ذخیره شد", u"This document is saved", u"تم حفظ هذا المستند"};
    call.state.RasidNumNew = int(CleanTextToInt64(call.header(u"RasidNum")));
    call.state.MasterSubjectCode = call.header(u"SubjectCode");
    call.result = QStringLiteral("OK");
    call.view.showMarks();
    if (isStored) {
        call.view.markSaved();
        // The card that tells of the save goes after seconds, while the cursor waits above the saved rows for the next
        // document.
        call.view.showDone(onShowIsSaved.text());
    } else {
        call.grid().Modify = true;
    }
    postingState().PostingDate.clear();
    CloseWaitBox();
    CloseWaitWeb();
}

// The document of a save that the server hasn't confirmed yet. If the line breaks now, nobody knows whether the
// document was stored.
struct Attempt {
    int masterNum = 0;
    StoredDocument document = {};
};

// The line to the server may have broken during the last save. If the document was stored all the same, this save
// corrects it instead of entering it twice. Only its id and number are taken over, since the window may have changed
// meanwhile.
void findUnanswered(DocumentCall& call, const DocumentFields& fields) {
    const Attempt attempt = call.form.own<Attempt>();
    if (attempt.document.id == 0 || attempt.masterNum != call.state.MasterNum) return;
    TZyQuery header = call.query();
    header.ExecSQL(sql("Select * From %c Where %c=%n", call.form.BaseTable, fields.id, attempt.document.id));
    call.form.own<Attempt>() = {};
    if (header.recordCount() == 1 && lastEditOf(header) == attempt.document.lastEdit)
        takeId(call, fields, attempt.document);
}

ChangeAnswer storeInTurn(DocumentCall& call, const SaveRequest& request, const GivenAnswers& given,
                         StoredDocument& stored) {
    const DocumentFields fields(request.fields);
    findUnanswered(call, fields);
    DocumentStore store(call, fields, request.otherKinds);
    const SaveQueueTicket ticket(documentQueue);
    if (!ticket.hasTurn()) return {Outcome::GivenUp};
    StatementsBehind statements({fields.id, fields.number, "MasterNum", "RasidNum", "SanadNum"});
    const auto beforeCommit = [&](const StoredDocument& document) {
        call.state.scannedUnits.store(document.number);
        storeCustomerOfPieces(call, document.id, document.number);
        storeReplacedItems(call, document.id, document.number);
        storeCountedPieces(call, document.id);
        takePurchasePrices(call);
        request.posts ? remind(call, document) : statements.run();
        if (document.isWindowsOwn) call.form.own<Attempt>() = {call.state.MasterNum, document};
    };
    const ChangeAnswer answer = store.write(!request.posts, request.refusedRows, given, beforeCommit);
    call.form.own<Attempt>() = {};
    if (answer.isDone()) statements.committed();
    stored = store.document();
    return answer;
}

Outcome store(DocumentCall& call, const SaveRequest& request, StoredDocument& stored) {
    // SQL condition for a stored document that this save replaces if the user agrees; "": none. Its card payments
    // become free for another sale, except those that this document has, too.
    QString replaced;
    return changeDocument(call, [&](const GivenAnswers& given) {
        if (!replaced.isEmpty()) releaseCardMoney(call, std::exchange(replaced, {}), false);
        const ChangeAnswer answer = storeInTurn(call, request, given, stored);
        if (!answer.lastEdit.isEmpty()) replaced = sql("FactorId=%n", stored.id);
        return answer;
    });
}

// Works out the voucher before anything is stored: a document whose posting rules fail isn't saved either.
bool booksTakeIt(const DocumentCall& call, const DocumentFields& fields) {
    const PostingRequest request("Documents", {}, call.header(fields.number) + "-MadrakNo");
    const std::optional<RuleFault> fault = findRuleFault(call.form, request);
    if (!fault) return true;
    ShowInfoBox(fault->text);
    if (fault->gridRow > 0) call.window.focusCell(fault->field, fault->gridRow);
    return false;
}

bool isReady(DocumentCall& call, const SaveRequest& request) {
    const SaveRules& rules = saveRules(call.profile);
    if (call.state.hasUnreadRows) ShowInfoBox(showsPart);
    if (call.state.hasUnreadRows || !mayLowerCard(call)) {
        call.result = busy;
        call.stop();
        return false;
    }
    if (rules.storesRowPanel) call.view.storeRowPanel();
    return begin(call, DocumentFields(request.fields), rules.leavesCell && !request.otherKinds) && checkFirstRow(call);
}

bool isSound(DocumentCall& call, const SaveRequest& request) {
    if (!checkRows(call) || !arePiecesScanned(call)) return false;
    const DocumentFields fields(request.fields);
    fillKeptAccounts(call, fields.id);
    return !request.posts || booksTakeIt(call, fields);
}

}  // namespace

void TestSave(DocumentCall& call, const SaveRequest& request) {
    if (!isReady(call, request) || !isSound(call, request)) call.result = busy;
}

void SaveToMaster(DocumentCall& call, const SaveRequest& request) {
    const DocumentFields fields(request.fields);
    if (!isReady(call, request)) return;
    const std::vector<ReplacedItem> replaced = replacedItems(call);
    QScopeGuard unsaved([&call, before = call.state.card] { call.state.card = before; });
    adoptTypedPayment(call);
    StoredDocument stored;
    const bool sound = isSound(call, request);
    PostingRequest posting =
        requestOfScript("Documents", request.checksForStrays ? "" : "NoChek", call.header(fields.number) + "-MadrakNo");
    posting.followsDay = call.view.typist().corrects || closesBill(call);
    if (sound && request.posts) planPosting(call.form, posting);
    const Outcome outcome = sound ? store(call, request, stored) : Outcome::GivenUp;
    if (outcome != Outcome::FinalToSave || saveRules(call.profile).finalAnswersBusy) call.result = busy;
    if (outcome != Outcome::Done) return;

    unsaved.dismiss();
    takeOver(call, fields, stored);
    const qint64 linkBefore = CleanTextToInt64(call.header(u"RasidNum"));
    if (stored.isWindowsOwn || request.posts) takeVoucherLink(call, stored);
    // The planned posting is void if it has to replace other voucher lines now, for instance since others have posted
    // the document meanwhile.
    if (CleanTextToInt64(call.header(u"RasidNum")) != linkBefore) posting.plan.reset();
    if (request.posts)
        postWithReminder(call, posting, headerOf(fields, stored.ownerOfLines), stored);
    else if (call.state.ShowSaveFactor)
        ShowAlert(saved.text().arg(captionOfAlert(call.form)));
    finish(call);
    tellOfLeftPieces(call, replaced);
    tellOfSpareNumbers(call);
}

void SaveToMasterOS(DocumentCall& call, const SaveRequest& request) {
    const DocumentFields fields(request.fields);
    if (!begin(call, fields, true)) return;
    const bool isStored = !call.view.hasUnsavedWork();
    const StoredDocument document = documentToPost(call, fields);
    PostingRequest posting = requestOfScript("Documents", {}, QString::number(document.number) + "-MadrakNo");
    planPosting(call.form, posting);
    if (document.id != 0) remind(call, document);  // a reminder can only name a stored document
    postWithReminder(call, posting, headerOf(fields, document.id), document);
    finish(call, isStored);
}

void SaveToMasterEbt(DocumentCall& call, const SaveRequest& request) {
    const DocumentFields fields(request.fields);
    if (!begin(call, fields, true)) return;
    const bool isStored = !call.view.hasUnsavedWork();
    if (request.posts) {
        const StoredDocument document = documentToPost(call, fields);
        post(call, requestOfScript("Documents", {}, QString::number(document.number) + "-MadrakNo-0"),
             headerOf(fields, document.id), false, [&] { settleReminder(call, document); });
    }
    finish(call, isStored);
}

QStringList vouchersOfLines(const QString& condition) {
    return companyQuery().ExecSQL(sql("Select Distinct SanadNum From Documents Where %c", condition), "SanadNum");
}

QString closedVoucherOf(const QString& lines) {
    for (const QString& number : vouchersOfLines(lines))
        if (const QString reason = closedToPosting(activeVouchers(), number.toInt()); !reason.isEmpty()) return reason;
    return {};
}
