// The commands that fill a profit statement: where its period comes from, what the title shows of it, and which rules
// apply. And the accounts that had no movement in a period.
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/list/commands/profit/ProfitStatement.h"
#include "forms/list/engines/RowWalk.h"
#include "pickers/GetDate.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Leaves out currencies unless a count is passed, as SoodArz does with 5 and SoodTarikh5arz with
// 8.
constexpr StatementRule fullStatement(int currencies = 0) {
    return {.knowsOrders = true, .sumsSkipAllFormulas = true, .currencies = currencies};
}

// Shared by the two converted statements, which differ in the table of rates and in the ending of
// the columns they fill. With different endings, both results can stand side by side in one list.
constexpr StatementRule convertedStatement(const char* rates, const char* ending) {
    return {.stock = {.opening = OpeningStock::DayBefore, .closesAtAverage = false},
            .result = FormulaResult::Converted,
            .currencies = 8,
            .lines = "DocumentsInfo",
            .rates = rates,
            .onlyActiveRates = true,
            .convertedEnding = ending};
}

constexpr StatementRule plainStatement(Markers markers, FormulaResult result) {
    return {.stock = {.opening = OpeningStock::DocumentAndMovements, .closesAtAverage = false, .plainPurchases = true},
            .markers = markers,
            .result = result,
            .writesTotals = false};
}

// Builds "field=value" from the filter's last value. An empty result means no condition, which
// happens when either the field or the value is blank.
QString lastFilterValueIn(const Call& call, const QString& field) {
    const QString value = call.form.filter.FilterLastValue.trimmed();
    return field.trimmed().isEmpty() || value.isEmpty() ? QString() : sql("%c=%u", field, value);
}

// The field may follow a comma in the first parameter or stand in the second. Whatever text comes
// first only switches the kind from "0" to "1": "x,Field" gives kind 1 limited by Field. The
// period has no dates here, just this condition.
void fillForYear(ListCall& call, const StatementRule& rule) {
    const Items items = call.p1.contains(u',') ? itemsOf(call.p1, u",") : Items({call.p1.trimmed(), call.p2});
    fillStatement(call, rule,
                  {.kind = items[0].isEmpty() ? "0" : "1", .period = {.condition = lastFilterValueIn(call, items[1])}});
}

// "kind[^][-field][, from, to]". Nothing: the question for the dates was cancelled.
std::optional<StatementRequest> requestOf(const ListCall& call) {
    // The commas are split first and the dash only within the first item, so "2-Field, A, B" gives
    // kind 2, a condition on Field and the dates that A and B stand for. A single item means that
    // the dates are asked for.
    const Items items = itemsOf(call.p1, u","), kind = itemsOf(items[0], u"-");
    StatementPeriod period{.condition = lastFilterValueIn(call, kind.value(1))};
    const bool asks = items.size() == 1;
    // Returns before anything is written, so a cancelled question leaves the title and the rows as
    // they were.
    if (asks && FrmGetDate().ShowForm() != AnswerYes) return {};
    period.from = asks ? FrmGetDate().TT1 : call.value(items[1]).trimmed();
    period.to = asks ? FrmGetDate().TT2 : call.value(items[2]).trimmed();
    return StatementRequest{kind[0], period};
}

// The period stands among the filter's values, above the list and on its print.
class PeriodTitle {
public:
    // Keeps a reference to the title values of the list. Short-lived objects made by separate
    // commands therefore see each other's entries.
    explicit PeriodTitle(const ListCall& call) : m_values(call.state.titleValues) {}

    void show(const StatementPeriod& period) {
        from() = period.from;
        to() = period.to;
    }

    // A statement that is filled twice keeps its first period; with "*" each filling adds the date it runs up to.
    void complete(const StatementPeriod& period) {
        // With a real first date, the first filling writes both ends and later ones change
        // nothing. With "*", a filling up to A puts A in the first entry, the next one up to B
        // puts B in the second, and a third finds both taken.
        if (period.from != u"*") {
            if (isOpen()) show(period);
        } else if (isOpen()) {
            from() = period.to;
        } else if (to().isEmpty()) {
            to() = period.to;
        }
    }

