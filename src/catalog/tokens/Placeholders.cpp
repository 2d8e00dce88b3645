// What "[Key]" stands for: a value of the session, an account of the user, a variable, an option. A key that nobody
// knows answers its bare name, and definitions rely on that.
#include "catalog/BookLanguage.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/CalendarWords.h"
#include "catalog/tokens/DateParts.h"
#include "catalog/tokens/ValueNames.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/LongReading.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QElapsedTimer>
#include <QHash>

namespace {

QString orWhenEmpty(const QString& value, const QString& replacement) {
    return value.isEmpty() ? replacement : value;
}
int number(const QString& text) {
    return int(CleanTextToInt64(text));
}

// Start and end of the period marked active in the given year, taken from the query's result, or
// the word for "unknown" when no row matches. Both dates go into one arg() call, so a percent sign
// in the first is not taken for a marker.
QString activePeriod(const QString& year) {
    TZyQuery query = companyQuery();
    const int rows =
        query.ExecSQL(sql("Select TolidStart,TolidEnd From Doreh Where ActiveDoreh<>'' and SanadYear=%n", year));
    if (rows == 0) return Phrase{u"نامشخص", u"Unknown", u"غير محدد"};
    return Phrase{u"%1 لغایت %2", u"%1 to %2", u"%1 إلى %2"}
        .text()
        .arg(query.text(u"TolidStart"), query.text(u"TolidEnd"))
        .trimmed();
}

using Read = QString (*)();

// Keys that need neither filter nor year. The table is built once, but its functions run at each
// request, so a change of user, date or month in the session shows at once. The lambdas must stay
// without captures to fit the plain function pointer. Keys match with case, and a missing one
// gives a null pointer, which placeholderValue() takes as "look further".
const QHash<QStringView, Read>& fixedKeys() {
    // clang-format off
    static const QHash<QStringView, Read> keys = {
        {u"SelectDate", [] { return orWhenEmpty(session().SelectDate, session().WorkingDate); }},
        {u"Time", [] { return timeText(); }},
        {u"Date", [] { return session().WorkingDate; }},
        {u"DateEmrooz", [] { return session().WorkingDate; }},
        {u"DateEmroozPersian", [] { return session().TodayPersianDate; }},
        {u"DateFarda", [] { return datePlus(session().WorkingDate, 1); }},
        {u"DatePasFarda", [] { return datePlus(session().WorkingDate, 2); }},
        {u"Date7rooz", [] { return datePlus(session().WorkingDate, 7); }},
        {u"DateDirooz", [] { return datePlus(session().WorkingDate, -1); }},
        {u"Date10Rooz", [] { return DateToCalendarText(QDate::currentDate().addDays(-10)); }},
        {u"DateHadaf", [] { return datePlus(session().WorkingDate, number(ResolvePlaceholder("[CheqDNumber]"))); }},
        {u"ParentCode", [] { return session().ActiveParentCode; }},
        {u"ObjectSelectMenu", [] { return QString::number(session().SelectMenuObjectId); }},
        {u"NewYearValue", [] { return session().NewYearValue; }},
        {u"ProgramName", [] { return session().ProgramName; }},
        {u"LanguageNo", [] { return Phrase{u"1", u"2", u"3"}.text(); }},  // Persian, English, Arabic
        {u"BooksLanguage", [] { return QString::number(booksLanguage()); }},
        {u"MoneyName", [] { return moneyName(); }},
        {u"VTypeTmp", [] { return GlobalVariables().ByName(u"VTypeTmp"); }},
        {u"UserID", [] { return QString::number(session().CurrentUserId); }},
        {u"UserName", [] { return session().CurrentUserFullName; }},
        {u"ActiveMonth", [] { return orWhenEmpty(session().ActiveMonth, "1"); }},
        {u"ActiveMonth-1", [] { return QString::number(number(session().ActiveMonth) - 1); }},
        {u"ActiveMonthL", [] { return orWhenEmpty(session().ActiveMonthL, "1"); }},
        {u"ActiveMonthName", [] { return monthName(number(session().ActiveMonth)); }},
        {u"ActiveDay", [] { return orWhenEmpty(session().ActiveDay, "1"); }},
        {u"ActiveDayName", [] { return dayOrdinal(number(session().ActiveDay)); }},
        {u"ActiveDorehCode", [] { return orWhenEmpty(session().ActiveDorehCode, "0"); }},
        {u"ActiveMarkaz", [] { return orWhenEmpty(session().ActiveMarkaz, "1=2"); }},
    };
    // clang-format on
    return keys;
}

// Placeholders whose value depends on a fiscal year.
const QHash<QStringView, QString (*)(const QString& year)>& keysOfYear() {
    // These functions take the year as an argument because a caller may ask for another than the
    // session's. Month and day still come from the session: year 1402 with month 3 and day 7 gives
    // "1402/03/07".
    static const QHash<QStringView, QString (*)(const QString& year)> keys = {
        {u"ActiveYear", [](const QString& year) { return year; }},
        {u"ActiveDate",
         [](const QString& year) { return MakeDateText(year, session().ActiveMonth, session().ActiveDay); }},
        {u"ActiveDoreh", activePeriod}};
    return keys;
}

// Accounts that each user has of his own: columns of Users.
constexpr QStringView userColumns[] = {u"Sandogh",    u"AsnadD",      u"AsnadDNS",    u"AsnadB",
                                       u"KharidCode", u"TKharidCode", u"BKharidCode", u"FroushCode",
                                       u"CodePishA",  u"AsnadSee",    u"TFroushCode", u"BFroushCode"};

// The fields of a window ask for several of them in one moment.
sqlserver::ResultSet ownRowOfUser() {
    // The row is kept for half a second at most, so a change that this program did not make shows
    // up soon after.
    constexpr int momentMs = 500;
    static struct {
        int user, changes;
        sqlserver::ResultSet row;
        QElapsedTimer age;
    } last{};
    // The row is read again when the user differs or the count of changing batches has moved, so a
    // write counted there is seen without waiting for the time to run out.
    const int user = session().CurrentUserId, changes = sqlserver::changingBatches;
    if (!last.age.isValid() || last.age.hasExpired(momentMs) || last.user != user || last.changes != changes) {
        last = {user, changes, DmLocal().connection().select(sql("Select * From Users Where U11=%n", user)), {}};
        // The assignment above puts in a fresh timer that is not valid until started; without this
        // line each call would query again.
        last.age.start();
    }
    return last.row;
}

// Empty both for a name that is no user column and for a column without a value, so the caller
// goes on to the options in either case. AsnadSee is the exception: it answers "False" when blank
// and so ends the search.
QString userValue(QStringView name) {
    // Checked before the row is fetched, so that other names cost no query.
    if (std::find(std::begin(userColumns), std::end(userColumns), name) == std::end(userColumns)) return {};
    const sqlserver::ResultSet row = ownRowOfUser();
    const int column = row.columnIndex(name.toString());
    const QString value = column < 0 || row.rowCount() == 0 ? QString() : row.text(0, column);
    return name == u"AsnadSee" ? orWhenEmpty(value, "False") : value;
}

// "[Sandogh.Name]" is the name of the account in "[Sandogh]".
constexpr QStringView nameEnding = u".Name";
// What stands before the ending must itself be a placeholder. "Sandogh.Name" qualifies through
// "Sandogh"; a name with an unknown stem is left to the later lookups.
bool isNameOfAccount(QStringView name) {
    return name.endsWith(nameEnding) && isPlaceholder(name.chopped(nameEnding.size()));
}

}  // namespace

