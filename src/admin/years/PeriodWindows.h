// Small questions about years and months, asked by functions of the library.
#pragma once

#include <QString>

#include <optional>

struct FiscalYearAnswer {
    QString year, from, to;
};
std::optional<FiscalYearAnswer> askFiscalYear(const FiscalYearAnswer& preset);  // nothing for the year 0

struct YearMonth {
    int year = 0, month = 0;
    bool operator==(const YearMonth&) const = default;
};
std::optional<YearMonth> askReadingPeriod(const YearMonth& preset);

struct MonthMove {
    YearMonth from, to;  // month 0: none was picked
};
std::optional<MonthMove> askMonthMove(const MonthMove& preset);
