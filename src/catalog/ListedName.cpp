#include "catalog/ListedName.h"

#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

void followShopName(const QString& before) {
    const QString name = optionText(u"CorporationName").trimmed();
    QString& title = session().ActiveCompanyTitle;
    if (name.isEmpty() || name == before) return;
    if (title.trimmed() == before) {
        mainQuery().RunSQL(
            sql("Update MenuProgram Set Company=%u Where Company=%u; Update Company Set ComName=%u Where ParentCode=0 "
                "And ComName=%u",
                name, before, name, before));
        title = name;
    }
    services().definitions->run("RefreshCaption", {}, {}, {});
}
