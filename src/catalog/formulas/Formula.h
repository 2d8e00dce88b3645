// Small formulas of stored definitions: "[Qty]*[Price]", operands in brackets, no blanks. Read once, computed for as
// many rows as needed. Dividing by 0 gives 0, and so does "^": definitions rely on both.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <functional>
#include <vector>

class GridTable;
class TFormInfo;
class TZyQuery;

class Formula {
public:
    explicit Formula(QStringView expression);  // throws ConversionError for a ")" without "("

    using Lookup = std::function<QString(const QString& name)>;  // value text of a named operand
    // A single name is no formula: a ConversionError, as a `strict` operand is that is no number; others count as 0.
    double value(const Lookup& lookup, bool strict) const;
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

double EvalMasterExpression(const QString& expression, TFormInfo& form);
double EvalRamTableExpression(const QString& expression, int row, const GridTable& table);
// The exact value. Names without a place are those of `place`, such as "Master.", or fields of the record.
Amount EvalFormValueExpression(const QString& expression, TFormInfo& form, const QString& place = {});
Amount EvalQueryRecordExpression(const QString& expression, TFormInfo& form, const TZyQuery& record);
