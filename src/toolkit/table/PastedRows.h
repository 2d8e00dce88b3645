// Rows for the lines of a pasted list. A line goes to the row that it names, where no two rows have the same name. In
// other windows a list that names the rows below the cursor line by line takes their place, and any other list goes on
// below all rows: it may be the bill's next page.
#pragma once

#include <QHash>
#include <QSet>
#include <QStringList>

#include <optional>
#include <vector>

class GridTable;
class PastedColumns;

// What a grid remembers of pasted lists. By it a list is known when it is pasted again.
struct PastedBefore {
    QHash<QString, QString> codes;  // of the rows, by the first texts of their lines, such as barcodes
    QString first;                  // code in the row where the last list begins, and where its paste left the cursor
    int rows = 0;                   // from there to its last line

    QString codeOf(const QString& text) const { return codes.value(text, text); }
};

// What a window knows about its rows, and their grid doesn't.
struct RowsOfWindow {
    std::vector<int> keys = {};  // columns that together name a row, and may not repeat; empty: rows may repeat
    bool areSaved = false;       // the paper was just saved: a list that comes now is the next one's
    bool asksForNext = false;    // the window itself asks then whether the list begins the next paper
    // A list with the same names is rather the next paper's: the one on show is an earlier day's, or another day or
    // cash account was entered above its rows.
    bool isRatherNext = false;
    std::optional<QStringList> party = {};  // code and name above all rows; nothing: the paper has no party
};

class PastedRows {
public:
    // All of it lives as long. The columns have taken the titles off the lines.
    PastedRows(GridTable& table, const std::vector<QStringList>& lines, const PastedColumns& columns,
               const PastedBefore& before, const RowsOfWindow& window);

    // The first line has gone below the rows of a saved paper, and the user has said that he corrects that paper. True:
    // the list names some of those rows, and begins anew at the first of them.
    bool beginsAnew(const RowsOfWindow& window);

    bool areGiven() const { return m_areGiven; }  // the window's rows are known ones, and take no further ones
    // Row for the next line, perhaps behind the last one. Nothing: the line is blank, or belongs to no row.
    std::optional<int> next(const QStringList& texts);
    // The last line has found its row by this column, which stays as it is.
    bool isFoundBy(int col) const;
    // The list goes over rows that had other figures, and the user may have meant it to go below them.
    bool replaces(int row) const;
    // Names of rows that keep their figures, though the list has taken the place of those around them: their lines are
    // missing in it.
    QStringList missing(int lastRow) const;

private:
    struct Key {
        int col, code, name;  // screen column; places of the code and of the name beside it in the lines, -1: none
    };
    void findKeys(const std::vector<int>& columns);
    void findRows(int first, int end);
    void findOwnRows(int first, int end);
    void forgetKeys();
    int named(const QStringList& texts);
    QString nameOf(const QStringList& texts) const;
    QString textAt(int col, int row) const;

    QSet<QString> ownWords() const;
    bool isCorrected(int first, int end);
    bool needOwnWords() const;
    bool isFilled(int row) const;
    bool isNamedBy(const QStringList& texts, int row) const;
    bool isInList(int row) const;
    int firstNamed(int end) const;
    int takePlace(int first, int end, bool byName = false);
    bool correctsSaved(int first, int end) const;
    bool isPastedAgain(int first, int end);
    bool hasFigures(int row) const;
    bool lacksCode(const QStringList& texts) const;
    int passMissing(const QStringList& texts, int row);
    int rowBelowAll() const;
    int firstRow();
    std::optional<int> below(const QStringList& texts);
    bool isOfOtherRow(const QStringList& texts, int row) const;

    GridTable& m_table;
    const std::vector<QStringList>& m_lines;
    const PastedColumns& m_columns;
    const PastedBefore& m_before;
    const bool m_areGiven;
    const int m_start;  // row of the cursor
    bool m_areSaved, m_asksForNext;
    const bool m_isRatherNext;
    std::vector<Key> m_keys;  // empty: the lines name no rows
    QHash<QString, QList<int>> m_byCode, m_byName;
    QSet<int> m_named;         // rows that are taken by the line that named them
    QSet<QString> m_words;     // see ownWords()
    int m_inList = 0;          // next row whose code or name is in the list
    int m_formerEnd = 0;       // row below the list that was pasted here before
    QList<int> m_passed;       // rows whose lines are missing in the list
    std::optional<int> m_row;  // row of the last line that named none
    bool m_takesPlace = false, m_isFound = false;
};
