#include "admin/users/Users.h"

#include "catalog/DmHesab.h"
#include "catalog/Languages.h"
#include "catalog/ListedName.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/OptionValues.h"
#include "catalog/menus/Menus.h"
#include "catalog/users/Administration.h"
#include "catalog/users/PasswordHash.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int everybody = 1, shortestPassword = 4, shortestOfSupervisors = 8;
constexpr Phrase noUserName{u"نام کاربر را بنویسید", u"Enter the user name", u"اكتب اسم المستخدم"},
    tooLong{u"نام کاربر بیش از حد بلند است", u"The user name is too long", u"اسم المستخدم طويل جدا"},
    userNameTaken{u"کاربر دیگری این نام را دارد", u"Another user has this name", u"هذا الاسم لمستخدم آخر"},
    shortPassword{u"رمز عبور باید دست‌کم چهار نویسه داشته باشد",
                  u"The password needs at least four characters", u"يجب أن تكون كلمة المرور أربعة أحرف على الأقل"},
    shortOfSupervisor{
        u"مسئول سیستم رمز عبور تازه‌ای با دست‌کم هشت نویسه می‌خواهد",
        u"A supervisor needs a new password of at least eight characters",
        u"يحتاج المشرف إلى كلمة مرور جديدة من ثمانية أحرف على الأقل"},
    notOneself{u"مسئول سیستم نمی‌تواند خود را حذف یا برکنار کند",
               u"You can't delete yourself or give up your own supervisor rights",
               u"لا يمكنك حذف حسابك أو إلغاء صلاحية الإشراف منه"},
    keepsWayBack{
        u"مسئول سیستم نمی‌تواند منوها و فرم کاربران را از خود پنهان کند",
        u"You can't hide the menus or the users' window from yourself",
        u"لا يمكن للمشرف إخفاء القوائم أو نافذة المستخدمين عن نفسه"},
    userIsGone{u"این کاربر حذف شده است", u"This user was deleted", u"تم حذف هذا المستخدم"};

// SQL condition for definitions whose rights can be set: windows, and reports for which some user has a right of his
// own.
const QString guarded = QStringLiteral(
    "(Model=1 Or Model=2 And ObjectID In (Select r.ObjectID From UserRules r Join Users u On u.U11=r.ParentCode))");

TZyQuery catalog() {
    return mainQuery();
}

QString loginName(const TZyQuery& user) {
    return UnscrambleText(user.text(u"U1"), setting(Setting::CipherKey));
}

void overlayRules(Rights& rights, int userOrGroup) {
    TZyQuery rules = catalog();
    for (rules.ExecSQL(sql("Select * From UserRules Where ParentCode=%n", userOrGroup)); !rules.atEnd(); rules.next()) {
        const auto known = rights.find(rules.integer(u"ObjectID"));
        if (known == rights.end()) continue;
        known->second = {rules.boolean(u"CanView"), rules.boolean(u"CanInsert"), rules.boolean(u"CanEdit"),
                         rules.boolean(u"CanDelete")};
    }
}

Rights rightsOfGroup(int group) {
    Rights rights;
    for (const NamedId& definition : listGuardedDefinitions()) rights[definition.id] = {};
    overlayRules(rights, everybody);
    overlayRules(rights, group);
    return rights;
}

// Refuses anybody but supervisors. The right is read from the catalog, since it may have been taken away after the
// log-in.
void requireSupervisor() {
    if (catalog().ExecSQL(sql("Select U11 From Users Where U15=1 And U11=%n", session().CurrentUserId)) == 0)
        throw UserRefused(messageText(messages::noRight));
}

// Refuses a password that is too short. Whoever becomes a supervisor needs a new one, since the old one may be too
// short for that.
void checkPassword(const User& user) {
    const auto length = user.newPassword.trimmed().size();
    const bool typed = !user.newPassword.isEmpty();
    if ((user.id == 0 || typed) && length < shortestPassword) throw UserRefused(shortPassword);
    if (user.supervisor && (typed || !readUser(user.id).supervisor) && length < shortestOfSupervisors)
        throw UserRefused(shortOfSupervisor);
}

