// Settling a statement's invoices with its payments, and storing the outcome.
#include "actions/Command.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/NewOptions.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/commands/ticks/Settlement.h"
#include "forms/entry/engines/Splits.h"
#include "posting/settling/OpenInvoices.h"
#include "session/Session.h"
#include "sqlserver/LongReading.h"
#include "toolkit/values/Texts.h"

namespace {

// The forms' Analyse commands share this body and differ only in the rule bound to them in the
// table below. All the work on the rows is done by settleInvoices, in the grid alone; nothing is
// stored until SaveTickA runs.
void settle(Call& call, const SettlementRule& rule) {
    sqlserver::requirePatience();  // half a settlement would be wrong
    settleInvoices(call.grid(), rule);
}

// Pairs a column of Documents with the column of Factor that takes the same value. The grid uses
// the names of Documents, so ofLine also names the cell that is read.
struct StoredField {
    const char* ofLine;  // field of voucher lines and of the grid
    const char* ofInvoice;
};
// The five ticks have the same name in both tables, while the payment details go to numbered
// columns of Factor: the cell ChDate is stored as ChDate in Documents and as F1 in Factor.
constexpr StoredField tickFields[] = {{"Tick1", "Tick1"}, {"Tick2", "Tick2"}, {"Tick3", "Tick3"}, {"Tick4", "Tick4"},
                                      {"Tick5", "Tick5"}, {"ChDate", "F1"},   {"ChPrice", "F2"},  {"ChRPrice", "F3"},
                                      {"ChNum", "F4"},    {"NPrice", "F15"},  {"NDate", "F25"},   {"RASDate", "F27"},
                                      {"ChOther", "F28"}};

// A field that the grid lacks stays as it is stored.
void storeSettlement(EntryCall& call) {
    if (!mayChange(call, Right::Edit)) return;
    GridTable& grid = call.grid();
    TZyQuery books = call.books();
    // SaveTick runs after the transaction has begun, and the one commit stands behind the last
    // row, so a failure halfway never reaches it.
    sqlserver::Transaction transaction(*books.connection());
    call.run("SaveTick", call.p1, call.p2, call.p3);
    for (const int row : grid.dataRows()) {
        const auto cell = [&](const QString& field) { return Column::byField(grid, field).text(row); };
        // A row whose key field reads as zero is passed over, so neither of the updates runs for
        // it.
        if (CleanTextToInt64(cell(call.p1)) == 0) continue;
        QStringList line, invoice;
        for (const StoredField& field : tickFields) {
            if (!grid.LocateField(QString(field.ofLine))) continue;
            // Both lists take the value of the same cell and grow together, so if one is empty the
            // other is too.
            line << sql("%c=%u", field.ofLine, cell(field.ofLine));
            invoice << sql("%c=%u", field.ofInvoice, cell(field.ofLine));
        }
        // Which fields the grid has doesn't depend on the row. If the first row yields none, no
        // other will, and an update with an empty Set list would be invalid SQL.
        if (line.isEmpty()) break;
        const QString itsLine = sql("DocCode=%n", cell("DocCode"));
        const QString itsYear = sql("SanadYear=(Select SanadYear From Documents Where %c)", itsLine);  // numbers recur
        books.RunSQL(sql("Update Documents Set %c Where %c", line.join(u','), itsLine));
        // The invoice itself is updated only from a sale line with SType 1 that has a paper number
        // and a state in Tick1. Other lines, such as payments, change Documents alone.
        if (cell("AType").toInt() == saleKind && cell("SType") == u"1" && !cell("MadrakNo").isEmpty() &&
            !cell("Tick1").isEmpty())
            books.RunSQL(sql("Update Factor Set %c Where FactorNum=%n And SanadNum=%n And AType=%n And SType=1 And %c",
                             invoice.join(u','), cell("MadrakNo"), cell("SanadNum"), saleKind, itsYear));
    }
    transaction.commit();
    call.entry.markSaved();
}

// The words are codes of the view SettlingWords.
QString stateOf(const SaleInvoice& invoice) {
    // An empty number marks the row that fillOpenInvoices adds for what a customer owes besides
    // the invoices.
    if (invoice.number.isEmpty()) return QStringLiteral("بدون فاکتور");
    // With a total of 100, an open amount of 40 gives the partly paid state and 100 gives the open
    // one. Fully paid invoices don't get here, as the caller drops those with nothing open.
    return invoice.open < invoice.total ? QStringLiteral("قسمتي") : QStringLiteral("باز");
}

// Fills the grid with open invoices, by due date. What a customer owes besides them, such as a balance that was brought
// forward, has a row of its own, so that the sum is what all of them owe.
void fillOpenInvoices(EntryCall& call) {
    // The customers' invoices are put into one list and sorted across customers, so each must
    // carry its customer's code along.
    struct OpenOne {
        QString customer;
        SaleInvoice invoice;
    };
    std::vector<OpenOne> open;
    const int decimals = decimalsOfOptions().vouchers;
    for (auto& [code, customer] : saleInvoices(DmHesab().connection(), session().ActiveYear)) {
        SaleInvoice& besides = customer.invoices.emplace_back();
        // A negative rest is a debt: -250 becomes a row of 250, while a rest of 80 in the
        // customer's favour becomes zero and is dropped by the test below.
        besides.total = besides.open = std::max(Amount(), -customer.rest);
        for (SaleInvoice& invoice : customer.invoices) {
            // Rounding must come before the test for zero, or a remainder too small for the
            // vouchers' decimals would show up as an open invoice.
            invoice.open = invoice.open.rounded(decimals);  // a part in dollars has any value
            if (!invoice.open.isZero()) open.push_back({code, invoice});
        }
    }
    // Being stable, the sort keeps invoices with the same due date in the order of their
    // customers. Rows without a due date come first.
    std::ranges::stable_sort(open, {}, [](const OpenOne& one) { return one.invoice.dueDate; });

    RecordsByKey customers("Select SubjectCode,SubjectName From Subject", u"SubjectCode");
    GridTable& grid = call.grid();
    call.entry.rowsReplaced();
    emptyGrid(grid);
    const BulkWrite writing(grid);
    // Row 0 is the heading, so three invoices need four rows. With none, one blank row is still
    // kept to type in.
    grid.setRowCount(std::max(2, int(open.size()) + 1));
    for (int row = 1; const auto& [code, invoice] : open) {
        const std::pair<QStringView, QString> cells[] = {
            {u"SubjectCode", code},          {u"SubjectName", customers.text(code, u"SubjectName")},
            {u"PaperNum", invoice.number},   {u"SanadDate", invoice.date},
            {u"DueDate", invoice.dueDate},   {u"Bedehkar", invoice.total.text()},
            {u"Tick2", invoice.open.text()}, {u"Tick1", stateOf(invoice)}};
        for (const auto& [field, text] : cells) Column::byField(grid, field).set(row, text);
        ++row;
    }
    // Reset after the last cell is written, so that the filled list doesn't count as the user's
    // change.
    grid.Modify = false;
}

constexpr auto settles =
    "Works out how far each invoice is paid, by the payments that name it in Tick or share its Tick3";

}  // namespace

extern const Commands entrySettlementCommands = {
    {"Analyse", In::Entry, "", settles, with(settle, {.oneGroupMarkPerInvoice = true})},
    {"Analyse", In::Picture, "", settles, with(settle, {.sumsTicksWithoutInvoice = true, .onlyLastIsOverpaid = true})},
    {"Analyse", In::Entry2, "", settles, with(settle, {})},
    {"FillOpenInvoices", In::Entry, "",
     "Shows the customers' sale invoices that aren't paid in full, with what is open of each, and what they owe besides",
     fillOpenInvoices},
    {"SaveTickA", In::PlainEntries, "key field; tick field; table, else Documents",
     "Stores the ticks, and how far each invoice is paid in voucher lines and invoices, all or none", storeSettlement,
     threeTrimmed},
};
