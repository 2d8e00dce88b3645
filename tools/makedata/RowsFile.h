// Rows of tables as text (*.rows): "[Table] Column = value, Column = 1++" names the table and columns that are the same
// in all rows, or count up; the next line names the other columns; then one row a line, cells between "|". \n is a line
// break, \s a blank that would be cut, \| a bar. Indented lines below a row continue its last cell. The column # holds
// notes for the reader and is left out.
#pragma once

#include "SourceText.h"

struct SourceRow {
    Place place;
    QStringList cells;  // one for each column
};

struct SourceTable {
    Place place;
    QString name;  // empty in a file with a single unnamed table
    QStringList columns;
    std::vector<SourceRow> rows;

    int column(const QString& columnName) const;  // -1 when there is none
};

std::vector<SourceTable> readRows(const QString& file);
