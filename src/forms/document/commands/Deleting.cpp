// Commands that delete or cancel a stored document, or only its voucher lines, in one transaction. DeleteRule says how
// far final documents are protected.
#include "actions/Command.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/PaperName.h"
#include "actions/engines/messages/Refusals.h"
#include "admin/tables/TableCopy.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/commands/prices/PurchasePrices.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "forms/document/saving/DocumentSave.h"
#include "forms/document/saving/DocumentStore.h"
#include "forms/document/saving/FollowingCounts.h"
#include "forms/document/saving/StockGuard.h"
#include "forms/document/saving/StoredChange.h"
#include "posting/Reminders.h"
#include "posting/StatementMirror.h"
#include "posting/costing/ProductionCosts.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr Phrase deleteIt{u"این برگه با همه سطرهای خود و سطرهای سند آن حذف شود؟",
                          u"Delete this document with its rows and voucher lines?",
                          u"هل يحذف هذا المستند مع أسطره وأسطر قيده؟"};

enum class FinalDeleter { Nobody, Supervisor, SupervisorByOption };

struct DeleteRule {
    Outcome whenFinal = Outcome::FinalToDelete;
    FinalDeleter deletesFinal = FinalDeleter::Nobody;
    bool guardsHiddenMark = false;  // protects a final document even if the header doesn't show its mark, FactorKind
    bool voids = true;              // whether "-" behind the condition means to empty the document, not to delete it
    bool archives = true;  // while the option SaveDeleted is "Yes", a deleted document is copied into the archive
};

// SQL condition for records of this year. The brackets turn an empty `condition` into an error: without them it would
// select the whole year.
QString recordCondition(DocumentCall& call, const QString& condition) {
    return inActiveYear(sql("(%c)", ResolveFormTokensInSql(call.form, condition)));
}

bool isProtected(const DocumentCall& call, const DeleteRule& rule, const QString& document) {
    const TZyColumn* mark = call.form.MasterColumn.ColumnByName(u"FactorKind");
    if (!rule.guardsHiddenMark && !(mark && mark->Visible())) return false;
    const bool privileged = rule.deletesFinal == FinalDeleter::Supervisor ||
                            (rule.deletesFinal == FinalDeleter::SupervisorByOption && optionIs(u"UserAccess", u"yes"));
    if (privileged && session().CurrentUserSupervisor == 1) return false;
    return companyQuery().ExecSQL(
               sql("Select FactorKind From %c Where %c And FactorKind=1", call.form.BaseTable, document)) > 0;
}

// Conditions for the document's own voucher lines. The stored header is read, too, since another window may have posted
// the document meanwhile.
QStringList ownVoucherLines(DocumentCall& call, const QString& document) {
    QStringList lines;
    if (call.hasHeader(u"RasidNum")) {
        QStringList ids =
            companyQuery().ExecSQL(sql("Select RasidNum From %c Where %c", call.form.BaseTable, document), "RasidNum");
        // The number of the document to delete may have been typed over that of the document on show. So voucher lines
        // with the RasidNum on show stay if another stored header has that RasidNum.
        const QString shown = call.header(u"RasidNum");
        if (!ids.contains(shown) && CleanTextToInt64(shown) != 0 &&
            companyQuery().ExecSQL(
                sql("Select Top 1 RasidNum From %c Where RasidNum=%n", call.form.BaseTable, shown)) == 0)
            ids << shown;
        for (const QString& id : ids)
            if (CleanTextToInt64(id) != 0) lines << sql("RasidNum=%n", id);
    }
    return lines;
}

// Conditions for the document's own voucher lines, and for further lines that the second parameter names.
QStringList voucherLines(DocumentCall& call, const QString& document) {
    QStringList lines = ownVoucherLines(call, document);
    for (const QString& item : itemsOf(call.p2, u"-")) {
        const Items parts = itemsOf(item, u":");
        const QString value = call.value(parts[0]).trimmed();
        if (!value.isEmpty() && value != u"0") lines << recordCondition(call, parts[1]);
    }
    lines.removeDuplicates();
    return lines;
}

void deleteRows(const DocumentCall& call, const QString& document, bool archives) {
    if (archives && call.form.TableName == u"FactorRow")
        archiveRows(DmHesab().connection(), "FactorRow", "FactorRowDel", document);
    companyQuery().RunSQL(sql("Delete From %c Where %c", call.form.TableName, document));
}