// Refuses a user who can't be saved as typed, for example with somebody else's name. The full name must differ, too,
// since documents and lists show it.
void check(const User& user) {
    if (user.name.isEmpty()) throw UserRefused(noUserName);
    // The log-in name is stored scrambled, where a Persian letter takes six characters or more.
    constexpr int longestName = 25, longestFullName = 256;
    if ((user.name.size() > longestName && user.name != readUser(user.id).name) ||
        user.fullName.size() > longestFullName)
        throw UserRefused(tooLong);
    checkPassword(user);
    if (user.id == session().CurrentUserId && !user.supervisor) throw UserRefused(notOneself);
    const auto same = [](const QString& a, const QString& b) {
        return sqlserver::compareTexts(a.toStdString(), b.toStdString()) == 0;
    };
    TZyQuery others = catalog();
    for (others.ExecSQL(sql("Select U1,U5 From Users Where U11<>%n", user.id)); !others.atEnd(); others.next())
        if (same(loginName(others), user.name) || same(others.text(u"U5"), user.fullName))
            throw UserRefused(userNameTaken);
}

// Refuses to hide the menus or the users' window from oneself, since nobody might be left who can give the right back.
void checkWayBack(const User& user) {
    TZyQuery needed = catalog();
    needed.ExecSQL("Select ObjectID From Objects Where Model=1 And (Name='Users' Or Type=1)");
    for (; !needed.atEnd(); needed.next())
        if (const auto right = user.rights.find(needed.integer(u"ObjectID"));
            right != user.rights.end() && !right->second.CanView)
            throw UserRefused(keepsWayBack);
}

// Checks only account codes that were changed: the others may belong to another company.
void checkAccounts(const User& user) {
    if (!DmHesab().isOpen()) return;
    User stored = readUser(user.id);
    for (const auto& [column, code] : user.accounts) {
        if (code.isEmpty() || code == stored.accounts[column]) continue;
        if (const QString objection = objectionToAccount(column, code); !objection.isEmpty())
            throw UserRefused(objection);
    }
}

// Highest user number in the documents of all companies. A new user must get a higher one: restored documents may name
// a user whom this installation doesn't list.
int highestUserInBooks() {
    int highest = 0;
    for (const QString& database :
         catalog().ExecSQL("Select Distinct AppPath From MenuProgram Where AppPath<>''", "AppPath")) {
        try {
            const auto books = DmLocal().server().connect(booksOf(database.trimmed()));
            for (const char* table : {"Documents", "Sanads", "Factor", "MCheck", "HCheck", "RCheck"})
                highest = std::max(highest, int(books->select(sql("Select Max(UserId) From %i", table)).number(0, 0)));
        } catch (const sqlserver::Error&) {  // lost or outdated books can't be asked
        }
    }
    return highest;
}

int newUserNumber(int former) {
    TZyQuery query = catalog();
    if (former > query.ExecSQLScaler("Select Max(U11) As Highest From Users", "Highest").toInt()) {
        query.RunSQL(
            sql("SET IDENTITY_INSERT Users ON; Insert Into Users(U11,U6,U2) Values(%n,0,''); "
                "SET IDENTITY_INSERT Users OFF",
                former + 1));
        return former + 1;
    }
    TDualList row;
    row.AddItem("U2", "");
    return query.ProInsert({}, "Users", row, "U11");
}

int addUser(int former) {
    const int id = newUserNumber(former);
    const char* columns =
        "AppId,Application,AppForm,Company,CoName,YearName,AppPath,ComActive,Price,AppImage,ShortCut,"
        "MenuFont,MenuFontSize,MenuFontStyle,MenuFontColor,Sorting";
    catalog().RunSQL(sql("Insert Into MenuProgram(ParentCode,%c) Select %n,%c From MenuProgram Where ParentCode=%n",
                         columns, id, columns, session().CurrentUserId));
    return id;
}

void writeRow(const User& user) {
    TZyQuery query = catalog();
    if (query.RunSQL(sql("Update Users Set U1=%s,U5=%u,U5A=Case When IsNull(U5A,'')='' Or U5A=U5 Then %u Else U5A "
                         "End,ParentCode=%n,PID=%n,U15=%n,AsnadSee=%s Where U11=%n",
                         ScrambleName(user.name, setting(Setting::CipherKey)), user.fullName, user.fullName, user.group,
                         user.profile, int(user.supervisor), user.seesDailyForms ? "True" : "False", user.id)) == 0)
        throw UserRefused(userIsGone);
    if (!user.newPassword.isEmpty())
        query.RunSQL(sql("Update Users Set U2=%s Where U11=%n", hashPassword(user.newPassword), user.id));
    for (const auto& [column, code] : user.accounts)
        query.RunSQL(sql("Update Users Set %i=%s Where U11=%n", column, code, user.id));
}