// The first match wins, in this order: dates of the filter, fixed keys, keys of the year,
// variables, account names, columns of the user, options. An option that shares its name with an
// earlier kind is therefore not reached, unless a user column is empty. The result also says
// whether the text is SQL or data.
TokenValue placeholderValue(QStringView name, const FilterAnswer& filter, const QString& year) {
    const auto ofItem = [](const TDualItem& item) {
        return TokenValue{item.Value, item.isSql() ? TokenValue::Sql : TokenValue::Data};
    };
    if (name == u"DateFrom" || name == u"SanadDate") return {filter.FilterDate1};
    if (name == u"DateTo") return {filter.FilterDate2};
    // These two are marked as SQL, the other fixed keys as data. ActiveMarkaz falls back to "1=2",
    // a condition that no row meets.
    if (const Read read = fixedKeys().value(name))
        return {read(), name == u"ActiveMarkaz" || name == u"ProgramName" ? TokenValue::Sql : TokenValue::Data};
    if (const auto read = keysOfYear().value(name)) return {read(year.isEmpty() ? session().ActiveYear : year)};
    // Comes before the test for account names, so "Variable.X.Name" is the variable "X.Name". The
    // 9 is the length of "Variable."; a variable that is absent or empty answers the full name
    // with its prefix.
    if (name.startsWith(u"Variable.")) {
        const TDualItem* variable = GlobalVariables().ItemByName(name.mid(9));
        return variable && !variable->Value.isEmpty() ? ofItem(*variable) : TokenValue{name.toString()};
    }
    // Resolves the stem first, with the same filter and year, and then looks up the account that
    // has this code: "Sandogh.Name" reads the user's Sandogh and returns its SubjectName.
    if (isNameOfAccount(name))
        return {companyQuery().ExecSQLScaler(sql("Select SubjectName From Subject Where SubjectCode=%s",
                                                 placeholderNamed(name.chopped(nameEnding.size()), filter, year)),
                                             QStringLiteral("SubjectName"))};
    const QString ofUser = userValue(name);
    if (!ofUser.isEmpty()) return {ofUser};
    const TDualItem* option = DmLocal().OptionList.ItemByName(name);
    // The last resort: the bare name goes back marked as SQL, not as data.
    return option ? ofItem(*option) : TokenValue{name.toString(), TokenValue::Sql};
}

// Tests names without working out their values, so no account or user row is read. A name with
// "Variable." in front counts even if no such variable exists. A key added to either table is
// known here by itself, but a new branch in placeholderValue() has to be added by hand.
bool isPlaceholder(QStringView name) {
    return name == u"DateFrom" || name == u"SanadDate" || name == u"DateTo" || name.startsWith(u"Variable.") ||
           fixedKeys().contains(name) || keysOfYear().contains(name) ||
           std::ranges::find(userColumns, name) != std::end(userColumns) || DmLocal().OptionList.ItemByName(name);
}

// Gives the text alone; callers that must tell SQL from data need placeholderValue().
QString placeholderNamed(QStringView name, const FilterAnswer& filter, const QString& year) {
    return placeholderValue(name, filter, year).text;
}

// Only a text that begins with a bracket is looked up, and its first and last characters are
// dropped: "[Sandogh]" asks for "Sandogh". Other text comes back unchanged, so callers may pass
// plain values too.
QString ResolvePlaceholder(const QString& key, const FilterAnswer& filter, const QString& year) {
    return key.startsWith(u'[') ? placeholderNamed(QStringView(key).mid(1, key.size() - 2), filter, year) : key;
}
