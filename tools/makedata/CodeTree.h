// Tables whose codes form a tree (Subject, Material, AnbarCol ...): a row is written down with code and name,
// everything that follows from the tree is worked out here. Widths of the levels are options of the company.
#pragma once

#include "SourceText.h"
#include "sqlserver/Connection.h"

class CodeTree {
public:
    CodeTree(sqlserver::Connection& connection, const QString& table);

    static bool covers(sqlserver::Connection& connection, const QString& table);

    int levelOf(const QString& code) const;       // -1 when the length fits no level
    QString parentOf(const QString& code) const;  // "0" at the top
    void complete(
        const std::map<QString, Place>& places);  // parents, levels, names, number of children; refuses orphans

private:
    sqlserver::Connection& m_connection;
    QString m_table;
    std::vector<int> m_lengths;  // of whole codes, by level

    void addTwins();
};
