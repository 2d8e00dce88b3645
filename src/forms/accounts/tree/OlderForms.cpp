#include "forms/accounts/tree/OlderForms.h"

#include "admin/update/BooksUpdate.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int tradeGroup = 1100, kindsOfBusiness = 1700;
constexpr Phrase noWindow{
    u"فرم‌های اینجا قدیمی‌ترند و برای «%1» پنجره‌ای ندارند؛ فرم‌های تازه دارند.",
    u"The forms here are older and have no window for \"%1\"; the newer ones have.",
    u"النماذج هنا أقدم وليس فيها نافذة من أجل «%1»، وهي في النماذج الأحدث."};

// True: sale invoices here check the stock by the older "ControlCount", which refuses goods beyond it only if both
// options, LimitFroosh and AlarmNeed, say so.
bool isAlarmAsked() {
    return mainQuery().ExecSQL("Select Top 1 ObjectID From ObjectRows Where OnExitP1 Like '%ControlCount#%'") > 0;
}

}  // namespace

QString settingsOf(const QString& group) {
    const bool alarms = group.toInt() == tradeGroup && isAlarmAsked();
    return sql(alarms ? SqlText<1>("(DicParent=%n Or DicName='AlarmNeed')") : "DicParent=%n", group);
}

bool lacksWindow(const TZyQuery& option) {
    const QString name = option.text(u"DicName").trimmed();
    const auto isNowhere = [](const QString& place) { return mainQuery().ExecSQL(place) == 0; };
    // Columns and a question, where others have windows of their own.
    if (name == u"UsePriceLists")
        return isNowhere("Select Top 1 ObjectID From ObjectRows Where TitleName='[UsePriceLists]'");
    if (name == u"WarnBelowList")
        return isNowhere("Select Top 1 MenuCode From MenuDesign Where MenuEventP1 Like '%AskBelowLists#%'");
    // "ShowCallers" needs no window
    return option.integer(u"DicParent") == kindsOfBusiness && name != u"ShowCallers" &&
           isNowhere(sql("Select Top 1 MenuCode From MenuDesign Where MenuName=%s", u'[' + name + u']'));
}

void tellOfMissing(const QStringList& kinds) {
    if (!kinds.isEmpty()) ShowInfoBox(noWindow.text().arg(kinds.join(u", ")) + u' ' + howToTakeNewerForms());
}
