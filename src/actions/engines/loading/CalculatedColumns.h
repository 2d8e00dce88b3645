// Writes records into the memory table, column by column from the first. Calculated columns are known by their names:
// Flag (the side), SumBedBes (running balance, which needs Flag before it), Rest (its formula), Detail, Tag.
#pragma once

#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

struct CalculationRule {
    bool rowsAreTotals = false;
    bool sideOfBalance = true;  // Flag tells the side of SumBedBes; else that of its own row
    bool computesRest = true;
    bool rounds = true;  // to the general decimals
};

class MemoryRowWriter {
public:
    MemoryRowWriter(const GridTable& columns, GridTable& rows, const CalculationRule& rule);

    const QStringList& fields() const { return m_fields; }  // fields that the writer reads of each record
    void bind(const TZyQuery& query);
    void write(int record, int row);

private:
    enum class Kind { Text, Tick, CreditMark, Fixed, Side, Balance, Turnover, Formula };
    struct Operand {
        QChar sign;
        int column;
    };
    struct Cell {
        int column;
        Kind kind;
        int field = -1;  // in fields()
        QString text = {};
        std::vector<Operand> formula = {};
    };

    void plan(const TZyColumn& column, const CalculationRule& rule);
    int need(const QString& field);
    bool repeats(const Cell& cell, int record) const;
    void needAmounts();
    std::vector<Operand> formulaOf(const TZyColumn& column) const;
    QString textOf(const Cell& cell, int record, int row);
    Amount amount(int record, int field) const;
    Amount evaluate(const std::vector<Operand>& formula, int row) const;
    QString numberText(Amount value) const;
    const QString& sideOf(Amount balance) const;

    const GridTable& m_columns;
    GridTable& m_rows;
    const bool m_rounds;
    std::vector<Cell> m_cells;
    QStringList m_fields;
    std::vector<int> m_places;  // of the fields in the records
    const sqlserver::ResultSet* m_records = nullptr;
    int m_debitField = -1, m_creditField = -1, m_sideColumn;
    int m_last = -1;  // the record that was written last
    Amount m_net, m_balance;
    std::array<QString, 3> m_sides;
};
