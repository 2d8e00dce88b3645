// Fills a statement's template in two passes: first the rows that stand for something in the books, then the formulas
// from top to bottom. A column that the list lacks takes nothing.
#include "forms/list/commands/profit/ProfitStatement.h"

#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/StockValue.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <cmath>

namespace {

// Fills the list by walking its rows twice, with the grid itself as the working memory. In the
// first pass a row with a code and no formula goes to stock, orders or accounts. Account sums are
// read for all rows at once, at the first row that needs them, and kept in m_postings. The second
// pass evaluates the formulas through rowFormula, whose operands are read back from cells that the
// first pass and the formulas above have written. The order of the passes and of the rows
// therefore decides the result.
constexpr Phrase noLastPriceKinds{u"سيستم قيمت يابي در سود بروش آخرين خريد تنظیم نشده است",
                                  u"The kinds of document that give the last purchase price are not set",
                                  u"لم تُحدَّد أنواع المستندات التي تعطي آخر سعر شراء"};
constexpr Phrase noSuchRow{u"«%1» در فرمول «%2» شماره ردیفی از این گزارش نیست",
                           u"\"%1\" in the formula \"%2\" is not a row of this statement",
                           u"«%1» في المعادلة «%2» ليس رقم سطر في هذا التقرير"};

// The sums of one row over the accounts that its code covers. A row that matches no account is
// left with zeros.
struct Postings {
    // foreignBalance is already debit less credit, and stays zero unless showsForeignBalance()
    // holds.
    Amount debit, credit, foreignBalance;
    // Index 0 belongs to ArzMabEx1. The array bounds the rule: its number of currencies must not
    // exceed 8.
    std::array<Amount, 8> currencies;
};

// Works for one fill and keeps references to the call and the rule, so both must outlive it. The
// order of the fields matters: m_stock is initialised from m_kind, and the columns are looked up
// in m_rows, so these must stay declared first.
class Statement {
public:
    // Kind 4 overrides the chosen method with 3, but only under a rule that knows orders; under
    // other rules it costs by the chosen method.
    Statement(const Call& call, const StatementRule& rule, const StatementRequest& request)
        : m_call(call),
          m_rule(rule),
          m_period(request.period),
          m_kind(request.kind),
          m_ending(request.secondColumns ? "2" : ""),
          m_stock{request.period, rule.stock, rule.knowsOrders && m_kind == u"4" ? 3 : chosenPriceKind()} {}

    void fill() {
        // This changes the form's own filter, and it stays cleared after the fill. followMarkers
        // hands the same filter on.
        m_call.form.filter.FilterStoreCode.clear();
        for (const int row : m_rows.dataRows()) {
            const QString code = column("Code").text(row);
            // A row with both a code and a formula takes its amount from the formula alone.
            if (!code.isEmpty() && m_formula.text(row).isEmpty()) fillFromBooks(row, code);
            // Comes after the filling, because a marker may overwrite the Mondeh that was just
            // written. It also runs for rows with a formula.
            followMarkers(row, code);
        }
        // A formula that names another formula further down reads what that cell held before this
        // pass reached it.
        for (const int row : m_rows.dataRows())
            if (!m_formula.text(row).isEmpty()) fillFormula(row);
    }

private:
    Column column(const QString& name) const { return Column::byField(m_rows, name); }
    // With the second columns "Mondeh" becomes "Mondeh2".
    Column ofSet(const QString& name) const { return column(name + m_ending); }
    // The number of the set comes before the ending of the currency columns.
    Column converted(const QString& name) const { return ofSet(name + m_rule.convertedEnding); }
    // Kind 2 writes what comes from the books into a column of its own, which leaves Mondeh to its
    // formulas.
    Column balance() const { return ofSet(m_kind == u"2" ? "MohasebehFi" : "Mondeh"); }
    bool hasSides() const { return ofSet("MabBed").exists(); }
    // A net of -250 shows as -250 in kinds 1 and 3, and as 250 in the others.
    Amount shown(Amount net) const { return m_kind == u"1" || m_kind == u"3" ? net : magnitude(net); }

