// A pasted list as it will be entered: where each of its columns goes, and which lines are rows. doc/lists.md tells the
// rules. What is certain has its place at once. Other figures and days are open: the window asks for them, and takes no
// list before they have a place or are left out.
#pragma once

#include "session/Texts.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/ListLines.h"
#include "toolkit/table/PastedInto.h"

#include <array>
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
    static constexpr int Open = -1;  // place of a column that the user must decide on
    static constexpr int Left = -2;  // and of amounts that the row works out anew, unless he says that they count

    ListProposal(GridTable& table, const CopiedCells& cells, const PastedInto& window);

    const ListLines& lines() const { return m_lines; }
    bool holdsAmounts(int across) const;  // a column of the list
    std::vector<size_t> rows() const;     // places of the lines that are entered
    bool entersNothing() const;
    bool mustBeSeen() const;

    // Columns of the table that take something of a list; 0 as a column: goes nowhere.
    const std::vector<int>& targets() const { return m_targets; }
    std::vector<int> freeFor(int across) const;  // those that wait for such a column of the list
    QString titleOf(int column) const;
    const std::vector<int>& places() const { return m_places; }  // by the list's columns
    int placeOf(int across) const;
    int placedAt(int column) const;  // the list's column that goes there; -1: none
    void place(int across, int column);
    int nextOpen(int from) const;                      // column of the list that waits for him; -1: none
    QString nameOfColumn(int across) const;            // its title or, without titles, its first text
    QString shownText(size_t line, int across) const;  // figures as in all windows

    QStringList warnings() const;    // of what the books, the rows or the columns don't take
    QStringList notTaken() const;    // texts that don't fit their column
    QString total() const;           // "Amount: 870"
    QStringList asLastTime() const;  // "Amount comes from "Farvardin", as last time"
    bool asksForVat() const;
    bool includesVat() const { return m_includesVat; }
    void sayVat(bool isIncluded);
    Amount vat() const { return m_includesVat ? m_window.vat : Amount(); }  // per cent in the amounts

    QStringList standing() const;  // rows that he has typed, unless the list can only go below them
    QStringList lacking() const;   // those of them that no line names
    std::vector<RowsThere> ways() const;
    RowsThere rowsThere = RowsThere::Open;

    void remember() const;  // for the next list below these titles

    // For whoever enters the list:
    const PastedInto& window() const { return m_window; }
    std::vector<int> filled() const;           // columns of the table that get something, in the window's order
    bool says(size_t line, int column) const;  // the list has a text for this column of the table
    std::optional<QString> textFor(size_t line, int column) const;  // what it stores; nothing: it doesn't fit
    int amountColumn() const { return m_amount; }  // worked out from quantity and price; -1: there is none
    int keyColumn() const { return m_key; }
    int nameOf(int column) const;       // column of the names beside these codes; the same column if there is none
    bool isUnknown(size_t line) const;  // the window says in red that nobody knows whom or what the line names
    bool isShared(size_t line) const;   // several have this name
    QString nameIn(size_t line) const;  // of the unknown, as the list calls it
    bool namesRows() const;
    bool mayChange(int row) const;                // false: it comes from another document, say
    bool areGiven() const { return m_areGiven; }  // the window's rows are known ones, and take no further ones
    bool isFile() const { return m_isFile; }      // its blanks say nothing
    std::vector<int> rowsNamed() const;           // by rows(); 0: none
    QString currency() const { return m_currency; }

