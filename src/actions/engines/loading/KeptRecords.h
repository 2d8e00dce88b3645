// Hidden columns, which no sheet has, say which record a data-entry window's row is, and which order or note a
// document's row bills. A row that comes back from a sheet goes on with what it left with: a save would store the
// record a second time otherwise, and the order would stay open.
// Where a sheet only changes records, such as the prices of goods, an empty number in it leaves the stored one alone.
// So does everywhere a text that its column can't take, such as "n/a" for a price.
#pragma once

#include "actions/Call.h"

#include <QSet>

class OtherNames;

class KeptRecords {
public:
    explicit KeptRecords(const Call& call);

    void addUnread(int column, int row) { m_unread << std::pair(column, m_grid.rowId(row)); }  // a cell of the sheet
    // Where the user of a data-entry window can't type what a row is about, the sheet brings no new rows either. He
    // reads which were left out, and elsewhere which records stay stored though the sheet lacks them.
    void giveBack() const;
    bool takesNoNewRows() const { return m_namesAreFixed; }
    bool staysStored(int row) const;  // though a sheet that lacks it takes the place of the rows

private:
    using Columns = QList<int>;
    struct Record {
        QStringList keys = {};   // a key for each set of columns in m_tellTale
        QStringList kept = {};   // values of the columns m_kept
        QStringList typed = {};  // values of the columns m_typed
        QString name = {};       // for the user
    };
    QString textOf(const Columns& columns, int row) const;
    QString keyOf(const Columns& columns, int row) const;
    void leaveOut(const QList<int>& rows) const;
    void compareNames(int row, const Record& record, OtherNames& others) const;
    void nameStored(const QList<bool>& isTaken) const;
    void addEarlier();
    bool isStored(const Record& record) const;
    bool staysAsStored(int column, int row) const;
    std::pair<int, QString> lookOf(int row) const { return {m_grid.rowId(row), keyOf(m_names, row)}; }

    // Stored records that earlier sheets have taken out of this window: the next one may bring them again. Other rows
    // have come into it when the last one of the sheet isn't there any more.
    struct Earlier {
        std::pair<int, QString> lastRow;
        QList<Record> records = {};
    };

    GridTable& m_grid;
    Earlier& m_earlier;
    bool m_isEntry;
    Columns m_kept, m_names, m_typed;
    QSet<std::pair<int, int>> m_unread;  // columns and rows' ids
    QList<Columns> m_tellTale;  // by what a row knows its record: first by all of it, in the end by its name alone
    QList<Record> m_records;
    int m_keyColumn = -1;        // column with the table's key
    qsizetype m_recordKey = -1;  // place of the key column in m_kept
    bool m_namesAreFixed = false;
};
