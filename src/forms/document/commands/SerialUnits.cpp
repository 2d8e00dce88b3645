// Commands for goods with serial numbers. The table Serial has a row for each unit, with the purchase that brought it
// in, the document that took it out (columns ending in F) and the return that brought it back (BF). Scanning a unit
// writes the document there, and deleting the document takes it off again. FlagSaleBF is 1 while a returned unit is in
// stock, and 0 once that unit has left again, though the number of the return stays.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/saving/PieceChecks.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase unitsLeft{
    u"سریالهای فاکتور فوق فروش یا برگشت از خرید شده اند برای حذف ابتدا باید فاکتورهای فروش یا برگشت از خرید حذف گردد",
    u"Units of this invoice were sold or returned to the supplier. Delete those documents first.",
    u"بيعت وحدات من هذه الفاتورة أو أعيدت إلى المورد. احذف تلك المستندات أولا."},
    unitsLeftAgain{u"سریالهای فاکتور فوق پس از برگشت دوباره فروش رفته اند و حذف آن امکان ندارد",
                   u"Units of this return were sold again afterwards, so it can't be deleted.",
                   u"بيعت وحدات من هذا المرتجع مرة أخرى بعد إعادتها، فلا يمكن حذفه."},
    unitsCameBack{u"سریالهای فاکتور فوق برگشت از فروش شده اند برای حذف ابتدا باید فاکتورهای برگشت از فروش حذف گردد",
                  u"Units of this invoice came back. Delete the sales returns first.",
                  u"أعيدت وحدات من هذه الفاتورة. احذف مرتجعات المبيعات أولا."};

QString documentMarks(const DocumentCall& call, const char* role) {
    const TFormInfo& form = call.form;
    return sql("FlagSale%c=1,ActiveYear%c=%n,FactorNum%c=%n,AType%c=%n,SType%c=%n,ATypeText%c=%u,STypeText%c=%u",
               role == QLatin1String("F") ? "" : role, role, session().ActiveYear, role, call.header(u"FactorNum"),
               role, form.AType, role, form.SType, role,
               persianKind("Atype", QString::number(form.AType), form.ATypeText), role,
               persianKind("Stype", QString::number(form.SType), form.STypeText));
}

struct ScanRule {
    const char* scanMark = "";
    bool bringsBack = false;
};

// Marks a unit as taken out or brought back by this document. Test and mark are one statement, so that two tills can't
// sell the same unit. False: this document may not take the unit, for instance because another till has just sold it.
bool markUnit(const DocumentCall& call, const QString& serial, const ScanRule& rule) {
    // The unit leaves anew, so an earlier return or return note of it no longer counts.
    const char* freshStart = ",FlagSaleBF=0,BH=0,FactorNumF1=0,FlagSale1=0";
    const QString marks = rule.bringsBack ? documentMarks(call, "BF")
                                          : documentMarks(call, "F") + u',' + customerOfPieces(call) + freshStart;
    return companyQuery().RunSQL(sql("Update Serial Set %c=1,UserLock=%n,%c Where SerialNo=%s And %c", rule.scanMark,
                                     session().CurrentUserId, marks, serial,
                                     ScannedUnits::isFree(rule.bringsBack ? "BF" : "F"))) > 0;
}

void takeFromItsStore(const DocumentCall& call, int row, const QString& serial) {
    const Column store = Column::byField(call.grid(), u"AnbarColCode");
    if (!store.exists()) return;
    const PieceStore other = otherStoreOfPiece(call, row, serial, row);
    if (other.code.isEmpty()) return;
    store.set(row, other.code);
    Column::byField(call.grid(), u"AnbarColName").set(row, other.name);
}