// Deletes all rows of a document. Rows of other kinds than their header's, such as a transfer's, are found by the
// header's id.
void deleteAllRows(const DocumentCall& call, const QString& document, bool archives) {
    deleteRows(call, rowsOfDocument(call, document), archives);
    if (rowsNameHeader(call))
        deleteRows(call, sql("FactorId In (Select FactorId From %c Where %c)", call.form.BaseTable, document),
                   archives);
    call.state.scannedUnits.rowsDeleted();
}

// A deleted or cancelled document needs no reminders.
void settleReminders(const DocumentCall& call, const QString& document) {
    if (!call.hasHeader(u"FactorId")) return;
    companyQuery().RunSQL(
        sql("Update Warning Set Tik=1 Where Tik=0 And Exists (Select f.FactorId From %c f Where %c And "
            "f.FactorId=Warning.FactorId And f.SType=Warning.SType And f.AType=Warning.AType)",
            call.form.BaseTable, document));
    ++changedReminders;
}

void deleteHeader(const DocumentCall& call, const QString& document, bool archives) {
    if (archives && call.form.BaseTable == u"Factor") {
        companyQuery().RunSQL(sql("Update Factor Set factorbdate=%s,UserEdit=%s Where %c", session().WorkingDate,
                                  session().CurrentUserFullName, document));
        archiveRows(DmHesab().connection(), "Factor", "FactorDel", document);
    }
    companyQuery().RunSQL(sql("Delete From %c Where %c", call.form.BaseTable, document));
}

// Empties a header in place of deleting it, so that its number stays in use. The stamp of user and time tells windows
// that still show the document that it has changed.
void emptyHeader(const DocumentCall& call, const QString& document, QStringList assignments) {
    TDualList editor;
    stampEditor(call, editor, true);
    for (const TDualItem& item : editor) assignments << sql("%i=%s", item.Name, item.Value);
    companyQuery().RunSQL(sql("Update %c Set %c Where %c", call.form.BaseTable, assignments.join(u','), document));
}

void voidHeader(const DocumentCall& call, const QString& document) {
    emptyHeader(call, document,
                {sql("C1=0,C2=0,C3=0,C4=0,C5=0,C6=0,MondehPos=0,MondehPre=0,SubjectCode='',"
                     "SubjectName='',FactorNote=%s,SanadNum=0,Takhfif=0,Hazineh=0,SumFactor=0,ModirCode='',"
                     "ModirName='',VizitorCode='',VizitorName='',SumTK=0,T0=0,T0D=0,T0Note='',SumHK=0,H0=0,H0D=0,"
                     "H0Note='',S13=0",
                     "فاکتور ابطالی")});
}

// Stamp of the document on show, if it meets the condition; "": it doesn't.
QString storedEdit(const DocumentCall& call, const QString& document) {
    TZyQuery stored = companyQuery();
    return stored.ExecSQL(sql("Select * From %c Where %c And FactorId=%n", call.form.BaseTable, document,
                              call.header(u"FactorId"))) == 0
               ? QString()
               : lastEditOf(stored);
}

// Done, unless somebody has saved the document since the window read it, or another document depends on its rows. The
// script step "ControlContinued" names the SQL views in which such rows are looked for.
ChangeAnswer changedMeanwhile(const DocumentCall& call, const QString& document) {
    const QString id = call.header(u"FactorId");
    if (CleanTextToInt64(id) == 0) return {};
    for (const auto& [view, column] : call.state.continuedIn)
        if (const ChangeAnswer answer = continuedIn(call, view, column); !answer.isDone()) return answer;
    const QString stored = storedEdit(call, document);
    if (call.state.lastEdit.isEmpty() || stored.isEmpty() || stored == call.state.lastEdit ||
        stored == call.state.cancelled)
        return {};
    return {Outcome::DropsChanges, {}, stored};
}

// Numbers of the final vouchers that hold these lines. Whoever may delete the lines all the same is then told which
// final vouchers have changed.
QStringList finalVouchersWith(const QStringList& lines) {
    return lines.isEmpty() ? lines
                           : companyQuery().ExecSQL(
                                 sql("Select SanadNum From Sanads Where SanadYear=%n And SanadKind=%n And SanadNum In "
                                     "(Select SanadNum From Documents Where %c)",
                                     session().ActiveYear, finalKind, lines.join(QStringLiteral(" Or "))),
                                 "SanadNum");
}

using VoucherLines = QStringList (*)(DocumentCall&, const QString& document);

