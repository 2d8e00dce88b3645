// Balances of the rows' accounts, also as the next year takes them over, and the state of their cheques. The voucher
// lines are summed once for all rows.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

enum class Years { BeforeNew, AllButNew, Active };

struct AccountRule {
    Years years = Years::AllButNew;
    bool withCurrency = false;  // balances also go into the two columns whose names end in "Ex"
    SideDecimals decimals = SideDecimals::General;
};

QString yearCondition(Years years) {
    if (years == Years::Active) return sql("SanadYear=%n", session().ActiveYear);
    const QString year = session().NewYearValue.trimmed();
    if (year.isEmpty()) throw ScriptError(phrases::noNewYear);
    return years == Years::BeforeNew ? sql("SanadYear<%n", year) : sql("SanadYear<>%n", year);
}

QString keyOf(const QString& code, const QString& detail = {}) {
    return code.trimmed().toLower() + u'\t' + detail.trimmed().toLower();
}

struct Nets {
    Amount home, foreign;
};

QHash<QString, Nets> netsOfAccounts(const QString& lines, const QString& condition, bool byDetail) {
    const QString keys = byDetail ? "SubjectCode, SubjectFreeCode" : "SubjectCode";
    TZyQuery sums = companyRecords(
        sql("Select Sum(Bedehkar), Sum(Bestankar), Sum(BedehkarEx), Sum(BestankarEx), %c From %i Where %c "
            "Group By %c",
            keys, lines, condition, keys));
    QHash<QString, Nets> nets;
    for (; !sums.atEnd(); sums.next()) {
        Nets& net = nets[keyOf(sums.text(4), byDetail ? sums.text(5) : QString())];
        net.home += amountOrZero(sums.text(0)) - amountOrZero(sums.text(1));
        net.foreign += amountOrZero(sums.text(2)) - amountOrZero(sums.text(3));
    }
    return nets;
}

QSet<QString> parentAccounts() {
    TZyQuery query = companyQuery();
    QSet<QString> parents;
    for (const QString& code : query.ExecSQL("Select Distinct ParentCode From Subject", "ParentCode"))
        parents.insert(keyOf(code));
    return parents;
}

void fillAccountBalances(ListCall& call, const AccountRule& rule) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const auto column = [&](int item, const char* end = "") {
        return Column::byField(grid, QString(items[item].trimmed() + end));
    };
    const Column code = column(0), debit = column(1), credit = column(2);
    const Column foreignDebit = column(1, "Ex"), foreignCredit = column(2, "Ex");
    const bool passesOver = items.size() == 4;
    const Column passOver = passesOver ? column(3) : code;
    const QString store = items.size() == 5 ? call.value(items[4].trimmed()).trimmed() : QString();

    QString condition = yearCondition(rule.years);
    if (!store.isEmpty()) condition += sql(" And AnbarColCode=%s", store);
    const QHash<QString, Nets> nets = netsOfAccounts(store.isEmpty() ? "Documents" : "DocumentsInfo", condition, false);
    const QSet<QString> parents = parentAccounts();
    const BulkWrite writing(grid);
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row) {
        const QString key = keyOf(code.text(row));
        const bool counts = !parents.contains(key) && (!passesOver || passOver.text(row).isEmpty());
        const Nets net = counts ? nets.value(key) : Nets();
        setSides(debit, credit, row, net.home, rule.decimals);
        if (counts && rule.withCurrency) setSides(foreignDebit, foreignCredit, row, net.foreign);
    }
}

void fillDetailBalances(ListCall& call) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byField(grid, items[item]); };
    const Column detail = column(0), code = column(1), debit = column(2), credit = column(3);
    const QHash<QString, Nets> nets = netsOfAccounts("Documents", yearCondition(Years::AllButNew), true);
    const BulkWrite writing(grid);
    for (int row = 1, last = dataRowCount(grid); row <= last; ++row)
        setSides(debit, credit, row, nets.value(keyOf(code.text(row), detail.text(row))).home);
}

struct Payments {
    Amount cash, cheques, cleared, overdue, pending;
};
using ChequeSum = Amount Payments::*;

