// When each row's account was last invoiced and last credited, and a driver's commissions and loan.
#include "catalog/DocumentKinds.h"
#include "forms/list/engines/Figures.h"
#include "posting/vouchers/ClosingLines.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Finds when the account of each row last had a sale and last had another credit. Lists with
// amounts read the voucher lines in order of time and let the last one win; lists with days alone
// let the database pick the latest dates. Both ways end in a LastPostings, so the code that fills
// the columns treats them alike. Two more commands deal with drivers: one counts commission lines
// by month, the other compares balances and loans at two dates.
const QString inOrderOfTime = QStringLiteral("SanadDate, SanadNum, SanadOrder");

// Each matching line overwrites the one before, so the newest is left at the end. Lines in another
// order would leave a wrong date without any error.
struct LastPostings {
    QString invoiceDate, invoiceAmount, creditDate, creditAmount;
    bool debitsCount = false;  // debits count as credits do

    void operator()(const TZyQuery& line) {  // the lines come from the oldest to the newest
        const Amount debit = amountOrZero(line.text(u"Bedehkar")), credit = amountOrZero(line.text(u"Bestankar"));
        if (line.integer(u"AType") == saleKind) {
            invoiceDate = line.text(u"SanadDate").trimmed();
            // An invoice may stand on either side: debit 500 with credit 0 gives 500, but a credit
            // other than 0 goes first.
            invoiceAmount = (credit.isZero() ? debit : credit).text();
        } else if (!credit.isZero() || (debitsCount && !debit.isZero())) {
            creditDate = line.text(u"SanadDate").trimmed();
            // This is the credit side even when a debit line was let in; the one caller that sets
            // debitsCount reads only the date.
            creditAmount = credit.text();
        }
    }
};

// Vouchers that close the year pay nothing.
QString linesOfList(const ListCall& call) {
    // The brackets keep an Or inside the list's filter from getting round the second condition.
    return sql("(%c) And %c", conditionOrAll(call.state.SqlCommandFilter), countsInBalances());
}

RowLookUp linesOfAccounts(const ListCall& call, const QString& keyColumn, const QString& accountField) {
    return RowLookUp(
        call.memory(), Column::byField(call.memory(), keyColumn),
        {"DocumentsInfo", accountField, "SanadDate, AType, Bedehkar, Bestankar", linesOfList(call), inOrderOfTime});
}

LastPostings lastOf(RowLookUp& lines, int row) {
    LastPostings last;
    // std::ref makes forEach fill this object and not a copy. An account without lines leaves the
    // texts empty.
    lines.forEach(row, std::ref(last));
    return last;
}

// The days alone, which the database finds in one pass, whatever the accounts and the filter are.
RowLookUp lastDaysOfAccounts(const ListCall& call, const QString& keyColumn, const QString& accountField) {
    // Follows the rules of LastPostings with debitsCount off. IsNull lets lines without a kind
    // count as credits, since comparing Null would leave them out. Max works on dates as text
    // because the year comes first.
    return RowLookUp(
        call.memory(), Column::byField(call.memory(), keyColumn),
        {.table = "DocumentsInfo",
         .keyField = accountField,
         .fields = sql("Max(Case When AType=%n Then SanadDate End) As InvoiceDate, "
                       "Max(Case When IsNull(AType,0)<>%n And Bestankar<>0 Then SanadDate End) As CreditDate",
                       saleKind, saleKind),
         .condition = linesOfList(call),
         .grouped = true});
}

LastPostings lastDaysOf(RowLookUp& days, int row) {
    LastPostings last;
    // Without a record both dates stay empty, as in lastOf(). The amounts are not filled on this
    // way.
    if (const TZyQuery* found = days.first(row)) {
        last.invoiceDate = found->text(u"InvoiceDate").trimmed();
        last.creditDate = found->text(u"CreditDate").trimmed();
    }
    return last;
}

// 0 switches a limit off. The commands set one at most, and fillLastPostings() relies on that when
// it adds the two.
struct LastRule {
    int invoiceOlderThan = 0, creditOlderThan = 0;  // days; a newer one shows as "-"
};

