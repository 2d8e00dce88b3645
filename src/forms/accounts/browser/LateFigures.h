// The stock of an item is a sum over all its movements, so it takes the longer the fuller the books are. Goods are
// therefore listed without it, and the figures follow from the top down while the user already reads and types.
#pragma once

#include "actions/engines/codes/CodedTable.h"

class GridTable;

class LateFigures {
public:
    LateFigures(const CodedTable& table, GridTable& grid) : m_table(table), m_grid(grid) {}

    // The statement with nulls in place of the figures of that select list, unless its rows are ordered by one.
    QString without(const QString& statement, const QString& selectList, const QString& order) const;
    void expect(const QString& selectList, const QString& codeColumn);  // the grid was filled from such a statement
    void expectNone() { m_due.clear(); }

    bool isDue(const QString& field) const { return m_due.contains(field.trimmed(), Qt::CaseInsensitive); }
    bool readSome();  // false: none is left
    void readAll();

private:
    QStringList figuresOf(const QString& selectList) const;

    const CodedTable& m_table;
    GridTable& m_grid;
    QStringList m_due;
    QString m_codeColumn;
    int m_nextRow = 1;
};