// Deletes the voucher lines that `linesOf` names, and runs `change`, in one transaction. False: all stays as it was.
bool changeStored(DocumentCall& call, const DeleteRule& rule, const QString& document, VoucherLines linesOf,
                  const ChangeAttempt& change) {
    // The user's consent to lose a colleague's changes holds for this deletion alone, whether it succeeds or not.
    const QScopedValueRollback known(call.state.lastEdit);
    QStringList finalVouchers;
    const auto attempt = [&](const GivenAnswers& given) -> ChangeAnswer {
        MirroredTransaction transaction(DmHesab().connection());
        if (isProtected(call, rule, document)) return {rule.whenFinal};
        const QStringList lines = linesOf(call, document);
        for (const QString& condition : lines)
            if (const QString reason = closedVoucherOf(condition); !reason.isEmpty())
                return {Outcome::ClosedVoucher, {reason}};
        finalVouchers = finalVouchersWith(lines);
        for (const QString& condition : lines) DeleteDocument("Documents", condition);
        const ChangeAnswer answer = change(given);
        if (answer.isDone()) transaction.commit();
        return answer;
    };
    if (changeDocument(call, attempt) != Outcome::Done) return false;
    for (const QString& number : finalVouchers) ShowAlert(nameOfChanged(number.toInt(), true));
    return true;
}

ChangeAnswer nothing(const GivenAnswers&) {
    return {};
}

bool voidsIt(const DocumentCall& call, const DeleteRule& rule) {
    return rule.voids && call.p1.contains(u'-');
}

QString documentToDelete(DocumentCall& call, const DeleteRule& rule) {
    return recordCondition(call, voidsIt(call, rule) ? call.p1.section(u'-', 0, 0) : call.p1);
}

// Takes a document out of the books, with its rows and voucher lines. `changeHeader` deletes its header, or empties it
// if `keepsHeader`.
bool removeStored(DocumentCall& call, const DeleteRule& rule, const QString& document, VoucherLines linesOf,
                  bool keepsHeader, const std::function<void(bool archives)>& changeHeader) {
    const bool archives = rule.archives && optionIs(u"SaveDeleted", u"Yes");
    // The SQL steps directly behind this one run in its transaction, up to the first step that reads the header: that
    // step means the document on show after the deletion.
    StatementsBehind statements({"Master"});
    QString changedFinals;
    const auto change = [&](const GivenAnswers& given) -> ChangeAnswer {
        if (const ChangeAnswer answer = changedMeanwhile(call, document); !answer.isDone()) return answer;
        const StockGuard stock(call,
                               sql("FactorId In (Select FactorId From %c Where %c)", call.form.BaseTable, document));
        FollowingCounts counts(call, document);
        ProductionCosts costs(call.form, document);
        settleReminders(call, document);
        deleteAllRows(call, document, archives);
        releaseCardMoney(call, document, keepsHeader);
        changeHeader(archives);
        if (const ChangeAnswer question = counts.follow(given.unchangedCounts); !question.isDone()) return question;
        takePurchasePrices(call);
        statements.run();
        if (const ChangeAnswer shortage = stock.check(QStringLiteral("1=0")); !shortage.isDone()) return shortage;
        costs.follow();
        changedFinals = costs.changedFinals();
        return {};
    };
    const bool isDone = changeStored(call, rule, document, linesOf, change);
    if (isDone) {
        statements.committed();
        if (!changedFinals.isEmpty()) ShowAlert(changedFinals);
        call.state.bought.clear();
        if (keepsHeader && call.hasHeader(u"FactorId")) call.state.cancelled = storedEdit(call, "1=1");
    }
    return isDone;
}

bool deleteStored(DocumentCall& call, const DeleteRule& rule) {
    const bool voids = voidsIt(call, rule);
    const QString document = documentToDelete(call, rule);
    return removeStored(call, rule, document, voucherLines, voids, [&](bool archives) {
        voids ? voidHeader(call, document) : deleteHeader(call, document, archives);
    });
}

void startAfresh(DocumentCall& call) {
    call.grid().Clear();
    call.view.markSaved();
    const TEvents load = call.form.OnLoadForm;
    if (!load.EventName.isEmpty()) call.run(load.EventName, load.Param1, load.Param2, load.Param3);
}

// Names the stored document by number, date and party, since the header on show may have been typed over. The number of
// an older one that was typed into a new document has opened nothing.
QString whetherToDelete(DocumentCall& call, const DeleteRule& rule) {
    TZyQuery stored =
        companyRecords(sql("Select Top 1 * From %c Where %c", call.form.BaseTable, documentToDelete(call, rule)));
    const auto value = [&](const QString& field) {
        return stored.hasField(field) ? stored.text(field).trimmed() : QString();
    };
    if (stored.atEnd()) return whetherToClear;
    const QString party = value("SubjectName");
    return paperName(value("FactorNum"), value("FactorDate"), party.isEmpty() ? value("SubjectFreeName") : party) +
           deleteIt;
}