    // The entry's text is empty; its presence alone makes isOpen() false, so complete() then
    // leaves a period with a real first date out of the title.
    void close() { text("DateDeclare", {u""}); }

private:
    auto find(const QString& name) { return std::ranges::find(m_values, name, &FilterWords::fieldName); }
    bool isOpen() { return find("DateDeclare") == m_values.end() && from().isEmpty(); }
    QString& from() { return text("EdtDate", {u"از تاریخ", u"Date From", u"من تاريخ"}); }
    QString& to() { return text("EdtUserName", {u"تا تاریخ", u"Date to", u"إلى تاريخ"}); }

    QString& text(const QString& name, const Phrase& caption) {
        if (find(name) == m_values.end()) m_values.append({caption, name, {}});
        // Searched again because append() may move the list's storage. The returned reference
        // holds only until the next append, so callers assign through it at once.
        return find(name)->text;
    }

    QList<FilterWords>& m_values;
};

// Which part of the requested period is counted. UpToStart ends at the first date and UpToEnd at
// the last, both without a beginning; FromFirstVoucher moves an earlier beginning forward.
enum class Span { AsGiven, FromFirstVoucher, UpToStart, UpToEnd };

struct PeriodRule {
    StatementRule statement;
    Span span = Span::AsGiven;
    bool fillsTwice = false;  // knows "^" for the second set of columns, and "*"
    bool asksRate = false;
};

bool askRate(const ListCall& call) {
    // Reset before the question, so that a cancelled or empty answer leaves zero and not the rate
    // of an earlier run. The false result then stops the filling.
    call.setValue("Variable.NerkhArz", zeroText);
    const QString rate =
        askValue(Phrase{u"نرخ تبدیل ارز را وارد نمائید", u"Enter the exchange rate", u"أدخل سعر الصرف"},
                 Phrase{u"نرخ ارز", u"Rate", u"سعر الصرف"})
            .trimmed();
    if (!rate.isEmpty()) call.setValue("Variable.NerkhArz", rate);
    return !rate.isEmpty();
}

QString firstVoucherDate() {
    TZyQuery query = companyQuery();
    return query.ExecSQLScaler(
        sql("Select Min(SanadDate) As FirstDate From Documents Where SanadYear=%n", session().ActiveYear), "FirstDate");
}

// Runs in a fixed order: request, rate, start of the period, title, and only then the cut to the
// counted span. The title thus shows both requested dates even where the statement uses just one
// of them.
void fillForPeriod(ListCall& call, const PeriodRule& rule) {
    std::optional<StatementRequest> request = requestOf(call);
    if (!request || (rule.asksRate && !askRate(call))) return;
    StatementPeriod& period = request->period;
    // The later of the two dates wins, compared as text. "*" is a mark for the title and no date,
    // so it is kept out of the comparison.
    if (rule.span == Span::FromFirstVoucher && period.from != u"*")
        period.from = std::max(period.from, firstVoucherDate());
    if (rule.fillsTwice) {
        // "2^" asks for kind 2 in the second set of columns. A condition on a field rules that set
        // out, but the "^" is still cut off below, so that the kind stays a plain number.
        request->secondColumns = request->kind.contains(u'^') && period.condition.isEmpty();
        request->kind = request->kind.section(u'^', 0, 0).trimmed();
        PeriodTitle(call).complete(period);
    } else {
        PeriodTitle(call).show(period);
    }
    if (rule.span == Span::UpToStart) period.to = period.from;
    // Must follow the line above, which still needs the first date as the new end.
    if (rule.span == Span::UpToStart || rule.span == Span::UpToEnd) period.from.clear();
    fillStatement(call, rule.statement, *request);
}

