// Figures that are worked out for the rows on show: formulas and shares, a customer's year, an item's profit.
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/FormulaColumns.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/DocumentKinds.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "posting/costing/StockCost.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

// Shared row loop of the commands below: a row with an empty code is passed over, so it gets no
// result and adds nothing to a total.
template <class Visit>
void forRows(const BrowserCall& call, Visit visit) {
    for (const int row : call.grid().dataRows())
        if (!call.list.codeAt(row).isEmpty()) visit(row);
}

// A lone formula cuts its fractions off, several round them.
void compute(BrowserCall& call) {
    GridTable& grid = call.grid();
    // A semicolon marks several formulas, which computeColumns handles from start to end. The code
    // after this return deals with one formula.
    if (call.p1.contains(u';'))
        return computeColumns(grid, grid.rowCount() - 1, call.p1, {.wholeNumbers = true, .byField = true});
    // QString's replace works in place, so p1 itself changes and the result gets the same text:
    // "X,{A}*{B}" becomes "X,[A]*[B]" in both. The split below relies on the changed p1.
    call.result = call.p1.replace(u'{', u'[').replace(u'}', u']');
    const Items items = commaItems(call.p1);
    const RowFormula formula(grid, items[1]);
    Amount total;
    // Each value is cut before it is added, so the total agrees with the cells on show: 2.7 and
    // 3.6 are stored as 2 and 3 and give 5, not 6.3.
    forRows(call, [&](int row) {
        const Amount value = formula.EvalGridRowExpression(row).truncated();
        grid.SetByField(items[0].trimmed(), row, value.text());
        total += value;
    });
    // The total is complete only after the first pass, hence a second one, which writes the same
    // figure into every visited row. It needs exactly three parts in p1.
    if (items.size() == 3) forRows(call, [&](int row) { grid.SetByField(items[2].trimmed(), row, total.text()); });
}

// Takes two passes, because a share can't be worked out before the total is known. Amounts of 30
// and 90 give a total of 120 and shares of 25 and 75.
void sharesOfTotal(BrowserCall& call) {
    const Items fields = commaItems(call.p1);
    const Column source = Column::byField(call.grid(), fields[0]), share = Column::byField(call.grid(), fields[1]);
    Amount total;
    forRows(call, [&](int row) { total += source.amount(row); });
    // Guards the division: with a zero total, as from 50 and -50, the target column keeps what it
    // held.
    if (!total.isZero())
        forRows(call, [&](int row) { share.set(row, (source.amount(row) * Amount(100) / total).text()); });
}

// In the books of an exchange office the goods behind the first one are the currencies.
void balancesByCurrency(BrowserCall& call) {
    GridTable& grid = call.grid();
    // The second part of p1 wins if there is a comma, otherwise p2 gives the prefix.
    const QString prefix = call.p1.contains(u',') ? itemsOf(call.p1, u",")[1] : call.p2.trimmed();
    // The order by MaterialCode decides which currency gets which number, so a new material with a
    // low code moves the later currencies one column on.
    const QStringList currencies =
        companyQuery().ExecSQL("Select MaterialName From Material Order By MaterialCode", "MaterialName");
    // The position in the list is also the number of the column: with the names A, B, C and the
    // prefix P, column P1 gets B and P2 gets C. A number for which the grid has no column is
    // skipped.
    for (int number = 1; number < currencies.size(); ++number) {
        TZyColumn* column = grid.ColumnByName(QString(prefix + QString::number(number)));
        if (!column) continue;
        // Has to come before the query below, which compares ExchangeName with this trimmed title.
        column->Title = currencies[number].trimmed();
        column->setVisible(true);
        // One grouped statement for each currency column; the rows then look their sums up by
        // account code instead of querying one by one.
        RecordsByKey sums(
            sql("Select SubjectCode,Sum(BedehkarEx) As B1,Sum(BestankarEx) As B2 From Documents Where ExchangeName=%u Group By SubjectCode",
                column->Title),
            u"SubjectCode");
        forRows(call, [&](int row) {
            const QString code = grid.GetByField(u"SubjectCode", row);
            // Sums of 500 and 200 show 300, and a larger B2 gives a negative balance.
            grid.setCell(column->index(), row, (sums.amount(code, u"B1") - sums.amount(code, u"B2")).text());
        });
    }
    // Called once after the loop, since titles and visibility of columns were changed in it.
    grid.columnsChanged();
}

