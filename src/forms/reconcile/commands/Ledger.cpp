// The ledger's lines under the page's condition, and running balances. Tables, column lists and conditions are SQL by
// design here: they come from the definition, or from the filter, which has quoted what was typed.
#include "actions/Command.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Sides.h"
#include "actions/engines/rows/SortRows.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/Captions.h"
#include "forms/reconcile/AccountBalance.h"
#include "forms/reconcile/Matching.h"
#include "forms/reconcile/ReconcileCall.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Used for the lines and again for their balances. Both statements get the same filter and order,
// which is what lets writeAccountBalances pair records with rows by position.
QString ledgerStatement(const ReconcileCall& call, const QString& columns, const QString& table) {
    const ReconcileState& state = call.state;
    const Clauses clauses =
        clausesOf(sql("Select %c From %c", columns, table), state.OrderByField, QStringLiteral(" ASC"));
    return clauses.select + whereOfAll({state.SqlCommandFilter}) + u' ' + clauses.order;
}

QString ledgerText(const TZyColumn& column, const QString& stored) {
    // A true value is shown as a hyphen, a false one as an empty cell.
    if (column.ColumnType == EtBoolean) return isTrue(stored) ? QStringLiteral("-") : QString();
    if (sameName(column.FieldName, u"Flag")) return localiseTitle(stored);  // views give the side in Persian
    return column.isDate() ? NormalizeMaskedDateText(stored) : stored;
}

// A field that the records lack is an error before any row has changed.
void takeRecords(GridTable& rows, const TZyQuery& query) {
    std::vector<std::pair<const TZyColumn*, int>> fields;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        const QString name = column.FieldName.trimmed();
        // Columns of other kinds aren't looked up among the records and stay empty after a load.
        if (!name.isEmpty() && (column.FieldKind == fkData || column.FieldKind == fkInternalCalc))
            fields.emplace_back(&column, query.fieldIndex(name));
    }
    emptyGrid(rows);
    const BulkWrite writing(rows);
    // Row 0 holds the titles, and a query without records still leaves one empty row.
    rows.setRowCount(std::max(query.recordCount(), 1) + 1);
    for (int record = 0; record < query.recordCount(); ++record)
        for (const auto& [column, field] : fields)
            rows.setCell(column->index(), record + 1, ledgerText(*column, query.rows().text(record, field).trimmed()));
}

// Remembers the id of the last row. It has to run after the rows are in place, since a new load
// brings other rows.
void noteClosingRow(ReconcileCall& call) {
    call.state.closingRowId = call.ledger.rowId(call.ledger.rowCount() - 1);
}

// The common path of the loading commands. An empty column list loads all columns.
void fillLedger(ReconcileCall& call) {
    const QString& columns = call.state.FillSGridSql;
    TZyQuery query = sourceQuery(call.form);
    query.ExecSQL(ledgerStatement(call, columns.isEmpty() ? QStringLiteral("*") : columns, call.form.TableName));
    takeRecords(call.ledger, query);
    call.ledger.updateTotals();
    noteClosingRow(call);
    // The bank's marks belong to ledger lines that have just been replaced, and the outcome on
    // show was counted from them.
    forgetMarks(call.bank);
    call.host.showOutcome({});
    call.state.LastObjectID = call.form.ObjectId;
    call.result = QStringLiteral("NoShow");
}

void fillWithColumns(ReconcileCall& call) {
    // The list stays in the state, so a later FillGrid uses it too, as long as nothing else
    // changes it there.
    call.state.FillSGridSql = call.p1.trimmed();
    fillLedger(call);
}

void fillBothSides(ReconcileCall& call) {
    fillLedger(call);
    const BulkWrite writing(call.bank);
    // The bank's grid only grows here. Rows that it has beyond the ledger's last line keep their
    // content.
    call.bank.setRowCount(std::max(call.bank.rowCount(), call.ledger.rowCount()));
    for (const int row : call.ledger.dataRows())
        for (int index = 1; index < call.ledger.columnCount(); ++index)
            call.bank.setShown(index, row, call.ledger.cell(index, row));
    call.bank.updateTotals();
}

void setOrder(ReconcileCall& call) {
    // Nothing is sorted now: the order takes effect when ledgerStatement is next built.
    call.state.OrderByField = orderFields(call.p1, call.ledger);
}

