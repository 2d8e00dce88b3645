// Columns that are computed from the other cells of their row, exactly and in one pass. A formula is read once, and
// each of its names is looked up once.
#pragma once

#include "catalog/formulas/Formula.h"
#include "toolkit/table/GridTable.h"

// "[Qty]*[Price]" over the fields of a row; one without any brackets may name them bare. On a grid, "[Variable.Rate]"
// is that variable.
class RowFormula {
public:
    RowFormula(const GridTable& table, const QString& expression);
    Amount EvalGridRowExpression(int row) const;

private:
    QString operand(const QString& name, int row) const;

    const GridTable* m_table;
    Formula m_formula;
    mutable QHash<QString, int> m_columns;
};

int shownOrFieldIndex(const GridTable& table,
                      QStringView name);         // by display name, also in a memory table; else by field
Amount roundedResult(Amount value, bool whole);  // to a whole number, or to the general decimals

struct FormulaRule {
    bool wholeNumbers = false;
    bool asBooked = false;               // with the decimals of vouchers
    bool byField = false;                // targets are named by their fields, not by their display names
    bool totalsRounded = false;          // a total adds what was written, not what was computed
    const GridTable* footers = nullptr;  // in columns with a sum, each cell also gets what rounding took from the last
    // keepsFilledCells and thirdIsFallback hold for a lone assignment only.
    bool keepsFilledCells = false;
    bool thirdIsFallback = false;  // a formula for the rows in which the first one gives 0; there is no total
};

// Computes columns by "target,formula[,total column]", several joined by ";". Within a row a formula sees the results
// of the formulas before it.
void computeColumns(GridTable& table, int lastRow, const QString& assignments, const FormulaRule& rule);
