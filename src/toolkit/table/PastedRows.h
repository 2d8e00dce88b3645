// Rows for the lines of a pasted list. Where rows are known or may not repeat, each line goes to the row that it names.
// In any other paper the list goes below all rows; if most of its lines stand there already, with the same notes, the
// user is asked once whether it corrects them. One line over a row that he has gone to, and cells without a code, go
// where the cursor stands. In an older paper that was opened and has got a later day, a list takes the place of all
// rows.
//
//     The paper has 103011 | 45 and 103012 | 60. Pasted are 103012 | 62 and 103013 | 30: one of two lines stands there,
//     which isn't most of them, so both go below. In a stored paper half of them are enough for the question.
#pragma once

#include "toolkit/table/TitledList.h"
#include "toolkit/values/Amount.h"

#include <QHash>
#include <QSet>

#include <functional>
#include <optional>
#include <vector>

class GridTable;
class PastedColumns;

// What a window knows about its rows, and their grid doesn't.
struct RowsOfWindow {
    std::vector<int> keys = {};  // columns that together name a row, and may not repeat; empty: rows may repeat
    bool isStored = false;       // the rows are in the books: the list may be another paper's
    bool isCorrected = false;    // the user has said that the list corrects the rows
    bool hasChosenRow = true;    // the user has gone to the cursor's row himself
    // Ids of rows that stand there from an older paper, which was opened and has got another day: a list of this month
    // takes their place, and who has left isn't charged again. Without those that the user has typed in.
    QSet<int> repeated = {};
    CodesInBooks inBooks = noBooks;
    Amount vat = {};  // per cent that the paper adds to its rows
    // Ending of the fields for money below these titles: "Ex" if the paper or the titles name another currency.
    std::function<QString(const QStringList& titles)> moneyIn = [](const QStringList&) { return QString(); };
    std::optional<QStringList> party = {};  // code and name above all rows; nothing: the paper has no party
};

// Stored rows that a list left out for a new day are hidden until the save knows whose day that is: they go if it
// begins the next paper, and show again if the stored one is corrected.
void settleLeftOut(GridTable& table, bool isNextPaper);

class PastedRows {
public:
    // All of it lives as long. The columns have taken the titles off the lines.
    PastedRows(GridTable& table, const std::vector<QStringList>& lines, const PastedColumns& columns);

    void plan(const RowsOfWindow& window);  // asks the user, if need be

    bool areGiven() const { return m_areGiven; }  // the window's rows are known ones, and take no further ones
    // Row for a line, perhaps behind the last one. Nothing: the line is blank, or belongs to no row.
    std::optional<int> rowFor(size_t line);
    // The line has found its row by this column, which stays as it is.
    bool isFoundBy(size_t line, int col) const;
    int replaced() const { return m_replaced; }               // rows whose figures the list takes the place of
    const QSet<int>& missing() const { return m_missing; }    // ids of the others that have figures
    const QSet<int>& repeated() const { return m_repeated; }  // ids of an older paper's rows, which go
    QString nameOfRow(int row) const;

private:
    struct Key {
        int col, across;  // screen column; place of its code in the lines, else of the name beside it
    };
    bool findKeys(const std::vector<int>& columns);
    int findRows(const RowsOfWindow& window);
    bool isMostOf(int standing, const RowsOfWindow& window) const;
    bool areCorrected(bool isStored) const;
    void noteReplaced(const QSet<int>& repeated);
    QString nameOfLine(const QStringList& texts) const;
    int columnOfNames(int codes) const;
    QString textAt(int col, int row) const;
    bool hasSameNotes(const QStringList& texts, int row) const;
    bool hasFigures(int row) const;
    bool lacksCode(const QStringList& texts) const;
    int rowBelowAll() const;
    std::optional<int> rowFromCursor(const QStringList& texts);

    GridTable& m_table;
    const std::vector<QStringList>& m_lines;
    const PastedColumns& m_columns;
    const bool m_areGiven;
    int m_cursor;              // row for the next line, if they go where the cursor stands
    const bool m_isInFreeRow;  // the cursor, at first
    const bool m_wentBelow;    // the user has gone to the free row of a paper with changes
    bool m_isAtCursor = false;
    std::vector<Key> m_keys;
    QHash<QString, QString> m_codes;  // in the books, by texts of the list
    std::vector<int> m_rows;          // those that the lines name; 0: none
    int m_replaced = 0;
    QSet<int> m_missing, m_repeated;
};
