/*
 * Finds the user behind a name and password and loads his row into the session. Because names are
 * stored scrambled, the search reads the users one by one and compares them here instead of in
 * SQL. findUser gives a number, logIn fills the session from it and sets the mark of a logged-on
 * user, and logOff takes that back by the number that the session still holds.
 */
#include "shell/start/Login.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/AtWork.h"
#include "catalog/users/PasswordHash.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "sqlserver/Collation.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

namespace {

// As the database compares texts: in any letter case, whatever form of Yeh and Kaf the keyboard writes. The window for
// the language, which comes first, has perhaps changed its layout.
bool sameName(const QString& typed, const QString& stored) {
    return std::ranges::any_of(QStringList{typed, latinKeys(typed)}, [&](const QString& name) {
        return sqlserver::compareTexts(name.toStdString(), stored.toStdString()) == 0;
    });
}

// An older installation stored the password scrambled: it is accepted once and replaced by its hash.
bool passwordOpens(int userId, const QString& typed, QString stored) {
    // acceptPassword may change its second argument. stored is a copy of the caller's text, and a
    // difference afterwards means that there is a new hash to write.
    const QString before = stored;
    if (typed.isEmpty() || !acceptPassword(typed, stored)) return false;
    if (stored != before) mainQuery().RunSQL(sql("Update Users Set U2=%s Where U11=%n", stored, userId));
    return true;
}

struct Candidate {
    int id;
    QString password;
};

// More than one user can match, as names that differ in letter case count as equal; findUser then
// lets the password decide. The order by number keeps the result the same from one call to the
// next.
QList<Candidate> usersNamed(const QString& name, bool supervisorOnly) {
    TZyQuery users = mainQuery();
    const QString key = setting(Setting::CipherKey);
    QList<Candidate> found;
    users.ExecSQL(QStringLiteral("Select U1,U2,U11,U15 From Users Order By U11"));
    for (; !users.atEnd(); users.next()) {
        if (supervisorOnly && users.integer(u"U15") != 1) continue;
        if (sameName(name, UnscrambleText(users.text(u"U1"), key))) {
            found.append({users.integer(u"U11"), users.text(u"U2")});
        }
    }
    return found;
}

// S1 wins over S2 and S2 over S3; with none of them set the level is 0.
int voucherLevel(const TZyQuery& user) {
    if (user.boolean(u"S1")) return 1;
    if (user.boolean(u"S2")) return 2;
    return user.boolean(u"S3") ? 3 : 0;
}

}  // namespace

std::optional<int> findUser(const QString& name, const QString& password, bool supervisorOnly) {
    for (const Candidate& user : usersNamed(name, supervisorOnly)) {
        if (passwordOpens(user.id, password, user.password)) {
            session().DefaultAccountFlag = name.trimmed() == setting(Setting::DefaultAccountName) &&
                                           password.trimmed() == setting(Setting::DefaultAccountPassword);
            return user.id;
        }
    }
    return std::nullopt;
}

// Without a password to decide, the lowest number among equal names wins.
std::optional<int> findUser(const QString& name) {
    const QList<Candidate> found = usersNamed(name, false);
    return name.isEmpty() || found.isEmpty() ? std::nullopt : std::optional(found.first().id);
}

bool logIn(int userId) {
    TZyQuery user = mainQuery();
    // Asked before the session is touched: an unknown number leaves the current user as he was.
    if (user.ExecSQL(sql("Select * From Users Where U11=%n", userId)) == 0) return false;
    Session& current = session();
    current.CurrentUserId = userId;
    current.CurrentUserGroup = user.integer(u"ParentCode");
    current.CurrentUserProfile = std::max(1, user.integer(u"PID"));
    current.CurrentUserSupervisor = user.integer(u"U15");
    current.CurrentUserVoucherLevel = voucherLevel(user);
    current.CurrentUserName = UnscrambleText(user.text(u"U1"), setting(Setting::CipherKey));
    const QString arabicName = current.CurrentLanguageId == 3 ? user.text(u"U5A") : QString();
    // An Arabic full name that is empty, or not wanted in this language, gives way to the common
    // one.
    current.CurrentUserFullName = arabicName.trimmed().isEmpty() ? user.text(u"U5") : arabicName;
    current.CurrentUserPicture = user.text(u"U14").trimmed();
    current.LayoutCacheUserSuffix = isSet(Marker::UserLayouts) ? current.CurrentUserName : QString();
    markLoggedOn();
    return true;
}

void markLoggedOn() {
    // With no company open, the mark carries an empty database name.
    signIn(session().CurrentUserId, DmHesab().isOpen() ? DmHesab().ServerDatabase : QString());
    mainQuery().RunSQL(sql("Update Users Set U9=1 Where U11=%n", session().CurrentUserId));
}

void logOff() {
    // LoginWindow sets -1 before it asks, so leaving without a login has no mark to take back.
    if (session().CurrentUserId < 0) return;
    mainQuery().RunSQL(sql("Update Users Set U9=0 Where U11=%n", session().CurrentUserId));
    signOut();
}

bool anyUserHasPassword() {
    return mainQuery().ExecSQL(QStringLiteral("Select Top 1 U11 From Users Where isnull(U2,'')<>''")) > 0;
}