void fillLastPostings(ListCall& call, const LastRule& rule) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column invoiced = Column::byField(rows, items[1]), credited = Column::byField(rows, items[2]);
    const Column invoiceAmount = Column::byField(rows, u"LastBuyM"), creditAmount = Column::byField(rows, u"LastSaleM");
    const QString dash = QStringLiteral("-"), accountField = items.value(3).trimmed();
    // With one limit in use the sum is that limit: 0 + 60 gives the day 60 days ago. A date equal
    // to cut still counts as newer.
    const QString cut = DateToCalendarText(QDate::currentDate().addDays(-rule.invoiceOlderThan - rule.creditOlderThan));
    // Without the LastBuyM column the list needs no amounts, and the grouped query is enough. The
    // look-up and its reader must be chosen by the same flag, as each reader expects the fields of
    // its own query.
    const bool daysOnly = !invoiceAmount.exists();
    RowLookUp lines = (daysOnly ? lastDaysOfAccounts : linesOfAccounts)(
        call, items[0], accountField.isEmpty() ? "SubjectCode" : accountField);
    forRows(rows, [&](int row) {
        const LastPostings last = (daysOnly ? lastDaysOf : lastOf)(lines, row);
        // Under the invoice limit, an account that was never invoiced keeps its row as it was; a
        // recent invoice writes its "-" and leaves the credit column alone.
        if (rule.invoiceOlderThan && last.invoiceDate.isEmpty()) return;
        if (rule.invoiceOlderThan && last.invoiceDate >= cut) return invoiced.set(row, dash);
        // An account that never had a credit stays in view, with its invoice date and "-" for the
        // credit. A recent credit turns both into "-".
        if (rule.creditOlderThan && (last.creditDate.isEmpty() || last.creditDate >= cut)) {
            invoiced.set(row, last.creditDate.isEmpty() ? last.invoiceDate : dash);
            return credited.set(row, dash);
        }
        invoiced.set(row, last.invoiceDate);
        credited.set(row, last.creditDate);
        if (daysOnly) return;
        invoiceAmount.set(row, last.invoiceAmount);
        creditAmount.set(row, last.creditAmount);
    });
}

void fillLastCreditAmounts(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    // Four columns are unpacked next, so another count ends the command with nothing written. The
    // fourth item may be blank; then no amount is written.
    if (items.size() != 4) return;
    const auto [key, invoiced, credited, amount] = fieldsOf<4>(rows, items);
    RowLookUp lines = linesOfAccounts(call, items[0], "SubjectCode");
    for (const int row : rows.dataRows()) {
        const LastPostings last = lastOf(lines, row);
        invoiced.set(row, last.invoiceDate);
        credited.set(row, last.creditDate);
        if (!items[3].trimmed().isEmpty()) amount.set(row, last.creditAmount);
    }
}

void fillLastPostingsOfDetails(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto [account, detail, secondDetail, invoiced, moved] = fieldsOf<5>(rows, commaItems(call.p1));
    // The order of these fields must match the order of the codes given to joinedKey() below, or
    // no row finds its lines.
    const QString keys = "SubjectCode,SubjectFreeCode,SubjectFree2Code";
    RecordsByKey lines(sql("Select %c, SanadDate, AType, Bedehkar, Bestankar From DocumentsInfo Where %c Order By %c",
                           keys, linesOfList(call), inOrderOfTime),
                       keys);
    for (const int row : rows.dataRows()) {
        LastPostings last;
        // Here a line other than a sale counts on either side, so a debit can set the date too.
        last.debitsCount = true;
        lines.forEach(joinedKey({account.text(row), detail.text(row), secondDetail.text(row)}), std::ref(last));
        invoiced.set(row, last.invoiceDate);
        moved.set(row, last.creditDate);
    }
}

void fillLastInvoices(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto [date, days] = fieldsOf<2>(rows, commaItems(call.p1));
    const Column code = Column::byField(rows, u"SubjectCode");
    // Asks the invoices themselves and not the voucher lines; the list's filter plays no part.
    RecordsByKey invoices(
        sql("Select SubjectCode, Max(FactorDate) As LastDate From Factor Where AType=%n Group By SubjectCode",
            saleKind),
        u"SubjectCode");
    for (const int row : rows.dataRows()) {
        const QString last = invoices.text(code.text(row), u"LastDate");
        date.set(row, last);
        days.set(row, daysSince(last));
    }
}

QString loanAccount(const QString& prefix, const QString& account) {
    // Example: prefix 103002 and account 2010457 give 1030020457. Accounts that end in the same
    // four characters lead to the same loan account.
    return prefix.trimmed() + account.right(4);
}

void countCommissions(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const auto column = [&](const QString& name) { return Column::byField(rows, name); };
    const Column latest = column("LastBuy"), total = column("CSum"), loan = column("Vam"), code = column("SubjectCode");
    std::vector<Column> months;
    for (int month = 1; month <= 12; ++month) months.push_back(column(QString::asprintf("C%02d", month)));
    // The word and the notes are brought to the same letter forms, since Arabic and Persian have
    // different characters for the same letters and contains() would miss the other spelling.
    const QString word = sqlserver::withPersianLetters(QStringLiteral("کميسيون"));
    // Newest first, so the first commission found sets LastBuy and the older ones find the cell
    // filled.
    RowLookUp lines(rows, column(items[0]),
                    {"DocumentsInfo", "SubjectCode", "DocNote, SanadDate", {}, "SanadDate Desc"});
    forRows(rows, [&](int row) {
        // An account without voucher lines keeps its row unchanged, total and loan included.
        if (!lines.first(row)) return;
        lines.forEach(row, [&](const TZyQuery& line) {
            if (!sqlserver::withPersianLetters(line.text(u"DocNote")).contains(word)) return;
            const QString date = line.text(u"SanadDate");
            if (latest.text(row).isEmpty()) latest.set(row, date);
            // Example: 1403/07/15 has 07 at position 5, so C07 goes up by one. The year is
            // ignored, so the same month of two years shares a column.
            const Column month = column(u'C' + date.mid(5, 2));
            month.set(row, QString::number(wholeNumber(month, row) + 1));
        });
        // Adds up the cells after counting, so numbers that stood in them before are included.
        // CSum is a count of lines, not an amount of money.
        qint64 count = 0;
        for (const Column& month : months) count += wholeNumber(month, row);
        total.set(row, QString::number(count));
        const TZyQuery balance = companyRecords(sql("Select Mondeh From SubjectMondeh Where SubjectCode=%s",
                                                    loanAccount(items.value(3, "103002"), code.text(row))));
        // The stored balance changes its sign: -5000 is written as 5000.
        loan.set(row, wholeText(-amountOrZero(balance.text(u"Mondeh"))));
    });
}