void writeRights(const User& user) {
    TZyQuery query = catalog();
    query.RunSQL(sql("Delete From UserRules Where ParentCode=%n", user.id));
    Rights usual = rightsOfGroup(user.group);
    for (const auto& [objectId, may] : user.rights) {
        if (may == usual[objectId]) continue;
        query.RunSQL(sql(
            "Insert Into UserRules(ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) Values(%n,%n,%n,%n,%n,%n)",
            user.id, objectId, int(may.CanView), int(may.CanInsert), int(may.CanEdit), int(may.CanDelete)));
    }
}

// Menu entries that open a window (ShowObject) get a user's mark if he may not view it, and lose it if he may. Marks
// stand in the column Opt: "#101#102#". Without room for another, the menu still hides the entry, by the user's rights.
void hideEntries(int userId, const Rights& rights) {
    constexpr int room = 200;
    const QString mark = QStringLiteral("#%1#").arg(userId);
    TZyQuery entries = catalog();
    entries.ExecSQL(
        "Select M.MenuCode,M.Opt,O.ObjectID From MenuDesign M Join Objects O On O.Name=M.MenuEventP1 Where "
        "M.MenuEvent='ShowObject' And O.Model=1");
    for (; !entries.atEnd(); entries.next()) {
        const auto right = rights.find(entries.integer(u"ObjectID"));
        QString hidden = entries.text(u"Opt").replace(mark, QStringLiteral("#"));
        if (hidden == u"#") hidden.clear();
        const QString added = hidden.isEmpty() ? mark : mark.mid(1);
        if (right != rights.end() && !right->second.CanView && hidden.size() + added.size() <= room) hidden += added;
        if (hidden != entries.text(u"Opt"))
            catalog().RunSQL(
                sql("Update MenuDesign Set Opt=%s Where MenuCode=%n", hidden, entries.integer(u"MenuCode")));
    }
    forgetMenus();
}

}  // namespace

std::vector<NamedId> listUsers() {
    std::vector<NamedId> users;
    TZyQuery rows = catalog();
    for (rows.ExecSQL("Select U11,U5 From Users Order By Sorting,U11"); !rows.atEnd(); rows.next())
        users.push_back({rows.integer(u"U11"), rows.text(u"U5")});
    return users;
}

std::vector<NamedId> listUserGroups() {
    std::vector<NamedId> groups;
    const CaptionTable captions(u"Usergroup");
    TZyQuery rows = catalog();
    for (rows.ExecSQL("Select GroupId,GroupName From Usergroup Order By Sorting"); !rows.atEnd(); rows.next())
        groups.push_back({rows.integer(u"GroupId"), captions.shown(0, rows.text(u"GroupName"))});
    return groups;
}

std::vector<NamedId> listGuardedDefinitions() {
    std::vector<NamedId> definitions;
    QStringList names;
    QHash<QString, int> alike;
    const CaptionTable captions(u"Objects");
    TZyQuery rows = catalog();
    for (rows.ExecSQL("Select ObjectID,Name,Caption From Objects Where " + guarded + " Order By ObjectID");
         !rows.atEnd(); rows.next()) {
        const QString caption =
            captions.shown(rows.integer(u"ObjectID"), rows.text(u"Caption")).section(u'+', 0, 0).trimmed();
        names += rows.text(u"Name").trimmed();
        definitions.push_back({rows.integer(u"ObjectID"), caption.isEmpty() ? names.back() : caption});
        ++alike[definitions.back().name];
    }
    // The definitions' names tell equal captions apart.
    for (int index = 0; index < names.size(); ++index)
        if (QString& name = definitions[index].name; alike.value(name) > 1)
            name = QStringLiteral("%1 (%2)").arg(name, names[index]);
    return definitions;
}

bool mayOpenWindow(int objectId) {
    if (DmLocal().GetUserAccess(objectId).CanView) return true;
    QString refusal = messageText(messages::noRight);
    for (const NamedId& window : listGuardedDefinitions())
        if (window.id == objectId) refusal.prepend(window.name + QStringLiteral(": "));
    ShowInfoBox(refusal);
    return false;
}

