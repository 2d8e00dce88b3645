// Where the texts of a pasted list go. Lists from elsewhere lack what a row knows by itself, such as the unit of its
// item, and what only some shops have, such as cartons; and they have what no row takes, such as telephones.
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
    PastedColumns(GridTable& table, int firstCol, const std::vector<QStringList>& rows);  // as long as both live

    // Rows that were copied in this program and begin with the same columns stand as they stood.
    void takeFields(const QStringList& fields);
    void takeTitles(const QStringList& titles);  // that stood above the list

    // The column on the screen, 0 for none; nothing: the row can't be left. Figures go past the texts that a row knows,
    // and the first ones into what it must have, else into its first amount. The first row decides for all.
    using Known = std::function<std::optional<QString>(int col)>;  // what the row shows there
    std::optional<int> place(int across, const QString& text, const Known& known);

private:
    std::optional<int> find(int across, const QString& text, const Known& known);
    int columnOfFigures(int across, int from) const;
    bool areAll(int across, bool (*such)(const QString& text)) const;  // but blanks

    GridTable& m_table;
    const std::vector<QStringList>& m_rows;
    std::vector<int> m_places;    // by text
    std::map<int, int> m_titled;  // columns on the screen, by text
    int m_last;
    bool m_hasFigures = false;
};