// True: the ledger shows all lines of its account and days, sorted by day. A shop's own form may filter or sort in
// another way.
bool showsAllLines(GridTable& ledger, const QString& account) {
    const Column day = Column::byField(ledger, u"SanadDate");
    // The caller has made sure that there is at least one line, since the days of the first and
    // the last row bound the count below.
    const int last = dataRowCount(ledger);
    // Days are compared as texts, and equal ones may follow each other.
    for (int row = 2; row <= last; ++row)
        if (day.text(row) < day.text(row - 1)) return false;
    // Counts what the books hold for the account between the first and the last day shown. With 40
    // rows on show and 41 counted, a line is missing, and balances worked out from the rows would
    // be wrong.
    const TZyQuery lines = companyRecords(
        sql("Select Count(*) From BankMoves Where SanadYear=%n And SubjectCode=%s And SanadDate>=%s And SanadDate<=%s",
            session().ActiveYear, account, day.text(1), day.text(last)));
    return lines.text(0) == QString::number(last);
}

// Writes the balances from the last line up, so that lines before the first one needn't be read. The view BankLine has
// a balance behind each line, too, but reads the whole account for it.
void writeAccountBalances(ReconcileCall& call) {
    GridTable& ledger = call.ledger;
    const int last = dataRowCount(ledger);
    if (last == 0) return;
    const QString account = call.form.filter.SubjectLimit.trimmed();
    const BalanceColumns balances(ledger);
    const BulkWrite writing(ledger);
    // Here the rows can't be summed up, so each line's balance is read with the ledger's own
    // filter and order; record n then belongs to row n.
    if (!showsAllLines(ledger, account)) {
        TZyQuery known = companyRecords(ledgerStatement(call, "Mande,Flag", "BankLine"));
        // The side comes as a text beside an unsigned amount, and the credit side is written as a
        // negative balance.
        for (int row = 1; row <= last; ++row, known.next())
            balances.write(row, known.text(1) == u"بس" ? -amountOrZero(known.text(0)) : amountOrZero(known.text(0)));
        return;
    }
    const Column debit = Column::byField(ledger, u"Bedehkar"), credit = Column::byField(ledger, u"Bestankar");
    // Starts from the balance at the end of the last day shown, which is right for the last row
    // only if no line of that day is missing; showsAllLines has checked this.
    Amount balance = balanceOn(account, Column::byField(ledger, u"SanadDate").text(last));
    for (int row = last; row > 0; --row) {
        balances.write(row, balance);
        // Takes the line's own movement back out: with 100 behind a line of debit 30, the line
        // above gets 70.
        balance -= debit.amount(row) - credit.amount(row);
    }
}

void writeBalances(ReconcileCall& call) {
    const Items items = commaItems(call.p1);
    // The fifth item may be left out, which means the ledger.
    const bool ofBank = CleanTextToInt64(items.value(4).trimmed()) != 0;
    GridTable& rows = ofBank ? call.bank : call.ledger;
    const auto column = [&](int item) { return Column::byName(rows, items[item]); };
    const BulkWrite writing(rows);
    writeRunningBalance({column(0), column(1), column(2), column(3)}, dataRowCount(rows));
    if (!ofBank) noteClosingRow(call);
}

}  // namespace

// Declared extern, as the table of commands in another source file refers to it.
extern const Commands reconcileLedgerCommands = {
    {"OrderBy", In::Reconcile, "fields, or ? for the sorted columns", "The order of the ledger's next load", setOrder},
    {"FillGrid", In::Reconcile, "", "Loads the ledger's lines of the filter; the bank's rows lose their marks",
     fillLedger},
    {"FillSGrid", In::Reconcile, "column list, or nothing for all",
     "Loads the named columns of the ledger's lines of the filter; the bank's rows lose their marks", fillWithColumns},
    {"FillGridD", In::Reconcile, "", "Loads the ledger's lines and copies them to the bank's side, column for column",
     fillBothSides},
    {"AccountBalances", In::Reconcile, "", "Writes the account's balance behind each of the ledger's lines",
     writeAccountBalances},
    {"RestTashSGrid", In::Reconcile, "debit, credit, balance, side, 1 for the bank's rows",
     "Writes the running balance and its side", writeBalances},
};
