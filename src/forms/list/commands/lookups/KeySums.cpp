// Sums of another table by key. They go into the rows with that key, or become new rows. A single statement serves all
// keys.
#include "actions/engines/rows/KeepRows.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/Figures.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Sums records of other tables by key and brings the totals into the rows of a list. Some
// functions run a grouped statement and walk its records, writing to a matching row or appending
// one; others load the sums into a keyed lookup and walk the rows. Small rule structs let commands
// share a function, and the table at the end pairs each rule with the kind of list it holds for.
// Debit minus credit is the sign used for balances throughout, so a positive balance is a debit.
struct FilterSumRule {
    QString FilterAnswer::* condition = nullptr;  // none: nothing is summed
    bool nets = false;                            // the balance on its side in place of both sums
};

// The order in the grid matters: the caller sums the first of these fields as debit and the second
// as credit. Column 0 is left out.
QStringList amountFields(const GridTable& grid) {
    constexpr int amountColumn = 4;
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (grid.column(index).ExtentionType == amountColumn) fields << grid.column(index).FieldName;
    return fields;
}

// Keys that already have a row get their sums there, and the others get a new row. Rows whose key
// is not in the result keep their cells.
void writeSumsOfCondition(ListCall& call, const QString& condition, const FilterSumRule& rule) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1), summed(amountFields(call.grid()));
    const auto [unused, key, debit, credit] = fieldsOf<4>(rows, items);
    QHash<QString, int> firstRows;
    // Walking upwards from the last row lets the first row of a repeated key overwrite the later
    // ones, so the sums land in the first.
    for (int row = dataRowCount(rows); row >= 1; --row) firstRows[key.text(row)] = row;

    TZyQuery sums = sourceQuery(call.form);
    sums.ExecSQL(sql("Select %c, Sum(%c) As Debit, Sum(%c) As Credit From %c Where %c Group By %c Order By %c",
                     items[0], summed[0], summed[1], call.form.TableName, condition, items[0], items[0]));
    for (; !sums.atEnd(); sums.next()) {
        const QString code = sums.text(0).trimmed();
        // Records without a key are passed over; otherwise their sums would make a row with an
        // empty code.
        if (code.isEmpty()) continue;
        const int row = firstRows.contains(code) ? firstRows[code] : appendMemoryRow(call);
        const Amount debits = amountOrZero(sums.text(u"Debit")), credits = amountOrZero(sums.text(u"Credit"));
        // Taking the smaller sum off both sides leaves the balance on its own side: debits 700 and
        // credits 500 become 200 and 0, equal sums become 0 and 0. Without netting, 0 is taken off
        // and both sums stay.
        const Amount common = rule.nets ? std::min(debits, credits) : Amount();
        key.set(row, code);
        debit.set(row, roundedText(debits - common));
        credit.set(row, roundedText(credits - common));
    }
}

// An empty condition and 1=1 both mean that the filter sets no limit, and then nothing is summed.
// The rows tagged 5 go in either case, and only after the summing, which may still write to them.
void sumByFilter(ListCall& call, const FilterSumRule& rule) {
    const QString condition = rule.condition ? (call.form.filter.*rule.condition).trimmed() : QString();
    if (!condition.isEmpty() && condition != u"1=1") writeSumsOfCondition(call, condition, rule);
    dropTagged(call.memory(), u"5");
}

struct NewSumRule {
    const char* onlyField = nullptr;  // is summed in place of the named columns, and only a sum above 0 gives a row
};

