// Commands that write values straight into stored headers: into that of the document on show, or the data of an issue
// note into the invoices that it delivers.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

QString plainNumber(const Call& call, const QString& name) {
    return StripSeparators(call.value(name)).trimmed();
}

// Text to store for a value. An amount loses its separators, since a number column refuses them.
QString storedText(const Call& call, const QString& name) {
    const TZyColumn* field = call.form.MasterColumn.ColumnByName(name.section(u'.', 1));
    return field && field->isNumber() ? plainNumber(call, name) : call.value(name);
}

struct ValueRule {
    bool listsAmounts = true;  // several values are stored as numbers, and a single one as text; false: all as texts
};

void storeValues(DocumentCall& call, const ValueRule& rule) {
    if (!mayStore(call)) return;
    const Items names = itemsOf(call.p2, u"-"), columns = itemsOf(call.p3, u"-");
    QStringList assignments;
    for (qsizetype index = 0; index < names.size(); ++index)
        assignments << (rule.listsAmounts && names.size() > 1
                            ? sql("%c=%n", columns[index], plainNumber(call, names[index]))
                            : sql("%c=%u", columns[index], storedText(call, names[index])));
    companyQuery().RunSQL(sql("Update %c Set %c Where FactorId=%n", call.form.BaseTable, assignments.join(u','),
                              plainNumber(call, call.p1)));
}

struct AmountRule {
    QStringList columns = {};
    bool needsRight = true;  // false: also for users who may only print, since balances are stored to be printed
};

void storeAmounts(DocumentCall& call, const AmountRule& rule) {
    if (rule.needsRight && !mayStore(call)) return;
    const Items names = itemsOf(call.p2, u"-");
    QStringList assignments;
    for (qsizetype index = 0; index < rule.columns.size(); ++index)
        assignments << sql("%c=%n", rule.columns[index], plainNumber(call, names[index]));
    companyQuery().RunSQL(
        sql("Update Factor Set %c Where %c", assignments.join(u','), documentOfNumber(call, call.value(call.p1))));
}

// Columns of an invoice, each with the field of the issue note that fills it.
using Stamp = std::vector<std::pair<const char*, const char*>>;
const Stamp driver{{"Driver_Name", "Driver_name"}},
    wholeDriver{{"Driver_Name", "Driver_name"}, {"Driver_Code", "Driver_code"}, {"F34", "F34"}, {"F40", "F40"}},
    carAndDriver{{"Car_Number", "F22"}, {"Driver_Name", "F23"}};

struct NoteRule {  // what an issue note writes into its invoices beside recipient, number and date
    Stamp ofOneInvoice = {}, ofSeveral = {};
};

QString stampOf(const DocumentCall& call, const Stamp& more) {
    QString stamp = sql("TozieCode=%u,TozieName=%u,HavalehNum=%n,HavalehDate=%s", call.header(u"SubjectCode"),
                        call.header(u"SubjectName"), plainNumber(call, call.p1), call.value(call.p2));
    for (const auto& [column, field] : more) stamp += sql(",%c=%u", column, call.header(QString(field)));
    return stamp;
}

void stampInvoices(DocumentCall& call, const NoteRule& rule) {
    if (!mayStore(call)) return;
    const QString ofOne = stampOf(call, rule.ofOneInvoice), ofSeveral = stampOf(call, rule.ofSeveral);
    const Column invoices = Column::byField(call.grid(), goodsFrom::papers);
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    for (const int row : call.grid().dataRows()) {
        const Items ids = itemsOf(invoices.text(row), u"-");
        for (const QString& id : ids)
            if (!id.isEmpty())
                query.RunSQL(sql("Update Factor Set %c Where FactorId=%n", ids.size() > 1 ? ofSeveral : ofOne,
                                 StripSeparators(id)));
    }
    transaction.commit();
}

// Takes an issue note's recipient, number and date out of its invoices. Number 0 is passed over: all invoices without a
// note have it. A note of another year may have the same number, but its date is of that year.
void unstampInvoices(DocumentCall& call) {
    const qint64 note = CleanTextToInt64(call.value(call.p1));
    if (note == 0 || !mayChange(call, Right::Delete)) return;
    TZyQuery dates =
        companyRecords(sql("Select Distinct IsNull(HavalehDate,'') From Factor Where HavalehNum=%n", note));
    QStringList ofNote{sql("%s", QString())};
    for (; !dates.atEnd(); dates.next())
        if (isInFiscalYear(dates.text(0))) ofNote << sql("%s", dates.text(0));
    companyQuery().RunSQL(
        sql("Update Factor Set TozieCode='',TozieName='',HavalehNum=0,HavalehDate='' Where HavalehNum=%n And "
            "IsNull(HavalehDate,'') In (%c)",
            note, ofNote.join(u',')));
}

void refuseStampedInvoice(Call& call) {
    static constexpr Phrase isStamped{
        u"فاکتور فوق دارای تائید حواله می باشد لطفا از بخش تائید حواله اقدام به حذف نمائید.",
        u"A stock issue has confirmed this invoice. Delete that confirmation first.",
        u"هذه الفاتورة مؤكدة بإذن صرف. احذفه من هناك أولا."};
    if (CleanTextToInt64(call.value(call.p1)) == 0) return;
    ShowInfoBox(isStamped);
    call.stop();
}

constexpr const char *valueForm = "value of the id; value[-value…]; column[-column…]",
                     *noteForm = "value of the note's number; value of its date";

}  // namespace

extern const Commands documentHeaderWriteCommands = {
    {"SaveNaghd", In::FullDocuments, valueForm, "Stores one text, or several amounts, in the header",
     with(storeValues, {})},
    {"SaveNaghd", In::QuickSale, valueForm, "Stores texts in the header", with(storeValues, {.listsAmounts = false})},
    {"SaveMondeh", In::Documents, "value of the number; before-after-open amount",
     "Stores the account's balances and C5 in this year's invoice",
     with(storeAmounts, {.columns = {"MondehPre", "MondehPos", invoiceMoney::onAccount}, .needsRight = false})},
    {"SaveVojooh", In::Document, "value of the number; three values joined by \"-\"",
     "Stores the payments C2, C3 and C4 in this year's invoice",
     with(storeAmounts, {.columns = {invoiceMoney::inCash, invoiceMoney::byBank, invoiceMoney::otherwise}})},
    {"SaveHavaleh", In::Document, noteForm,
     "The invoices whose ids stand in FC20 take the note's recipient, number, date and driver",
     with(stampInvoices, {.ofOneInvoice = driver, .ofSeveral = wholeDriver})},
    {"SaveHavaleh", In::Document2 | In::QuickSale, noteForm,
     "The invoices whose ids stand in FC20 take the note's recipient, number and date", with(stampInvoices, {})},
    {"SaveHavalehMorvand", In::Document, noteForm,
     "The invoices whose ids stand in FC20 take the note's recipient, number and date, and the driver's name, "
     "code, F34 and F40",
     with(stampInvoices, {.ofOneInvoice = wholeDriver, .ofSeveral = wholeDriver})},
    {"SaveHavalehKeltush", In::Document, noteForm,
     "The invoices whose ids stand in FC20 take the note's recipient, number and date; a row's only invoice also "
     "takes car F22 and driver F23",
     with(stampInvoices, {.ofOneInvoice = carAndDriver})},
    {"DelHavaleh", In::Documents, "value of the note's number", "Takes the note's stamp off its invoices",
     unstampInvoices},
    {"ControlHavaleh", In::Documents, "value of the note's number", "Stops when the invoice is on an issue note",
     refuseStampedInvoice},
};