void deleteDocument(DocumentCall& call, const DeleteRule& rule) {
    if (!mayChange(call, Right::Delete)) return;
    if (call.p3 == u"ask" && !confirm(whetherToDelete(call, rule), messageText(messages::attention)))
        return call.stop();
    if (deleteStored(call, rule) && call.p3 != u"0957") startAfresh(call);
}

// Condition for the document on show, by the field FactorId if there is one: the number may have been typed over.
QString shownDocument(const DocumentCall& call) {
    return call.hasHeader(u"FactorId") ? sql("FactorId=%n", call.header(u"FactorId"))
                                       : documentOfNumber(call, call.header(u"FactorNum"));
}

constexpr DeleteRule invoiceRule{.deletesFinal = FinalDeleter::SupervisorByOption};

void deleteVoucherLines(DocumentCall& call) {
    static constexpr Phrase deleted{u"سطرهای سند این برگه حذف شد", u"The document's voucher lines were deleted",
                                    u"تم حذف أسطر قيد المستند"};
    if (!mayChange(call, Right::Delete)) return;
    if (!changeStored(call, invoiceRule, shownDocument(call), voucherLines, nothing)) return;
    ShowAlert(deleted);
    if (call.p3 != u"0957") startAfresh(call);
}

void deleteCostLines(DocumentCall& call) {
    if (!mayChange(call, Right::Delete)) return;
    const QString document = shownDocument(call);
    const auto costLines = [](DocumentCall& own, const QString&) {
        return QStringList{recordCondition(own, own.p2.section(u'-', 0, 0))};
    };
    if (!isProtected(call, invoiceRule, document) &&
        !std::ranges::all_of(ownVoucherLines(call, document), &QString::isEmpty, closedVoucherOf))
        return;
    changeStored(call, invoiceRule, document, costLines, nothing);
}

void cancelInPlace(DocumentCall& call) {
    if (!mayChange(call, Right::Delete)) return;
    const QString document = sql("(%c)", call.form.ExpandSqlText(call.p1, false));
    const Items mark = itemsOf(call.p3, u"-");
    QStringList assignments;
    for (const QString& column : itemsOf(call.p2, u"-"))
        if (!column.isEmpty()) assignments << sql("%c=''", column);
    assignments << sql("%c=%u", mark[0], mark[1]);
    if (!removeStored(call, {.whenFinal = Outcome::FinalToCancel, .archives = false}, document, ownVoucherLines, true,
                      [&](bool) { emptyHeader(call, document, assignments); }))
        return;
    call.setHeader(mark[0], mark[1]);
    call.view.markSaved();
}

}  // namespace

extern const Commands documentDeletingCommands = {
    {"DelFactor", In::Document, "condition[-]; value:condition of further voucher lines-…; 0957 or ask",
     "Deletes the document and its voucher lines, with \"-\" voids it; then loads the form again, unless \"0957\". "
     "With \"ask\" the user is asked first",
     with(deleteDocument, invoiceRule)},
    {"DelFactor", In::Document2, "condition[-]; value:condition of further voucher lines-…; 0957 or ask",
     "Deletes the document and its voucher lines, with \"-\" voids it, unless it is final; then loads the form "
     "again, unless \"0957\". With \"ask\" the user is asked first",
     with(deleteDocument, {})},
    {"DelFactor", In::QuickSale, "condition; value:condition of further voucher lines-…; 0957 or ask",
     "Deletes the sale and its voucher lines, and keeps no copy",
     with(deleteDocument,
          {.deletesFinal = FinalDeleter::Supervisor, .guardsHiddenMark = true, .voids = false, .archives = false})},
    {"DelSanadeFactor", In::Document, "(unused); value:condition of further voucher lines-…; 0957",
     "Deletes only the document's voucher lines; then loads the form again, unless \"0957\"", deleteVoucherLines},
    {"DelSanadeHazine", In::Document, "(unused); condition of voucher lines",
     "Deletes this year's voucher lines of the document's costs, unless its own voucher is final", deleteCostLines},
    {"FactorEbtalKhas", In::Document, "condition; columns to empty-…; column-text",
     "Cancels the document where it is: rows and voucher lines go, the header is emptied and marked", cancelInPlace,
     threePacked},
};
