// The books of one company and fiscal year: connections and query objects, and the options that come with them.
// Closed until a company is chosen. Voucher numbers, lines and balances of the same books are functions of posting/.
#pragma once

#include "sqlserver/Server.h"
#include "toolkit/ZyQuery.h"

class TDmHesab {
public:
    explicit TDmHesab(sqlserver::Server& server);
    ~TDmHesab();

    // Query objects of the company, each with one open result at a time; borrowed by name.
    TZyQuery QryProcedure, QryReport, QryDictionary, QryDetail, QryTmpSubject, QrySubject, QryFilter, QryReportDs,
        QryAnbarCol, QryFactor, QryFactorRow, QrySaf, QrySMS, QryWarning, QTmp;
    TZyQuery QryNewTable, QryNewTableTmp;  // a second company database, usually the next year's
    TZyQuery QryNewYear;                   // a second view of this company
    QString ServerDatabase;                // the catalog that is open

    bool isOpen() const { return m_company != nullptr; }
    sqlserver::Connection& connection();  // throws while no company is open
    void OpenDataBase(const QString& address);
    void CloseDataBase();
    void switchCatalog(const QString& catalog);  // for a definition of another catalog; see CatalogSwitch
    void openNewDataBase(const QString& catalog);

    void SetOptions();
    QString DicValue(const QString& name);
    void remindOfBackup();

private:
    sqlserver::Server& m_server;
    std::unique_ptr<sqlserver::Connection> m_company, m_newYear, m_newDatabase;
};

// Puts both company connections back on every way out.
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
