// The lines of a pasted list: where they begin, what stands above and below them, and whether one belongs to its row.
#pragma once

#include <QStringList>

#include <vector>

class GridTable;

bool isCode(const QString& text);
bool isBlank(const QStringList& texts);
bool readsAlike(const QString& one, const QString& other);  // as the database compares texts

// Where the list's first column stands. New names go past the codes, which their save gives. In a list of known rows
// the cursor is behind the codes or names that his own list begins with.
int firstColumn(GridTable& table, const std::vector<QStringList>& lines);

QStringList takeTitles(GridTable& table, int firstCol, std::vector<QStringList>& lines);
void dropSums(GridTable& table, int firstCol, std::vector<QStringList>& lines);

// Whoever sorted the rows in a spreadsheet would give an item what belongs to another one.
bool isOfOtherRow(GridTable& table, int row, int firstCol, const QStringList& texts);
