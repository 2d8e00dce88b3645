// Short lists that are made of sums and not loaded: invoices in five lines, balances by currency, quantities by kind,
// the till's day.
#include "forms/list/engines/Figures.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Builds short lists from sums that the database or the code adds up, rather than from loaded
// rows. Three handlers write straight into the grid; appendDayOfTill adds rows to the memory table
// instead, whose loaded rows it totals first. The period comes from the form's filter or the
// working date, and the rules let two kinds of list share a handler while they differ in source,
// dates or year. Where RDataBreak is set, a report's page keeps these rows and isn't filled from
// the memory table.
struct InvoiceSummaryRule {
    const char* secondSource = "FactorInfoGha";
    QString FilterAnswer::* from = &FilterAnswer::FilterDateFrom;
    QString FilterAnswer::* to = &FilterAnswer::FilterDateTo;
};

void summariseInvoices(ListCall& call, const InvoiceSummaryRule& rule) {
    // The order of the lines is the order of the rows in the grid; captions and sums are both
    // indexed by it.
    enum Line { Charged, Plain, SecondCharged, SecondPlain, Marked, lineCount };
    const Items items = commaItems(call.p1);
    // Follows the lines and not the parameter: the second caption given, item 7, belongs to
    // Marked, the last line.
    const QStringList captions{items[6], items[8], items[9], items[10], items[7]};
    // The order P, M, A must match "P-M-A" below, because sums and target columns are paired by
    // position.
    const QStringList fields{items[5].trimmed(), items[2].trimmed(), items[3].trimmed()};
    const QString adding = items[11].trimmed(), subtracting = items[12].trimmed();
    const QString from = (call.form.filter.*rule.from).trimmed();
    // Without a start date the end date is ignored as well, and the invoices of all dates count.
    const QString period = from.isEmpty() ? QStringLiteral("1=1")
                                          : sql("FactorDate>=%s And FactorDate<=%s", from, call.form.filter.*rule.to);
    std::array<std::array<Amount, 3>, lineCount> sums;
    const auto add = [&](Line line, const TZyQuery& record, int sign) {
        for (int at = 0; at < 3; ++at) sums[line][size_t(at)] += amountOrZero(record.text(fields[at])) * Amount(sign);
    };
    // An invoice is charged when its M and A fields together aren't zero; P plays no part in it.
    const auto isCharged = [&](const TZyQuery& record) {
        return !(amountOrZero(record.text(fields[1])) + amountOrZero(record.text(fields[2]))).isZero();
    };
    const auto invoices = [&](const char* source, const QString& condition) {
        return companyRecords(sql("Select * From %c Where %c And (%c)", source, period, condition));
    };
    for (TZyQuery record = invoices("Factor", items[0]); !record.atEnd(); record.next()) {
        const QString kind = record.text(u"AType").trimmed();
        // The marker goes before the kind: a marked invoice is added to its own line with a plus
        // sign, whatever its kind. Of the others, one of the subtracting kind with 100 in P lowers
        // its line by 100, and a kind that is neither is left out.
        if (!record.text(items[4].trimmed()).trimmed().isEmpty())
            add(Marked, record, 1);
        else if (kind == adding || kind == subtracting)
            add(isCharged(record) ? Charged : Plain, record, kind == adding ? 1 : -1);
    }
    // Records of the second source are all added; neither kind nor marker is looked at.
    for (TZyQuery record = invoices(rule.secondSource, items[1]); !record.atEnd(); record.next())
        add(isCharged(record) ? SecondCharged : SecondPlain, record, 1);

    GridTable& grid = call.grid();
    const BulkWrite writing(grid);
    const std::vector<Column> targets = joinedFields(grid, "P-M-A");
    call.state.RDataBreak = true;
    // One more than the lines, since row 0 holds no data: five lines need a rowCount of 6.
    grid.setRowCount(lineCount + 1);
    for (int line = 0; line < lineCount; ++line) {
        grid.SetByField(u"S", line + 1, captions[line]);
        for (size_t at = 0; at < targets.size(); ++at) targets[at].set(line + 1, sums[size_t(line)][at].text());
    }
}

struct CurrencyListRule {
    bool ofActiveYear = false;
    bool goesOnInGrid = false;  // the following steps work on the rows on show
};

void listCurrencyBalances(ListCall& call, const CurrencyListRule& rule) {
    GridTable& grid = call.grid();
    const auto [code, name, currency, debit, credit] =
        fieldsOf<5>(grid, Items({"SubjectCode", "SubjectName", "ExchangeName", "BedehkarEx", "BestankarEx"}));
    // Only one of the two commands sets this, as its steps go on with the grid's own rows.
    if (rule.goesOnInGrid) call.state.RDataBreak = true;
    // IsNull puts lines without a currency and lines with an empty one into the same group. Max
    // picks one name per account, so that different spellings don't split its balance. The
    // condition is the one that runPage stored for the page.
    TZyQuery sums = companyRecords(
        sql("Select SubjectCode, IsNull(ExchangeName,'') As Currency, Max(SubjectName) As Name, Sum(BedehkarEx) As B1, "
            "Sum(BestankarEx) As B2 From DocumentsInfo Where (%c) And %c "
            "Group By SubjectCode, IsNull(ExchangeName,'') Order By 1, 2",
            conditionOrAll(call.state.SqlCommandFilter), rule.ofActiveYear ? inActiveYear() : QStringLiteral("1=1")));
    const BulkWrite writing(grid);
    growTo(grid, sums.recordCount());
    for (int row = 1; !sums.atEnd(); sums.next(), ++row) {
        const Amount balance = amountOrZero(sums.text(u"B1")) - amountOrZero(sums.text(u"B2"));
        code.set(row, sums.text(u"SubjectCode"));
        name.set(row, sums.text(u"Name"));
        currency.set(row, sums.text(u"Currency"));
        // A balance shows on one side only. 120 against 200 gives -80: the debit stays empty and
        // the credit shows 80. A balance of zero counts as debit.
        debit.set(row, balance < Amount() ? QString() : balance.text());
        credit.set(row, balance < Amount() ? (-balance).text() : QString());
    }
}

