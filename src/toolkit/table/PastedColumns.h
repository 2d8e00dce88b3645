// Where the texts of a pasted list go. Lists from elsewhere lack what a row knows by itself, such as the unit of its
// item, and what only some shops have, such as cartons; and they have what no row takes, such as telephones.
#pragma once

#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

class GridTable;
class TZyColumn;

bool isKnownText(const TZyColumn* column);  // the row brings it along
bool isCode(const QString& text);
bool isBlank(const QStringList& texts);

class PastedColumns {
public:
    // Takes titles and sums off the rows, which live as long. Rows that were copied in this program and begin with the
    // same fields stand as they stood.
    PastedColumns(GridTable& table, std::vector<QStringList>& rows, const QStringList& fields);

    bool areAgreed() const;  // asks, where titles leave open which figure is which
    int first() const { return m_first; }
    int likelyPlace(int across) const;  // while the first row isn't written

    // The column on the screen, 0 for none; nothing: the row can't be left. Figures go past the texts that a row knows,
    // and the first ones into what it must have, else into its first amount. The first row decides for all.
    using Shown = std::function<std::optional<QString>(int col)>;  // in the row
    std::optional<int> place(int across, const QString& text, const Shown& shown);

private:
    void takeTitles();
    void dropSums();
    bool takeFields(const QStringList& fields);
    std::optional<int> find(int across, const QString& text, const Shown& shown);
    int columnOfFigures(int across, int from) const;

    GridTable& m_table;
    std::vector<QStringList>& m_rows;
    int m_first, m_last;
    std::vector<int> m_places;  // by text
    bool m_hasFigures = false;
    QString m_question;
};
