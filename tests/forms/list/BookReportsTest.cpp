// The reports of a new installation over a year of business, against plain statements on the tables themselves.
#include "catalog/Definition.h"
#include "forms/list/ListRows.h"
#include "forms/list/ListWindow.h"
#include "pickers/filter/FilterView.h"
#include "session/Session.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QTimer>

#include <gtest/gtest.h>

namespace {

using Filter = QHash<QString, FilterEntry>;
using Table = QList<QStringList>;

// Dates are ten-character texts, year first and zero-padded, so the statements below can compare
// them as texts and still get the order of the days. Both ends belong to the period, as Between
// includes them.
const QString from = "1405/04/10", to = "1405/09/20";

// Text that does not parse counts as Amount(), so an empty sum and an empty cell do not stop a
// comparison.
Amount amount(const QString& text) {
    return Amount::parseGrouped(text).value_or(Amount());
}

// Both sides of a comparison pass through here, so grouping marks and further decimals make no
// difference. Codes pass through as well: this holds for codes that are plain numbers, while one
// with letters would come out as the text of Amount().
QString plain(const QString& text) {
    return amount(text).rounded(2).text();
}

// Each test gets a company of its own with a filled book. It then compares what report() reads
// from the real window with what records() or card() works out from the tables; all three give
// rows of normalised texts, so whole tables can be compared at once.
class BookReports : public testing::Test {
protected:
    BookReports() { company.data.addBook(3000); }

    // The named columns as numbers; the last row is the footer.
    Table report(const QString& name, const Filter& filter, const QStringList& columns, const QString& ending = {}) {
        // The rows are picked up by a timer while showForm is running, since `shown` is returned
        // straight after it. The answered filter has to live until then, so it is a local of this
        // method and not a temporary.
        ListWindow window(listProfile);
        const int id = definition(name)->ObjectId;
        const AnsweredFilter answered(id, filter);
        Table shown;
        QTimer watch;
        QObject::connect(&watch, &QTimer::timeout, [&] {
            // With an interval of 0 the timer fires on each pass of the event loop, also before
            // the window is up; those passes are skipped. After the close the window is hidden
            // again, so nothing is read twice.
            if (!window.isVisible()) return;
            GridTable& grid = window.grid().table();
            // Grid rows count from 1 and `shown` from 0. With 3 data rows it gets 4 entries: grid
            // rows 1 to 3 go to entries 0 to 2, and the footer to entry 3.
            shown.resize(dataRowCount(grid) + 1);
            for (const QString& column : columns) {
                for (int row = 1; row < shown.size(); ++row) shown[row - 1] << plain(grid.GetByField(column, row));
                shown.last() << plain(grid.ColumnByField(column)->FooterResult);
            }
            window.close();
        });
        watch.start(0);
        // An ending goes along as the value of TableName; the trial balance takes its level, 0 to
        // 3, this way. Without an ending both texts are empty.
        window.showForm(id, ending.isEmpty() ? "" : "TableName", ending);
        return shown;
    }

    Table records(const QString& statement) {
        TZyQuery query(&company.books.connection());
        Table rows;
        // A statement without rows gives an empty table. Callers that take entry [0] directly
        // therefore use sums without Group By, which answer one row even when no line matches.
        for (query.ExecSQL(statement); !query.atEnd(); query.next()) {
            rows.emplace_back();
            for (int field = 0; field < query.fieldCount(); ++field) rows.last() << plain(query.text(field));
        }
        return rows;
    }

    // In, out and what is left: first the sums before the period, then its lines, then the footer.
    Table card(const QString& in, const QString& out, const QString& source, const QString& date,
               const QString& order) {
        // `source` must already hold a Where, because the date condition is joined on with And.
        // The sums end without a comparison so that they serve twice: with < for what came before
        // the period, and with <= for the footer.
        const QString sums = sql("Select Sum(%c),Sum(%c) From %c And %c", in, out, source, date);
        Table rows = records(sql("%c<%s", sums, from)) +
                     records(sql("Select %c,%c From %c And %c Between %s And %s Order By %c,%c", in, out, source, date,
                                 from, to, date, order));
        Amount left;
        // The balance runs on from row to row, so the order of the lines matters. With 900 in
        // before the period, then 20 in, then 100 out, the third column reads 900, 920, 820.
        for (QStringList& row : rows) row << (left += amount(row[0]) - amount(row[1])).text();
        // The footer is summed up anew from the table, 920 and 100 in that example, while its
        // balance is the one that the last line left.
        return rows << records(sql("%c<=%s", sums, to))[0] + QStringList{left.text()};
    }

