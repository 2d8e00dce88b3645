// One column of a table, found once and then read row by row. A column that isn't there reads as empty and takes no
// value, as it does for scripts.
#pragma once

#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"

class Column {
public:
    static Column byField(GridTable& table, QStringView name) { return {table, table.fieldIndex(name.trimmed())}; }
    static Column byName(GridTable& table, QStringView name) {  // the display name; in a memory table the field's
        if (table.kind() == TableKind::RamTable) return byField(table, name);
        return {table, table.nameIndex(name.trimmed())};
    }

    bool exists() const { return m_index >= 0; }
    int index() const { return m_index; }
    QString text(int row) const { return m_table->cell(m_index, row).trimmed(); }
    Amount amount(int row) const { return amountOrZero(text(row)); }  // no number: 0
    void set(int row, const QString& text) const { m_table->setCell(m_index, row, text); }

private:
    Column(GridTable& table, int index) : m_table(&table), m_index(index) {}

    GridTable* m_table;
    int m_index;
};
