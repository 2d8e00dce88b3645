// A row below each group of invoice rows, with one total for each listed kind: "Type9", and "Takhfif9" for its
// discount. Where totals are rounded, they are so after every row, as on the invoices themselves.
#include "actions/engines/rows/FormulaColumns.h"
#include "forms/list/engines/Reading.h"

namespace {

// How the variants of the command differ. The defaults stand for the plain one: carried columns
// third, amounts fifth, a column for each further amount, rounding on.
struct InvoiceRule {
    bool amountsComeThird = false;  // amounts are the third item, carried columns the fifth; false: the other way round
    bool secondIntoFc9 = false;     // FC9 gets the second amount; false: each further amount has its own column
    bool countsInvoices = false;
    bool inCurrency = false;  // the "discount" is a rate, and Takhfif the amount at that rate
    SideDecimals decimals = SideDecimals::General;
};

// The constructor turns the script's items into columns, then insert() lets totalsOf() add up each
// run and write() fill the new row below it. The table and the rule are held by reference and must
// outlive the object.
class InvoiceTotals {
public:
    InvoiceTotals(GridTable& rows, const Items& items, const InvoiceRule& rule)
        : m_rows(rows),
          m_rule(rule),
          m_keys(joinedFields(rows, items[0])),
          m_amounts(joinedFields(rows, items[rule.amountsComeThird ? 2 : 4])),
          m_carried(listedFields(rows, items[rule.amountsComeThird ? 4 : 2])),
          m_kind(column(itemsOf(items[1], u":")[0])),
          m_kinds(itemsOf(itemsOf(items[1], u":")[1], u";").all()),
          m_discountSource(items[3].trimmed()) {
        // Price, or PriceEx in currency, is read straight from its column through m_discount. Any
        // other text is taken as a formula and worked out row by row; an empty item means that no
        // Takhfif column is written.
        if (!m_discountSource.isEmpty() && m_discountSource != (rule.inCurrency ? u"PriceEx" : u"Price"))
            m_formula.emplace(rows, m_discountSource);
    }

    void insert(const GridTable& defaults) {
        const std::vector<RowRun> runs = rowRuns(m_keys, dataRowCount(m_rows));
        std::vector<std::vector<KindTotal>> totals;
        // The runs are added up before a row is made, so no total can take in a row that was added
        // here.
        for (const RowRun run : runs) totals.push_back(totalsOf(run));
        NewRows added(m_rows, defaults);
        for (size_t at = 0; at < runs.size(); ++at) write(runs[at], totals[at], added.before(runs[at].last + 1));
        added.place();
    }

private:
    struct KindTotal {
        std::vector<Amount> amounts;
        Amount discount;
    };

    Column column(const QString& name) const { return Column::byField(m_rows, name); }
    bool oneKey() const { return m_keys.size() == 1; }
    QString text(Amount amount) const { return amountText(amount, m_rule.decimals); }
    // Rounding at each step can differ from rounding once at the end, so the number and order of
    // the additions matter.
    void add(Amount& total, Amount more) const {
        total = m_rule.decimals == SideDecimals::All ? total + more : roundedResult(total + more, /*whole*/ false);
    }

    // In currency with one key the rate isn't added up but replaced, so the last row of the kind
    // decides: 10 and then 12 leave 12. A formula takes precedence, and its results are summed
    // even in currency.
    void addDiscount(Amount& total, int row) const {
        if (m_formula)
            add(total, m_formula->EvalGridRowExpression(row));
        else if (m_rule.inCurrency && oneKey())
            total = m_rate.amount(row);
        else
            add(total, m_discount.amount(row));
    }

    // The result has one entry for each listed kind, in the order of the list; rows of other kinds
    // are passed over. If a kind is listed twice, indexOf finds its first entry and the second
    // stays zero.
    std::vector<KindTotal> totalsOf(RowRun run) const {
        std::vector<KindTotal> totals(size_t(m_kinds.size()), {std::vector<Amount>(m_amounts.size()), {}});
        for (int row = run.first; row <= run.last; ++row) {
            const qsizetype kind = m_kinds.indexOf(m_kind.text(row));
            if (kind < 0) continue;
            KindTotal& total = totals[size_t(kind)];
            for (size_t at = 0; at < m_amounts.size(); ++at) add(total.amounts[at], m_amounts[at].amount(row));
            if (!m_discountSource.isEmpty()) addDiscount(total.discount, row);
        }
        return totals;
    }

