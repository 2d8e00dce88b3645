// Commands that save and post the document, with the tests that come before a save. The save itself is in
// forms/document/saving/.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "dialogs/WaitNotices.h"
#include "forms/document/saving/DocumentSave.h"
#include "forms/document/saving/DocumentStore.h"
#include "forms/document/saving/KeptAccounts.h"
#include "posting/ScriptPosting.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase onlySupervisor{
    u"صرفا مسئول سیستم میتواند برگه‌ها را اصلاح نماید",
    u"Only a supervisor may change a saved document", u"المشرف وحده يستطيع تعديل المستندات"},
    noGoods{u"امکان ذخیره برگه وجود ندارد.\rکالایی ثبت نشده است .", u"The document can't be saved.\rIt names no item.",
            u"لا يمكن حفظ المستند.\rلم يسجل أي صنف."},
    nothingSold{u"هنوز کالایی برای فروش نیست", u"There is nothing to sell yet", u"لا توجد أصناف للبيع بعد"},
    zeroSale{u"مبلغ خالص فاکتور صفر میباشد", u"The net amount of the invoice is zero", u"صافي مبلغ الفاتورة صفر"},
    finalVoucher{u"امکان ذخیره برگه وجود ندارد.\rسند شماره %1قطعی شده است ",
                 u"The document can't be saved.\rVoucher %1 is final.", u"لا يمكن حفظ المستند.\rالقيد رقم %1 نهائي."},
    heldVoucher{u"امکان ذخیره برگه وجود ندارد.\rکاربر دیگری در حال بررسی سند شماره %1 می باشد.",
                u"The document can't be saved.\rAnother user is working on voucher %1.",
                u"لا يمكن حفظ المستند.\rمستخدم آخر يعمل على القيد رقم %1."},
    heldDocument{u"امکان ذخیره برگه وجود ندارد.\rکاربر دیگری در حال بررسی برگه شماره %1 می باشد.",
                 u"The document can't be saved.\rAnother user is working on document %1.",
                 u"لا يمكن حفظ المستند.\rمستخدم آخر يعمل على المستند رقم %1."},
    noDate{u"تاریخ برگه درست نیست: %1", u"The date of the document is not valid: %1", u"تاريخ المستند غير صحيح: %1"};

bool isNew(const DocumentCall& call) {
    return call.state.FactorMode == FmNewMode;
}

bool maySave(const DocumentCall& call, bool changes) {
    return mayChange(call, changes ? Right::Edit : Right::Insert);
}

bool lacksGoods(const DocumentCall& call, GoodsCheck check) {
    if (check == GoodsCheck::None) return false;
    QStringView column = u"MaterialCode";
    if (check == GoodsCheck::OfTradeKinds) {
        if (optionIs(u"MaterialCodeEmpty", u"Yes") ||
            !QList{saleKind, purchaseKind, 23, 95, stockIssueKind}.contains(call.form.AType))
            return false;
        if (call.form.AType == stockIssueKind) column = u"MaterialCodeD1";
    }
    const Column goods = Column::byName(call.grid(), column);
    return goods.exists() && goods.text(1).isEmpty() && goods.text(2).isEmpty();
}

// Whether a sale comes to 0 by mistake, in a shop that watches for this (option FiFcount); never in left-to-right
// windows. A discount in SumTk or T0DR shows that the goods are given away.
bool isZeroSale(const DocumentCall& call) {
    if (call.form.AType != saleKind || !optionIs(u"FiFcount", u"Yes") || !call.hasHeader(invoiceMoney::total))
        return false;
    const auto amount = [&](QStringView field) { return amountOrZero(call.header(field)); };
    return call.form.Alignment != u"LeftToRight" && (amount(invoiceMoney::total) + amount(u"C1Ex")).isZero() &&
           amount(call.hasHeader(u"C1Ex") ? u"SumTk" : u"T0DR").isZero();
}

// What is wrong with the document's date; "": nothing. The date field lets day 00 stand, and may let another year
// stand, but reports of a period could miss such a document.
QString dateFault(const DocumentCall& call) {
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(u"FactorDate");
    if (!field || !field->isDate() || !field->Visible()) return {};
    const QString date = field->Value().trimmed();
    if (date.isEmpty()) return {};
    if (!IsValidDateText(date)) return noDate.text().arg(date);
    if (field->ColumnType != EtMasterDate || isInFiscalYear(date)) return {};
    return phrases::outsideYear.text().arg(session().ActiveYear);
}

StoredDocument storedDocument(const DocumentCall& call, const std::optional<QString>& otherKinds = {}) {
    const DocumentFields fields(call.p1);
    return call.hasHeader(fields.number) ? DocumentStore(call, fields, otherKinds).find() : StoredDocument();
}

