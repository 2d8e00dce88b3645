// Balances of accounts and stock of goods: worked out again in the table, or for the rows on show.
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "forms/accounts/codes/BalanceColumns.h"
#include "posting/Balances.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

void showSides(Call& call, const BalanceRule& rule) {
    showBalanceSides(call.grid(), rule);
}

// Quantities by item and group. An item's sum also counts for each beginning of its code, and so for all groups above.
QHash<QString, Amount> quantitiesWhere(const QString& condition) {
    // With 5 of item 1101 and 3 of item 1102, the sums are 5 for "1101", 3 for "1102", and 8 for
    // each of "110", "11" and "1". Beginnings that are no code of a group get an entry too, which
    // does no harm as sums are looked up by real codes.
    QHash<QString, Amount> sums;
    TZyQuery rows = companyRecords(
        sql("Select MaterialCode,Sum(FCount) From FactorRow Where (%c) Group By MaterialCode", condition));
    for (; !rows.atEnd(); rows.next()) {
        const Amount sum = amountOrZero(rows.text(1));
        for (QString code = rows.text(0).trimmed(); !code.isEmpty(); code.chop(1)) sums[code] += sum;
    }
    return sums;
}

// The codes whose last movement, of themselves or of what lies below them, is of one of the kinds "-14-11-".
QSet<QString> lastMovedBy(const QString& kinds) {
    // The inner select finds the last date of each item. Several movements may share it, and then
    // the order by FacCode decides which comes last.
    TZyQuery rows = companyRecords(
        QStringLiteral("Select r.MaterialCode,r.AType From FactorRow r Inner Join "
                       "(Select MaterialCode,Max(FactorDate) As LastDate From FactorRow Group By MaterialCode) l "
                       "On l.MaterialCode=r.MaterialCode And l.LastDate=r.FactorDate Order By r.FactorDate,r.FacCode"));
    QSet<QString> codes;
    for (; !rows.atEnd(); rows.next()) {
        // The dashes on both sides make the kinds whole: "-1-" isn't found in "-14-11-".
        const bool counts = kinds.contains(u'-' + rows.text(1).trimmed() + u'-');
        // Rows come from the oldest to the newest, and each overrules the earlier ones for its
        // code and all beginnings of it. If 1101 last moved by a wanted kind and 1102 later by
        // another, 1101 stays in the set while "110", "11" and "1" leave it.
        for (QString code = rows.text(0).trimmed(); !code.isEmpty(); code.chop(1))
            counts ? void(codes.insert(code)) : void(codes.remove(code));
    }
    return codes;
}

void storeStock(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    // The sums are complete before the first update. An item without movements isn't in them and
    // counts as zero, so its stock is stored as 0 and not left at an old figure.
    const QHash<QString, Amount> in = quantitiesWhere(call.p1), out = quantitiesWhere(call.p2);
    const QSet<QString> marked = lastMovedBy(call.p3);
    // Two queries, because one is still being read while the other writes.
    TZyQuery goods = companyQuery(), writer = companyQuery();
    const WaitBoxGuard waiting(goods.ExecSQL(QStringLiteral("Select MaterialCode,Nsub From Material")));
    // The updates of all goods take effect together at the commit, so that a run that breaks off
    // doesn't leave new figures beside old ones.
    sqlserver::Transaction transaction(DmHesab().connection());
    for (; !goods.atEnd(); goods.next()) {
        StepWaitBox(goods.recNo());
        const QString code = goods.text(0).trimmed();
        // The set also holds beginnings of codes, hence the test of Nsub: a row where it isn't 0
        // is stored as not marked.
        const bool mark = goods.integer(u"Nsub") == 0 && marked.contains(code);
        writer.RunSQL(sql("Update Material Set MaterialCount=%n,M20=%s Where MaterialCode=%s",
                          (in.value(code) - out.value(code)).text(), mark ? "True" : "False", code));
    }
    transaction.commit();
}

// Marks rows of the grid, with no test of Nsub, so a group can get its * as well. It stops at the
// first row without a code, and rows that don't count are emptied, which removes the marks of an
// earlier run.
void markLastMovements(Call& call) {
    const QSet<QString> marked = lastMovedBy(call.p3);
    const Column code = Column::byName(call.grid(), u"MaterialCode"), mark = Column::byName(call.grid(), u"M20");
    for (int row = 1; row < call.grid().rowCount() && !code.text(row).isEmpty(); ++row)
        mark.set(row, marked.contains(code.text(row)) ? QStringLiteral("*") : QString());
}

}  // namespace

extern const Commands codeFigureCommands = {
    {"Berooz", BrowserAndPicker, "", "Stores the balance of every account; the grid stays as it is",
     [](Call&) { berooz(); }},
    {"BeroozKala", BrowserAndPicker, "", "Stores the stock of every item; the grid stays as it is",
     [](Call&) { beroozKala(); }},
    {"BeroozP", In::Browser, "", "Shows the signed balances of the rows as debit or credit, in every currency",
     with(showSides, {})},
    {"RefreshMondeh", In::Browser, "", "Shows the signed balances of the rows as debit or credit, in every currency",
     with(showSides, {})},
    {"BeroozPAfg", In::Browser, "",
     "Shows the signed balances as debit or credit in the foreign currencies alone, where the grid has them",
     with(showSides, {.currenciesFirst = true})},
    {"RefreshMondehKala", In::Browser, "condition of incoming rows; of outgoing rows; -kinds-",
     "Stores the stock of all goods and groups, and in M20 whether an item's last movement is of those kinds",
     storeStock},
    {"RefreshMondehKalaGrid", In::Browser, "(unused); (unused); -kinds-",
     "Marks the rows on show whose last movement is of those kinds with * in M20", markLastMovements},
};
