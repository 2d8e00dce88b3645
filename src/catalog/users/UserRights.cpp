// Finds a user's rights on a definition: by his own rule, else by his group's, else by the rule for everybody.
#include "catalog/DmLocal.h"
#include "catalog/users/Administration.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int everybody = 1;  // user and group ids share one column
bool administrationClosed = false;

std::optional<TUserAccess> ruleFor(TZyQuery& query, int userOrGroup, int objectId) {
    if (query.ExecSQL(sql("SELECT * FROM UserRules WHERE ParentCode = %n And ObjectID = %n", userOrGroup, objectId)) ==
        0) {
        return std::nullopt;
    }
    return TUserAccess{query.boolean(u"CanView"), query.boolean(u"CanInsert"), query.boolean(u"CanEdit"),
                       query.boolean(u"CanDelete")};
}

TUserAccess storedAccess(sqlserver::Connection& connection, int objectId) {
    TZyQuery query(&connection);
    const int user = session().CurrentUserId;
    if (const auto own = ruleFor(query, user, objectId)) return *own;
    if (query.ExecSQL(sql("SELECT ParentCode FROM Users WHERE U11 = %n", user)) == 0)
        return {.CanView = user <= 0};  // a user who was deleted while he works mustn't see more than before
    const int group = query.integer(u"ParentCode");
    if (const auto ofGroup = ruleFor(query, group, objectId)) return *ofGroup;
    return ruleFor(query, everybody, objectId).value_or(TUserAccess());
}

// Another supervisor may have taken the mark away, or deleted him, while he works.
void forgetLostSupervisor(sqlserver::Connection& connection) {
    Session& now = session();
    if (now.CurrentUserSupervisor != 1 || now.CurrentUserId <= 0) return;
    TZyQuery user(&connection);
    if (user.ExecSQL(sql("Select U11 From Users Where U15=1 And U11=%n", now.CurrentUserId)) == 0)
        now.CurrentUserSupervisor = 0;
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
    forgetLostSupervisor(connection());
    const bool isOpenToAll = session().UserControlOff;
    const bool decidesForOthers =
        (administrationClosed || isOpenToAll) &&
        isAdministration(
            TZyQuery(&connection()).ExecSQLScaler(sql("Select Name From Objects Where ObjectID=%n", objectId), "Name"));
    if (decidesForOthers && administrationClosed) return {.CanView = false};
    if (isOpenToAll && !decidesForOthers) return {true, true, true, true};
    return storedAccess(connection(), objectId);
}
