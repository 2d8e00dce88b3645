// State of a row beside its values: editable, visible, colour. It is stored as a text of 13 characters. "1000$00FFFFFF"
// is an editable, visible, white row, and so is any text of another length.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QDate>

struct RowState {
    bool CanEdit = true;
    char State = 0;  // one digit; 1: the row's editor text was changed
    bool Hidden = false;
    TColor Color = 0xFFFFFF;

    bool Editing() const { return State == 1; }
    QString text() const;
    static RowState fromText(QStringView text);
    bool operator==(const RowState&) const = default;
};

// Gives a cell's value as text, number or date. Writing marks the table as modified.
class TCell {
public:
    TCell(GridTable& table, int screenColumn, int row) : m_table(table), m_col(screenColumn), m_row(row) {}
    QString AsString() const;
    int AsInteger() const;  // throws ConversionError
    bool AsBoolean() const;
    QDate AsDate() const;
    void setString(const QString& value);
    void setInteger(int value);
    void setBoolean(bool value);
    void setDate(QDate value);

private:
    GridTable& m_table;
    int m_col, m_row;
};
