// Codes in filter fields: which table a column's codes come from, and from a typed name to its code. Unlike a document,
// a filter takes groups, too.
#pragma once

#include <QString>

QString codeTableOf(const QString& column, const QString& lookupTable = {});  // "" when it is none of the coded tables

struct CodeRow {
    QString name;
    bool isLeaf = false;  // false also for a code that doesn't exist
};
CodeRow codeRow(const QString& table, const QString& code);

// A code, an abbreviation or a part of a name that fits one row is taken at once; otherwise the table's picker opens.
// "" when nothing was chosen.
QString findCode(const QString& table, const QString& typed);
