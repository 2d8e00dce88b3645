// What the company wizard stores: companies and their years in the table Company, each with a folder below "Data", and
// the levels of the account codes. A short name is always one plain folder name; every function throws otherwise.
#pragma once

#include <QList>
#include <QString>

struct RegisteredCompany {
    int id = 0;  // 0: a new one
    QString name, shortName;
    bool active = true;
};

QList<RegisteredCompany> registeredBelow(int parent);  // years of the company with this id; 0: all companies
int saveCompany(const RegisteredCompany& company);     // answers the company's id
void finishFolders();        // at each start: folders get their company's name again if a renaming was cut off
void deleteCompany(int id);  // a company with its folder, or the row of a year
void addCompanyYear(int company, const QString& year, bool active);

struct CodeLevel {
    QString code, name, length, groups;  // no code: a new level
};

QList<CodeLevel> codeLevels(const QString& model);
// False: the codes would be too long. A stored level keeps its length, since codes are built on it.
bool saveCodeLevels(const QString& model, const QList<CodeLevel>& levels);
