// The trial balance and a long ledger in a book of a million lines, against the least that the database must do.
#include "Lists.h"
#include "catalog/OwnQueries.h"

#include "forms/frame/FormFrame.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Amount.h"

namespace {

// Opens lists on the large book and sets the time until they are there against a plain query, run
// in the same rounds so that both meet the machine in the same state. Each measurement hands a
// check to the timing functions at the end, and these stop the watch before they call it. A list
// with a wrong total or wrong lines fails instead of passing for a quick one. The timing functions
// stand outside the unnamed namespace, as other benchmarks call them too.
const int rounds = scaled(5);

// Gives the number of rows that the statement returned; `longLedger` compares it with the lines on
// show.
int read(const QString& statement) {
    return companyQuery().ExecSQL(statement);
}

double slowestTrialBalance() {
    Office office(largeBook);
    // One total serves for all four levels: however finely the accounts are split, their sum must
    // stay the same.
    const auto turnover = Amount::parse(office.value("Select Sum(Bedehkar) From Documents"));
    const RowCheck isWhole = [&](GridTable& rows) {
        require(Amount::parseGrouped(rows.ColumnByField(u"SumBed")->FooterResult) == turnover, "a wrong trial balance");
    };
    Stopwatch bare;
    std::array<Stopwatch, 4> levels;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        for (size_t level = 0; level < levels.size(); ++level)
            timeList(
                levels[level], [&] { ShowObject("TrialBalance", "TableName", QString::number(level)); }, {}, isWhole);
    }
    double slowest = 0;
    for (size_t level = 0; level < levels.size(); ++level)
        slowest = std::max(slowest, compared("trial balance, level " + std::to_string(level), levels[level], bare));
    return slowest;
}

QString storedColumns(const GridTable& rows) {
    QStringList names;
    // Column 0 is passed over, and so are columns of another kind than `fkData`: the names go into
    // a Select from AccLine, which must know them all.
    for (int index = 1; index < rows.columnCount(); ++index)
        if (rows.column(index).FieldKind == fkData) names << rows.column(index).FieldName;
    return names.join(u',');
}

