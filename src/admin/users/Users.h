// Users and their rights on definitions. For a user only those rights are stored that differ from his group's. What a
// user may do with a new definition: catalog/users/FirstRights.h.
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
    std::map<QString, QString> accounts;  // codes of the user's own accounts, such as his cash box, by accountColumns()
    Rights rights;
    bool operator==(const User&) const = default;
};

struct NamedId {
    int id;
    QString name;
};
std::vector<NamedId> listUsers();
std::vector<NamedId> listUserGroups();
std::vector<NamedId> listGuardedDefinitions();  // definitions whose rights can be set, with their captions
bool mayOpenWindow(int objectId);               // false: the user may not, and has been told so
const QStringList& accountColumns();
// Whether the users' window asks for account profile (which accounts and other codes the user may see) and prepayment
// account: if the option MoreUserFields is "yes", or some user already uses one of them.
bool usesOwnForms();

User readUser(int id);  // 0: a new user, with the rights of a seller

enum class RightsPattern { Seller, Accountant };
Rights rightsOfPattern(RightsPattern pattern);

// Thrown with the reason, in the user's language, if a user can't be saved or deleted.
struct UserRefused : std::runtime_error {
    explicit UserRefused(const QString& reason) : std::runtime_error(reason.toStdString()) {}
};
int saveUser(const User& user);  // returns the id; a new user may open the companies of the supervisor who adds him
void deleteUser(int id);
// Hides menu entries from users by their present rights, after a backup has brought back an older state of the menus.
void showEntriesByRights();