    void setAmount(int row, Amount amount) const {
        if (hasSides()) setSides(ofSet("MabBed"), ofSet("MabBes"), row, amount);
    }
    // Both cells take the amount without its sign, so the caller decides which side is right. Only
    // the debit column is tested; the credit column is taken to come with it.
    static void setPair(const Column& debit, const Column& credit, int row, Amount first, Amount second) {
        if (!debit.exists()) return;
        debit.set(row, roundedText(magnitude(first)));
        credit.set(row, roundedText(magnitude(second)));
    }

    // The first match wins. The marks may stand anywhere in the code, so a store can follow them.
    // Without knowsOrders the mark of open orders is read as the beginning of an account's code.
    void fillFromBooks(int row, const QString& code) {
        if (code.contains(openingStockCode)) return fillOpeningStock(row, code);
        if (m_rule.knowsOrders && code.contains(u"م س")) return fillOpenOrders(row);
        if (code.contains(closingStockCode)) return fillClosingStock(row, code);
        fillAccounts(row);
    }

    // A code whose last letter is doubled asks for whole numbers.
    void writeStock(int row, Amount value, bool whole) const {
        // Halves go to the even neighbour in the default rounding mode: 2.5 becomes 2 and 3.5
        // becomes 4. Rounding first keeps the sides and the balance equal.
        if (whole) value = Amount(std::nearbyint(value.toDouble()));
        setAmount(row, value);
        // Not passed through shown(), so a negative stock keeps its sign in every kind.
        balance().set(row, roundedText(value));
    }

    // Splits off a store only where the valuation can use one. Otherwise the whole code stays one
    // item, and the comparison with the doubled form is made on all of it.
    static Items stockAndStore(const QString& code, bool knowsStores) {
        return knowsStores ? itemsOf(code, u"-") : Items({code});
    }

    void fillOpeningStock(int row, const QString& code) const {
        const Items items = stockAndStore(code, m_stock.opensByCosting());
        writeStock(row, m_stock.opening(items.value(1)), items[0] == u"م ا ا");
    }

    void fillClosingStock(int row, const QString& code) const {
        // Warns and then goes on with the valuation. Plain purchases do not use this setting, so
        // they need no warning.
        if (!m_rule.stock.plainPurchases && ResolvePlaceholder("[LastFiii]").trimmed().isEmpty())
            ShowInfoBox(noLastPriceKinds);
        const Items items = stockAndStore(code, m_stock.closesByCosting());
        const Amount value = m_stock.closing(items.value(1));
        const bool whole = items[0] == u"م پ پ";
        // writeStock rounds its own copy, so the totals below start from the value before it was
        // made whole.
        writeStock(row, value, whole);
        if (!m_rule.writesTotals) return;
        setPair(ofSet("SummonBed"), ofSet("SummonBes"), row, value, {});
        // setPair drops the sign, so a negative stock is kept out of here, where it would read as
        // a debit.
        if (hasSides() && !whole && value >= Amount())
            setPair(converted("TarazBed"), converted("TarazBes"), row, value, {});
    }

    void fillOpenOrders(int row) const {
        TZyQuery query = companyQuery();
        // Has to run before the sum below is read from tmpsefaresh.
        query.RunSQL(sql("exec sp_sefaresh @materialCode='', @SubjectCode='', @UserID=%s", session().CurrentUserId));
        // Goes straight into Mondeh: the sides stay as they are, and kind 2 does not move it to
        // its own column.
        ofSet("Mondeh").set(row, query.ExecSQLScaler("Select Sum(Price) As SPrice From tmpsefaresh", "SPrice"));
    }

    // Asked both when reading and when writing, so the foreign fields are summed exactly when they
    // are shown.
    bool showsForeignBalance() const { return m_rule.result == FormulaResult::BalanceWithCurrency && m_kind != u"2"; }

