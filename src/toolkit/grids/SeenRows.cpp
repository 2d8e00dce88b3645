#include "toolkit/grids/SeenRows.h"

#include "toolkit/grids/GridGeometry.h"
#include "toolkit/table/GridTable.h"

#include <QGuiApplication>
#include <QStyleHints>

SeenRows::SeenRows() {
    m_look.setSingleShot(true);
    m_look.callOnTimeout([this] {
        if (m_look.interval() > 0) m_look.start(0);  // behind the clicks that still wait
    });
}

void SeenRows::painted(const GridTable& table, const GridGeometry& geometry) {
    if (!stand(table, geometry)) m_look.start(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    m_first = geometry.firstShownRow();
    m_hidden = geometry.hiddenRows();
    m_ids.clear();
    for (int row = m_first; row <= geometry.lastShownRow(); ++row) m_ids.push_back(table.rowId(row));
}

bool SeenRows::areThere(const GridTable& table, const GridGeometry& geometry) const {
    return !m_look.isActive() && stand(table, geometry);
}

// Scrolling changes nothing: each row is where it was.
bool SeenRows::stand(const GridTable& table, const GridGeometry& geometry) const {
    for (int at = 0; at < int(m_ids.size()); ++at)
        if (table.rowId(m_first + at) != m_ids[size_t(at)]) return false;
    return !m_ids.empty() && geometry.hiddenRows() == m_hidden;  // no ids: the user has seen no rows yet
}
