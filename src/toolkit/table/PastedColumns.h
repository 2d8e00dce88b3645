// Where the texts of a pasted block go. Lists from elsewhere lack what a row knows by itself, such as the unit of its
// item, and what only some shops have, such as cartons.
#pragma once

#include <QStringList>

#include <functional>
#include <map>
#include <optional>
#include <vector>

class GridTable;
class TZyColumn;

bool isKnownText(const TZyColumn* column);  // the row brings it along

class PastedColumns {
public:
    PastedColumns(GridTable& table, const std::vector<QStringList>& rows);  // as long as both live

    struct Line {
        const QStringList& texts;
        std::function<std::optional<QString>(int col)> known;  // what its row shows there; nothing: it can't be left
        int col;                                               // on the screen, of the next text
        bool isBehindText = false, hasFigures = false, isForeign = false;
    };
    // Moves the line on to the column of this text. Figures go past the texts that a row knows, and the first ones into
    // what it must have, else into its first amount. False: its row can't be left.
    bool findPlace(Line& line, int across);

private:
    bool areFigures(int across) const { return across < int(m_areFigures.size()) && m_areFigures[size_t(across)]; }
    int neededFrom(int col) const;
    int nextFigures(int col) const;
    bool standsAsHere(int across, int col, int needed) const;

    GridTable& m_table;
    const std::vector<QStringList>& m_rows;
    std::vector<bool> m_areFigures;
    std::map<std::pair<int, int>, bool> m_standsAsHere;  // by text and column: of all rows
};