private:
    enum class Holds { Nothing, Texts, Figures, Days };
    struct Column {
        QString title;
        unsigned says = 0;
        Holds holds = Holds::Nothing;      // zeros are nothing, either
        std::vector<Amount> amounts = {};  // of the lines that name somebody
    };
    using Test = std::function<bool(size_t at)>;
    using OfRow = std::array<int, 3>;  // columns of the list with quantity, price and amount

    Column meaningOf(const TZyColumn& column) const;
    const Column& wanted(int column) const { return m_ours[size_t(std::max(column, 0))]; }
    OfRow placedRow() const;
    int otherSide(int column) const;  // credit for the debit
    QStringList textsOf(int across) const;
    bool holds(int across, const std::function<bool(const QString& text)>& such) const;  // half of its texts or more
    Holds kindOf(int across) const;
    void readAmounts();

    QString codeOf(const QString& text) const;
    void readKnown();
    bool areOthers(int across) const;
    bool areNamesOfKey(int across) const;
    int findKey() const;
    int findNames() const;

    void placeAll();
    void propose();
    void proposeByTitles(const std::vector<int>& targets);
    void proposeInOrder();
    void offerInOrder(const std::vector<int>& listed, const std::vector<int>& columns);
    bool mayLieAt(int across, int column) const;
    void proposeProducts();
    void proposeNeeded();
    void leaveBothSides();
    void leavePacks();
    void leaveNamesAlone();
    void proposeVat();
    std::vector<int> waiting() const;
    std::vector<int> waiting(Holds kind) const;
    void offer(int across, int column);
    bool fits(int across, int target) const;
    bool isNeeded(int target) const;  // no row can do without it, and none has it by itself
    bool isOpen(int across) const;
    Amount figure(int across, size_t at) const;
    bool inAllLines(int shown, const Test& test) const;
    bool haveBoth(int one, int other) const;  // figures in the same line
    bool areProducts(const OfRow& row, Amount vat) const;
    bool isGross(int gross, int net, int less) const;
    bool leadsTo(int from, int to) const;

    QStringList described() const;
    void recall();
    QString memory() const;
    Amount productOf(size_t line, Amount vat) const;
    bool hasFigure(size_t line) const;
    QString keyOf(size_t line) const;
    // What `of` has for those of the lines entered.
    QStringList said(const std::function<bool(size_t line)>& such, const std::function<QString(size_t line)>& of) const;
    QStringList namedOtherwise() const;
    QStringList farPrices() const;
    QString otherMoney() const;
    // Texts of the lines entered that the column of the table gets.
    QStringList entered(const std::function<bool(size_t line, int column)>& such) const;
    QStringList perhapsThousands() const;
    QStringList otherDays() const;
    QStringList otherParties() const;
    QString otherTotal() const;
    QString otherAmounts() const;  // "These amounts are not quantity × unit price (1): 950"
    std::vector<int> ownRows() const;
    QStringList namesOfRows(const std::vector<int>& rows) const;
    std::vector<int> rowsNamedBy(const std::vector<size_t>& lines) const;

    GridTable& m_table;
    const PastedInto m_window;
    const QString m_text;  // of the whole list
    ListLines m_lines;
    std::vector<Column> m_columns, m_ours = {{}};  // of the list; of the table
    std::vector<int> m_targets, m_workedOut;       // of the table; worked out: figures that the row fills by itself
    std::vector<int> m_keys;                       // of the table; those that together name a row
    std::vector<int> m_places, m_proposed;         // by the list's columns
    std::vector<std::pair<int, int>> m_chosen,
        m_recalled;  // the list's columns and their places, the last choice behind
    const bool m_areGiven, m_isFile;
    int m_key = 0, m_amount = -1, m_debit = -1, m_credit = -1, m_count = -1, m_price = -1;  // columns of the table
    int m_keyAcross = -1;  // the list's column that says whom or what a line is for; -1: the titles tell
    int m_names = -1;      // the list's column with the names of its codes; -1: there is none
    KnownTexts m_known;
    QString m_currency;
    bool m_includesVat = false, m_isVatSaid = false, m_isVatOpen = false;
    bool m_hasOldAmounts = false;  // worked out here, before somebody changed quantities and prices in the spreadsheet
    bool m_areRows = false;        // whole ones of the window; else cells from the cursor on
    bool m_isCopy = false;         // of this window's own cells
    bool m_wasSeen = false;
    bool m_wentBelow = false;    // to the free row behind what he has typed
    bool m_isNamedAnew = false;  // the window takes new names, behind codes that it finds itself
};
