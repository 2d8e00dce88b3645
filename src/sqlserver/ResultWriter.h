// Fills a result set and changes its rows. A text is stored once for a run of equal values in a column; a cell is the
// place where it lies. What is stored never moves to larger memory: a long result would spend a third of its time so.
#pragma once

#include "sqlserver/ResultSet.h"
#include "sqlserver/engine/Engine.h"

#include <deque>
#include <string_view>
#include <vector>

struct sqlite3_value;

namespace sqlserver {

struct ResultSet::Data : QSharedData {
    using Cell = quint32;

    static constexpr int placeBits = 20;  // of a cell; the others name the block

    ResultShape shape;
    std::deque<Cell> cells;
    QList<QByteArray> blocks;
    std::vector<qint64> rowIds;
    int rows = 0;

    std::string_view text(Cell cell) const;
};

class ResultWriter {
public:
    explicit ResultWriter(const ResultShape& shape);
    explicit ResultWriter(ResultSet& existing);  // changes the rows of `existing`; its copies keep their rows

    void readRow(sqlite3_stmt* statement);  // the database's mutex is held
    void appendRow(qint64 rowId);           // all null
    void removeRow(int row);
    void setText(int row, int column, std::string_view text);
    void setNull(int row, int column);

    ResultSet finish();

    // A quick look whether two rows share one text in this column; false doesn't say that theirs differ.
    static bool shareText(const ResultSet& result, int row, int other, int column);
    static std::string_view storedText(const ResultSet& result, int row, int column);  // UTF-8

private:
    struct Value {  // of a number also its bits: making its text is dear
        int type = 0;
        qint64 bits = 0;
        ResultSet::Data::Cell cell = 0;
    };

    ResultSet::Data::Cell cellOf(sqlite3_value* value, size_t column);
    ResultSet::Data::Cell store(std::string_view text, ResultSet::Data::Cell above);

    ResultSet m_result;
    ResultSet::Data* m_data;
    std::vector<Value> m_above;  // last value of each column, whose text an equal value shares
};

}  // namespace sqlserver