void lastSaleAndPayment(BrowserCall& call) {
    GridTable& grid = call.grid();
    // The parts are the grid's code column, two date columns and, if given, the field of
    // DocumentsInfo that the code is compared with. Without a fourth part that field is
    // SubjectCode.
    const Items names = itemsOf(call.p1, u",");
    // Worked out once and added to both conditions of every row, so that both searches leave out
    // the same lines.
    const QString counts = countsInBalances();
    forRows(call, [&](int row) {
        // Finds the newest line that meets the condition and writes its date and amount. It runs a
        // statement on each call, so every visited row costs two.
        const auto takeLast = [&](const QString& condition, const QString& dateColumn, QStringView amountColumn) {
            // The second sort key settles ties: among lines of the same date the one with the
            // highest DocCode is taken.
            TZyQuery line = companyRecords(sql(
                "Select Top 1 SanadDate,Bedehkar,Bestankar From DocumentsInfo Where %c=%s And %c And %c Order By SanadDate Desc,DocCode Desc",
                names.value(3, "SubjectCode"), grid.GetByName(names[0], row).trimmed(), condition, counts));
            grid.SetByName(dateColumn, row, line.text(u"SanadDate"));
            // The amount stands in one of two columns: if Bestankar is 0 and Bedehkar 750, the
            // cell shows 750.
            grid.SetByName(amountColumn, row, line.text(line.number(u"Bestankar") == 0 ? u"Bedehkar" : u"Bestankar"));
        };
        takeLast(sql("AType=%n", saleKind), names[1], u"LastBuyM");
        // IsNull counts a missing AType as 0. A plain comparison with Null is not true in SQL and
        // would drop those lines.
        takeLast(sql("IsNull(AType,0)<>%n And Bestankar<>0", saleKind), names[2], u"LastSaleM");
    });
}

// Customers

// False: it doesn't exist, which the user was told.
bool askAccount(const Call& call) {
    const QString code =
        latinDigits(askValue(Phrase{u"كد معين جهت اجراي گزارش را وارد نمائيد",
                                    u"Enter the auxiliary code to execute report", u"أدخل رمز الحساب للتقرير"},
                             Phrase{u"کد حساب", u"Account Code", u"رمز الحساب"}))
            .trimmed();
    // Stored before the check, so the variable holds the typed code even when the function returns
    // false.
    call.setValue("Variable.SubjectCode", code);
    const bool exists = CodedTable("Subject", "Subject").contains(code);
    if (!exists) ShowInfoBox(phrases::noSuchCode);
    return exists;
}

// Counterpart of askAccount that asks nothing: it takes the accounts that are a Parent in Link but
// not in DontLink and joins them with plus signs, so 101 and 205 become "101+205". If there are
// none, the user is told and the variable keeps its former value.
bool takeLinkedAccounts(const Call& call) {
    const QStringList codes = companyQuery().ExecSQL(
        "Select SubjectCode From Subject Where SubjectCode In (Select Parent From Link) And SubjectCode Not In (Select Parent From DontLink) Order By SubjectCode",
        "SubjectCode");
    codes.isEmpty() ? ShowInfoBox(phrases::noSuchCode) : call.setValue("Variable.SubjectCode", codes.join(u'+'));
    return !codes.isEmpty();
}

// The delay comes back through a variable: the definition named in the second part of p3 is run,
// and what it left in Variable.Takhir is read. The reset to 0 keeps the delay of an earlier row
// from being taken again when the report sets nothing.
QString delayByReport(const Call& call) {
    call.setValue("Variable.Takhir", "0");
    call.run("ShowObject", itemsOf(call.p3, u"-")[1]);
    return call.value("Variable.Takhir");
}

// Common last step of both customer commands: "whose" picks the customer and p2 narrows the
// invoices further.
void summarise(const Call& call, int row, const QString& whose) {
    // Positions within p1, so their order must stay the one that summaryParameters describes.
    enum { Date, Total, Rows, Delay, Profit };
    const Items columns = itemsOf(call.p1, u"-");
    // The brackets keep an Or in p2 from reaching past the customer: "W And (A Or B)" still holds
    // for W alone. The text is used on both Factor and FactorInfo, so it may name only columns
    // that both have.
    const QString condition = sql("%c And (%c)", whose, call.form.ExpandSqlText(call.p2, true));
    TZyQuery sums = companyRecords(sql("Select Sum(%c) As Total,Sum(SoodFactorF) As Profit From Factor Where %c",
                                       itemsOf(call.p3, u"-")[0], condition));
    call.grid().SetByName(columns[Date], row, DateToCalendarText(QDate::currentDate()));
    call.grid().SetByName(columns[Total], row, roundedText(amountOrZero(sums.text(u"Total"))));
    call.grid().SetByName(columns[Profit], row, roundedText(amountOrZero(sums.text(u"Profit"))));
    // Total and Profit are read above, before the same query object is used for another statement.
    call.grid().SetByName(columns[Rows], row,
                          sums.ExecSQLScaler(sql("Select Count(*) As N From FactorInfo Where %c", condition), "N"));
    call.grid().SetByName(columns[Delay], row, delayByReport(call));
}