void scanUnit(DocumentCall& call, const ScanRule& rule) {
    const int row = call.grid().currentRow();
    const Column item = Column::byField(call.grid(), u"MaterialCode"), count = Column::byField(call.grid(), u"FCount");
    const Column kept = Column::byField(call.grid(), call.p1);
    const QString serial = item.text(row);
    TZyQuery unit = companyQuery();
    ScannedUnits& scanned = call.state.scannedUnits;
    if (serial.isEmpty() || unit.ExecSQL(sql("Select MaterialCode From Serial Where SerialNo=%s", serial)) == 0) {
        if (scanned.leave(row, serial)) kept.set(row, {});
        return;
    }
    if (!mayWrite(call)) return;
    const bool replaces = scanned.leave(row), isOwn = scanned.takeAgain(serial, row);
    kept.set(row, {});
    if (!isOwn && !markUnit(call, serial, rule)) return item.set(row, {});
    call.result = unit.text(0).trimmed();
    if (!isOwn)
        scanned.add({serial, call.result, rule.bringsBack ? "BF" : "F", call.form.SType, call.form.AType,
                     session().ActiveYear, call.header(u"FactorNum"), row});
    kept.set(row, serial);
    item.set(row, call.result);
    if (!rule.bringsBack) takeFromItsStore(call, row, serial);
    if (!replaces && (row == 1 || item.text(row - 1) != call.result))
        count.set(row, (count.amount(row) + Amount(1)).text());
}

// "1=1" in forms whose header doesn't know the document's id: there only the number tells.
QString ofThisDocument(const DocumentCall& call, const QString& role) {
    if (!call.hasHeader(u"FactorId")) return QStringLiteral("1=1");
    return belongsTo(call, CleanTextToInt64(call.header(u"FactorId")), CleanTextToInt64(call.header(u"FactorNum")),
                     role);
}

void deleteRowWithUnits(DocumentCall& call) {
    const QString units = sql("FactorNumK=%n And MaterialCode=%s And FactorNumF=0 And IsNull(ActiveYear,%n)=%n And %c",
                              call.header(u"FactorNum"), currentCell(call, u"MaterialCode"), session().ActiveYear,
                              session().ActiveYear, ofThisDocument(call, {}));
    if (companyQuery().ExecSQL(sql("Select Top 1 SerialNo From Serial Where %c", units)) == 0) return;
    if (!mayWrite(call) || !confirm(messageText(messages::deleteQuestion), messageText(messages::attention))) return;
    companyQuery().RunSQL(sql("Delete From Serial Where %c", units));
    call.grid().placeCursor(1, call.grid().currentRow());
    deleteCurrentRow(call);
}

struct UnitsOfDocument {
    SqlText<1> condition;  // for the document's serial numbers; %n: number of the document
};

void clearScanMark(DocumentCall& call, const UnitsOfDocument& units) {
    companyQuery().RunSQL(sql("Update Serial Set %c='' Where %c='1' And %c", call.p1, call.p1,
                              sql(units.condition, call.header(u"FactorNum"))));
}

struct ReleaseRule {
    const char* year = "";            // SQL for the document's year, which may be years after that of the purchase
    SqlText<1> units;                 // condition for the document's serial numbers; %n: number of the document
    const char* movedOn = "";         // condition for units on which a later document depends
    const Phrase* refusal = nullptr;  // message if a later document depends on units; null: these units are passed over
    const char* role = "";            // ending of the columns that are emptied; "": the units are deleted
};

// Takes the document off its units, or deletes the units if the document is their purchase. The script ends if no unit
// was changed or deleted.
void releaseUnits(DocumentCall& call, const ReleaseRule& rule) {
    const QString units =
        sql("%c=%n And ATypeK=%n And STypeK=1 And %c And %c", rule.year, session().ActiveYear, purchaseKind,
            sql(rule.units, call.header(u"FactorNum")), ofThisDocument(call, rule.role));
    TZyQuery serials = companyQuery();
    bool released = false;
    if (rule.refusal &&
        serials.ExecSQL(sql("Select Top 1 SerialNo From Serial Where %c And %c", units, rule.movedOn)) > 0)
        warn(call, *rule.refusal);
    else if (const QString role = rule.role; mayChange(call, Right::Delete))
        released = serials.RunSQL(
                       (role.isEmpty() ? "Delete From Serial" : "Update Serial Set " + ScannedUnits::release(role)) +
                       sql(" Where %c And Not (%c)", units, rule.movedOn)) > 0;
    // ContinueScript ends the script of a document's window; the other flags go with it.
    documentFlags().ContinueScript = scriptState().ListActionsEnabled = scriptState().ScriptContinue = released;
}

