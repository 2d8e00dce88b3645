/*
 * Reads the year's invoices once, summed by date and kind, and answers later questions from
 * memory. The constructor sorts the rows into one map of days for each trade; total() adds up the
 * days whose date begins with a given text, and the two chart methods build on those maps. Nothing
 * is read again later, so newer figures need a new object.
 */
#include "shell/dashboard/TradeFigures.h"

#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/CalendarWords.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

struct TradeRow {
    Trade trade;
    const char16_t* option;
    Phrase name;
};
// In the order of the enum, as tradeName() uses the trade as an index here.
constexpr TradeRow tradeRows[] = {
    {Trade::Sales, u"FroushCodeAtype", {u"فروش", u"Sales", u"المبيعات"}},
    {Trade::Purchases, u"KharidCodeAtype", {u"خرید", u"Purchases", u"المشتريات"}},
    {Trade::Returns, u"BFroushCodeAtype", {u"برگشت از فروش", u"Returns", u"مرتجع المبيعات"}}};

}  // namespace

QString tradeName(Trade trade) {
    return tradeRows[int(trade)].name;
}

TradeFigures::TradeFigures() : m_year(storedYear()) {
    TZyQuery days = companyRecords(sql(
        "Select FactorDate,AType,Sum(SumFactor) As Total,Count(*) As Documents From Factor Where SanadYear=%n Group By FactorDate,AType",
        session().ActiveYear));
    for (const TradeRow& row : tradeRows) {
        const QStringList kinds = optionCodes(row.option, u',');
        // This makes a map even for a trade without a single row, and the at() calls below rely on
        // it.
        auto& ofTrade = m_days[row.trade];
        for (days.first(); !days.atEnd(); days.next()) {
            if (!kinds.contains(days.text(u"AType"))) continue;
            // A date has one row for each kind, so two kinds of one trade on the same day add up
            // here.
            Turnover& day = ofTrade[days.text(u"FactorDate").trimmed()];
            day.sum += amountOrZero(days.text(u"Total"));
            day.documents += days.integer(u"Documents");
        }
    }
}

QString TradeFigures::datesOfMonth(int month) const {
    // "1403/07/01" leaves "1403/07".
    return monthRange(month, m_year).from.left(7);
}

Turnover TradeFigures::total(Trade trade, const QString& dates) const {
    Turnover all;
    for (const auto& [date, day] : m_days.at(trade)) {
        if (!date.startsWith(dates)) continue;
        all.sum += day.sum;
        all.documents += day.documents;
    }
    return all;
}

ChartData TradeFigures::byMonth(Trade trade) const {
    static constexpr Phrase monthly{u"%1 ماهانه %2", u"%1 by month, %2", u"%1 الشهرية %2"};
    ChartData chart{.title = monthly.text().arg(tradeName(trade), session().ActiveYear),
                    .series = {{tradeName(trade)}}};
    for (int month = 1; month <= 12; ++month) chart.addPoint(monthName(month), total(trade, datesOfMonth(month)).sum);
    return chart;
}

ChartData TradeFigures::byDay(const std::vector<Trade>& trades, int days) const {
    QStringList dates, names;
    for (const Trade trade : trades) {
        names << tradeName(trade);
        for (const auto& day : m_days.at(trade)) dates << day.first;
    }
    dates.removeDuplicates();
    dates.sort();
    // Of 40 dates and 30 days the last 30 stay, from place 10; with fewer dates than days all
    // stay.
    dates = dates.mid(std::max<qsizetype>(0, dates.size() - days));
    ChartData chart{.title = trades.size() == 1 ? names.first() : QString()};
    for (const QString& date : dates) chart.labels << date.mid(5);
    for (const Trade trade : trades) {
        ChartSeries& series = chart.series.emplace_back(tradeName(trade));
        const auto& ofTrade = m_days.at(trade);
        // A date without this trade gets an empty amount, so that values and labels stay in step.
        for (const QString& date : dates)
            series.values.push_back(ofTrade.contains(date) ? ofTrade.at(date).sum : Amount());
    }
    return chart;
}
