// Of a long list mostly a screenful is looked at. Its rows stand in the table as numbers of records, and their texts
// are made each time when somebody asks; a row that is written gets texts of its own.
#pragma once

#include <QString>

#include <optional>

class RowSource {
public:
    virtual ~RowSource() = default;
    virtual QString text(int record, int column) = 0;  // the text that the table would keep, by the table's numbers
    // A value for totals, which read whole columns. Nothing: the value must be read from text().
    virtual std::optional<double> wholeNumber(int record, int column) = 0;
};