// Lets one function serve browser and picker; the command table at the end binds the value. Where
// no rows are filled, what remains is the choice of the account and, for a single customer, the
// run of the report.
struct SummaryRule {
    bool fillsRows = true;
};

void summariseCustomer(BrowserCall& call, const SummaryRule& rule) {
    // The last part of p3 is compared, so the word has to stand at the end, as in
    // "Total-Report-usedontlink".
    if (!sameName(call.p3.section(u'-', -1).trimmed(), u"usedontlink"))
        askAccount(call);
    else if (!takeLinkedAccounts(call))
        return;
    // The report is run for its own sake here and the delay it returns is dropped.
    if (!rule.fillsRows) return void(delayByReport(call));
    // The sums are limited by the detail code alone; the account isn't part of this condition.
    summarise(call, call.grid().currentRow(),
              sql("SubjectFreeCode=%s", call.value("Variable.SubjectFreeCode").trimmed()));
}

void summariseCustomers(BrowserCall& call, const SummaryRule& rule) {
    // Asking is the whole job in the picker: the code is in Variable.SubjectCode by then. In the
    // browser one answer serves all rows.
    if (!askAccount(call) || !rule.fillsRows) return;
    const QString account = call.value("Variable.SubjectCode");
    const CodedTable details("SubjectFree", "SubjectFree");
    forRows(call, [&](int row) {
        const QString detail = call.grid().GetByName(u"SubjectFreeCode", row).trimmed();
        // A detail directly under the top code is skipped and its cells stay as they were.
        if (isTopCode(details.parentOf(detail))) return;
        call.setValue("Variable.SubjectFreeCode", detail);  // the report of delays asks whose
        summarise(call, row, sql("SubjectCode=%s And SubjectFreeCode=%s", account, detail));
    });
}

// Profit

struct Profit {
    // unitDays is quantity times days, kept for a weighted average: 10 pieces at 5 days and 30 at
    // 9 days make 320, which over 40 sold is 8 days.
    Amount sum, sold, unitDays;
};

// The text in "rows" follows From and may carry its own Where, so the same pass serves one item or
// the whole table. The result is keyed by the trimmed MaterialCode.
QHash<QString, Profit> profitOfItems(const Call& call, const QString& rows) {
    const Items kinds = itemsOf(call.p2, u",");
    const KindList sales(kinds[0]), returns(kinds[1]);
    TZyQuery moves = companyQuery();
    QHash<QString, Profit> items;
    for (moves.ExecSQL(sql("Select MaterialCode,AType,SoodKala,FCount,KhabKalaTim From %c", rows)); !moves.atEnd();
         moves.next()) {
        // The first row of a code creates its entry, even if the kind of that row is in neither
        // list.
        Profit& item = items[moves.text(0).trimmed()];
        // A return lowers the sum but not the quantity or the days, which come from sales alone.
        // Sales with 100 and 50 and a return with 30 leave 120.
        if (returns.contains(moves.integer(u"AType"))) item.sum -= amountOrZero(moves.text(u"SoodKala"));
        if (!sales.contains(moves.integer(u"AType"))) continue;
        item.sum += amountOrZero(moves.text(u"SoodKala"));
        item.sold += amountOrZero(moves.text(u"FCount"));
        item.unitDays += amountOrZero(moves.text(u"FCount")) * amountOrZero(moves.text(u"KhabKalaTim"));
    }
    return items;
}

