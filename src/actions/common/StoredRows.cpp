// What lists and data-entry grids both write into the books: a grid as a goods document, some fields of stored
// records, and the end of a stored invoice row or of voucher lines.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/common/Printing.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "actions/engines/saving/WriteRows.h"
#include "actions/engines/stock/StockDocument.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/ScriptPosting.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

// Turns script parameters into changes of stored records. Both savers start from documentOf, which
// reads the five items that they share, then add their own and hand the document to the stock
// engine. The other commands build their SQL here: they ask for the user's right before they
// write, and where several statements belong together they commit after the last one. Deleting
// voucher lines also leaves the user's answer in the script state for the steps that follow.
StockDocument documentOf(const Call& call, const Items& items) {
    const Items header = itemsOf(items[0], u"-");
    return {.headerTable = header[0],
            .rowTable = items[1].trimmed(),
            .keyField = items[2].trimmed(),
            .SType = items[3].trimmed(),
            .AType = items[4].trimmed(),
            .date = header.size() > 1 ? call.value(header[1]) : QString()};
}

// Items 5 and 6 are the party here, whereas saveAsCount reads its marker and quantity field from
// the same places.
void saveAsInvoice(Call& call, const StockSaving& rule) {
    const Items items = commaItems(call.p1);
    StockDocument document = documentOf(call, items);
    document.partyCode = items[5];
    document.partyName = items[6];
    // Seven items are the form without number and marker. With any more, both 7 and 8 are read, so
    // the two have to come together.
    if (items.size() != 7) {
        document.number = items[7];
        document.AvalDoreh = textWithValues(call, items[8]);
    }
    document.intoNextYear = takeNextYearMode();
    SaveFactorRow(call, document, rule);
}

void saveAsCount(Call& call) {
    const Items items = commaItems(call.p1);
    StockDocument document = documentOf(call, items);
    document.AvalDoreh = textWithValues(call, items[5]);
    takeNextYearMode();  // a count is one of the active year
    SaveFactorRowE(call, document, items[6].trimmed());
}

// With p1 "K", p2 "T-1" and p3 "A-B", each grid row with a key runs Update T Set A=…,B=… Where
// K=…. With "T-0" the same statement runs once, on the current values.
void updateFields(Call& call) {
    const Items target = itemsOf(call.p2, u"-"), fields = itemsOf(call.p3, u"-");
    const QString table = target[0], keyField = call.p1.trimmed();
    const bool fromValues = target[1] == u"0";
    GridTable& grid = call.grid();
    for (const QString& field : fields)  // a field without a column would be emptied in every record
        if (!fromValues && grid.fieldIndex(field) < 0) throw ScriptError(phrases::noSuchColumn.text().arg(field));
    if (!mayWrite(call, table, Right::Edit)) return;
    // Opened after the checks that can refuse, and committed after the last row, so that the rows
    // are stored together.
    sqlserver::Transaction transaction(DmHesab().connection());
    // Row 0 is passed over: a rowCount of 5 gives rows 1 to 4. In mode 0 the single pass doesn't
    // use the row number.
    for (int row = 1; row <= (fromValues ? 1 : grid.rowCount() - 1); ++row) {
        const auto valueOf = [&](const QString& field) {
            return valueToStore(grid.ColumnByField(field),
                                fromValues ? call.value(field) : grid.GetByField(field, row));
        };
        // An empty key names no record to update. The row is skipped and the others are still
        // written.
        if (valueOf(keyField).trimmed().isEmpty()) continue;
        QStringList assignments;
        for (const QString& field : fields) assignments << sql("%c=%u", field, valueOf(field));
        DmHesab().connection().run(
            sql("Update %c Set %c Where %c=%u", table, assignments.join(u','), keyField, valueOf(keyField)));
    }
    transaction.commit();
}

struct RowKey {
    const char* storedColumn = nullptr;  // null: named as the grid's
};

// A row without a key has no record to delete, so it leaves the grid without a question of rights.
// With a key, a refused right keeps both the record and the row.
void deleteInvoiceRow(Call& call, const RowKey& rule) {
    GridTable& grid = call.grid();
    if (!isRowOnShow(grid)) return;
    const QString key = Column::byName(grid, call.p1).text(grid.currentRow());
    if (!key.isEmpty()) {
        if (!mayChange(call, Right::Delete)) return;
        const QString column = rule.storedColumn ? QString(rule.storedColumn) : call.p1.trimmed();
        DmHesab().connection().run(sql("Delete From FactorRow Where %c=%s", column, key));
    }
    // ActionActive is off while the row goes, and gets its earlier value back however this scope
    // is left.
    const QScopedValueRollback deaf(call.form.ActionActive, false);
    grid.DelRow(grid.currentRow());
    grid.Modify = true;
}