// By cheque number: the sum that its last movement puts it in. Lines without a number aren't one cheque.
QHash<QString, ChequeSum> chequeStates() {
    TZyQuery line = companyRecords(
        sql("Select F8, F10, ATypeText From Documents Where F8 In "
            "(Select F8 From Documents Where AType=%n And F8<>'') Order By SanadDate, SanadNum, SanadOrder",
            issuedChequeKind));
    const QString today = placeholderNamed(u"Date");
    QHash<QString, ChequeSum> states;
    for (; !line.atEnd(); line.next()) {
        const QString state = line.text(2).trimmed().remove(u'ـ');  // words are stored stretched, too
        const bool overdue = state == u"صدور" && line.text(1).trimmed() <= today;
        states.insert(keyOf(line.text(0)), state == u"پاس شد" ? &Payments::cleared
                                           : overdue          ? &Payments::overdue
                                                              : &Payments::pending);
    }
    return states;
}

QHash<QString, Payments> paymentsToAccounts() {
    QHash<QString, Payments> payments;
    TZyQuery line = companyRecords(
        sql("Select SubjectCode, Sum(Bedehkar) From Documents Where AType Is Null Or AType<>%n Group By SubjectCode",
            issuedChequeKind));
    for (; !line.atEnd(); line.next()) payments[keyOf(line.text(0))].cash += amountOrZero(line.text(1));

    const QHash<QString, ChequeSum> states = chequeStates();
    line.ExecSQL(sql("Select SubjectCode, Bedehkar, Bestankar, F8 From Documents Where AType=%n", issuedChequeKind));
    for (; !line.atEnd(); line.next()) {
        Payments& paid = payments[keyOf(line.text(0))];
        paid.cheques += amountOrZero(line.text(1));
        paid.*states.value(keyOf(line.text(3)), &Payments::pending) +=
            amountOrZero(line.text(1)) + amountOrZero(line.text(2));
    }
    return payments;
}

void fillChequePositions(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const Column code = column(u"SubjectCode"), credit = column(u"Bestankar"), stillOwed = column(u"MHV");
    const std::pair<Column, ChequeSum> sums[] = {{column(u"PN"), &Payments::cash},
                                                 {column(u"CP"), &Payments::cheques},
                                                 {column(u"CPS"), &Payments::cleared},
                                                 {column(u"CM"), &Payments::overdue},
                                                 {column(u"CS"), &Payments::pending}};
    const QHash<QString, Payments> payments = paymentsToAccounts();
    for (const int row : rows.dataRows()) {
        const Payments paid = payments.value(keyOf(code.text(row)));
        for (const auto& [target, sum] : sums) target.set(row, (paid.*sum).text());
        stillOwed.set(row, (credit.amount(row) - paid.cash - paid.cleared).text());
    }
}

constexpr const char* accountColumns =
    "account column, debit column, credit column[, column that passes a row over][, value with the store]";

}  // namespace

extern const Commands listAccountBalanceCommands = {
    {"SubjectMondeh", In::List, accountColumns, "Writes each account's balance of the years before the new one",
     with(fillAccountBalances, {.years = Years::BeforeNew})},
    {"SubjectMondeh", In::List2, accountColumns, "Writes each account's balance of all years but the new one",
     with(fillAccountBalances, {})},
    {"SubjectMondeh", In::TabbedList, accountColumns, "Writes each account's balance of the active year, not rounded",
     with(fillAccountBalances, {.years = Years::Active, .decimals = SideDecimals::All})},
    {"SubjectMondehArz", In::List, accountColumns,
     "Writes each account's balance of all years but the new one, also in its currency",
     with(fillAccountBalances, {.withCurrency = true})},
    {"SubjectMondehShenavar", In::PlainLists, "detail column, account column, debit column, credit column",
     "Writes the balance of each account and detail account of all years but the new one", fillDetailBalances},
    {"RealMandeh", In::List, "",
     "Writes what each account was paid: PN in cash, CP by cheque, CPS cleared, CM overdue, CS pending; MHV is left",
     fillChequePositions},
};
