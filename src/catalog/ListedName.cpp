#include "catalog/ListedName.h"

#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

QString booksOf(const QString& company) {
    return sameName(company, u"vok") ? QStringLiteral("VOK86") : company;
}

QString yearDatabaseName(const QString& current, const QString& year) {
    static const QRegularExpression oldYear(QStringLiteral("[0-9]{4}$"));
    return QString(current).remove(oldYear) + year;
}

void followShopName(const QString& before) {
    const QString name = optionText(u"CorporationName").trimmed();
    QString& title = session().ActiveCompanyTitle;
    if (name.isEmpty() || name == before) return;
    if (title.trimmed() == before) {
        const QString own = yearDatabaseName(DmHesab().ServerDatabase, {});
        const QString listed = sql("Select Distinct AppPath From MenuProgram Where Company=%u", before);
        for (const QString& path : mainQuery().ExecSQL(listed, "AppPath"))
            if (sameName(yearDatabaseName(booksOf(path.trimmed()), {}), own))
                mainQuery().RunSQL(
                    sql("Update MenuProgram Set Company=%u Where Company=%u And AppPath=%u", name, before, path));
        mainQuery().RunSQL(
            sql("Update Company Set ComName=%u Where ParentCode=0 And ComName=%u And Not Exists(Select * From "
                "MenuProgram Where Company=%u)",
                name, before, before));
        title = name;
    }
    services().definitions->run("RefreshCaption", {}, {}, {});
}
