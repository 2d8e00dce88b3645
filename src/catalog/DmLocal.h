// The main catalog: its connection and query objects, options, pick lists, user rights, grid layouts.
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

    // Query objects of the main catalog, each with one open result at a time; borrowed by name.
    TZyQuery QryMain, QryLProcedure, QryLReport, QryMenu, QryMenuDesign, QryDictionary, QryTemp, QryObject, QryUser,
        QryCompany, QryYear, QryWord, QryError;
    TZyQuery QryMaster;  // the master catalog, while a company is open
    TZyQuery QryOld;     // a second catalog that its user chooses

    sqlserver::Server& server() const { return m_server; }
    sqlserver::Connection& connection() { return *m_main; }

    // Options: what the company's and the main catalog's rows of Dictionary say. Tests of their values: Options.h.
    TDualList OptionList;
    QString GetOption(const QString& name) const;               // "" for a missing one
    void SetOption(const QString& name, const QString& value);  // only adds: a loaded option keeps its value
    void SetSysOptions();
    void RefreshOption();

    void OpenDataBase(const QString& address);
    void CloseDataBase();
    void openOldCatalog(const QString& catalog);

    // Column events of look-up columns; each answers the text of the cell.
    QString ListColumn(TZyColumn& column, int col, int row);
    QString DualListColumn(TZyColumn& column, int col, int row);
    QString MaxColumn(TZyColumn& column, int col, int row);

    static void StrToLists(const QString& text, QStringList& values, QStringList& codes);  // lines "value=code"
    int GetMaxObject(const QString& table, const QString& field);

    TUserAccess GetUserAccess(int objectId);

    // Grid layouts back into the definition, for every user
    void SaveColumnGrid(const GridTable& grid, int objectId, int rowHeight);  // when a window closes
    void SaveGridColumns(const GridTable& grid, int objectId);
    void SaveGridColumnsSort(const GridTable& grid, int objectId);
    void DeleteGridColumns(int objectId);

    // What Definition.h and Menus.h have read of this catalog.
    QHash<int, std::shared_ptr<const Definition>> definitions;
    std::shared_ptr<const MenuRows> menuRows;

private:
    sqlserver::Server& m_server;
    std::unique_ptr<sqlserver::Connection> m_main, m_master, m_old;
};

TDmLocal& DmLocal();
void installDmLocal(TDmLocal* module);  // the program and tests, once each