void markDormantAccounts(ListCall& call) {
    const std::optional<StatementRequest> request = requestOf(call);
    if (!request) return;
    const StatementPeriod& period = request->period;
    PeriodTitle(call).show(period);
    call.form.filter.FilterStoreCode.clear();
    const auto [account, group, mark] = fieldsOf<3>(call.memory(), commaItems("SubjectCode,Code,Mondeh"));
    // True when the condition and the first date are both present or both absent; accounts are
    // then matched by the beginning of their group code. With just one of them, the exact account
    // code decides.
    const bool byGroup = period.condition.isEmpty() == period.from.isEmpty();
    const QString within = period.linesWithin();
    TZyQuery lines = companyQuery();
    forRows(call.memory(), [&](int row) {
        if (account.text(row).isEmpty()) return;
        const QString accounts = byGroup ? sql("SubjectCode Like %s", QString(group.text(row) + u'%'))
                                         : sql("SubjectCode=%s", account.text(row));
        // One line is enough to prove movement, hence Top 1. Accounts with a line keep what Mondeh
        // held before.
        if (lines.ExecSQL(sql("Select Top 1 DocCode From DocumentsInfo Where %c And %c", accounts, within)) == 0)
            mark.set(row, "1");
    });
}

// Reads the first column of the first record; an empty sum counts as zero.
Amount valueOf(const QString& statement) {
    TZyQuery query = companyRecords(statement);
    return amountOrZero(query.text(0));
}

// Values the quantity on hand at total purchase price divided by total purchased count. With 5
// held and 10 bought for 2000, the item is worth 5 * 2000 / 10 = 1000. Without a purchased count
// the division is impossible, so FiAvalD serves as the unit price: 5 at 150 make 750.
Amount stockAtAveragePurchase() {
    RecordsByKey bought(
        sql("Select MaterialCode,Sum(Price) As Price,Sum(FCount) As FCount From FactorRow Where AType=%n Group By "
            "MaterialCode",
            purchaseKind),
        u"MaterialCode");
    TZyQuery item = companyRecords(QStringLiteral("Select FiAvalD,MaterialCode,Mojodi From MaterialMojodi"));
    Amount sum;
    for (; !item.atEnd(); item.next()) {
        const QString code = item.text(u"MaterialCode");
        const Amount held = amountOrZero(item.text(u"Mojodi")), count = bought.amount(code, u"FCount");
        sum +=
            count.isZero() ? held * amountOrZero(item.text(u"FiAvalD")) : held * bought.amount(code, u"Price") / count;
    }
    return sum;
}

// The two stock codes are tested first, because any other text is taken as the beginning of an
// account code. The result for accounts is debit less credit: 100 against 700 gives -600. Lines
// whose NotUse is 1 stay out.
Amount figureOfCode(const QString& code) {
    if (code == closingStockCode) return stockAtAveragePurchase();
    if (code == openingStockCode)
        return valueOf(sql("Select Sum(Price) From FactorRow Where SanadYear=%n And FactorNum=0 And AvalDoreh='10'",
                           session().ActiveYear));
    return valueOf(
        sql("Select IsNull(Sum(Bedehkar),0)-IsNull(Sum(Bestankar),0) From Documents Where SubjectCode Like %s And "
            "IsNull(NotUse,'')<>'1'",
            QString(code + u'%')));
}

// One pass over the lines of all years: a formula sees only the rows above it.
void fillFromAllYears(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto [code, formula, balance, debit, credit, totalDebit, totalCredit] =
        fieldsOf<7>(rows, commaItems("Code,Mohasebeh,Mondeh,MabBed,MabBes,ColBed,ColBes"));
    forRows(rows, [&](int row) {
        const QString text = code.text(row);
        if (!text.isEmpty()) {
            const Amount value = figureOfCode(text);
            const bool isStock = text == openingStockCode || text == closingStockCode;
            // Accounts lose their sign here, so -600 is stored as 600 and formulas work with that
            // figure. The signed value still goes to setSides(), which needs it to choose between
            // debit and credit; stock keeps its sign in both.
            balance.set(row, roundedText(isStock ? value : magnitude(value)));
            if (debit.exists()) setSides(debit, credit, row, value);
        } else if (!formula.text(row).isEmpty()) {
            // Reads the balances back from the table, so the formula works on the rounded figures
            // that are shown. A row with a code never gets here, even if it also has a formula.
            const Amount value =
                rowFormula(formula.text(row), rows.rowCount() - 1, [&](int of) { return balance.amount(of); });
            balance.set(row, roundedText(value));
            // Results of formulas go to the total columns, apart from the accounts' own debit and
            // credit. The existence of MabBed decides for all four columns.
            if (debit.exists()) setSides(totalDebit, totalCredit, row, value);
        }
    });
}