const QStringList& accountColumns() {
    static const QStringList columns{"sandogh",    "AsnadDNS",    "AsnadD",      "AsnadB",
                                     "CodePishA",  "FroushCode",  "BFroushCode", "TFroushCode",
                                     "KharidCode", "BKharidCode", "TKharidCode"};
    return columns;
}

bool usesOwnForms() {
    return optionIs(u"MoreUserFields", u"yes") ||
           catalog().ExecSQL("Select Top 1 U11 From Users Where PID>1 Or IsNull(CodePishA,'')<>''") > 0;
}

User readUser(int id) {
    User user;
    TZyQuery row = catalog();
    if (row.ExecSQL(sql("Select * From Users Where U11=%n", id)) > 0) {
        user.id = id;
        user.name = loginName(row);
        user.fullName = row.text(u"U5");
        user.group = row.integer(u"ParentCode");
        user.profile = std::max(1, row.integer(u"PID"));
        user.supervisor = row.integer(u"U15") == 1;
        user.seesDailyForms = !row.text(u"AsnadSee").isEmpty() && row.text(u"AsnadSee") != u"False";
    }
    for (const QString& column : accountColumns()) user.accounts[column] = row.text(column).trimmed();
    user.rights = user.id == 0 ? rightsOfPattern(RightsPattern::Seller) : rightsOfGroup(user.group);
    if (user.id != 0) overlayRules(user.rights, user.id);
    return user;
}

Rights rightsOfPattern(RightsPattern pattern) {
    // Sellers don't see the item ledger, since it tells purchase prices.
    static const QStringList sellerAdds{"SaleInvoice", "TouchSale", "ListSale", "SaleReturn",
                                        "CashIn",      "ChequeIn",  "subject"},
        sellerSees{"kala", "anbarcolselect", "Agents", "AccountCard", "SoldGoods", "FormerPrices", "About"};
    constexpr int menuType = 1, helpType = 2;
    Rights rights;
    TZyQuery rows = catalog();
    for (rows.ExecSQL("Select ObjectID,Name,Type,Model From Objects Where " + guarded); !rows.atEnd(); rows.next()) {
        const QString name = rows.text(u"Name");
        // The Wizard makes companies, which is no accountant's task.
        const bool keepsBooks = !administrationWindows().contains(name) && name != u"Wizard",
                   adds = sellerAdds.contains(name);
        const int type = rows.integer(u"Type");
        const bool isMenu = rows.integer(u"Model") == 1 && (type == menuType || type == helpType);
        rights[rows.integer(u"ObjectID")] =
            pattern == RightsPattern::Accountant
                ? TUserAccess{keepsBooks, keepsBooks, keepsBooks, keepsBooks}
                : TUserAccess{.CanView = adds || isMenu || sellerSees.contains(name), .CanInsert = adds};
    }
    return rights;
}

int saveUser(const User& typed) {
    User user = typed;
    user.name = typed.name.trimmed();
    user.fullName = typed.fullName.trimmed().isEmpty() ? user.name : typed.fullName.trimmed();
    // User numbers are read before the transaction, in which the program's own server can't have more than ten
    // databases open.
    const int former = user.id == 0 ? highestUserInBooks() : 0;
    sqlserver::Transaction whole(DmLocal().connection());
    requireSupervisor();
    check(user);
    checkAccounts(user);
    if (user.id == session().CurrentUserId) checkWayBack(user);
    if (user.id == 0) user.id = addUser(former);
    writeRow(user);
    writeRights(user);
    hideEntries(user.id, user.rights);
    whole.commit();
    if (user.id == session().CurrentUserId) session().CurrentUserFullName = user.fullName;
    return user.id;
}

void showEntriesByRights() {
    sqlserver::Transaction whole(DmLocal().connection());
    for (const NamedId& user : listUsers()) hideEntries(user.id, readUser(user.id).rights);
    whole.commit();
}

void deleteUser(int id) {
    sqlserver::Transaction whole(DmLocal().connection());
    requireSupervisor();
    if (id == session().CurrentUserId) throw UserRefused(notOneself);
    if (catalog().RunSQL(sql("Delete From Users Where U11=%n", id)) == 0) throw UserRefused(userIsGone);
    catalog().RunSQL(
        sql("Delete From UserRules Where ParentCode=%n; Delete From MenuProgram Where ParentCode=%n", id, id));
    hideEntries(id, {});
    whole.commit();
}
