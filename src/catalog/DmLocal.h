// The main catalog: its connection and query objects, options, pick lists, user rights, menus, languages, grid layouts.
// One object for the program, made at its start and reached through DmLocal().
#pragma once

#include "sqlserver/Server.h"
#include "toolkit/ZyColumn.h"
#include "toolkit/ZyQuery.h"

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

    // Options
    TDualList OptionList;
    QString GetOption(const QString& name) const;  // "" for a missing one
    void SetOption(const QString& name, const QString& value);
    void SetSysOptions();
    void RefreshOption();

    void OpenDataBase(const QString& address);
    void CloseDataBase();

    // Column events of look-up columns
    QString ListColumn(TZyColumn& column, int col, int row);
    QString DualListColumn(TZyColumn& column, int col, int row);
    QString MaxColumn(TZyColumn& column, int col, int row);

    static void StrToLists(const QString& text, QStringList& values, QStringList& codes);
    int GetMaxObject(const QString& table, const QString& field);

    TUserAccess GetUserAccess(int objectId);

    // Grid layouts back into the definition
    void SaveColumnGrid(GridTable& grid, int objectId, int source);
    void SaveGridColumns(GridTable& grid, int objectId, int source);
    void SaveGridColumnsSort(GridTable& grid, int objectId, int source);

private:
    sqlserver::Server& m_server;
    std::unique_ptr<sqlserver::Connection> m_main, m_master, m_old;
};

TDmLocal& DmLocal();
void installDmLocal(TDmLocal* module);  // the program and tests, once each
