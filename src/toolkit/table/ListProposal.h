// A pasted list as it will be entered: where each of its columns goes, and which lines are rows. The program proposes
// it, the user sees it and may change it before anything is entered.
//
// Proposed are, by their titles, columns that this window has, too; what each line stands for, by the books; and of
// amounts with one meaning the last one, since what is left to pay stands behind fee and reduction. Without titles the
// list has the window's own order. Nothing else is guessed: the user sees what is missing.
#pragma once

#include "session/Texts.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/ListLines.h"
#include "toolkit/table/PastedInto.h"

#include <optional>

class GridTable;

enum class RowsThere {
    Open,
    Below,
    Corrected,
    Replaced
};  // what happens to rows that the list names; open: he must say

QStringList titlesOn(const GridTable& table);            // of the columns on the screen, with that of the rows' numbers
QString firstOf(const Phrase& text, QStringList found);  // "Not found (14): Lena Newman, Timo"; "" if there are none
bool isRounded(Amount listed, Amount exact);             // 4111 for 4110.885; also where both are the same
// Leaving a price works the amount out. In a shop's own window nothing may do that.
bool amountsFollow(GridTable& table, const QString& currency);

class ListProposal {
public:
    ListProposal(GridTable& table, const CopiedCells& cells, const PastedInto& window);

    const ListLines& lines() const { return m_lines; }
    bool holdsAmounts(int across) const;  // a column of the list
    std::vector<size_t> rows() const;     // places of the lines that are entered
    bool mustBeSeen() const;
    bool bringsNamesOnly() const;  // nothing has a column but what the lines are for

    // Columns of the table that take something of a list; 0 as a column: goes nowhere.
    const std::vector<int>& targets() const { return m_targets; }
    QString titleOf(int column) const;
    const std::vector<int>& places() const { return m_places; }  // by the list's columns
    int placeOf(int across) const { return m_places[size_t(across)]; }
    int placedAt(int column) const;  // the list's column that goes there; -1: none
    void place(int across, int column);
    std::vector<int> filled() const;  // columns of the table that get something, in the window's order
    std::optional<QString> textFor(size_t line, int column) const;  // "": nothing there; nothing: it doesn't fit
    bool says(size_t line, int column) const;                       // the list has a text there

    QStringList warnings() const;  // of what the books, the rows or the columns don't take
    QStringList notTaken() const;  // texts that don't fit their column
    QString total() const;         // "Amount: 870"
    bool asksForVat() const;
    bool includesVat = false;
    Amount vat() const { return includesVat ? m_window.vat : Amount(); }  // per cent in the amounts

    QStringList standing() const;  // rows with figures, unless the list can only go below them
    std::vector<RowsThere> ways() const;
    RowsThere rowsThere = RowsThere::Open;

    void remember() const;  // for the next list below these titles

    // For whoever enters the list:
    const PastedInto& window() const { return m_window; }
    std::optional<QString> valueOf(size_t line, int across) const;  // what the column stores; nothing: it doesn't fit
    int amountColumn() const { return m_amount; }  // worked out from quantity and price; -1: there is none
    int keyColumn() const { return m_key; }
    int nameOf(int column) const;  // column of the names beside these codes; the same column if there is none
    bool isUnknown(size_t line) const;  // nobody knows here whom or what the line is for
    QString nameIn(size_t line) const;  // of whom or what is unknown
    bool namesRows() const;
    bool mayChange(int row) const;                // false: it comes from another document, say
    bool areGiven() const { return m_areGiven; }  // the window's rows are known ones, and take no further ones
    bool isFile() const { return m_isFile; }      // its blanks say nothing
    std::vector<int> rowsNamed() const;           // by rows(); 0: none
    QString currency() const { return m_currency; }

private:
    struct Meaning {
        QString title;
        unsigned says = 0;
    };
    Meaning meaningOf(const TZyColumn& column) const;
    QStringList textsOf(int across) const;
    bool holds(int across, bool (*such)(const QString& text)) const;  // half of its texts or more
    QString codeOf(const QString& text) const;
    void readKnown();
    bool areOthers(int across) const;
    bool areNamesOfKey(int across) const;
    int findKey() const;
    void proposeByTitles();
    void leaveAmountsWithVat();
    void proposeInOrder(int first);
    void proposeAmount();
    void leaveBothSides();
    void leaveOwnAmounts();
    void proposeVat();
    bool takeRemembered();
    QString memory() const;
    Amount productOf(size_t line, Amount vat) const;
    bool areProducts(int across, Amount vat) const;
    QString keyOf(size_t line) const;
    QStringList said(const std::function<QString(size_t line)>& of) const;  // what `of` has for the lines entered
    QStringList notFound() const;
    QStringList namedOtherwise() const;
    QString otherAmounts() const;  // "These amounts are not quantity × unit price (1): 950"

    GridTable& m_table;
    const PastedInto m_window;
    const QString m_text;  // of the whole list
    ListLines m_lines;
    std::vector<Meaning> m_meanings;  // of the list's columns
    std::vector<int> m_targets, m_places;
    std::vector<int> m_before;  // places before the user changed that of m_changed
    int m_changed = -1;
    const bool m_areGiven, m_isFile;
    int m_key = 0, m_amount = -1;  // columns of the table
    int m_leftAmounts = -1;        // the list's column of amounts that are worked out anew
    KnownTexts m_known;
    QString m_currency;
    bool m_wasSeen = false, m_wentBelow = false;  // below: to the free row behind what he has typed
};
