// Columns for the texts of a pasted list. Lists from other programs lack columns that a row fills by itself, such as
// the item's unit, or that only some shops use, such as cartons; and they have columns that no row takes, such as
// telephones.
#pragma once

#include "toolkit/table/TitledList.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

class GridTable;
class TZyColumn;

bool isKnownText(const TZyColumn* column);  // true: the row fills the column by itself
bool isCode(const QString& text);
bool isBlank(const QStringList& texts);

class PastedColumns {
public:
    // Takes titles and sums off the rows, which live as long. Rows that were copied in this program and begin with the
    // same fields stand as they stood.
    PastedColumns(GridTable& table, std::vector<QStringList>& rows, const QStringList& fields,
                  const CodesInBooks& inBooks);

    bool areAgreed() const;  // asks the user if titles leave open which figure is which
    int firstColumn() const { return m_first; }
    const QStringList& people() const { return m_titled.people; }  // whom the lines name, though the rows take no names
    const QStringList& leftOut() const { return m_titled.leftOut; }             // figures that have no column here
    const QStringList& titles() const { return m_titles; }                      // none: a list without them
    int likelyPlace(int across) const;                                          // place before the first row is written
    auto countFor(int col) const { return std::ranges::count(m_places, col); }  // how many of the list's go there

    // Column of the screen for a text; 0: there is none; nothing: the row can't be left. Figures go past texts that the
    // row fills by itself, and the first figures go into a required column, else into the first amount. The list's
    // first row decides for all rows.
    using Shown = std::function<std::optional<QString>(int col)>;  // text of the row's column
    std::optional<int> place(int across, const QString& text, const Shown& shown);

private:
    void dropSums();
    bool takeFields(const QStringList& fields);
    std::optional<int> find(int across, const QString& text, const Shown& shown);
    int columnOfFigures(int across, int from) const;

    GridTable& m_table;
    std::vector<QStringList>& m_rows;
    int m_first, m_last;
    std::vector<int> m_places;  // columns by the text's place in the line
    bool m_hasFigures = false;
    QStringList m_titles;
    TitledList m_titled;  // empty, but for lists with titles
};