    OpenCompany company;
};

TEST_F(BookReports, SubtotalsAddUpToTheTrialBalance) {
    const Filter period{{"SanadDate", {from, to}}};
    const QStringList amounts{"SumBed", "SumBes", "BedRest", "BesRest"};
    QMap<QString, QStringList> accounts;  // in the order of their codes as texts, each above those that belong to it
    QStringList footer;
    for (const QString level : {"0", "1", "2", "3"}) {
        // The four levels are fetched one by one and laid into one map. As texts the codes sort 1,
        // 103, 103001, 110, which puts each account right above its own parts, as the report with
        // all levels shows them.
        Table rows = report("TrialBalance", period, QStringList{"AccCode"} + amounts, level);
        // The footer has to come off before the rows go into the map. The one kept is that of the
        // last level, and it must also close the report with all levels.
        footer = rows.takeLast();
        for (const QStringList& row : rows) accounts.insert(row[0], row);
    }
    // Without this, two empty reports would agree and the test would pass on nothing.
    ASSERT_GT(accounts.size(), 20);
    EXPECT_EQ(report("TrialBalanceLevels", period, QStringList{"SubjectCode"} + amounts), accounts.values() << footer);
}

TEST_F(BookReports, AgreeWithTheLines) {
    // The turnover counts from the first day of the period, but the remainder takes in everything
    // since the start of the year. A debit of 900 before the period and one of 20 within it give a
    // turnover of 20 and a remainder of 920.
    const QString turnover = sql(
        "Sum(Case When SanadDate>=%s Then Bedehkar Else 0 End),Sum(Case When SanadDate>=%s Then Bestankar Else 0 End)",
        from, from);
    const QString lines = sql("Documents Where SanadYear=1405 And SanadDate<=%s", to);
    // The place in this list is also the level handed to the report. Account 103001 is counted
    // under 1 at level 0, under 103 at level 1, and under 103001 at level 2.
    const QStringList levels{"Left(SubjectCode,1)", "Left(SubjectCode,3)", "Left(SubjectCode,6)", "SubjectCode"};
    for (int level = 0; level < levels.size(); ++level) {
        Table wanted = records(sql("Select %c,%c,Sum(Bedehkar)-Sum(Bestankar) From %c Group By %c Order By 1",
                                   levels[level], turnover, lines, levels[level]));
        Amount rest;
        for (QStringList& row : wanted) {
            // The net sum is replaced by two columns of which at least one is zero: a net of -50
            // becomes 0 and 50. After that row[3] is the debit remainder.
            const Amount net = amount(row.takeLast());
            row << std::max(net, Amount()).text() << std::max(-net, Amount()).text();
            rest += amount(row[3]);
        }
        // The footer has no code, hence the 0. The debit total stands in both remainder columns,
        // so this also checks that debits and credits balance.
        wanted << records(sql("Select 0,%c From %c", turnover, lines))[0] + QStringList{rest.text(), rest.text()};
        EXPECT_EQ(report("TrialBalance", {{"SanadDate", {from, to}}},
                         {"AccCode", "SumBed", "SumBes", "BedRest", "BesRest"}, QString::number(level)),
                  wanted);
    }

    for (const QString code : {"103", "103001", "110001", "601"}) {
        // Like with the added % takes in the accounts below the code. Date, number and order
        // within the voucher settle the sequence, without which the running balances could differ
        // from those of the report.
        Table wanted =
            card("Bedehkar", "Bestankar", sql("Documents Where SanadYear=1405 And SubjectCode Like %s", code + '%'),
                 "SanadDate", "SanadNum,SanadOrder");
        for (QStringList& row : wanted) row[2].remove(u'-');  // the side has a column of its own
        EXPECT_EQ(
            report("Ledger", {{"SubjectCode", {code}}, {"SanadDate", {from, to}}}, {"Bedehkar", "Bestankar", "Mande"}),
            wanted);
    }

    // The seven kinds in `goods` are divided between these two lists without overlap, so each row
    // counts on exactly one side and the other side gets 0.
    const QString in = "Case When AType In (10,11,14,122) Then FCount Else 0 End";
    const QString out = "Case When AType In (9,12,123) Then FCount Else 0 End";
    const QString goods = "FactorRow Where SanadYear=1405 And AType In (9,10,11,12,14,122,123) And MaterialCode<>''";
    for (const QStringList& item :
         records(sql("Select Top 3 MaterialCode From %c Group By MaterialCode Order By Count(*) Desc", goods)))
        EXPECT_EQ(report("StockCard", {{"MaterialCode", {item[0]}}, {"FactorDate", {from, to}}},
                         {"Bedehkar", "Bestankar", "Mande"}),
                  card(in, out, sql("%c And MaterialCode=%s", goods, item[0]), "FactorDate", "FacCode"));

    // The filter has an end but no beginning, so the stock is that of all rows up to the day. The
    // footer is dropped, as the statement below has none.
    Table stock = report("StockValue", {{"FactorDate", {.to = to}}}, {"MaterialCode", "SumBed", "SumBes", "Mojodi"});
    stock.removeLast();
    EXPECT_EQ(stock, records(sql("Select MaterialCode,Sum(%c),Sum(%c),Sum(%c)-Sum(%c) From %c And FactorDate<=%s "
                                 "Group By MaterialCode Order By 1",
                                 in, out, in, out, goods, to)));
}

TEST_F(BookReports, ItemProfitsAgreeWithTheInvoicesAndTheLedger) {
    const QString rows = "From FactorRow r Join Factor f On f.FactorId=r.FactorId";
    struct Sums {
        double count = 0, net = 0;
    };
    const auto sums = [&](const QString& item, const QString& kinds, const QString& first) {
        Sums all;
        for (const QStringList& row : records(
                 sql("Select r.AType,r.FCount,r.Price,f.T0,f.SumFactor %c Where r.MaterialCode=%s And r.AType In (%c) "
                     "And f.FactorDate Between %s And %s",
                     rows, item, kinds, first, to))) {
            // T0 is spread over the rows of an invoice by its share of SumFactor: with a T0 of 50
            // on 1000, a row priced 200 counts 190. Rows of kind 10 count negative. The comparison
            // with 0 comes first, so an invoice without T0 needs no division.
            const double sign = row[0] == u"10" ? -1 : 1,
                         off = row[3] == u"0" ? 0 : row[3].toDouble() / row[4].toDouble();
            all.count += sign * row[1].toDouble();
            all.net += sign * row[2].toDouble() * (1 - off);
        }
        return all;
    };
    const auto worth = [&](const QString& day) {
        QHash<QString, double> values;
        for (const QStringList& item : report("StockValue", {{"FactorDate", {.to = day}}}, {"MaterialCode", "Arzesh"}))
            values[item[0]] = item[1].toDouble();
        return values;
    };
    // The first day is the one before the period, so the two values enclose it. An item missing
    // from either counts as 0, which is what [] answers on a const hash.
    const QHash<QString, double> before = worth("1405/04/09"), after = worth(to);
    Table shown = report("ItemProfit", {{"FactorDate", {from, to}}}, {"MaterialCode", "T1", "F1", "K1", "S1"});
    ASSERT_GT(shown.size(), 10);
    const QStringList footer = shown.takeLast();
    for (const QStringList& item : shown) {  // amounts are rounded, and carry what that left of the row above
        // Cost is the opening value plus what kinds 11 and 14 brought, less kind 12 and the
        // closing value: 500 + 300 - 50 - 400 makes 350. With 600 sold the profit is 250.
        const Sums sold = sums(item[0], "9,10", from);
        const double cost =
            before[item[0]] + sums(item[0], "11,14", from).net - sums(item[0], "12", from).net - after[item[0]];
        EXPECT_EQ(item[1].toDouble(), sold.count) << item[0].toStdString();
        EXPECT_NEAR(item[2].toDouble(), sold.net, 1) << item[0].toStdString();
        EXPECT_NEAR(item[3].toDouble(), cost, 3) << item[0].toStdString();
        EXPECT_NEAR(item[4].toDouble(), sold.net - cost, 4) << item[0].toStdString();
    }
    // Credits less debits, so an account in debit comes out negative.
    const auto booked = [&](const char* option) {
        return records(sql(
            "Select Sum(Bestankar)-Sum(Bedehkar) From Documents Where SubjectCode=%s And SanadDate Between %s And %s",
            ResolvePlaceholder(option), from, to))[0][0]
            .toDouble();
    };
    // The third account must really carry a debit in the period, or the sum below would hold
    // without it.
    ASSERT_LT(booked("[TFroushCode]"), -1000);
    EXPECT_NEAR(footer[2].toDouble(), booked("[FroushCode]") + booked("[BFroushCode]") + booked("[TFroushCode]"), 0.51);
}

TEST_F(BookReports, RemaindersLessUnmatchedPaymentsAreTheBalance) {
    ListWindow window(listProfile);
    TRamTable& rows = window.state.RData;
    window.prepare(definition("Ledger")->ObjectId, {}, {});
    // The definition is prepared but not shown. Both columns that are read back below have to
    // exist before the grid is assigned to `rows`.
    for (const char* field : {"TagFactor", "Mondeh"}) window.grid().table().addColumn().FieldName = field;
    window.grid().table().columnsChanged();
    int withDebts = 0, withOpenPayments = 0;
    // The brackets are SQL Server sets of characters: the pattern takes the accounts that begin
    // with 101, 103, 301 or 303.
    for (const QStringList& account : records("Select SubjectCode,Sum(Bedehkar)-Sum(Bestankar) From Documents "
                                              "Where SubjectCode Like '[13]0[13]%' Group By SubjectCode")) {
        const Table lines = records(sql(
            "Select Bedehkar,Bestankar From Documents Where SubjectCode=%s Order By SanadDate,DocCode", account[0]));
        rows.Assign(window.grid().table());
        rows.setRowCount(int(lines.size()) + 1);
        for (int row = 1; row <= lines.size(); ++row) {
            rows.SetByField(u"Bedehkar", row, lines[row - 1][0]);
            rows.SetByField(u"Bestankar", row, lines[row - 1][1]);
        }
        QString result;
        window.ActionForm("Render", "-1,Bedehkar,Bestankar,,,Bestankar", {}, {}, result);
        Amount remainders, unmatched;
        for (int row = 1; row < rows.rowCount(); ++row) {
            // What is left of the debts, less the payments without a tag, must be the balance.
            // Take debts of 100 and 50, a matched payment of 100 and an open one of 20: 50 - 20 is
            // 30, the same as 150 - 120.
            remainders += amount(rows.GetByField(u"Mondeh", row));
            if (rows.GetByField(u"TagFactor", row) != u"1") unmatched += amount(rows.GetByField(u"Bestankar", row));
        }
        EXPECT_EQ((remainders - unmatched).text(), account[1]) << account[0].toStdString();
        withDebts += !remainders.isZero();
        withOpenPayments += !unmatched.isZero();
    }
    // Both kinds have to occur somewhere in the book, or one half of the equation would go
    // untried.
    EXPECT_GT(withDebts, 0);
    EXPECT_GT(withOpenPayments, 0);
}

TEST_F(BookReports, DebtsAgeAsWhenTheOldestArePaidFirst) {
    session().WorkingDate = "1405/12/20";
    Table wanted;
    std::array<Amount, 6> totals;
    // The credits of the year are one sum to be spent on the debits from the oldest on. Accounts
    // that owe nothing on balance are left out.
    for (const QStringList& account :
         records("Select SubjectCode,Sum(Bestankar) From Documents Where SubjectCode Like '103%' And SanadYear=1405 "
                 "Group By SubjectCode Having Sum(Bedehkar)>Sum(Bestankar)")) {
        std::array<Amount, 6> buckets;
        Amount paid = amount(account[1]);
        TZyQuery line(&company.books.connection());
        line.ExecSQL(sql("Select SanadDate,Bedehkar From Documents Where SubjectCode=%s And SanadYear=1405 Order By 1",
                         account[0]));
        for (; !line.atEnd(); line.next()) {
            // With 120 paid against debts of 100 and 50, the first is settled in full and the
            // second by 20, which leaves 30 in the bucket of the second. Once `paid` is used up,
            // min() gives zero and debts count whole.
            const Amount debt = amount(line.text(1)), settled = std::min(debt, paid);
            const qint64 age = ShamsiTextToDate(line.text(0)).daysTo(ShamsiTextToDate(session().WorkingDate));
            // The bucket is the number of limits that the age has passed: up to 0 days gives 0, 1
            // to 8 gives 1, 9 to 31 gives 2, and more than 91 gives 5. An age of 40 passes three
            // of them. Lines of one day share a bucket, so their order among themselves does not
            // matter.
            const size_t bucket = size_t((age > 0) + (age > 8) + (age > 31) + (age > 61) + (age > 91));
            paid -= settled;
            buckets[bucket] += debt - settled;
            totals[bucket] += debt - settled;
        }
        wanted << QStringList{account[0]};
        for (const Amount bucket : buckets) wanted.last() << bucket.text();
    }
    // At least four of the six buckets must hold something over all accounts, so that the limits
    // are put to use.
    EXPECT_GE(std::ranges::count(totals, false, &Amount::isZero), 4);

    Table shown = report("DebtAging", {}, {"SubjectCode", "BBB0", "BBB1", "BBB2", "BBB3", "BBB4", "BBB5"});
    ASSERT_FALSE(shown.isEmpty());
    shown.removeLast();
    // The statement sets no order for the accounts, so both tables are sorted alike before they
    // are compared.
    std::ranges::sort(shown);
    std::ranges::sort(wanted);
    EXPECT_EQ(shown, wanted);
}

}  // namespace
