// Users and their rights on definitions. Only rights that differ from those of the user's group are stored. A new
// definition is closed to users who have such rights (catalog/users/FirstRights.h).
#pragma once

#include "catalog/DmLocal.h"

#include <map>
#include <vector>

using Rights = std::map<int, TUserAccess>;  // rights by ObjectID

struct User {
    int id = 0;  // 0: the user isn't stored yet
    QString name, fullName;
    QString newPassword;  // empty: the password stays
    int group = 6, profile = 1;
    bool supervisor = false, seesDailyForms = false;
    std::map<QString, QString> accounts;  // the user's cash box and so on, by accountColumns()
    Rights rights;
    bool operator==(const User&) const = default;
};

struct NamedId {
    int id;
    QString name;
};
std::vector<NamedId> listUsers();
std::vector<NamedId> listUserGroups();
std::vector<NamedId> listGuardedDefinitions();  // definitions with rights, by their captions
bool mayOpenWindow(int objectId);               // false: the user was told which right is missing
const QStringList& accountColumns();
bool usesOwnForms();  // a shop's form asks for a user's account profile or prepayment account; no starter form does

User readUser(int id);  // 0: a new user, with the rights of a seller

enum class RightsPattern { Seller, Accountant };
Rights rightsOfPattern(RightsPattern pattern);

// Reason why a user isn't saved or deleted. Both are one transaction, and only supervisors may do it.
struct UserRefused : std::runtime_error {
    explicit UserRefused(const QString& reason) : std::runtime_error(reason.toStdString()) {}
};
int saveUser(const User& user);  // returns the id; a new user may open the companies of the user who adds him
void deleteUser(int id);
void showEntriesByRights();  // shows and hides menu entries by this installation's rights, behind an import of menus
