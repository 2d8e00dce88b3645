/*
 * Writes the rules of one definition anew: the old rows go first, then come either copies of the
 * original's rows or a default set.
 */
#include "catalog/users/FirstRights.h"

#include "session/Session.h"
#include "toolkit/values/Texts.h"

void giveFirstRights(sqlserver::Connection& main, int objectId, int original) {
    constexpr int everybody = 1, allUsers = 6;
    const QString insert = "Insert Into UserRules (ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) ";
    main.run(sql("Delete From UserRules Where ObjectID=%n", objectId));
    const QString ofOriginal =
        sql("Select ParentCode,%n,CanView,CanInsert,CanEdit,CanDelete From UserRules Where ObjectID=%n", objectId,
            original);
    // With no original, or one without rules, nothing is copied and the defaults follow.
    if (main.run(insert + ofOriginal).rowsAffected > 0) return;
    main.run(insert + sql("Values (%n,%n,1,1,1,1)", allUsers, objectId));
    main.run(insert + sql("Values (%n,%n,1,0,0,0)", everybody, objectId));
    // Rows of zeros outrank the group's rule; supervisors (U15 = 1) and the current user get none.
    main.run(insert + sql("Select U11,%n,0,0,0,0 From Users Where IsNull(U15,0)<>1 And U11<>%n And U11 In (Select "
                          "ParentCode From UserRules)",
                          objectId, session().CurrentUserId));
}
