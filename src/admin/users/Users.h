// Users and their rights on definitions. A user's own rules are only those that differ from his group's. A new
// definition is closed to whoever has any (catalog/users/FirstRights.h).
#pragma once

#include "catalog/DmLocal.h"

#include <map>
#include <vector>

using Rights = std::map<int, TUserAccess>;  // by ObjectID

struct User {
    int id = 0;  // 0: not stored yet
    QString name, fullName;
    QString newPassword;  // empty: it stays
    int group = 6, profile = 1;
    bool supervisor = false, seesDailyForms = false;
    std::map<QString, QString> accounts;  // his own cash box and so on, by the column of accountColumns()
    Rights rights;
    bool operator==(const User&) const = default;
};

struct NamedId {
    int id;
    QString name;
};
std::vector<NamedId> listUsers();
std::vector<NamedId> listUserGroups();
std::vector<NamedId> listGuardedDefinitions();  // by caption
bool mayOpenWindow(int objectId);               // false: the user was told which row of the rights lacks its tick
const QStringList& accountColumns();
bool usesOwnForms();  // a shop's form asks for a user's account profile or prepayment account; no starter form does

User readUser(int id);  // 0: a new one, with the rights of a seller

enum class RightsPattern { Seller, Accountant };
Rights rightsOfPattern(RightsPattern pattern);

// Each is one transaction and throws a UserRefused that says why not. Only a supervisor may do either.
struct UserRefused : std::runtime_error {
    explicit UserRefused(const QString& reason) : std::runtime_error(reason.toStdString()) {}
};
int saveUser(const User& user);  // answers his id; a new user may open the companies of the one who adds him
void deleteUser(int id);
void showEntriesByRights();  // shows and hides menu entries by this installation's rights, behind an import of menus
