// Small windows in which commands ask for a fiscal year or month.
#pragma once

#include <QString>

#include <optional>

struct FiscalYearAnswer {
    QString year, from, to;
};
std::optional<FiscalYearAnswer> askFiscalYear(const FiscalYearAnswer& preset);  // nothing: cancelled, or no year typed

struct YearMonth {
    int year = 0, month = 0;
    bool operator==(const YearMonth&) const = default;
};
std::optional<YearMonth> askReadingPeriod(const YearMonth& preset);

struct MonthMove {
    YearMonth from, to;  // payroll data of the month `from` is copied into `to`; month 0: none was chosen
};
std::optional<MonthMove> askMonthMove(const MonthMove& preset);
