// Small formulas of stored definitions: "[Qty]*[Price]", operands in brackets, no blanks. Read once, computed for as
// many rows as needed. Dividing by 0 gives 0, and so does "^": definitions rely on both.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <functional>
#include <vector>

class GridTable;
class TFormInfo;

class Formula {
public:
    explicit Formula(QStringView expression);  // throws ConversionError for a ")" without "("

    // Value text of a named operand; `second` tells the right one of its operator.
    using Lookup = std::function<QString(const QString& name, bool second)>;
    enum Strictness { Tolerant = 0, StrictOperands = 1, StrictResult = 2 };  // strict: ConversionError instead of 0
    double value(const Lookup& lookup, int strictness) const;
    // For money: tolerant, without floating point, and divided last, so that 100/3*3 is 100. A single name is its
    // value.
    Amount exactValue(const Lookup& lookup) const;

private:
    struct Item {
        QChar operation;  // null: an operand
        QString text;
        bool readable = true;
    };
    std::vector<Item> m_postfix;
};

// Cut as the amounts of invoices are: half a unit in a total would unbalance the voucher.
Amount asInvoiced(Amount value);

// A single name is no formula: all but EvalFormValueExpression refuse it.
double EvalMasterExpression(const QString& expression, TFormInfo& form);
double EvalGridRowExpression(const QString& expression, int row, const GridTable& grid);
double EvalFormValueExpression(const QString& expression, TFormInfo& form);
double EvalQueryRecordExpression(const QString& expression, TFormInfo& form);
double EvalRamTableExpression(const QString& expression, int row, const GridTable& table);