void profitOfItem(BrowserCall& call) {
    GridTable& grid = call.grid();
    const Items columns = itemsOf(call.p1, u"-"), kinds = itemsOf(call.p2, u",");
    const int row = grid.currentRow();
    // An empty condition becomes 1=1, so that the "And (...)" of the statement stays valid.
    const QString code = grid.GetByName(columns[0], row).trimmed(),
                  filter = call.p3.trimmed().isEmpty() ? QStringLiteral("1=1") : call.form.ExpandSqlText(call.p3, true);
    // An item without matching rows isn't in the hash; value() then gives a default Profit instead
    // of failing.
    const Profit profit =
        profitOfItems(call, sql("FactorInfo Where MaterialCode=%s And (%c)", code, filter)).value(code);
    grid.SetByName(columns[1], row, roundedText(profit.sum));
    // The age is worked out only if p1 names a third column; this saves the costing below.
    if (columns.size() != 3) return;
    const Amount stock = Column::byField(grid, u"Mojodi").amount(row);
    // The stock is costed as of today. Sale and return kinds are joined by a dash into one list of
    // outputs, so "5" and "6" become "5-6", and magnitude lets a stock of -4 ask for 4 pieces.
    const ItemCost cost = itemCost({.rule = fifoCosting,
                                    .item = code,
                                    .date = DateToCalendarText(QDate::currentDate()),
                                    .inputs = KindList(kinds.value(2)),
                                    .outputs = KindList(QString(kinds[0] + u'-' + kinds[1])),
                                    .count = magnitude(stock),
                                    .priceColumn = "FiTamam",
                                    .purchaseKind = "10"});
    // Averages the days of sold and unsold pieces together: 320 unit days from 40 sold, plus 10 in
    // stock at 13 days, give 450 / 50 = 9.
    grid.SetByName(columns[2], row,
                   roundedText((profit.unitDays + stock * Amount(cost.ageInDays)) / (profit.sold + stock)));
}

void storeProfits(BrowserCall& call) {
    if (!mayChange(call, Right::Edit)) return;
    const bool withAge = !itemsOf(call.p1, u"-").value(2).isEmpty();
    // Read in full before the transaction starts, which keeps the transaction down to the updates.
    const QHash<QString, Profit> items = profitOfItems(call, "FactorRow");
    TZyQuery goods = companyQuery();
    // Clearing and refilling belong together: the commit follows the last item, so the zeros below
    // aren't committed on their own.
    sqlserver::Transaction transaction(*goods.connection());
    // Items without rows in FactorRow stay at 0. M10 isn't cleared, so they keep the date of an
    // earlier run.
    goods.RunSQL("Update Material Set M8='0',M9='0'");
    for (const auto& [code, profit] : items.asKeyValueRange())
        goods.RunSQL(
            sql("Update Material Set M8=%s,M9=%s,M10=%s Where MaterialCode=%s",
                QString::number(withAge ? qint64(std::nearbyint((profit.unitDays / profit.sold).toDouble())) : 0),
                roundedText(profit.sum), session().WorkingDate, code));
    transaction.commit();
}

// Shared by three entries of the table. p1 and p3 are split at dashes, so a column, field or
// definition name with a dash in it would be cut apart.
constexpr auto summaryParameters =
    "date-total-rows-delay-profit columns; condition; total field-definition of the delay[-usedontlink]";

}  // namespace

// A name may stand here twice, once for each place; "with" then binds the same function to another
// rule.
extern const Commands codeSummaryCommands = {
    {"MathGrid", In::Browser, "target,formula[,total field], several joined by \";\"",
     "Computes whole numbers in every row", compute},
    {"DarsadGridBed", In::Browser, "field,target", "Each row's share of the field's total, in percent", sharesOfTotal},
    {"ArzTitleMaterial", In::Browser, "(unused); prefix of numbered columns",
     "One column for each currency, with the accounts' balances in it", balancesByCurrency},
    {"ExeLast", In::Browser, "code column,date column,date column[,key field]",
     "Each account's last sale and last other credit; amounts go to LastBuyM and LastSaleM", lastSaleAndPayment},
    {"ExecuteCRM", In::Browser, summaryParameters,
     "Asks for an account and sums up the invoices of Variable.SubjectFreeCode in the current row",
     with(summariseCustomer, {})},
    {"ExecuteCRM", In::Picker, summaryParameters, "Asks for an account and opens the definition",
     with(summariseCustomer, {.fillsRows = false})},
    {"ExecuteCRMGrid", In::Browser, summaryParameters, "Asks for an account and sums up each row's detail account",
     with(summariseCustomers, {})},
    {"ExecuteCRMGrid", In::Picker, "", "Asks for an account and keeps it in Variable.SubjectCode",
     with(summariseCustomers, {.fillsRows = false})},
    {"SoodExecute", In::Browser, "code-profit[-age] columns; sale kinds,return kinds[,purchase kinds]; condition",
     "The current item's profit, and how long it lies in stock", profitOfItem},
    {"SoodExecuteGird", BrowserAndPicker, "x-y[-anything for the age]; sale kinds,return kinds",
     "Stores each item's profit in M9, its days in stock in M8 and the date in M10", storeProfits},
};