    // Of all rows at once: a code such as "[12]" reads most lines of the year. The entries that close it would cancel
    // the result. Without foreign sums an index has all that is read.
    QHash<int, Postings> readPostings() const {
        // One list of names feeds the inner and the outer select, and the results are read back
        // under the same names.
        QStringList fields{"Bedehkar", "Bestankar"}, ofAccounts, ofRows, codes;
        if (showsForeignBalance()) fields += {"BedehkarEx", "BestankarEx"};
        for (int number = 1; number <= m_rule.currencies; ++number) fields << QStringLiteral("ArzMabEx%1").arg(number);
        for (const QString& field : fields) {
            // Inner step: one sum per account, in which closing entries count as 0.
            ofAccounts << sql("Sum(Case When AvalDoreh=%s Then 0 Else %i End) As %i", closingPeriod, field, field);
            ofRows << sql("Sum(%i) As %i", field, field);
        }
        // An empty code is left out, since "%" alone would match every account. "41" becomes "41%"
        // and takes 4101 and 4102 alike. An account that fits the codes of two rows counts in
        // both.
        for (const int row : m_rows.dataRows())
            if (const QString code = column("Code").text(row); !code.isEmpty())
                codes << sql("Select %n As Place,%u As Codes", row, QString(code + u'%'));
        QHash<int, Postings> found;
        // The server takes no more selects in a statement. They stand in front of the sums, which newer versions of
        // SQLite would else work out anew for each of them.
        for (constexpr int known = 500; !codes.isEmpty(); codes = codes.mid(known)) {
            // The join drops a row whose code fits no account with lines, so it gets no entry in
            // the result. fillAccounts relies on this to tell such a row from one whose sums are
            // zero.
            TZyQuery query = companyRecords(sql(
                "Select r.Place,%c From (%c) r Join (Select SubjectCode,%c From %i Where %c Group By SubjectCode) a "
                "On a.SubjectCode Like r.Codes Group By r.Place",
                ofRows.join(u','), codes.mid(0, known).join(u" Union All "), ofAccounts.join(u','), m_rule.lines,
                m_period.linesWithin()));
            for (; !query.atEnd(); query.next()) {
                const auto sum = [&query](const QString& field) { return amountOrZero(query.text(field)); };
                // Place is the number of the grid row. Each row stands in one batch only, so a
                // later batch does not overwrite it.
                Postings& postings = found[query.integer(u"Place")];
                postings.debit = sum("Bedehkar");
                postings.credit = sum("Bestankar");
                if (showsForeignBalance()) postings.foreignBalance = sum("BedehkarEx") - sum("BestankarEx");
                for (int index = 0; index < m_rule.currencies; ++index)
                    postings.currencies[size_t(index)] = sum(QStringLiteral("ArzMabEx%1").arg(index + 1));
            }
        }
        return found;
    }

    void fillAccounts(int row) {
        // Read once for the whole list; a marker may drop the result, and then the next row of
        // accounts reads it again.
        if (!m_postings) m_postings = readPostings();
        // value() gives zero sums for a row without an entry and does not insert one.
        const Postings postings = m_postings->value(row);
        const Amount net = postings.debit - postings.credit;
        const Amount inHomeCurrency =
            m_rule.currencies > 0 && m_postings->contains(row) ? convert(row, postings) : Amount();
        setAmount(row, net);
        if (m_rule.writesTotals) {
            if (converted("TarazBed").exists())
                setSides(converted("TarazBed"), converted("TarazBes"), row, inHomeCurrency, SideDecimals::All);
            // These two pairs are looked up without the set's ending, so both sets of columns
            // share them.
            setPair(column("GBed"), column("GBes"), row, postings.debit, postings.credit);
            setPair(column("ColBed"), column("ColBes"), row, postings.debit, postings.credit);
        }
        const bool showsConverted = m_rule.currencies > 0 && m_kind != u"2";
        // convert() must have run by now, since with currencies the balance repeats the MondehArz
        // that it writes.
        balance().set(row, showsConverted ? ofSet("MondehArz").text(row) : roundedText(shown(net)));
        if (showsForeignBalance()) addForeignBalance(row, postings);
    }