// Adds a row for each key in the result without looking for one that exists, so a second run would
// add the keys again.
void appendSums(ListCall& call, const NewSumRule& rule) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column key = Column::byField(rows, items[0]);
    const std::vector<Column> targets = joinedFields(rows, items[1]);
    QStringList sums;
    // The aliases count from B0 in the order of the target columns. With a fixed field, each
    // target gets the sum of that same field.
    for (const QString& field : itemsOf(items[1], u"-"))
        sums << sql("Sum(%c) As B%n", rule.onlyField ? QString(rule.onlyField) : field, sums.size());
    TZyQuery record =
        companyRecords(sql("Select %c, %c From %c Where %c Group By %c Order By %c", items[0], sums.join(u','),
                           items[2], conditionOrAll(call.state.SqlCommandFilter), items[0], items[0]));
    for (; !record.atEnd(); record.next()) {
        // B0 is the sum of the fixed field here, so keys whose sum is 0 or negative give no row.
        if (rule.onlyField && amountOrZero(record.text(u"B0")) <= Amount()) continue;
        const int row = appendMemoryRow(call);
        key.set(row, record.text(0));
        // Field 0 of the record is the key, so the sums start at 1 and run in step with the
        // targets.
        for (int field = 1; const Column& target : targets) target.set(row, record.text(field++));
    }
}

// Credit balances are not shown: sums of 450 and 300 give a debit of 150, while 300 and 450 give
// 0.
void fillDebitBalances(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto [code, debit, credit] = fieldsOf<3>(rows, Items({call.p1, "Bedehkar", "Bestankar"}));
    const QString date = call.form.filter.FilterUpperDate.trimmed(), store = call.form.filter.FilterStoreCode.trimmed();
    // An empty date is replaced by a text that sorts behind real dates, so the comparison stays in
    // place and lets them all through. An empty store likewise turns into a condition that is true
    // for all lines.
    RecordsByKey sums(sql("Select SubjectCode, Sum(Bedehkar) As B1, Sum(Bestankar) As B2 From DocumentsInfo "
                          "Where SanadDate<=%s And %c Group By SubjectCode",
                          date.isEmpty() ? QStringLiteral("9999/99/99") : date,
                          store.isEmpty() ? QStringLiteral("1=1") : sql("AnbarColCode=%s", store)),
                      u"SubjectCode");
    for (const int row : rows.dataRows()) {
        const Amount balance = sums.amount(code.text(row), u"B1") - sums.amount(code.text(row), u"B2");
        setSides(debit, credit, row, std::max(balance, Amount()));
    }
}

// Concerns the second account alone; the first keeps its sign under either rule.
struct SumRule {
    bool secondKeepsSign = false;
};

// The quantities are kept as texts, which no server sums.
void fillPeriodNets(ListCall& call, const SumRule& rule) {
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    // The pairs are matched by position: the first account belongs to the first net column and to
    // TedadV, the second to the second net column and to TedadE.
    const auto accounts = fieldsOf<2>(grid, itemsOf(items[0], u"-")), nets = fieldsOf<2>(grid, itemsOf(items[2], u"-"));
    const auto counts = fieldsOf<2>(grid, Items({"TedadV", "TedadE"}));
    const Column detail = Column::byField(grid, items[1]);
    const TZyQuery period =
        companyRecords(sql("Select TolidStart, TolidEnd From Doreh Where TolidDoreh=%s", call.state.AnalyzeTable));
    // Lines lacking either part of the key are left out. The order of the two key fields must
    // match the order in which the rows join account and detail below.
    RecordsByKey lines(sql("Select SubjectCode, SubjectFreeCode, Bedehkar, Bestankar, F1, F30 From DocumentsInfo "
                           "Where SubjectFreeCode<>'' And SubjectCode<>'' And SanadDate>=%s And SanadDate<=%s",
                           period.text(0), period.text(1)),
                       u"SubjectCode,SubjectFreeCode");
    forRows(grid, [&](int row) {
        for (size_t side = 0; side < accounts.size(); ++side) {
            Amount net, count;
            // Lines are added up one by one, each text being turned into a number first. Both
            // totals start anew for each account, so the two sides do not mix.
            lines.forEach(joinedKey({accounts[side].text(row), detail.text(row)}), [&](const TZyQuery& line) {
                net += amountOrZero(line.text(u"Bedehkar")) - amountOrZero(line.text(u"Bestankar"));
                count += amountOrZero(line.text(u"F1")) - amountOrZero(line.text(u"F30"));
            });
            // A net of -120 is written as -120 for the first account and as 120 for the second,
            // unless the rule keeps the second sign as well.
            const bool keepsSign = side == 0 || rule.secondKeepsSign;
            nets[side].set(row, roundedText(keepsSign ? net : magnitude(net)));
            counts[side].set(row, roundedText(keepsSign ? count : magnitude(count)));
        }
    });
}

