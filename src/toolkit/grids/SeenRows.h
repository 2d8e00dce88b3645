// Whether the user aimed at the rows that a click of his reaches. While the program is busy his clicks wait, and by
// their turn a list may have read others, or sorted them.
#pragma once

#include <QTimer>

#include <vector>

class GridGeometry;
class GridTable;

class SeenRows {
public:
    SeenRows();
    void painted(const GridTable& table, const GridGeometry& geometry);
    bool areThere(const GridTable& table, const GridGeometry& geometry) const;  // and he had the time to look at them

private:
    bool stand(const GridTable& table, const GridGeometry& geometry) const;

    int m_first = 0, m_hidden = 0;
    std::vector<int> m_ids;
    QTimer m_look;  // runs since the picture became another
};
