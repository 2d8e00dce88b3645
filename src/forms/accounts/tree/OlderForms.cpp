#include "forms/accounts/tree/OlderForms.h"

#include "admin/update/BooksUpdate.h"
#include "catalog/DocumentKinds.h"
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

// True: some window of sales or their orders has a script with the one step, but without the other. It is an older one,
// or the shop's own.
bool isSoldWithout(const char* table, const char* scripts, const char* step, const char* lacking) {
    return mainQuery().ExecSQL(
               sql("Select Top 1 o.ObjectID From %i s Join Objects o On o.ObjectID=s.ObjectID Where o.SType=1 "
                   "And o.AType In (%n,%n) And s.%i Like %u And s.%i Not Like %u",
                   table, saleKind, saleOrderKind, scripts, u'%' + QString(step) + u'%', scripts,
                   u'%' + QString(lacking) + u'%')) > 0;
}

}  // namespace

QString settingsOf(const QString& group) {
    const bool alarms = group.toInt() == tradeGroup && isAlarmAsked();
    return sql(alarms ? SqlText<1>("(DicParent=%n Or DicName='AlarmNeed')") : "DicParent=%n", group);
}

bool lacksWindow(const TZyQuery& option) {
    const QString name = option.text(u"DicName").trimmed();
    // Columns and a question, where others have windows of their own. A single sale without them would forget the
    // price.
    if (name == u"UsePriceLists") return isSoldWithout("ObjectRows", "OnExitP1", "SetFi#", "CustomerPrice#");
    if (name == u"WarnBelowList") return isSoldWithout("MenuDesign", "MenuEventP1", "SaveDocument#", "AskBelowLists#");
    // "ShowCallers" needs no window
    return option.integer(u"DicParent") == kindsOfBusiness && name != u"ShowCallers" &&
           mainQuery().ExecSQL(sql("Select Top 1 MenuCode From MenuDesign Where MenuName=%s", u'[' + name + u']')) == 0;
}

void tellOfMissing(const QStringList& kinds) {
    if (!kinds.isEmpty()) ShowInfoBox(noWindow.text().arg(kinds.join(u", ")) + u' ' + howToTakeNewerForms());
}
