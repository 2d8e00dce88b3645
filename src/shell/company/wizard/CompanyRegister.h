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

QList<RegisteredCompany> registeredBelow(int parent);  // 0: the companies; else the years of that one
int saveCompany(const RegisteredCompany& company);     // answers its id
void finishFolders();  // at a start: what a program that was ended has renamed gets back the name that its company has
void deleteCompany(int id);  // row and folder; of a year the row alone
void addCompanyYear(int company, const QString& year, bool active);

struct CodeLevel {
    QString code, name, length, groups;  // no code: a new level
};

QList<CodeLevel> codeLevels(const QString& model);
// False: the codes would be too long. A stored level keeps its length, since codes are built on it.
bool saveCodeLevels(const QString& model, const QList<CodeLevel>& levels);