    // Amounts in currencies are stored with credit above zero; the answer has debit above zero.
    Amount convert(int row, const Postings& postings) {
        // Currencies are matched by position: the first record in this order belongs to ArzMabEx1.
        // A change of the sorting would pair amounts with wrong rates.
        TZyQuery currency = companyRecords(sql("Select * From %c Order By Sorting,ExchangeID", m_rule.rates));
        Amount sum;
        for (int number = 1; number <= m_rule.currencies; ++number, currency.next()) {
            // Rounded before it is converted, so the sum agrees with the amount that the cell
            // shows.
            const Amount amount = postings.currencies[size_t(number - 1)].rounded(numberFormat().roundNumber);
            converted(QStringLiteral("ArzMabEx%1").arg(number)).set(row, amount.text());
            // The amount is already shown at this point; it only stays out of the sum. An inactive
            // currency still uses up its record, because the loop moves both on together.
            if (currency.atEnd() || (m_rule.onlyActiveRates && !currency.boolean(u"Active"))) continue;
            const QString rateField = "ExchangeCodeNow" + m_ending;
            const Amount rate = amountOrZero(currency.text(rateField));
            converted(QStringLiteral("ArzNerkhEx%1").arg(number)).set(row, currency.text(rateField));
            if (rate.isZero() && !m_warnedOfRates)
                ShowInfoBox(phrases::rateIsMissing.text().arg(currency.text(u"ExchangeName")));
            // Kind "*" multiplies and everything else divides. A credit of 500 at the rate 4 adds
            // -2000 or -125; the subtraction turns the stored sign round.
            sum -= currency.text(u"Kind").trimmed() == u"*" ? amount * rate : amount / rate;
        }
        // Set after the loop, so the first converted row names every currency without a rate and
        // later rows stay quiet.
        m_warnedOfRates = true;
        ofSet("MondehArz").set(row, sum.text());
        return sum;
    }

    void addForeignBalance(int row, const Postings& postings) const {
        const Amount rate(CleanTextToReal(m_call.value("Variable.NerkhArz")));
        column("MondehEx").set(row, roundedText(shown(postings.foreignBalance)));
        // Works from the cells just written, so the figures add up as shown: 200 at the rate 5
        // gives 1000, and with a Mondeh of 300 MondehSum becomes 1300. Mondeh must be filled
        // before.
        column("MondehExCh").set(row, roundedText(column("MondehEx").amount(row) * rate));
        column("MondehSum").set(row, roundedText(column("Mondeh").amount(row) + column("MondehExCh").amount(row)));
    }

    void followMarkers(int row, const QString& code) {
        if (m_rule.markers == Markers::None) return;
        if (code.contains(u'A') && m_rule.markers == Markers::RecomputeAndClosing) {
            ShowObject("FrmMojodiFifo2VFiT", {}, {}, m_call.form.filter);
            // Rows filled earlier keep their amounts; rows of accounts further down read the books
            // anew.
            m_postings.reset();
        }
        if (code.contains(u'A') && m_rule.markers == Markers::OpeningAndClosing) fillFromCostLedger(row, m_period.from);
        // Applies under both kinds of markers. It writes the same cell as "A" does for the
        // opening, so in a code with both letters "B" has the last word.
        if (code.contains(u'B')) fillFromCostLedger(row, m_period.to);
    }

    // Takes the newest entry of each item up to the date and adds up quantity times cost. If an
    // item has the entries 5 and 9 by then, only 9 counts.
    void fillFromCostLedger(int row, const QString& date) const {
        TZyQuery query = companyRecords(
            sql("Select Sum(fifo2*mojodi) As sm From TmpRep Where id In "
                "(Select Max(id) From TmpRep Where FactorDate<=%s And SanadYear=%s Group By MaterialCode)",
                date, session().ActiveYear));
        ofSet("Mondeh").set(row, query.text(u"sm"));
    }

    Amount operand(int row) const {
        // In kind 2 amounts from the books and results of formulas stand in different columns, so
        // the operand's own row decides where to read.
        if (m_kind == u"2" && m_formula.text(row).isEmpty()) return balance().amount(row);
        if (m_rule.result == FormulaResult::Converted)
            return converted("TarazBed").amount(row) - converted("TarazBes").amount(row);
        return ofSet(m_rule.result == FormulaResult::Balance ? "Mondeh" : "MondehSum").amount(row);
    }

