/*
 * Resolves a name by trying fixed answers, dates counted from today, the names shared with
 * placeholderValue and the options of DmLocal, in that order; the first hit wins, so an option
 * can't replace a name listed here.
 */
#include "actions/library/helpers/CommandPlaceholder.h"

#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"

TokenValue commandPlaceholderValue(QStringView name) {
    static const QHash<QStringView, int> daysFromToday{{u"Date", 0},        {u"DateEmrooz", 0},   {u"SelectDate", 0},
                                                       {u"DateFarda", 1},   {u"DatePasFarda", 2}, {u"DateDirooz", -1},
                                                       {u"Date10Rooz", -10}};
    static const QStringList asEverywhere{"Time",        "ParentCode",      "ObjectSelectMenu", "ActiveYear",
                                          "ProgramName", "ActiveMonthName", "ActiveDayName",    "UserID",
                                          "UserName",    "ActiveMonth",     "ActiveMonth-1",    "ActiveMonthL",
                                          "ActiveDay",   "ActiveDorehCode", "ActiveDoreh",      "ActiveMarkaz"};
    // Answered before the option list is asked, so these two don't come back as their own name.
    if (name == u"SanadDate" || name == u"ActiveDate") return {};
    if (name == u"SoftwareKind") return {QStringLiteral("NetWork")};
    if (name == u"SelectDate" && !session().SelectDate.isEmpty()) return {session().SelectDate};
    // SelectDate gets here when the session holds none, and then means today.
    if (daysFromToday.contains(name)) return {DateToCalendarText(QDate::currentDate().addDays(daysFromToday[name]))};
    if (asEverywhere.contains(name)) return placeholderValue(name);
    const TDualItem* option = DmLocal().OptionList.ItemByName(name);
    // An unknown name comes back as SQL text without its brackets: [Code] becomes plain Code.
    if (!option) return {name.toString(), TokenValue::Sql};
    return {option->Value, option->isSql() ? TokenValue::Sql : TokenValue::Data};
}
