// The main catalog: its connection, options, pick lists, user rights, grid layouts.
// One object for the program, made at its start and reached through DmLocal(). Menus, languages and definitions of the
// same catalog have headers of their own.
#pragma once

#include "sqlserver/Server.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/ZyColumn.h"

#include <QHash>

struct Definition;
struct MenuRows;

struct TUserAccess {
    bool CanView = true, CanInsert = false, CanEdit = false, CanDelete = false;
    bool operator==(const TUserAccess&) const = default;
};

class TDmLocal {
public:
    explicit TDmLocal(sqlserver::Server& server, const QString& catalog = QStringLiteral("VOK"));
    ~TDmLocal();

    sqlserver::Server& server() const { return m_server; }
    sqlserver::Connection& connection() { return *m_main; }

    // Options: what the company's and the main catalog's rows of Dictionary say. Tests of their values: Options.h.
    TDualList OptionList;
    QString GetOption(const QString& name) const;               // "" for a missing one
    void SetOption(const QString& name, const QString& value);  // only adds: a loaded option keeps its value
    void SetSysOptions();                                       // forgets all others, and loads the system's options
    void RefreshOption();

    // Column events of look-up columns; each answers the text of the cell.
    QString ListColumn(TZyColumn& column, int col, int row);
    QString DualListColumn(TZyColumn& column, int col, int row);
    QString MaxColumn(TZyColumn& column, int col, int row);

    static void StrToLists(const QString& text, QStringList& values, QStringList& codes);  // lines "value=code"

    TUserAccess GetUserAccess(int objectId);

    // Grid layouts back into the definition, for every user
    void SaveColumnGrid(const GridTable& grid, int objectId, int rowHeight);  // when a window closes
    void SaveGridColumns(const GridTable& grid, int objectId);
    void SaveGridColumnsSort(const GridTable& grid, int objectId);
    void DeleteGridColumns(int objectId);

    std::shared_ptr<const MenuRows> menuRows;  // what Menus.h has read for the main window

private:
    sqlserver::Server& m_server;
    std::unique_ptr<sqlserver::Connection> m_main;
};

TDmLocal& DmLocal();
void installDmLocal(TDmLocal* module);  // the program and tests, once each