constexpr const char* ofYear = "[anything: keeps the signs][, field that equals the filter's last value]";
constexpr const char* ofPeriod = "kind 0 to 3[-field][, value with the first date, value with the last]";
constexpr const char* ofTwoPeriods = "kind 0 to 4[^][-field][, value with the first date or *, value with the last]";
// Used by both List2 commands, so the yearly statement and the one for a period follow the same
// rules there.
constexpr StatementRule withCostLedger = plainStatement(Markers::OpeningAndClosing, FormulaResult::Balance);

}  // namespace

// A name may occur more than once, as long as the kind of list differs: Sood runs three different
// fillings. DateDeclare works through an entry in the title values, so it has to run before the
// statement it concerns, and it matters to the commands with fillsTwice, since the others write
// their period without asking isOpen().
extern const Commands listProfitCommands = {
    {"Sood", In::List, ofYear, "Fills the profit statement of the year", with(fillForYear, fullStatement())},
    {"Sood", In::List2, ofYear, "Fills the profit statement of the year", with(fillForYear, withCostLedger)},
    {"Sood", In::TabbedList, "", "Fills a profit statement over all years, the stock at its average purchase price",
     fillFromAllYears},
    {"SoodAfg", In::List, ofYear, "Fills the profit statement of the year", with(fillForYear, fullStatement())},
    {"SoodArz", In::List, ofYear, "Fills the profit statement of the year from five currencies at their rates",
     with(fillForYear, fullStatement(5))},
    {"SoodTarikh", In::List, ofTwoPeriods, "Fills the profit statement of a period; asks for dates that aren't named",
     with(fillForPeriod, {.statement = fullStatement(), .fillsTwice = true})},
    {"SoodTarikh", In::List2, ofPeriod, "Fills the profit statement of a period; asks for dates that aren't named",
     with(fillForPeriod, {.statement = withCostLedger})},
    {"SoodTarikh5arz", In::List, ofTwoPeriods,
     "Fills the profit statement of a period from eight currencies at their rates",
     with(fillForPeriod, {.statement = fullStatement(8), .span = Span::FromFirstVoucher, .fillsTwice = true})},
    {"SoodTarikh5arz1", In::List, ofPeriod,
     "Fills the profit statement up to the first date, at the rates of the year's opening",
     with(fillForPeriod, {.statement = convertedStatement("ExchangeBasicFirst", ""), .span = Span::UpToStart})},
    {"SoodTarikh5arz2", In::List, ofPeriod,
     "Fills the profit statement up to the last date at today's rates, into the columns …1",
     with(fillForPeriod, {.statement = convertedStatement("ExchangeBasic", "1"), .span = Span::UpToEnd})},
    {"SoodTarikhArz", In::List, ofPeriod,
     "Fills the profit statement of a period with one foreign currency, whose rate is asked",
     with(fillForPeriod,
          {.statement = plainStatement(Markers::None, FormulaResult::BalanceWithCurrency), .asksRate = true})},
    {"DateDeclare", In::List, "", "The statement that follows leaves its period out of the title",
     [](ListCall& call) { PeriodTitle(call).close(); }},
    {"RokoodTarikh", In::List, ofPeriod, "Writes 1 into Mondeh of the accounts without a line in the period",
     markDormantAccounts},
};