QStringList vouchersWithLines(const StoredDocument& stored) {
    return stored.rasidNum.isEmpty() ? QStringList()
                                     : vouchersOfLines(inActiveYear(sql("RasidNum=%n", stored.rasidNum)));
}

// Numbers of the vouchers that have the document's lines, or else the number on show. That comes second because it is
// out of date once another window has posted the document or moved its lines.
QStringList vouchersOf(const DocumentCall& call, const StoredDocument& stored) {
    QStringList vouchers = vouchersWithLines(stored);
    const qint64 shown = CleanTextToInt64(call.header(u"SanadNum"));
    if (vouchers.isEmpty() && shown != 0) vouchers << QString::number(shown);
    return vouchers;
}

QString heldObstacle(const QStringList& vouchers) {
    for (const QString& number : vouchers)
        if (StateLock(activeVouchers(), number.toInt())) return heldVoucher.text().arg(number);
    return {};
}

// Why the document can't be changed now; "": it can. Its voucher must be free to follow, or document and books would
// differ. A checked voucher without lines of the document needn't follow: the posting takes another one.
QString changeObstacle(const DocumentCall& call, const StoredDocument& stored) {
    if (stored.id != 0 &&
        StateLockF(
            {call.form.BaseTable, DocumentFields(call.p1).id, QString::number(stored.id), {}, call.form.SourceType}))
        return heldDocument.text().arg(stored.number);
    // A copy without voucher lines of its own can change: the original's voucher doesn't follow it.
    if (stored.original != 0 && stored.rasidNum.isEmpty()) return {};
    const QStringList vouchers = vouchersOf(call, stored);
    for (const QString& number : vouchers) {
        const QString closed = closedToPosting(activeVouchers(), number.toInt());
        if (closed.isEmpty()) continue;
        if (!StateKind(activeVouchers(), number.toInt())) return finalVoucher.text().arg(number);
        if (!vouchersWithLines(stored).isEmpty()) return closed;
    }
    return heldObstacle(vouchers);
}

using SaveRoutine = void (*)(DocumentCall&, const SaveRequest&);

void saveUnless(const QString& obstacle, bool changes, DocumentCall& call, SaveRoutine routine) {
    if (!obstacle.isEmpty()) {
        ShowInfoBox(obstacle);
        return call.stop();
    }
    if (!maySave(call, changes)) return;
    const QString before = std::exchange(call.result, {}), check = call.p2.trimmed();
    routine(call, {.fields = call.p1,
                   .posts = call.p3 == u"True",
                   .checksForStrays = check != u"NoChek",
                   .refusedRows = check.contains(u'-') ? check : QString()});
    if (call.result == u"Busy") call.stop();
    if (call.result.isEmpty()) call.result = before;
}

// Whether the save corrects a stored document, which needs another right than entering one. If the first posting of the
// user's own document failed, saving and posting it once more still belongs to entering it.
bool changesStored(const DocumentCall& call) {
    if (isNew(call) || call.p3 != u"True") return !isNew(call);
    const StoredDocument stored = storedDocument(call);
    return !(stored.awaitsVoucher && stored.isUsersOwn);
}

// Who may correct stored documents. Shops' own forms may rely on "SaveToMaster", which leaves that to supervisors, and
// goes on with the script when it refuses a sale of 0.
enum class Corrections { OfSupervisors, ByRight };
struct Save {
    SaveRoutine routine;
    Corrections corrections;
};

void save(DocumentCall& call, const Save& way) {
    const SaveRules& rules = saveRules(call.profile);
    documentFlags().ContinueScript = true;
    if (const QString fault = dateFault(call); !fault.isEmpty()) return refuse(call, {fault, "FactorDate"});
    const bool changes = changesStored(call), isAtCounter = call.profile.goods != GoodsPicker::None;
    if (isAtCounter && lacksGoods(call, rules.goods) && holdsOnlyProposals(call.grid(), 1))
        // A message box would swallow the scans of the next customer's goods.
        return ShowAlertErr(nothingSold), call.stop();
    QString obstacle;
    if (changes && way.corrections == Corrections::OfSupervisors && session().CurrentUserSupervisor != 1) {
        obstacle = onlySupervisor;
    } else if (lacksGoods(call, rules.goods)) {
        obstacle = noGoods;
    } else if (rules.refusesZeroSale && isZeroSale(call)) {
        if (way.corrections == Corrections::OfSupervisors) return ShowInfoBox(zeroSale);
        obstacle = zeroSale;
    } else {
        obstacle = changeObstacle(call, storedDocument(call));
    }
    saveUnless(obstacle, changes, call, way.routine);
}