// The columns of the second date end in "1".
void compareLoansAtTwoDates(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column key = Column::byField(rows, items[0]);
    const QString prefix = items[3].trimmed();
    // Gets the sums of all accounts under the prefix in one query, up to and including the date,
    // so the rows need no queries of their own.
    const auto loansUpTo = [&](const QString& date) {
        return RecordsByKey(sql("Select SubjectCode, Sum(Bedehkar) As B1, Sum(Bestankar) As B2 From Documents "
                                "Where Left(SubjectCode,%n)=%s And SanadDate<=%s Group By SubjectCode",
                                prefix.size(), prefix, date),
                            u"SubjectCode");
    };
    RecordsByKey firstLoans = loansUpTo(call.form.filter.FilterDateTo),
                 secondLoans = loansUpTo(call.form.filter.FilterDate2);
    forRows(rows, [&](int row) {
        const QString account = loanAccount(prefix, key.text(row));
        // The ending picks the set of columns that is both read and written: BedRest and BesRest
        // give the balance, Vam and CSum take the results. Rounding comes before the sums, so the
        // differences below agree with the cells.
        const auto fill = [&](RecordsByKey& loans, const QString& end) {
            const auto column = [&](const char* name) { return Column::byField(rows, QString(name + end)); };
            const Amount loan = (loans.amount(account, u"B1") - loans.amount(account, u"B2")).rounded(0);
            const Amount balance = (column("BedRest").amount(row) - column("BesRest").amount(row)).rounded(0);
            column("Vam").set(row, loan.text());
            column("CSum").set(row, (balance + loan).text());
            return std::pair(balance, loan);
        };
        const auto [balance, loan] = fill(firstLoans, {});
        const auto [laterBalance, laterLoan] = fill(secondLoans, oneText);
        // Example: a balance going from 100 to 150 and a loan from 40 to 30 give T1 50, T2 -10 and
        // T3 40.
        rows.SetByField(u"T1", row, (laterBalance - balance).text());
        rows.SetByField(u"T2", row, (laterLoan - loan).text());
        rows.SetByField(u"T3", row, (laterBalance + laterLoan - balance - loan).text());
    });
}

constexpr const char* lastItems = "key column, invoice date column, credit date column[, account field]";

}  // namespace

// The commands on fillLastPostings differ in the rule bound to them; an empty rule shows the dates
// whatever their age.
extern const Commands listLastPostingCommands = {
    {"ExeLast", In::PlainLists, lastItems, "Writes the dates of each account's last invoice and last other credit",
     with(fillLastPostings, {})},
    {"ExeLast3M", In::List, lastItems,
     "Writes the dates of each account's last invoice and last other credit where the invoice is older than 90 "
     "days; a newer one shows \"-\"",
     with(fillLastPostings, {.invoiceOlderThan = 90})},
    {"ExeLast2M", In::List, lastItems,
     "Writes the dates of each account's last invoice and last other credit where the credit is older than 60 "
     "days; a newer one shows \"-\"",
     with(fillLastPostings, {.creditOlderThan = 60})},
    {"ExeLastMab", In::List, "key column, invoice date column, credit date column, credit amount column",
     "Writes the dates of each account's last invoice and last other credit, and the amount of that credit",
     fillLastCreditAmounts},
    {"ExeLastShenavar", In::List,
     "account column, detail column, second detail column, invoice date column, date column",
     "The dates of the last invoice and the last other line of an account with its details", fillLastPostingsOfDetails},
    {"LastBed", In::PlainLists, "date column, days column",
     "Writes each customer's last sales invoice and the days since", fillLastInvoices},
    {"ExeLastCode", In::List, "key column, unused, unused[, start of the loan accounts]",
     "Counts a driver's commissions by month into C01 to C12, and writes his loan", countCommissions},
    {"ExeLastCode2T", In::List, "key column, unused, unused, start of the loan accounts",
     "Compares a driver's balance and loan at the filter's two dates", compareLoansAtTwoDates},
};