constexpr Phrase deleteQuestion{u"آیا مایل به حذف %1 می باشید؟\rشماره سند: %2", u"Delete %1?\rVoucher number: %2",
                                u"هل تريد حذف %1؟\rرقم القيد: %2"};
constexpr Phrase deleted{u"اطلاعات مورد نظر حذف گردید", u"The rows were deleted", u"تم حذف البيانات"};

// In "RasidNum=[Master.RasidNum]" an empty value would read as 0, and so name all the lines that have no receipt.
bool lacksNumber(const Call& call, const QString& condition) {
    // Captures the name with its brackets, as ExpandPlainText needs it:
    // "RasidNum=[Master.RasidNum]" gives "[Master.RasidNum]". A condition with a plain number,
    // such as "RasidNum=5", has no match and passes.
    static const QRegularExpression compared(R"(=\s*(\[\w+\.\w+\]))");
    for (const QRegularExpressionMatch& match : compared.globalMatch(condition))
        if (call.form.ExpandPlainText(match.captured(1)).trimmed().isEmpty()) return true;
    return false;
}

// Everything that can refuse comes before the transaction: the right, a missing number, the user's
// answer and the check of the lines. A new check belongs up there too.
void deleteLines(Call& call) {
    const QString table = call.p3.trimmed();
    const QString first = call.form.ExpandSqlText(call.p1, true), second = call.form.ExpandSqlText(call.p2, true);
    if (!mayChange(call, Right::Delete)) return;
    // Looks at the conditions as the script wrote them, because the expanded ones no longer show
    // which value was empty.
    if (lacksNumber(call, call.p1) || lacksNumber(call, call.p2)) {
        sayNotSaved();
        return call.stop();
    }
    // The question takes its kind and number from the first record of the first condition; lines
    // that only the second one finds aren't mentioned.
    TZyQuery query = companyRecords(sql("Select SanadNum,STypeText From %c Where %c", table, first));
    // The answer stays in the script state after this command, and Yes sets it back to true after
    // an earlier No.
    scriptState().ListActionsEnabled =
        confirm(deleteQuestion.text().arg(query.text(u"STypeText").trimmed(), query.text(u"SanadNum")));
    if (!scriptState().ListActionsEnabled) return;
    // The brackets keep each condition whole beside the Or, and the check below sees the lines of
    // both before any is deleted.
    const QString lines = second.trimmed().isEmpty() ? first : sql("(%c) Or (%c)", first, second);
    if (sameName(table, u"Documents") && !mayChangeLines(call, lines)) return;
    sqlserver::Transaction transaction(DmHesab().connection());
    // An empty second condition would leave a Where with nothing behind it.
    for (const QString& condition : {first, second})
        if (!condition.trimmed().isEmpty()) query.RunSQL(sql("Delete From %c Where %c", table, condition));
    transaction.commit();
    // Told only after the commit, so the message can't announce a deletion that failed.
    ShowAlert(deleted);
}

constexpr auto invoiceItems =
    "header table[-date name],row table,key field,SType,AType,party code,party name[,number or word,marker[+name]]";

}  // namespace

extern const Commands commonStoredRowCommands = {
    {"SaveToFactor", In::Lists | In::Entry, invoiceItems,
     "Saves the rows as one invoice, or as the stock at the start or end of a period", with(saveAsInvoice, {})},
    {"SaveToFactor", In::Picture | In::Entry2, invoiceItems,
     "Saves the rows as one invoice, or as the stock at the start or end of a period; \"cut\" leaves what was "
     "carried store by store",
     with(saveAsInvoice, {.cutReplacesStores = false})},
    {"SaveToFactor", In::TabbedEntry, invoiceItems, "Saves the rows with a quantity as the year's document of the kind",
     with(saveAsInvoice, {.onePerKind = true, .plainRows = true})},
    {"SaveToFactorEini", In::PlainEntries,
     "header table[-date name],row table,key field,SType,AType,marker[+name],quantity field",
     "Saves one column of counted quantities as the year's document of the kind", saveAsCount},
    {"UpdateRecord", In::List | In::PlainEntries, "key field; table-mode; field[-field…]",
     "Writes some fields back by the key: the current values in mode 0, else every row's", updateFields, threePacked},
    {"DelArtikl", In::PlainLists | In::Entry, "condition; second condition; table",
     "Deletes voucher lines after a question; No stops the script of a list", deleteLines, threePacked},
    {"DelRowFactorRow", In::List, "key column", "Deletes the current row and its stored invoice row",
     with(deleteInvoiceRow, {})},
    {"DelRowFactorRow", In::Entry, "column that holds FacCode", "Deletes the current row and its stored invoice row",
     with(deleteInvoiceRow, {.storedColumn = "FacCode"})},
};