void listQuantitiesByKind(ListCall& call) {
    const Items items = commaItems(call.p1), kinds = itemsOf(items[0], u"-"), captions = itemsOf(items[1], u"-");
    FilterAnswer& filter = call.form.filter;
    // The open ends are written into the filter itself, so whatever reads its dates later finds
    // these limits and not an empty text. The end is filled even if only the start was given.
    if (filter.FilterDateTo.trimmed().isEmpty()) filter.FilterDateTo = "9999/12/31";
    if (filter.FilterDateFrom.trimmed().isEmpty()) filter.FilterDateFrom = "1000/01/01";
    TZyQuery sums = companyRecords(sql(
        "Select AType, Sum(FCount) As Total From %c Where (%c) And FactorDate>=%s And FactorDate<=%s Group By AType",
        call.form.TableName, items[2], filter.FilterDateFrom, filter.FilterDateTo));
    QHash<qint64, Amount> totals;
    // Kinds are compared as numbers, so " 2" in the parameter finds kind 2; groups that read as
    // the same number are added together.
    for (; !sums.atEnd(); sums.next()) totals[sums.integer(u"AType")] += amountOrZero(sums.text(u"Total"));

    GridTable& grid = call.grid();
    emptyGrid(grid);
    const BulkWrite writing(grid);
    growTo(grid, int(kinds.size()));
    for (int at = 0; at < kinds.size(); ++at) {
        grid.SetByField(u"Text", at + 1, captions[at]);
        // take() gives a zero amount for a kind without records, so each kind asked for still gets
        // its row. It also removes the total: a kind named twice shows it in the first row only.
        grid.SetByField(u"FCount", at + 1, totals.take(CleanTextToInt64(kinds[at])).text());
    }
}

void appendDayOfTill(ListCall& call) {
    static constexpr Phrase total{u"جمع کل", u"Total", u"المجموع"},
        cash{u"موجودی صندوق", u"Cash in the till", u"رصيد الصندوق"},
        tax{u"مجموع ارزش افزوده", u"Total VAT", u"مجموع القيمة المضافة"},
        charges{u"مجموع هزینه", u"Total charges", u"مجموع المصاريف"},
        discount{u"مجموع تخفیف", u"Total discount", u"مجموع الخصم"};
    TRamTable& rows = call.memory();
    const Column amount = Column::byField(rows, u"PP");
    // Each figure gets a row of its own with NotSum filled, which keeps it out of the column's
    // totals; PP would otherwise count the sales twice.
    const auto append = [&](const Phrase& caption, const QString& figure) {
        const int row = appendMemoryRow(call);
        amount.set(row, figure);
        rows.SetByField(u"MaterialName", row, caption.text());
        rows.SetByField(u"NotSum", row, oneText);
    };
    const QString day = session().WorkingDate;
    const TZyQuery till = companyRecords(
        sql("Select Sum(Bedehkar) As B1, Sum(Bestankar) As B2 From Documents Where SanadDate=%s And SubjectCode=%s",
            day, call.value("[Sandogh]").trimmed()));
    const TZyQuery invoices =
        companyRecords(sql("Select Sum(SumArzesh), Sum(Hazineh), Sum(Takhfif) From Factor Where FactorDate=%s", day));
    // Summed before any row is appended, as the figures below go into the same column.
    const Amount sold = sumOfRun(amount, {1, dataRowCount(rows)});
    // Appended and left unfilled, as a gap between the loaded rows and the total; the same is done
    // before the cash.
    appendMemoryRow(call);
    append(total, sold.text());
    appendMemoryRow(call);
    // A day without voucher lines has no sums, and amountOrZero turns both into zero.
    append(cash, (amountOrZero(till.text(u"B1")) - amountOrZero(till.text(u"B2"))).text());
    // Captions and fields are paired by position, so this order must follow the Select above:
    // SumArzesh, Hazineh, Takhfif.
    for (int field = 0; const Phrase* caption : {&tax, &charges, &discount}) append(*caption, invoices.text(field++));
}

// The handler reads these by position: the five captions take items 6 to 10, and the two kinds 11
// and 12.
constexpr const char* invoiceItems =
    "condition, second condition, field M, field A, marker field, field P, five captions, kind that adds, "
    "kind that subtracts";

}  // namespace

extern const Commands listSummaryListCommands = {
    {"FillGridGh", In::List, invoiceItems, "Sums the period's invoices in five lines", with(summariseInvoices, {})},
    {"FillGridGh", In::List2, invoiceItems, "Sums the invoices between the filter's two dates in five lines",
     with(summariseInvoices,
          {.secondSource = "FactorInfo", .from = &FilterAnswer::FilterDate1, .to = &FilterAnswer::FilterDate2})},
    {"FillGridAfg", In::List, "", "Lists each account's balance in each currency",
     with(listCurrencyBalances, {.goesOnInGrid = true})},
    {"FillGridAfg", In::List2, "", "Lists each account's balance of the year in each currency",
     with(listCurrencyBalances, {.ofActiveYear = true})},
    {"SahamSum", In::List, "kind-kind, caption-caption, condition", "Lists the period's quantity of each kind",
     listQuantitiesByKind},
    {"SandooghHT", In::List, "", "Adds the total of PP and the day's cash, VAT, charges and discount", appendDayOfTill},
};
