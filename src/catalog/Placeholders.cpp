// What "[Key]" stands for: a value of the session, an account of the user, a variable, an option. A key that nobody
// knows answers its bare name, and definitions rely on that.
#include "catalog/CalendarWords.h"
#include "catalog/DateParts.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "session/Session.h"
#include "toolkit/Dates.h"
#include "toolkit/Texts.h"

#include <QHash>

namespace {

// Only a text without any letter is replaced; one of blanks counts as a value.
QString orWhenEmpty(const QString& value, const QString& replacement) {
    return value.isEmpty() ? replacement : value;
}
int number(const QString& text) {
    return int(CleanTextToInt64(text));
}

QString activePeriod() {
    TZyQuery query(&DmHesab().connection());
    const int rows = query.ExecSQL(
        sql("Select TolidStart,TolidEnd From Doreh Where ActiveDoreh<>'' and SanadYear=%n", session().ActiveYear));
    // Without an active row the answer is a word for "unknown", so this key never comes out empty.
    if (rows == 0) return QStringLiteral("نامشخص");
    return (query.text(u"TolidStart") + QStringLiteral(" لغایت ") + query.text(u"TolidEnd")).trimmed();
}

using Read = QString (*)();

// Maps a whole key, brackets included and in exact letter case, to a function. The table is built
// once, but each function runs only when its key is asked for, so answers follow the session. The
// lambdas must capture nothing, or they wouldn't convert to the plain pointer Read. An entry here
// hides an option of the same name. In month 1 "[ActiveMonth-1]" gives "0", and an empty
// ActiveMarkaz becomes "1=2", a condition that no row meets.
const QHash<QString, Read>& fixedKeys() {
    // clang-format off
    static const QHash<QString, Read> keys = {
        {"[SanadDate]", [] { return filterState().FilterDate1; }},
        {"[DateFrom]", [] { return filterState().FilterDate1; }},
        {"[DateTo]", [] { return filterState().FilterDate2; }},
        {"[SelectDate]", [] { return orWhenEmpty(session().SelectDate, session().WorkingDate); }},
        {"[Time]", [] { return timeText(); }},
        {"[Date]", [] { return session().WorkingDate; }},
        {"[DateEmrooz]", [] { return session().WorkingDate; }},
        {"[DateEmroozPersian]", [] { return session().TodayPersianDate; }},
        {"[DateFarda]", [] { return workingDatePlus(1); }},
        {"[DatePasFarda]", [] { return workingDatePlus(2); }},
        {"[Date7rooz]", [] { return workingDatePlus(7); }},
        {"[DateDirooz]", [] { return workingDatePlus(-1); }},
        {"[Date10Rooz]", [] { return DateToCalendarText(QDate::currentDate().addDays(-10)); }},
        {"[DateHadaf]", [] { return workingDatePlus(number(ResolvePlaceholder("[CheqDNumber]"))); }},
        {"[ParentCode]", [] { return session().ActiveParentCode; }},
        {"[ObjectSelectMenu]", [] { return QString::number(session().SelectMenuObjectId); }},
        {"[NewYearValue]", [] { return session().NewYearValue; }},
        {"[ProgramName]", [] { return session().ProgramName; }},
        {"[VTypeTmp]", [] { return GlobalVariables().ByName(u"VTypeTmp"); }},
        {"[UserID]", [] { return QString::number(session().CurrentUserId); }},
        {"[UserName]", [] { return session().CurrentUserFullName; }},
        {"[ActiveYear]", [] { return session().ActiveYear; }},
        {"[ActiveMonth]", [] { return orWhenEmpty(session().ActiveMonth, "1"); }},
        {"[ActiveMonth-1]", [] { return QString::number(number(session().ActiveMonth) - 1); }},
        {"[ActiveMonthL]", [] { return orWhenEmpty(session().ActiveMonthL, "1"); }},
        {"[ActiveMonthName]", [] { return monthName(number(session().ActiveMonth)); }},
        {"[ActiveDay]", [] { return orWhenEmpty(session().ActiveDay, "1"); }},
        {"[ActiveDayName]", [] { return dayOrdinal(number(session().ActiveDay)); }},
        {"[ActiveDate]", [] { return MakeDateText(session().ActiveYear, session().ActiveMonth, session().ActiveDay); }},
        {"[ActiveDoreh]", activePeriod},
        {"[ActiveDorehCode]", [] { return orWhenEmpty(session().ActiveDorehCode, "0"); }},
        {"[ActiveMarkaz]", [] { return orWhenEmpty(session().ActiveMarkaz, "1=2"); }},
    };
    // clang-format on
    return keys;
}

// Accounts that each user has of his own: columns of Users.
constexpr QStringView userColumns[] = {u"Sandogh",    u"AsnadD",      u"AsnadDNS",    u"AsnadB",
                                       u"KharidCode", u"TKharidCode", u"BKharidCode", u"FroushCode",
                                       u"CodePishA",  u"AsnadSee",    u"TFroushCode", u"BFroushCode"};

// Answers an empty text for a name that isn't in userColumns, which sends ResolvePlaceholder on to
// the options. Checking the list first spares those keys a query and keeps the other columns of
// Users out of reach of a key.
QString userValue(QStringView name) {
    if (std::find(std::begin(userColumns), std::end(userColumns), name) == std::end(userColumns)) return {};
    TZyQuery query(&DmLocal().connection());
    // All columns are selected, so that a table without AsnadSee still answers and hasField can
    // tell; naming the column would make the statement fail.
    query.ExecSQL(sql("Select * From Users where u5=%s", session().CurrentUserFullName));
    // "False" stands in for a missing or empty AsnadSee, so that key never goes on to an option.
    // An empty Sandogh does.
    if (name == u"AsnadSee") return orWhenEmpty(query.hasField(name) ? query.text(name) : QString(), "False");
    return query.text(name);
}

}  // namespace

// The first source that knows the key answers, so the order of these steps matters. A fixed key
// ends the search even with an empty text, while an empty account of the user lets an option of
// that name answer.
QString ResolvePlaceholder(const QString& key) {
    if (!key.startsWith(u'[')) return key;
    // QHash::value gives a null pointer for a key that isn't in the table.
    if (const Read read = fixedKeys().value(key)) return read();
    // Drops the last letter whatever it is, so the key must end with its bracket: "[Sandogh]"
    // becomes "Sandogh".
    const QString name = key.mid(1, key.size() - 2);
    // 9 is the length of "Variable.". "[Variable.VTypeTmp]" reads VTypeTmp and, when that is
    // empty, answers "Variable.VTypeTmp" with the prefix, without trying the options.
    if (name.startsWith(u"Variable.")) return orWhenEmpty(GlobalVariables().ByName(QStringView(name).mid(9)), name);
    const QString ofUser = userValue(name);
    if (!ofUser.isEmpty()) return ofUser;
    // The item is fetched instead of its text because null tells a missing option from one stored
    // empty: the latter answers an empty text, not its name.
    const TDualItem* option = DmLocal().OptionList.ItemByName(name);
    return option ? option->Value : name;
}
