/*
 * Works out each row's income tax from a table of brackets. computeIncomeTax reads the brackets
 * once; for each row taxOf then walks them upwards, adding the full tax of those it passes, until
 * it meets the one that holds the income.
 */
#include "actions/engines/payroll/IncomeTax.h"

#include "actions/Parameters.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

struct Bracket {
    Amount from, to, percent;
    Amount taxOn(Amount part) const { return part * percent / Amount(100); }
};

std::vector<Bracket> readBrackets(const QString& table) {
    std::vector<Bracket> brackets;
    // The order matters: taxOf needs the lower brackets first to have their tax added up.
    TZyQuery query = companyRecords(
        sql("Select MinRls,MaxRls,Per From %c Where ActiveYear=%n Order By MinRls", table, session().ActiveYear));
    for (; !query.atEnd(); query.next())
        brackets.push_back({amountOrZero(query.text(u"MinRls")), amountOrZero(query.text(u"MaxRls")),
                            amountOrZero(query.text(u"Per"))});
    return brackets;
}

Amount taxOf(Amount income, const std::vector<Bracket>& brackets, const TaxRule& rule) {
    Amount below;
    for (const Bracket& bracket : brackets) {
        // Both ends belong to the bracket, so an income on a shared border counts in the lower
        // one. With 0 to 1000 at 0 and 1000 to 3000 at 10, 2500 gives 150, or with ownBracketOnly
        // 10 percent of 1499, 149.9.
        if (bracket.from <= income && income <= bracket.to) {
            if (!rule.ownBracketOnly) return below + bracket.taxOn(income - bracket.from);
            return bracket.taxOn(bracket.from.isZero() ? income
                                                       : std::max(income - bracket.from - Amount(1), Amount()));
        }
        below += bracket.taxOn(bracket.to - bracket.from);
    }
    return {};
}

}  // namespace

void computeIncomeTax(GridTable& table, int lastRow, const QString& parameters, const TaxRule& rule) {
    const Items names = itemsOf(parameters, u",");
    const Column income = Column::byName(table, names[0]), tax = Column::byName(table, names[1]);
    const std::vector<Bracket> brackets = readBrackets(names.size() == 3 ? names[2] : QStringLiteral("Tax"));
    const int decimals = numberFormat().roundSanad;
    for (int row = 1; row <= lastRow; ++row)
        tax.set(row, taxOf(income.amount(row), brackets, rule).rounded(decimals).text());
}