    // Under two keys only the second amount is totalled, and only for the kind that is listed last.
    Amount furtherAmount(const std::vector<KindTotal>& totals, size_t at) const {
        if (!oneKey()) return at == 1 ? totals.back().amounts[at] : Amount();
        Amount sum;
        for (const KindTotal& total : totals) sum += total.amounts[at];
        // With one key FC9 is given zero; it receives an amount under two keys, from the branch
        // above.
        return m_rule.secondIntoFc9 ? Amount() : sum;
    }

    // Rows numbered 12, 7 and 9 give a count of 3 and the range "7 - 12". Rows are counted, not
    // distinct numbers, so two rows with one number count twice. Without such rows the count is 0
    // and the range reads "9999 - 0".
    void writeInvoiceRange(RowRun run, int total) const {
        static const QStringList invoiceKinds{"9", "59", "69", "669"};
        const Column kind = column("AType"), number = column("FactorNum");
        std::vector<qint64> numbers;
        for (int row = run.first; row <= run.last; ++row)
            if (invoiceKinds.contains(kind.text(row))) numbers.push_back(wholeNumber(number, row));
        std::ranges::sort(numbers);
        column("TedadFactor").set(total, QString::number(numbers.size()));
        column("AzTa").set(total, numbers.empty() ? QStringLiteral("9999 - 0")
                                                  : QStringLiteral("%1 - %2").arg(numbers.front()).arg(numbers.back()));
    }

    void write(RowRun run, const std::vector<KindTotal>& totals, int row) const {
        copyCells(m_keys, run.first, row);
        for (qsizetype at = m_kinds.size() - 1; at >= 0; --at) {  // a kind that is listed twice has its first total
            const auto& [amounts, discount] = totals[size_t(at)];
            column("Type" + m_kinds[at]).set(row, text(amounts[0]));
            // In currency the discount holds the rate: an amount of 30 at a rate of 50 gives a
            // Takhfif of 1500.
            if (!m_discountSource.isEmpty())
                column("Takhfif" + m_kinds[at]).set(row, text(m_rule.inCurrency ? amounts[0] * discount : discount));
        }
        if (m_rule.inCurrency) m_rate.set(row, totals.back().discount.text());
        // Ends after the second amount when that goes to FC9; with a single amount the body
        // doesn't run.
        for (size_t at = 1; at < m_amounts.size() && (at == 1 || !m_rule.secondIntoFc9); ++at)
            (m_rule.secondIntoFc9 ? column("FC9") : m_amounts[at]).set(row, text(furtherAmount(totals, at)));
        if (m_rule.countsInvoices && oneKey()) writeInvoiceRange(run, row);
        // Copied after the totals, so a column named in both roles ends with the value of the
        // run's first row.
        copyCells(m_carried, run.first, row);
        m_tag.set(row, oneText);
    }

    GridTable& m_rows;
    const InvoiceRule& m_rule;
    const std::vector<Column> m_keys, m_amounts, m_carried;
    const Column m_kind;
    const QStringList m_kinds;
    const QString m_discountSource;
    // Members are initialised in the order of declaration: column() needs m_rows, and m_discount
    // needs m_discountSource, so both must stay above this line.
    const Column m_discount = column(m_discountSource), m_rate = column("FiEx"), m_tag = column("Tag");
    std::optional<RowFormula> m_formula;
};

void addInvoiceTotals(ListCall& call, const InvoiceRule& rule) {
    InvoiceTotals(call.memory(), commaItems(call.p1), rule).insert(call.grid());
}

constexpr const char* invoiceItems =
    "key[-key], column:kinds, columns to carry, Price or a formula for the discount, amount[-further amounts]";

}  // namespace

extern const Commands listInvoiceTotalCommands = {
    {"FactorAll", In::List, invoiceItems, "Puts a row with amount and discount of each kind below each run",
     with(addInvoiceTotals, {})},
    {"FactorAll", In::List2, invoiceItems,
     "Puts a row with amount and discount of each kind below each run; the second amount goes to FC9",
     with(addInvoiceTotals, {.secondIntoFc9 = true})},
    {"FactorAll", In::TabbedList, "key, column:kinds, amount, formula for the discount, columns to carry",
     "Puts a row with amount and discount of each kind, not rounded, below each run",
     with(addInvoiceTotals, {.amountsComeThird = true, .decimals = SideDecimals::All})},
    {"FactorAllAzTa", In::List, invoiceItems,
     "Puts a row with amount and discount of each kind, and the number of sales with their first and last number, "
     "below each run",
     with(addInvoiceTotals, {.countsInvoices = true})},
    {"FactorAllEx", In::List, "key[-key], column:kinds, columns to carry, PriceEx or a formula for the rate, amount",
     "Puts a row with amount and Takhfif, the amount at the rate in FiEx, of each kind below each run",
     with(addInvoiceTotals, {.inCurrency = true})},
};
