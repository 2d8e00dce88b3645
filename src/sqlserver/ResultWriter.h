// Fills a result set and changes its rows. All texts of a result lie in one block, each once for a run of equal values
// in a column; a cell is the place of its text there.
#pragma once

#include "sqlserver/ResultSet.h"
#include "sqlserver/engine/Engine.h"

#include <string_view>

struct sqlite3_value;

namespace sqlserver {

struct ResultSet::Data : QSharedData {
    using Cell = quint32;

    ResultShape shape;
    std::vector<Cell> cells;
    QByteArray texts;
    std::vector<qint64> rowIds;
    int rows = 0;

    std::string_view text(Cell cell) const;
};

class ResultWriter {
public:
    explicit ResultWriter(const ResultShape& shape);
    explicit ResultWriter(ResultSet& existing);  // changes its rows; copies of it keep theirs

    void readRow(sqlite3_stmt* statement);  // the database's mutex is held
    void appendRow(qint64 rowId);           // all null
    void removeRow(int row);
    void setText(int row, int column, std::string_view text);
    void setNull(int row, int column);

    ResultSet finish();

    // A quick look whether two rows share one text in this column; false doesn't say that theirs differ.
    static bool shareText(const ResultSet& result, int row, int other, int column);

private:
    ResultSet::Data::Cell cellOf(sqlite3_value* value, const Column& column, ResultSet::Data::Cell above);
    ResultSet::Data::Cell store(std::string_view text, ResultSet::Data::Cell above);

    ResultSet m_result;
    ResultSet::Data* m_data;
};

}  // namespace sqlserver
