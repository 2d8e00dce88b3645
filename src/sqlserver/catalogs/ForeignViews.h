// The views of a foreign catalog, which may build on each other in any order.
#pragma once

#include "sqlserver/Connection.h"

#include <QHash>

namespace sqlserver {

class ForeignViews {
public:
    void add(const QString& name, const QString& text) { m_views.insert(name.toLower(), {text}); }

    // Those that nothing is left for stay behind, and those that open too many others: where each names the one before
    // it twice, thirty are a billion.
    void make(Connection& books);

private:
    struct View {
        QString text;
        bool isTried = false, isMade = false;
        int opened = 0;  // views that are read with this one, itself included
    };
    int openedWith(Connection& books, const QString& name, int depth);

    QHash<QString, View> m_views;  // by their names in lower case
    int m_openedInAll = 0;
    qsizetype m_made = 0;
};

}  // namespace sqlserver