constexpr auto keepsNumber = "[field that keeps the number]; [field that marks rows which were fetched without one]";

constexpr auto yearOfExit = "IsNull(NullIf(ActiveYearF,0),ActiveYear)",
               yearOfReturn = "IsNull(NullIf(ActiveYearBF,0),ActiveYear)", cameBack = "IsNull(FlagSaleBF,0)=1";

}  // namespace

bool takePieceOfRow(DocumentCall& call, int row, const QString& serial, const QString& role) {
    const bool bringsBack = role == u"BF";
    if (call.state.scannedUnits.takeAgain(serial, row)) return true;
    const char* mark = bringsBack ? "goin2" : call.form.AType == purchaseReturnKind ? "goout2" : "goout1";
    if (!markUnit(call, serial, {.scanMark = mark, .bringsBack = bringsBack})) return false;
    call.state.scannedUnits.add({serial, call.grid().GetByField(u"MaterialCode", row).trimmed(), role, call.form.SType,
                                 call.form.AType, session().ActiveYear, call.header(u"FactorNum"), row});
    if (!bringsBack) takeFromItsStore(call, row, serial);
    return true;
}

extern const Commands documentSerialUnitCommands = {
    {"InsertSerial", In::Document | In::QuickSale, keepsNumber,
     "The serial number in the item cell becomes its item, and the unit is sold",
     with(scanUnit, {.scanMark = "goout1"})},
    {"InsertSerialBR", In::Document, keepsNumber,
     "The serial number in the item cell becomes its item, and the unit goes back to the supplier",
     with(scanUnit, {.scanMark = "goout2"})},
    {"InsertSerialBF", In::Document, keepsNumber,
     "The serial number in the item cell becomes its item, and the customer has brought the sold unit back",
     with(scanUnit, {.scanMark = "goin2", .bringsBack = true})},
    {"DelRowSerial", In::Document, "", "Deletes a purchase's current row with its units in stock, after a question",
     deleteRowWithUnits},
    {"DelSerialGo", In::Document, "mark column", "Clears the scan mark of the purchase's units that are in stock",
     with(clearScanMark, {"FactorNumK=%n And FactorNumF=0"})},
    {"DelSerialGo2", In::Document, "mark column", "Clears the scan mark of the units that the document took out",
     with(clearScanMark, {"FactorNumF=%n"})},
    {"DelSerialGo3", In::Document, "mark column", "Clears the scan mark of the units that the document brought back",
     with(clearScanMark, {"FactorNumBF=%n And FactorNumF<>0"})},
    {"DelSerialKharid", In::Document, "", "Deletes a purchase's units; stops when it has none, or one has left",
     with(releaseUnits, {"ActiveYear", "FactorNumK=%n", "FactorNumF<>0", &unitsLeft})},
    {"DelSerialFrosh", In::Document, "", "Puts a sale's units back in stock; stops when it has none, or one came back",
     with(releaseUnits, {yearOfExit, "ATypeTextF='فروش' And FactorNumF=%n", cameBack, &unitsCameBack, "F"})},
    {"DelSerialBKharid", In::Document, "", "Puts a purchase return's units back in stock; stops when it has none",
     with(releaseUnits, {yearOfExit, "ATypeTextF='برگشت از خرید' And FactorNumF=%n", cameBack, nullptr, "F"})},
    {"DelSerialBFrosh", In::Document, "", "A sales return's units count as sold again; stops when it has none",
     with(releaseUnits, {yearOfReturn, "ATypeTextBF='برگشت از فروش' And FactorNumBF=%n", "IsNull(FlagSaleBF,0)=0",
                         &unitsLeftAgain, "BF"})},
};
