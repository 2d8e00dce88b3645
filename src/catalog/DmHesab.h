// The books of one company and fiscal year: their connections, and the options that come with them. Closed until a
// company is chosen. Statements on them run on a query of OwnQueries.h; voucher numbers, lines and balances are
// functions of posting/.
#pragma once

#include "sqlserver/Server.h"
#include "toolkit/query/ZyQuery.h"

#include <QHash>

class TDmHesab {
public:
    explicit TDmHesab(sqlserver::Server& server);
    ~TDmHesab();

    TZyQuery QryTajdid;      // the invoice row that is being computed again: the commands of its script work on it
    QString ServerDatabase;  // the catalog that is open

    bool isOpen() const { return m_company != nullptr; }
    sqlserver::Connection& connection();  // throws while no company is open
    // A second company database, usually the next year's; null until a script opens one.
    sqlserver::Connection* secondDatabase() const { return m_newDatabase.get(); }
    // A copy of the company on this machine, which code editors keep up to date; null unless the installation has one.
    sqlserver::Connection* localCopy() const { return m_local.get(); }
    void OpenDataBase(const QString& address);
    void CloseDataBase();
    void switchCatalog(const QString& catalog);  // for a definition of another catalog; see CatalogSwitch
    void openNewDataBase(const QString& catalog);

    void SetOptions();
    QString DicValue(const QString& name);
    void remindOfBackup();

    // Caption of a document kind in a language: model "Stype", "Atype" or "Vtype". "" when the code has none.
    QString kindCaption(const QString& model, const QString& code, int language);

private:
    sqlserver::Server& m_server;
    std::unique_ptr<sqlserver::Connection> m_company, m_newDatabase, m_local;
    QHash<QString, TDualList> m_kindCaptions;
};

// Puts the company connection back on every way out.
class CatalogSwitch {
public:
    CatalogSwitch(TDmHesab& books, const QString& catalog);
    ~CatalogSwitch();
    CatalogSwitch(const CatalogSwitch&) = delete;
    CatalogSwitch& operator=(const CatalogSwitch&) = delete;

private:
    TDmHesab& m_books;
    QString m_before;
};

TDmHesab& DmHesab();
void installDmHesab(TDmHesab* module);