// Counts cheques of the active year whose F10 is not after the working date, and which stand
// either on one exact account or on any account whose code begins with the other.
void fillChequesDue(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto [code, target] = fieldsOf<2>(rows, commaItems(call.p1));
    const QString inHand = placeholderNamed(u"AsnadD");
    call.state.TableIsEmpty = false;
    // The length of the prefix is taken from the placeholder's own text, so the comparison still
    // fits if that account gets a longer code.
    RecordsByKey sums(sql("Select F4, Sum(Bedehkar) As B1 From ChkDList Where %c And F10<=%s "
                          "And (SubjectCode=%s Or Left(SubjectCode,%n)=%s) Group By F4",
                          inActiveYear(), session().WorkingDate, placeholderNamed(u"AsnadDNS"), inHand.size(), inHand),
                      u"F4");
    for (const int row : rows.dataRows()) target.set(row, sums.text(code.text(row), u"B1"));
}

// A sum without grouping returns one record even when no line meets the condition, and its empty
// sums count as 0. Debits of 200 and credits of 500 are written as 300.
void writeBalanceOfCondition(ListCall& call) {
    const Items items = commaItems(call.p1);
    const TZyQuery sums = companyRecords(sql("Select Sum(Bedehkar) As B1, Sum(Bestankar) As B2 From Documents Where %c",
                                             call.form.ExpandSqlText(items[0], true)));
    const Amount balance = amountOrZero(sums.text(u"B1")) - amountOrZero(sums.text(u"B2"));
    Column::byField(call.memory(), items[1]).set(1, magnitude(balance).text());
}

constexpr const char* filterSumItems = "key field, key column, debit column, credit column";
constexpr const char* periodItems = "account column-account column, detail column, net column-net column";

}  // namespace

// SumSql appears three times because the kind of list decides its rule: net balances, both sums,
// or no summing at all. FindTadil likewise keeps the second sign only in tabbed lists.
extern const Commands listKeySumCommands = {
    {"SumSql", In::List, filterSumItems, "Writes each key's balance under the filter, and drops the rows tagged 5",
     with(sumByFilter, {.condition = &FilterAnswer::FilterSumCondition, .nets = true})},
    {"SumSql", In::List2, filterSumItems, "Writes each key's two sums before the period, and drops the rows tagged 5",
     with(sumByFilter, {.condition = &FilterAnswer::FilterBeforeCondition})},
    {"SumSql", In::TabbedList, filterSumItems, "Drops the rows tagged 5", with(sumByFilter, {})},
    {"SpeedSumming", In::Lists, "key column, column-column, table", "Adds a row for each key of a table, with its sums",
     with(appendSums, {})},
    {"SpeedSummingNew", In::PlainLists, "key column, target column, table",
     "Adds a row for each key whose Mablagh sums to more than 0", with(appendSums, {.onlyField = "Mablagh"})},
    {"SpeedSummingLst", In::PlainLists, "account column",
     "Writes each account's debit balance up to the filter's date, in its store when it names one", fillDebitBalances},
    {"FindTadil", In::PlainLists, periodItems,
     "Nets amounts and quantities of two accounts over the production period; the second without its sign",
     with(fillPeriodNets, {})},
    {"FindTadil", In::TabbedList, periodItems, "Nets amounts and quantities of two accounts over the production period",
     with(fillPeriodNets, {.secondKeepsSign = true})},
    {"ExeChkMoavaghSS", In::List, "account column, target column",
     "Sums each account's cheques that are due and not yet cashed", fillChequesDue},
    {"SqlDo", In::List, "condition, target column",
     "Writes the balance of these voucher lines, without its sign, into the first row", writeBalanceOfCondition},
};
