// Commands that run over many stored documents. Many bring one document after the other into the window and run two
// scripts there, mostly one that loads and one that saves. Some give documents new numbers, which rows and voucher
// lines take in the same transaction.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "dialogs/WaitNotices.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/upkeep/NumberRange.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "forms/document/saving/DocumentSave.h"
#include "forms/document/saving/StoredChange.h"
#include "posting/StatementMirror.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QWidget>

namespace {

// Works through stored documents that a condition from the script selects: runs two scripts for
// each, changes their numbers, or deletes their voucher lines. The commands are mostly rules given
// to a few shared functions, and runScripts() is the loop they have in common. It finds documents
// by number, so a command that also renumbers commits the new numbers first. During many runs an
// AsSingleComputer holds a program-wide option empty and puts it back at the end. Inserting a
// document is the reverse case: stored numbers move up to make room for the one begun in the
// window.
constexpr Phrase backUpFirst{
    u"لطفاً ابتدا از اطلاعات نسخه پشتیبان تهیه نمائید، در صورتی که برنامه را در شبکه اجرا می نمائید سایر کاربران از "
    u"نرم افزار خارج شوند. آیا مطمئنید؟",
    u"Make a backup first, and in a network let the other users leave the program. Go on?",
    u"خذ نسخة احتياطية أولا، وليخرج باقي مستخدمي الشبكة من البرنامج. هل تريد المتابعة؟"},
    sortingTitle{u"عملیات مرتب سازی ", u"Sorting: ", u"ترتيب: "}, fromNumber{u"از شماره", u"From number", u"من رقم"},
    toNumber{u"تا شماره", u"To number", u"إلى رقم"},
    recomputingTitle{u"تجدید محاسبات فاکتور ", u"Recalculating: ", u"إعادة حساب: "},
    fromInvoice{u"از شماره فاکتور", u"From invoice", u"من الفاتورة"},
    toInvoice{u"تا شماره فاکتور", u"To invoice", u"إلى الفاتورة"}, numberWord{u" - شماره ", u" - no. ", u" - رقم "},
    sortingDocument{u"در حال مرتب سازی برگه ", u"Sorting document ", u"ترتيب المستند "},
    savingDocument{u"ذخیره سازی برگه ", u"Saving document ", u"حفظ المستند "},
    savingInvoice{u"ذخیره سازی فاکتور ", u"Saving invoice ", u"حفظ الفاتورة "},
    isDone{u" انجام گردید ", u": done", u": تم"},
    allSaved{u"پایان عملیات ذخیره سازی فاکتورها", u"The invoices were saved", u"تم حفظ الفواتير"},
    allSorted{u"عمل مرتب سازی رسیدها براساس تاریخ انجام گردید", u"The documents were sorted by date",
              u"تم ترتيب المستندات حسب التاريخ"},
    linesDeleted{u"عمل حذف اسناد مربوط به فاکتورها انجام گردید", u"The invoices' voucher lines were deleted",
                 u"تم حذف أسطر قيود الفواتير"},
    movedUp{u"شماره %1 برگه یکی جلو رفت", u"Documents moved up by one number: %1",
            u"المستندات التي زاد رقمها واحدا: %1"},
    beforeInserting{u"اطلاعات ذخیره نشده است آیا مایل به درج برگه جدید می باشید؟",
                    u"Unsaved changes will be lost. Insert a new document?",
                    u"ستضيع التغييرات غير المحفوظة. هل تريد إدراج مستند جديد؟"};

// While an object of this class lives, saves neither queue nor lock, as on a single computer.
class AsSingleComputer {
public:
    // The member m_kind is initialised before this body runs, so it has the old value before the
    // option is emptied.
    AsSingleComputer() { DmLocal().OptionList.SetByName(option, {}); }
    // Runs also when an error ends the command, so the option doesn't stay empty for later saves.
    ~AsSingleComputer() { DmLocal().OptionList.SetByName(option, m_kind); }
    // A copy would write the option back at its own end, while the first object still needs it
    // empty.
    Q_DISABLE_COPY_MOVE(AsSingleComputer)

private:
    static constexpr QStringView option = u"SoftwareKind";
    const QString m_kind = DmLocal().OptionList.ByName(option);
};

// Closes a window that isn't shown yet: its load event has started the run, and there is nothing to show afterwards.
void stayUnseen(const Call& call) {
    if (!call.window.widget()->isVisible()) call.window.closeWindow();
}

// The condition is given without the year, which runScripts() adds. The second script isn't part
// of this: it is always the command's p3.
struct Run {
    QString condition, caption;
    QString firstScript;
    QString table = QStringLiteral("Factor"), field = QStringLiteral("FactorNum");
};

// Runs both scripts for each document. If a step stops one script, the other script and the run go on. An error ends
// the run.
void runScripts(DocumentCall& call, const Run& run) {
    // The numbers are read in full before the first script runs, so what the scripts store doesn't
    // change which documents the run covers.
    const QStringList numbers = companyQuery().ExecSQL(
        sql("Select %c From %c Where %c Order By %c", run.field, run.table, inActiveYear(run.condition), run.field),
        run.field);
    ShowWaitNProgress(int(numbers.size()) + 1);  // not the plain wait box, which the scripts may use themselves
    // Closes the progress box also when an error leaves the loop early.
    const auto closing = qScopeGuard(CloseWaitN);
    int position = 0;
    for (const QString& number : numbers) {
        SetWaitNProgressText(++position, run.caption + number);
        // The number must be in the header before the scripts run, since that is how they learn
        // which document is meant.
        call.setHeader(run.field, number);
        QString ignored;
        for (const QString& script : {run.firstScript, call.p3})
            runScript(call.window, scriptSteps(script, call.form), call.window.scriptPolicy(), ignored);
        LockSanadF({call.form.BaseTable, run.field, number, run.condition, call.form.SourceType}, false);
    }
}

struct RecomputeRule {
    bool asksRange = false;
    bool leavesNetwork = true;
};

void recomputeEach(DocumentCall& call, const RecomputeRule& rule) {
    stayUnseen(call);
    // The file name ends in the kind, so each kind of invoice remembers a range of its own: AType
    // 3 uses Tajdid.bin3.
    NumberRange range(mappedPath(QStringLiteral("C:\\Tajdid.bin%1").arg(call.form.AType)));
    // If the user cancels the question, the script ends too, and no invoice has been touched.
    if (rule.asksRange && !range.ask(recomputingTitle.text() + call.form.ATypeText, fromInvoice, toInvoice))
        return call.stop();
    // The optional is declared outside the if so that the setting lasts until the end of the
    // function, not just of that line.
    std::optional<AsSingleComputer> alone;
    if (rule.leavesNetwork) alone.emplace();
    runScripts(call, {range.narrow(call.p1, "FactorNum"), call.form.Caption + numberWord.text(), call.p2});
    // Reached only after the whole run. If an error ends the run, the range isn't remembered.
    range.remember();
    CloseWaitWeb();
    ShowAlert(call.form.Caption + isDone.text());
}

void recomputeByCategory(DocumentCall& call) {
    stayUnseen(call);
    // One object spans all categories, so the option isn't switched back between them.
    const AsSingleComputer alone;
    for (const QString& category :
         companyQuery().ExecSQL("Select FactorNoeId From FactorNoe Order By FactorNoeId", "FactorNoeId")) {
        call.setValue("Variable.DasteFactor", category);
        // Takes the text by value, because replace() changes it in place and p1 and p2 are needed
        // unchanged for the next category. For category 4, "X=[Variable.DasteFactor]" becomes
        // "X=4" before the other variables are expanded.
        const auto expanded = [&](QString text) {  // ExpandSqlText() reads most variables as empty, also this one
            return call.form.ExpandSqlText(text.replace("[Variable.DasteFactor]", category, Qt::CaseInsensitive),
                                           false);
        };
        // Only the condition and the first script are expanded here. The second script is read
        // from p3 as it stands.
        runScripts(call, {expanded(call.p1), call.form.Caption + numberWord.text(), expanded(call.p2)});
    }
    CloseWaitWeb();
    ShowAlert(call.form.Caption + isDone.text());
}

void saveInvoices(DocumentCall& call) {
    stayUnseen(call);
    const QString newYear = session().NewYearValue.trimmed();
    // The year must be switched before runScripts() chooses the documents. The old year comes back
    // at the end of the function, also after an error; without a new year, the active one stays.
    const QScopedValueRollback year(session().ActiveYear, newYear.isEmpty() ? session().ActiveYear : newYear);
    const AsSingleComputer alone;
    runScripts(call, {call.p1, savingInvoice, call.p2});
    ShowAlert(allSaved);
}

// Numbers documents anew, in the given order. Documents next to each other that had the same number also share the new
// one.
void renumber(const QString& order, const QString& field, const QString& condition, const NumberRange& range) {
    // Two queries, because the list of headers is still being read while the other one writes.
    TZyQuery headers = companyQuery(), query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    // The old number follows the given order in the sort, so documents that are equal in that
    // order and share a number stand next to each other.
    const WaitBoxGuard waiting(
        1 + headers.ExecSQL(sql("Select FactorId,FactorNum,SType,AType,VType,RasidNum,%c As OldNumber From Factor "
                                "Where %c Order By %c,%c,FactorId",
                                field, inActiveYear(condition), order, field)));
    FollowingRecords followers;
    QString previous;
    // Starts one below the range, since the first document already raises it. From 5 on, the old
    // numbers 9, 9, 7 become 5, 5, 6.
    for (qint64 number = range.lower() - 1; !headers.atEnd(); headers.next()) {
        const QString old = headers.text(u"OldNumber");
        // exchange() stores the old number and returns the one before it. The first record needs
        // its own test: an empty old number would equal the empty start value, and the count would
        // stay below the range.
        if (std::exchange(previous, old) != old || headers.recNo() == 1) ++number;
        // Documents that no longer fit into the range keep their numbers.
        if (number > range.upper()) break;
        // Comes after the count, so a document that already has the right number still uses it up.
        if (old == QString::number(number)) continue;
        SetWaitDProgressText(headers.recNo(), sortingDocument.text() + old);
        // Other records follow only FactorNum; a change of another field doesn't concern them.
        if (sameName(field, u"FactorNum")) followers.note(headers, number);
        // Found by id and not by number: during the run, a new number can equal the old number of
        // a document still to come.
        for (const char* table : {"Factor", "FactorRow"})
            query.RunSQL(sql("Update %c Set %c=%n Where FactorId=%n", table, field, number, headers.text(u"FactorId")));
    }
    followers.write();
    transaction.commit();
}

ChangeAnswer deleteLines(const QString& condition) {
    const QString lines = inActiveYear(condition);
    MirroredTransaction transaction(DmHesab().connection());
    // A single closed voucher refuses the whole range, and this is tested before anything is
    // deleted.
    if (const QString reason = closedVoucherOf(lines); !reason.isEmpty()) return {Outcome::ClosedVoucher, {reason}};
    DeleteDocument("Documents", lines);
    transaction.commit();
    return {};
}

struct SortRule {
    bool asksRange = true;  // asks which numbers the run covers; false: all, which `renumbers` begins at 1
    bool renumbers = false, runsScripts = false, deletesLines = false;
};

// p1 has three parts divided by hyphens, such as "FactorDate-FactorNum-AType=1": the order, the
// number field and the condition. Questions and refusals come first; the lock is released only
// when the work is sure to begin.
void sortDocuments(DocumentCall& call, const SortRule& rule) {
    const Items parts = itemsOf(call.p1, u"-");
    // Only order and field are references, into parts, which must therefore live as long as they
    // do. The name own is a separate text.
    const QString &order = parts[0], &field = parts[1], own = call.form.ExpandSqlText(parts[2], false);
    if (!mayChange(call, rule.deletesLines ? Right::Delete : Right::Edit)) return;
    if (!confirm(backUpFirst, messageText(messages::confirmation))) return;
    NumberRange range(markerPath(Marker::RenumberRange));
    if (rule.asksRange && !range.ask(sortingTitle.text() + call.form.ATypeText.trimmed(), fromNumber, toNumber))
        return call.stop();
    const QString condition = range.narrow(own, field);
    // A refusal leaves the command here, so the window stays open and the range isn't remembered.
    if (rule.deletesLines)
        if (const ChangeAnswer answer = deleteLines(condition); !answer.isDone()) return refuseChange(call, answer);
    call.state.lock.release();  // the lock names the document by its number, which may change
    {
        // The block ends the single-computer setting before the closing message waits for the
        // user.
        const AsSingleComputer alone;
        // Renumbering must come first. The new numbers lie in the same range, so the same
        // condition finds the documents again, and the scripts then run in the new order.
        if (rule.renumbers) renumber(order, field, condition, range);
        if (rule.runsScripts) runScripts(call, {condition, savingDocument, call.p2, call.form.BaseTable, field});
    }
    range.remember();
    ShowAlert(rule.deletesLines ? linesDeleted : allSorted);
    call.window.closeWindow();
}

// Raises the numbers of these documents by one, and returns how many documents that were. Rows of other kinds than
// their header's, such as a transfer's, are found by the header's id.
int moveNumbersUp(const DocumentCall& call, const QString& documents) {
    const QString& table = call.form.BaseTable;
    QString rows = rowsOfDocument(call, documents);
    if (rowsNameHeader(call))
        rows = sql("(%c) Or FactorId In (Select FactorId From %c Where %c)", rows, table, documents);

    TZyQuery query = call.query();
    sqlserver::Transaction transaction(*query.connection());
    FollowingRecords followers;
    const int count = query.ExecSQL(sql("Select * From %c Where %c", table, documents));
    // Following records are noted only if the documents are in the company's own database. This
    // reads the old numbers, so it must come before the updates.
    for (; query.connection() == companyQuery().connection() && !query.atEnd(); query.next())
        followers.note(query, query.integer(u"FactorNum") + 1);
    // One statement raises all numbers together: 5, 6 and 7 become 6, 7 and 8.
    query.RunSQL(sql("Update %c Set FactorNum=FactorNum+1 Where %c", call.form.TableName, rows));
    query.RunSQL(sql("Update %c Set FactorNum=FactorNum+1 Where %c", table, documents));
    followers.write();
    transaction.commit();
    return count;
}

void insertDocument(DocumentCall& call) {
    // The kept value is read now, because emptyDocument() clears the header later.
    const QString keptField = call.p3.trimmed(), kept = call.header(keptField);
    const qint64 number = documentNumberIn(call.value(call.p2.trimmed()));
    // The right and the user's consent are both needed before the lock is released or a number
    // changes.
    if (!mayChange(call, Right::Edit) || !mayDiscard(call, beforeInserting, keptField)) return;
    call.state.lock.release();
    // With documents 4, 5 and 6 and the number 5, the stored ones become 4, 6 and 7, and 5 is free
    // for the new document.
    const int moved = moveNumbersUp(
        call, inActiveYear(sql("(%c) And FactorNum>=%n", call.form.ExpandSqlText(call.p1, false), number)));
    emptyDocument(call);
    // The new document takes the freed number. This has to follow emptyDocument(), as does putting
    // back the kept field.
    call.state.MasterNum = int(number);
    call.setHeader(keptField, kept);
    call.window.refreshEditors();
    call.run("SetFocus");
    if (moved > 0) ShowAlert(movedUp.text().arg(moved));
}

constexpr const char *runForm = "condition on Factor; first script; second script",
                     *sortForm = "order field-number field-condition; first script; second script",
                     *rangeForm = "order field-number field-condition";

}  // namespace