// Posts a document without saving it again. The first posting belongs to entering the document; a later one is a
// correction, and needs the right for that.
void postOnly(DocumentCall& call, const SaveRoutine& routine) {
    documentFlags().ContinueScript = true;
    const QStringList vouchers = vouchersOf(call, storedDocument(call));
    saveUnless(heldObstacle(vouchers), !vouchers.isEmpty(), call, routine);
}

void saveUnderOtherKinds(DocumentCall& call) {
    const StoredDocument stored = storedDocument(call, call.p2);
    const bool posts = call.p3 == u"True";
    if (const QString obstacle = posts ? changeObstacle(call, stored) : QString(); !obstacle.isEmpty()) {
        ShowInfoBox(obstacle);
        return call.stop();
    }
    if (maySave(call, stored.id != 0)) SaveToMaster(call, {.fields = call.p1, .posts = posts, .otherKinds = call.p2});
}

void postRows(DocumentCall& call) {
    if (!maySave(call, !isNew(call))) return;
    fillKeptAccounts(call, QStringLiteral("FactorId"));
    call.result = postForScript(call.form, requestOfScript(call.form.TableName, call.p1, call.p2));
    const TEvents after = call.form.OnExitForm;
    if (call.result == u"Ok" && !after.Param1.isEmpty()) call.run(after.Param1, after.Param2, after.Param3);
}

void switchSavedAlert(DocumentCall& call) {
    call.state.ShowSaveFactor = !sameName(call.p1, u"off");
}

void takeFreeReceiptNumber(DocumentCall& call) {
    scriptState().ScriptContinue = true;
    if (!isNew(call)) return;
    const QString condition = call.form.ExpandSqlText(call.p2, true);
    TZyQuery taken = companyQuery();
    for (qint64 number = CleanTextToInt64(call.value(call.p3));
         taken.ExecSQL(sql("Select Top 1 SanadYear From Factor Where %c %n", condition, number)) > 0;) {
        call.setHeader(u"Sazman", QString::number(++number));
        ShowAlert(phrases::nextReceipt.text().arg(number));
    }
    CloseWaitWeb();
}

}  // namespace

extern const Commands documentSavingCommands = {
    {"SaveDocument", In::Documents, "id field,number field; NoChek or view-column[-view]; True",
     "Saves header and rows, unless the first view then holds one of them or the second has lost one; with \"True\" posts "
     "them too. Whoever has the right \"Edit\" corrects stored documents. A refusal stops the script",
     with(save, {SaveToMaster, Corrections::ByRight})},
    {"ControlDocument", In::Documents, "id field,number field; NoChek or view-column[-view]; True",
     "Asks and refuses what \"SaveDocument\" would, before something that can't be taken back",
     with(save, {TestSave, Corrections::ByRight})},
    {"SaveToMaster", In::Documents, "id field,number field; NoChek or view-column[-view]; True",
     "As \"SaveDocument\", but only supervisors correct stored documents, and a refused sale of 0 doesn't stop the script",
     with(save, {SaveToMaster, Corrections::OfSupervisors})},
    {"ControlSave", In::Documents, "id field,number field; NoChek or view-column[-view]; True",
     "Asks and refuses what \"SaveToMaster\" would, before something that can't be taken back",
     with(save, {TestSave, Corrections::OfSupervisors})},
    {"SaveToFactor", In::Documents, "id field,number field; NoChek; True", "As \"SaveToMaster\"",
     with(save, {SaveToMaster, Corrections::OfSupervisors})},
    {"SaveToMasterWithType", In::Documents, "id field,number field; stype=S,atype=A; True",
     "Saves the document under other kinds, over the one of those kinds that has its number", saveUnderOtherKinds},
    {"SaveToMasterOS", In::FullDocuments, "id field,number field", "Posts the document without saving it again",
     with(postOnly, SaveToMasterOS)},
    {"SaveToMasterEbt", In::FullDocuments, "id field,number field; ; True",
     "Posts a cancelled document: lines without amounts are kept", with(postOnly, SaveToMasterEbt)},
    {"SaveToFactorEbt", In::FullDocuments, "id field,number field; ; True",
     "Posts a cancelled document: lines without amounts are kept", with(postOnly, SaveToMasterEbt)},
    {"SaveToSanad", In::Documents, "key field; key value",
     "Posts the rows into the form's own table, then runs the command in the parameters of the close event", postRows},
    {"ShowSaveMsg", In::Documents, "off", "Whether a save without posting says that it is done", switchSavedAlert},
    {"ControlNetWorkGMaster", In::FullDocuments, "; condition that ends before the number; value",
     "In a new document, raises Sazman until no stored document has it", takeFreeReceiptNumber, threePacked},
};
