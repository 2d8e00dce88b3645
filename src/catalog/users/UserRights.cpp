// Finds a user's rights on a definition: by his own rule, else by his group's, else by the rule for everybody.
#include "catalog/DmLocal.h"
#include "catalog/users/Administration.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int everybody = 1;  // user and group ids share one column
bool administrationClosed = false;

// A user's row in the catalog; without one he was deleted, or nobody has logged in.
struct StoredUser {
    std::optional<int> group = {};
    bool supervisor = false;
};

StoredUser currentUser(sqlserver::Connection& connection) {
    TZyQuery row(&connection);
    if (row.ExecSQL(sql("Select ParentCode,U15 From Users Where U11=%n", session().CurrentUserId)) == 0) return {};
    return {row.integer(u"ParentCode"), row.integer(u"U15") == 1};
}

TUserAccess storedAccess(sqlserver::Connection& connection, int objectId, std::optional<int> group) {
    const int user = session().CurrentUserId;
    std::map<int, TUserAccess> rules;
    TZyQuery rows(&connection);
    for (rows.ExecSQL(sql("Select * From UserRules Where ObjectID=%n And ParentCode In (%n,%n,%n)", objectId, user,
                          group.value_or(user), everybody));
         !rows.atEnd(); rows.next())
        rules.emplace(rows.integer(u"ParentCode"), TUserAccess{rows.boolean(u"CanView"), rows.boolean(u"CanInsert"),
                                                               rows.boolean(u"CanEdit"), rows.boolean(u"CanDelete")});
    if (const auto own = rules.find(user); own != rules.end()) return own->second;
    if (!group) return {.CanView = user <= 0};  // a user who was deleted while he works mustn't see more than before
    if (const auto ofGroup = rules.find(*group); ofGroup != rules.end()) return ofGroup->second;
    return rules[everybody];
}

}  // namespace

const QStringList& administrationWindows() {
    static const QStringList names{"Users", "Options", "FormWizard", "ReportWizard", "FrmReference"};
    return names;
}

bool isAdministration(const QString& definition) {
    return administrationWindows().contains(definition.trimmed(), Qt::CaseInsensitive);
}

void closeAdministration(bool closed) {
    administrationClosed = closed;
}

QSet<QString> closedDefinitions() {
    const int user = session().CurrentUserId;
    TZyQuery rules(&DmLocal().connection());
    rules.ExecSQL(
        sql("Select o.Name,r.CanView From UserRules r Join Objects o On o.ObjectID=r.ObjectID Where r.ParentCode In "
            "(%n,%n,(Select ParentCode From Users Where U11=%n)) Order By Case r.ParentCode When %n Then 3 When %n "
            "Then 1 Else 2 End",
            user, everybody, user, user, everybody));
    QSet<QString> closed;
    for (; !rules.atEnd(); rules.next()) {  // the later rule counts
        const QString name = rules.text(u"Name").trimmed().toLower();
        if (rules.boolean(u"CanView"))
            closed.remove(name);
        else
            closed.insert(name);
    }
    if (administrationClosed)
        for (const QString& name : administrationWindows()) closed.insert(name.toLower());
    return closed;
}

TUserAccess TDmLocal::GetUserAccess(int objectId) {
    const StoredUser user = currentUser(connection());
    // Another supervisor may have taken the mark away, or deleted him, while he works.
    if (session().CurrentUserId > 0 && !user.supervisor) session().CurrentUserSupervisor = 0;
    const bool isOpenToAll = session().UserControlOff;
    const bool decidesForOthers =
        (administrationClosed || isOpenToAll) &&
        isAdministration(
            TZyQuery(&connection()).ExecSQLScaler(sql("Select Name From Objects Where ObjectID=%n", objectId), "Name"));
    if (decidesForOthers && administrationClosed) return {.CanView = false};
    if (isOpenToAll && !decidesForOthers) return {true, true, true, true};
    return storedAccess(connection(), objectId, user.group);
}
