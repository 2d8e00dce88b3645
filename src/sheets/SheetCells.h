// The cells of a sheet while it is read. A file names the places of its cells, and many may share one text, so a tiny
// one could ask for gigabytes: all readers count cells and letters here.
#pragma once

#include <QStringList>

class SheetCells {
public:
    void put(int row, int col, const QString& text);  // throws when the sheet grows beyond any list of business
    void repeatBelow(int row, int col, int lastRow);  // into the empty cells below, as far as there are rows
    QList<QStringList> take() { return std::move(m_rows); }

private:
    QList<QStringList> m_rows;
    qsizetype m_count = 0, m_letters = 0;
};

[[noreturn]] void failSheet(const QString& reason);  // an error of storage
[[noreturn]] void failDamagedSheet();
[[noreturn]] void failLongSheet();  // more rows than the kind of file holds