    Amount creditLessDebit() const {
        const Column debit = ofSet("MabBed"), credit = ofSet("MabBes");
        Amount sum;
        // Credit of 900 in one row and debit of 600 in another give 300, so a profit comes out
        // above zero.
        for (const int row : m_rows.dataRows())
            if (m_notSummed.text(row) != u"1") sum += credit.amount(row) - debit.amount(row);
        return sum;
    }

    void fillFormula(int row) {
        const QString formula = m_formula.text(row);
        const bool isSum = sameName(formula, u"sum"), onSides = m_kind == u"3";
        // Rows count from 1, and the highest index is one below rowCount().
        const Amount value = isSum ? creditLessDebit()
                                   : rowFormula(formula, m_rows.rowCount() - 1, [this](int of) { return operand(of); });
        // Raised before the test below, so the first sum is not marked itself and a later sum
        // takes in its sides.
        m_summed = m_summed || isSum;
        // The sides match operand(), which reads debit less credit. Zero goes to the credit side,
        // and the other cell is not touched.
        if (m_rule.result == FormulaResult::Converted)
            converted(value > Amount() ? "TarazBed" : "TarazBes").set(row, roundedText(magnitude(value)));
        else
            ofSet(m_rule.result == FormulaResult::Balance ? "Mondeh" : "MondehSum").set(row, roundedText(value));

        // In kind 3 formulas also write the sides. Without the mark, a later sum would count the
        // rows behind such a formula twice.
        if (m_rule.sumsSkipAllFormulas || (onSides && hasSides() && !m_summed)) m_notSummed.set(row, "1");
        if (m_rule.writesTotals) setPair(ofSet("SummonBed"), ofSet("SummonBes"), row, {}, value);
        if (onSides) setAmount(row, value);
        if (!onSides && hasSides()) setSides(column("ColBed"), column("ColBes"), row, value);
    }

    const Call& m_call;
    const StatementRule& m_rule;
    const StatementPeriod m_period;
    const QString m_kind, m_ending;
    const StockValuation m_stock;
    GridTable& m_rows = m_call.rows();
    const Column m_formula = column("Mohasebeh"), m_notSummed = column("NotSum");
    // Empty means not read yet, or dropped by a marker; a table without entries means that nothing
    // was found.
    std::optional<QHash<int, Postings>> m_postings;  // by row
    bool m_warnedOfRates = false, m_summed = false;
};

// Whatever is not one of the three other signs adds, which also serves the first operand.
Amount applied(QChar operation, Amount left, Amount right) {
    if (operation == u'*') return left * right;
    if (operation == u'/') return left / right;
    return operation == u'-' ? left - right : left + right;
}

}  // namespace

QString StatementPeriod::linesWithin() const {
    QString where = sql("SanadYear=%n And IsNull(NotUse,'')<>'1'", session().ActiveYear);
    if (hasStart()) where += sql(" And SanadDate>=%s", from);
    if (!to.isEmpty()) where += sql(" And SanadDate<=%s", to);
    // The brackets keep an Or inside the condition from undoing the limits on year and dates.
    return condition.isEmpty() ? where : sql("%c And (%c)", where, condition);
}

void fillStatement(const Call& call, const StatementRule& rule, const StatementRequest& request) {
    Statement(call, rule, request).fill();
}

// There is no precedence: "2+3*4" is the sum of rows 2 and 3, times row 4. An operand that is no
// number, or a row out of range, throws and ends the fill.
Amount rowFormula(const QString& formula, int lastRow, const std::function<Amount(int row)>& valueOfRow) {
    static const QRegularExpression operation("[-+*/]");
    Amount value;
    qsizetype at = 0;
    for (const QString& operand : formula.split(operation)) {
        // "3+7-" gives row 3 plus row 7. An empty first operand does not end the loop here; it
        // fails the check below as row 0.
        if (at > 0 && operand.trimmed().isEmpty()) break;
        const int row = operand.toInt();
        if (row < 1 || row > lastRow) throw ScriptError(noSuchRow.text().arg(operand, formula));
        // `at` is where the operand starts, so its sign stands one place before. In "3+7-12" the
        // operands start at 0, 2 and 4, and the signs are at 1 and 3.
        value = applied(at == 0 ? u'+' : formula[at - 1], value, valueOfRow(row));
        at += operand.size() + 1;
    }
    return value;
}
