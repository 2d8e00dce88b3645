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

    void nameByFields(int firstCol, const QStringList& fields);  // of a block that was copied in this program
    void nameByTitles(const QStringList& titles);                // that stood above the list

    struct Line {
        QStringList texts;                                     // "5 pcs" becomes "5"
        std::function<std::optional<QString>(int col)> known;  // what its row shows there; nothing: it can't be left
        int col;                                               // on the screen, of the text before
        int last = 0;                                          // of the last one that was named
        bool isBehindText = false, hasFigures = false, isForeign = false;
    };
    // The column on the screen for the line's next text. Figures go past the texts that a row knows, and the first ones
    // into what it must have, else into its first amount. 0: none takes it, as the unit behind a quantity, and the next
    // text may stand there. Nothing: the row can't be left.
    std::optional<int> place(Line& line, int across);

private:
    enum class Kind { Mixed, Words, Amounts, Days };  // days and telephones are figures, but no amounts
    Kind kind(int across) const { return across < int(m_kinds.size()) ? m_kinds[size_t(across)] : Kind::Mixed; }
    bool areFigures(int across) const { return kind(across) == Kind::Amounts || kind(across) == Kind::Days; }
    bool isNamed(int col) const;
    int neededFrom(int col) const;
    int nextFigures(int col) const;
    bool standsAsHere(int across, int col) const;

    GridTable& m_table;
    const std::vector<QStringList>& m_rows;
    std::vector<Kind> m_kinds;                           // by text
    std::map<int, int> m_named;                          // columns on the screen, by text
    std::map<std::pair<int, int>, bool> m_standsAsHere;  // by text and column: of all rows
};
