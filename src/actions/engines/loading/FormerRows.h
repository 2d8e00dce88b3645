// Rows of a window that takes a sheet. A row that the sheet has, too, changes only where the sheet says something that
// a user may type there: the record that it is stored as, the order that it bills, and a price that has no column in
// the sheet or that nobody can read stay as they are. What the sheet lacks stays below its rows. Only a record that
// stays in the books leaves the window, and so does what the user gives up.
#pragma once

#include "actions/Call.h"
#include "sheets/GridImport.h"

#include <QHash>

class FormerRows {
public:
    explicit FormerRows(const Call& call);  // before the sheet is read

    void giveBack(const TakenCells& sheet);
    // The sheet says something else there than the row had.
    bool isNews(int column, int row) const { return m_news.contains({column, m_grid.rowId(row)}); }

private:
    using Columns = QList<int>;
    // What happens to a row that the sheet lacks. IfWanted: it isn't stored, or the next save takes it out of the
    // books.
    enum class Stays { InWindow, InBooks, IfWanted };
    struct Row {
        QStringList texts = {};  // by column
        Stays stays = Stays::IfWanted;
        bool isTaken = false;  // the sheet has it
    };
    // Records that earlier sheets have taken out of this window: the next one may bring them again. Other rows have
    // come into it when the last one of the sheet isn't there any more.
    struct Earlier {
        QString lastOfSheet = {};
        QList<Row> rows = {};
    };
    QStringList textsOf(int row) const;
    QString textOf(const Columns& columns, const QStringList& texts) const;
    QString keyOf(const Columns& columns, const QStringList& texts) const;
    void findIn(const TakenCells& sheet);
    void giveBack(int row, const Row* former, const TakenCells& sheet);
    void keepOthers();

    GridTable& m_grid;
    Earlier& m_earlier;
    Columns m_texts, m_names;   // on the screen; names tell what a row is about
    QList<Columns> m_together;  // figures that say one thing: one of them takes the place of the others
    bool m_areGiven;            // nobody types these names, so the sheet brings no new rows either
    QList<Row> m_rows;
    QHash<int, qsizetype> m_formerOf;  // places in m_rows, by the ids of the sheet's rows
    QSet<std::pair<int, int>> m_news;  // columns and rows' ids
};
