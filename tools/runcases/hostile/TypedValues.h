// All that a user can have typed into a window: its columns, its header fields, and values that were filled from them.
#pragma once

#include "actions/CommandWindow.h"

class TypedValues {
public:
    TypedValues(CommandWindow& window, const QStringList& variables);  // remembers them as they are

    QStringList names() const;
    void restore() const;
    void overwrite(const QString& name, const QString& text) const;  // a column in all its rows

private:
    struct Rows {
        QMap<QString, QStringList> cells;  // by field
        int count = 1, current = 1;
    };
    std::array<GridTable*, 2> tables() const;

    CommandWindow& m_window;
    std::array<Rows, 2> m_rows;
    QMap<QString, QString> m_values;
};
