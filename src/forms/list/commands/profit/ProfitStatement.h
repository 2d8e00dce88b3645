// A profit statement is a list whose rows are a template. The column Code says what a row stands for: accounts that
// begin with it, the opening or closing stock, open orders. Mohasebeh holds a formula over the numbers of other rows.
#pragma once

#include "actions/Call.h"
#include "toolkit/values/Amount.h"

#include <functional>

inline const QString openingStockCode = QStringLiteral("م ا"), closingStockCode = QStringLiteral("م پ");

struct StatementPeriod {
    QString from = {}, to = {};  // either may be empty; "." and "*" also mean from the start
    QString condition = {};      // SQL

    bool hasStart() const { return !from.isEmpty() && from[0].isDigit() && !from.startsWith(u"0000"); }
    QString linesWithin() const;  // the condition of its voucher lines
};

enum class OpeningStock {
    DocumentOrDayBefore,  // the opening document while the year has no earlier voucher
    DayBefore,
    DocumentAndMovements,
};

struct StockRule {
    OpeningStock opening = OpeningStock::DocumentOrDayBefore;
    bool closesAtAverage = true;  // false: the method "moving average" closes at the last purchase price
    bool plainPurchases = false;  // last prices of this year's kinds 11 and 14 alone, and no rows of group 37
};

// `store` narrows the methods that cost item by item.
struct StockValuation {
    StatementPeriod period;
    StockRule rule;
    int method = 0;  // value of the option FiExecute

    bool opensByCosting() const;
    bool closesByCosting() const;
    Amount opening(const QString& store) const;
    Amount closing(const QString& store) const;
};

enum class Markers { None, RecomputeAndClosing, OpeningAndClosing };  // what "A" and "B" in a code do
enum class FormulaResult { Balance, Converted, BalanceWithCurrency };

struct StatementRule {
    StockRule stock = {};
    Markers markers = Markers::RecomputeAndClosing;
    FormulaResult result = FormulaResult::Balance;
    bool knowsOrders = false;          // the row of open orders, and kind 4
    bool sumsSkipAllFormulas = false;  // false: sums skip only formulas of kind 3 before the first sum
    bool writesTotals = true;          // Summon…, Taraz… and the turnovers
    int currencies = 0;
    const char* lines = "Documents";
    const char* rates = "ExchangeBasic";
    bool onlyActiveRates = false;
    const char* convertedEnding = "";  // of the names of the currency columns
};

struct StatementRequest {
    QString kind;  // 0 without signs, 1 with; 2 as 0 in a column of its own; 3 as 1, formulas on sides; 4 at average
    StatementPeriod period;
    bool secondColumns = false;
};

void fillStatement(const Call& call, const StatementRule& rule, const StatementRequest& request);

// "3+7-12": row numbers, worked from left to right. It ends where an operand is missing.
Amount rowFormula(const QString& formula, int lastRow, const std::function<Amount(int row)>& valueOfRow);