double longLedger() {
    Office office(largeBook);
    // Sorted by their count, the first is the shortest of the accounts that are long enough.
    const QString account = office.value(
        sql("Select Top 1 SubjectCode From Documents Group By SubjectCode Having Count(*)>=%n Order By Count(*)",
            scaled(150'000)));
    Stopwatch ledger, bare;
    int lines = 0;
    for (int round = 0; round < rounds; ++round) {
        QString columns;
        // The check fills `columns` and `lines`, so the ledger has to come before the bare query,
        // which needs both.
        timeLedger(ledger, account, [&](GridTable& rows) {
            columns = storedColumns(rows);
            lines = rows.rowCount() - 1;
        });
        bare.time([&] {
            require(lines == read(sql("Select %c From AccLine Where SanadYear=%n And SubjectCode=%s "
                                      "Order By SanadDate,SanadNum,SanadOrder",
                                      columns, session().ActiveYear, account)),
                    "the ledger has other lines");
        });
    }
    return compared("ledger of " + std::to_string(lines) + " lines", ledger, bare);
}

// A bank with a hundred thousand lines, for the whole year and for the month that its statement is of.
double longBankAccount(const QStringList& period) {
    Office office(largeBook);
    const QString account =
        office.value(sql("Select Top 1 SubjectCode From Documents Where SubjectCode Like %s Group By SubjectCode "
                         "Having Count(*)>=%n",
                         "102%", scaled(100'000)));
    // The last row shows a running balance, so all lines up to the end of the period count, not
    // just those within it. For a month that ends on 1405/06/31 these are also the lines of the
    // months before. Dates can be compared as texts because year, month and day stand in this
    // order, with leading zeros.
    const QString balance =
        office.value(sql("Select Round(Abs(Sum(Bedehkar-Bestankar)),0) From Documents Where "
                         "SubjectCode=%s And SanadDate<=%s",
                         account, period.isEmpty() ? "1405/12/29" : period.last()));
    Stopwatch lines, bare;
    int shown = 0;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        timeBankLines(
            lines, account,
            [&](GridTable& rows) {
                shown = rows.rowCount() - 1;
                require(StripSeparators(rows.GetByField(u"Mande", shown)) == balance, "the bank has another balance");
            },
            period);
    }
    return compared("bank account, " + std::to_string(shown) + " lines", lines, bare);
}

// Against the sum of their units.
double listOfGoods(const QString& name, const std::function<bool(Office&, GridTable& rows)>& isWhole) {
    Office office(largeBook);
    Stopwatch list, bare;
    for (int round = 0; round < rounds; ++round) {
        bare.time([] { read("Select MaterialCode,Sum(FCountSign) From FactorRow Group By MaterialCode"); });
        // `isWhole` asks the database for a total of its own. That happens after the watch has
        // stopped, so it adds nothing to the list's time.
        timeList(
            list, [&] { ShowObject(name); }, {},
            [&](GridTable& rows) { require(isWhole(office, rows), name + " shows something else"); });
    }
    return compared(name.toStdString(), list, bare);
}

bool isSum(GridTable& rows, QStringView column, Office& office, const QString& statement) {
    const double sum = office.value(statement).toDouble();  // of amounts that the list rounds
    // A difference of one is allowed, and a billionth of the sum besides: at 5,000,000,000 the two
    // must be less than 6 apart.
    return std::abs(CleanTextToReal(rows.ColumnByField(column)->FooterResult) - sum) < 1 + sum / 1e9;
}

// What each item is worth, first in first out.
double stockValue() {
    return listOfGoods("StockValue", [](Office& office, GridTable& rows) {
        // The check is on the units in stock, not on what they are worth.
        return isSum(rows, u"Mojodi", office, "Select Sum(FCountSign) From FactorRow");
    });
}

double itemProfit() {
    return listOfGoods("ItemProfit", [](Office& office, GridTable& rows) {
        return isSum(rows, u"F1", office, "Select Sum(Bestankar) From ItemTrade");
    });
}

double ledgerOfAllGoods() {
    return listOfGoods("StockCard", [](Office& office, GridTable& rows) {
        // This column holds what came in, so rows with a negative FCountSign are left out of the
        // sum.
        return isSum(rows, u"Bedehkar", office, "Select Sum(FCountSign) From FactorRow Where FCountSign>0");
    });
}

const Mark marks[] = {
    {"trial balance, the slowest level / one bare grouped sum", 4, slowestTrialBalance},
    {"ledger of 150,000 lines / reading the same columns", 2, longLedger},
    {"a bank account of 120,000 lines beside its statement / one bare grouped sum", 9,
     [] { return longBankAccount({}); }},
    {"  a month of it / one bare grouped sum", 1.2, [] { return longBankAccount({"1405/06/01", "1405/06/31"}); }},
    {"the value of all stock / one bare grouped sum of it", 7, stockValue},
    {"each item's profit / the same sum", 11, itemProfit},
    {"the ledger of all goods / the same sum", 75, ledgerOfAllGoods},
};

}  // namespace

// Queues the answers for the filter and the list, in the order in which they open, and then calls
// `open`, during which both appear. Typing into the filter isn't timed.
void timeList(Stopwatch& watch, const std::function<void()>& open, const QStringList& typed, const RowCheck& check) {
    ModalAnswers windows;
    windows.then("the filter", [&](QWidget&) {
        // The texts before the last are each ended by Enter, the last one by the Ctrl+Enter below.
        // With an account and two days, the account and the first day are entered and the second
        // day is just typed. For an empty list, `max` keeps -1 away from `first`, and `value(-1)`
        // gives an empty text, so nothing is typed.
        for (const QString& text : typed.first(std::max<qsizetype>(0, typed.size() - 1))) enter(text);
        // An empty text means none: the filter remembers what was typed into the one before.
        typed.endsWith(QString()) ? typeKey(Qt::Key_Delete) : typeText(typed.value(typed.size() - 1));
        watch.start();
        typeKey(Qt::Key_Return, Qt::ControlModifier);
    });
    windows.then("the list", [&](QWidget& window) {
        watch.stop();
        check(formIn(window).grid().table());
        window.close();
    });
    open();
}

void timeOpening(Stopwatch& watch, const std::function<void()>& open, const RowCheck& check) {
    ModalAnswers windows;
    windows.then("the list", [&](QWidget& window) {
        watch.stop();
        check(formIn(window).grid().table());
        window.close();
    });
    // There is no filter to end, so the time starts before `open` and includes making the window.
    watch.start();
    open();
}

void timeLedger(Stopwatch& watch, const QString& account, const RowCheck& check) {
    timeList(watch, [] { ShowObject("Ledger"); }, {account}, check);
}

void timeBankLines(Stopwatch& watch, const QString& account, const RowCheck& check, const QStringList& period) {
    // Without a period the account is the last text, so Ctrl+Enter follows it at once and the
    // fields after it aren't touched.
    timeList(watch, [] { ShowObject("BankReconcile"); }, QStringList{account} + period, check);
}
