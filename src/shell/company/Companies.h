// The companies and fiscal years that a user may open, and what opening one changes program-wide.
#pragma once

#include "catalog/menus/Menus.h"

#include <QString>

#include <map>
#include <optional>
#include <vector>

struct CompanyEntry {  // a row of MenuProgram
    int MenuNum = 0, AppImage = 0;
    QString Application, Company, YearName, AppForm, AppPath, ShortCut, Price;
    MenuEntry look = {};  // font and colour of its menu item

    bool isSeparator() const { return Application.trimmed() == u"-"; }
    QString caption() const;  // for the default account the price stands in place of the year
};

struct CompanyFilter {
    QString text;  // part of form, company or application
    QString year;
};

std::vector<CompanyEntry> listCompanies(const CompanyFilter& filter = {});
std::map<QString, QStringList> listYears();  // with the names of the companies that have books of that year
QString proposedYear();  // the one whose first and last day hold the working date, else the newest; "": there is none
std::optional<CompanyEntry> companyOf(const QString& catalog);  // nothing: the user has no such company

// Sets the session's company values, without opening the database.
void rememberCompany(const CompanyEntry& company);

// Whether the books can be read, without touching the company that is open. When they can't it says why, and offers a
// supervisor to bring a backup back, whose year the entry then has.
bool reachBooks(CompanyEntry& company);

// Opens the books of `catalog` and loads the options of both databases. Throws if the catalog doesn't exist.
void openBooks(const QString& catalog);
void workOn(const QString& date);           // papers begun from now on get this date
void tellOfOtherYear(const QString& date);  // if the date lies outside the open fiscal year
void closeBooks();
