// Sales, purchases and returns of the active year, from one grouped statement. The options FroushCodeAtype,
// KharidCodeAtype and BFroushCodeAtype say which kinds of document these are.
#pragma once

#include "catalog/FiscalYear.h"
#include "forms/list/chart/ChartData.h"

#include <map>

enum class Trade { Sales, Purchases, Returns };
QString tradeName(Trade trade);

struct Turnover {
    Amount sum;
    int documents = 0;
};

class TradeFigures {
public:
    TradeFigures();

    QString datesOfMonth(int month) const;                         // what its dates begin with
    Turnover total(Trade trade, const QString& dates = {}) const;  // `dates`: beginning of the dates; empty: the year
    ChartData byMonth(Trade trade) const;
    ChartData byDay(const std::vector<Trade>& trades, int days) const;  // the last days with any such trade

private:
    DayRange m_year;
    std::map<Trade, std::map<QString, Turnover>> m_days;
};
