// The views of a foreign catalog, which may build on each other in any order.
#pragma once

#include "sqlserver/Connection.h"

#include <QHash>

namespace sqlserver {

class ForeignViews {
public:
    void add(const QString& name, const QString& text) { m_views.insert(name.toLower(), {text}); }

    // Creates the views in the order in which they need each other. A view is left out if a table or view is missing
    // for it, or if it opens too many others: thirty views that each name the former one twice are a billion readings.
    void make(Connection& books);

private:
    struct View {
        QString text;
        bool isTried = false, isMade = false;
        int opened = 0;  // views that are read along with this view, and the view itself
    };
    int openedWith(Connection& books, const QString& name, int depth);

    QHash<QString, View> m_views;  // by their names in lower case
    int m_openedInAll = 0;
    qsizetype m_made = 0;
};

}  // namespace sqlserver
