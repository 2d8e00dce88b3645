// A grid that shows the records of one statement and writes through to them. The current record is that of the
// grid's current row, however the rows were sorted since.
#pragma once

#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"

using FieldTexts = QList<std::pair<QString, QString>>;

class RecordGrid {
public:
    explicit RecordGrid(GridTable& grid) : m_grid(grid) {}
    GridTable& grid() const { return m_grid; }

    void open(sqlserver::Connection* connection, const QString& statement);  // the first row becomes current
    void close();                                                            // the grid keeps its texts
    void clear();                                                            // the grid loses its texts, too
    bool isOpen() const { return m_query.isOpen(); }

    // Rows count from 1, as in the grid.
    int count() const { return int(m_records.size()); }
    int row() const { return count() == 0 ? 0 : m_grid.currentRow(); }
    int rowId() const { return count() == 0 ? -1 : m_grid.rowId(row()); }
    void goTo(int row);

    // The current record's number in its table; "": that doesn't number its records, or there is none.
    QString numberOfRecord();
    int rowOf(const QString& numberOfRecord, int otherwise);

    // Of the current row. Without records every field is empty; a field that the statement lacks is an error.
    TZyQuery& record();
    TZyQuery& recordAt(int row);
    bool has(QStringView field) const { return m_query.hasField(field); }
    QString text(QStringView field) { return textAt(row(), field); }
    qint64 number(QStringView field);
    QString textAt(int row, QStringView field);

    void set(const FieldTexts& values) { setAt(row(), values); }  // a single update; an empty grid is left alone
    void setAt(int row, const FieldTexts& values);
    void remove();

    // The first column holds the user's ticks, unless it shows a field.
    bool isTicked(int row) const;
    void tick(int row, bool on);
    std::vector<int> ticked() const;  // empty while the menu of an unticked row is open: the menu is about that row
    std::vector<int> tickedOrCurrent() const;
    // Makes each ticked row current in turn; `visit` may remove it. False: none was ticked.
    bool forTicked(const std::function<void(int row)>& visit);
    bool hasMenuOpen = false;  // the current row's menu is open, or its chosen entry has just begun

private:
    struct Binding {
        int column, field;
    };
    void show(int record, int row);
    bool hasTicks() const;
    int identityField() const;  // -1: none

    GridTable& m_grid;
    TZyQuery m_query;
    std::vector<Binding> m_bindings;
    QHash<int, int> m_records;  // from a row's id to the number of its record
};