// The same script name can stand here several times for different windows, with a rule of its own.
// What a rule doesn't name keeps the default of its struct: sorting asks for a range unless
// asksRange is false, and recalculating doesn't ask unless it is true.
extern const Commands documentBatchCommands = {
    {"TashimSood", In::Document, runForm, "Asks for a range of numbers and runs both scripts for each invoice in it",
     with(recomputeEach, {.asksRange = true})},
    {"TashimSood", In::Document2, runForm, "Runs both scripts for each of the year's invoices",
     with(recomputeEach, {})},
    {"TashimSood", In::QuickSale, runForm,
     "Runs both scripts for each of the year's invoices, with the network's queue and locks",
     with(recomputeEach, {.leavesNetwork = false})},
    {"TashimSoodDF", In::FullDocuments, runForm,
     "Runs both scripts for the invoices of each category, whose id is Variable.DasteFactor", recomputeByCategory},
    {"SaveFactor", In::FullDocuments, runForm,
     "Runs both scripts for each invoice, in the new year while one is being opened", saveInvoices},
    {"SortingFactor", In::Document, sortForm,
     "Renumbers a range of documents in that order, runs both scripts for each, and closes the window",
     with(sortDocuments, {.renumbers = true, .runsScripts = true})},
    {"SortingFactor", In::Document2, sortForm,
     "Renumbers all documents from 1 in that order, runs both scripts for each, and closes the window",
     with(sortDocuments, {.asksRange = false, .renumbers = true, .runsScripts = true})},
    {"SortingFactorMahz", In::Document, rangeForm, "Only renumbers a range of documents, and closes the window",
     with(sortDocuments, {.renumbers = true})},
    {"SavingFactorMahz", In::Document, sortForm,
     "Only runs both scripts for a range of documents, and closes the window",
     with(sortDocuments, {.runsScripts = true})},
    {"DeletingFactorMahz", In::Document, rangeForm,
     "Deletes the voucher lines of a range, whose fields are those of Documents, unless a voucher is final, and closes "
     "the window",
     with(sortDocuments, {.deletesLines = true})},
    {"InsFactor", In::FullDocuments, "condition; value of the number; header field that keeps its value",
     "Moves the documents from that number on up by one, and begins a new one", insertDocument, threePacked},
};
