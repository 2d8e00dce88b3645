// The books of one company and fiscal year: connections and query objects, and the options that come with them.
// Closed until a company is chosen. Voucher numbers, lines and balances of the same books are functions of posting/.
#pragma once

#include "sqlserver/Server.h"
#include "toolkit/query/ZyQuery.h"

#include <QHash>

class TDmHesab {
public:
    explicit TDmHesab(sqlserver::Server& server);
    ~TDmHesab();

    // Query objects of the company, each with one open result at a time; borrowed by name.
    TZyQuery QryProcedure, QryReport, QryDictionary, QryDetail, QryTmpSubject, QrySubject, QryFilter, QryReportDs,
        QryAnbarCol, QryFactor, QryFactorRow, QrySaf, QrySMS, QryWarning, QryTajdid, QTmp;
    TZyQuery QryNewTable, QryNewTableTmp;  // a second company database, usually the next year's
    TZyQuery QryNewYear;                   // a second view of this company
    // A copy of the company on this machine, which code editors keep up to date; closed unless the installation has
    // one.
    TZyQuery QryProcedureLocal, QryReportLocal, QryTmpSubjectLocal, QrySubjectLocal;
    QString ServerDatabase;  // the catalog that is open

    bool isOpen() const { return m_company != nullptr; }
    bool hasLocalCopy() const { return m_local != nullptr; }
    sqlserver::Connection& connection();  // throws while no company is open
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
    std::vector<TZyQuery*> companyQueries();
    void readDictionary(TZyQuery& query, bool ofCompany);

    sqlserver::Server& m_server;
    std::unique_ptr<sqlserver::Connection> m_company, m_newYear, m_newDatabase, m_local;
    QHash<QString, TDualList> m_kindCaptions;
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
