#include "catalog/users/FirstRights.h"

#include "toolkit/values/Texts.h"

void giveFirstRights(sqlserver::Connection& main, int objectId, int original) {
    constexpr int everybody = 1, allUsers = 6;
    const QString insert = "Insert Into UserRules (ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) ";
    main.run(sql("Delete From UserRules Where ObjectID=%n", objectId));
    main.run(insert + sql("Values (%n,%n,1,1,1,1)", allUsers, objectId));
    main.run(insert + sql("Values (%n,%n,1,0,0,0)", everybody, objectId));
    main.run(insert + sql("Select ParentCode,%n,CanView,CanInsert,CanEdit,CanDelete From UserRules Where "
                          "ObjectID=%n And ParentCode Not In (%n,%n)",
                          objectId, original, allUsers, everybody));
}
