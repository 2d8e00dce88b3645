// Functions on points in time. A part ("day", "mm", …) arrives as a text.
#include "sqlserver/functions/Call.h"
#include "sqlserver/functions/DateTime.h"

#include <QLocale>
#include <QTimeZone>

namespace sqlserver {
namespace {

struct Style {
    int number;          // style with a four-digit year; less 100: with two digits
    const char* format;  // as QLocale reads it
};

constexpr Style styles[] = {
    {100, "MMM d yyyy h:mmAP"},
    {101, "MM/dd/yyyy"},
    {102, "yyyy.MM.dd"},
    {103, "dd/MM/yyyy"},
    {104, "dd.MM.yyyy"},
    {105, "dd-MM-yyyy"},
    {106, "dd MMM yyyy"},
    {107, "MMM dd, yyyy"},
    {108, "HH:mm:ss"},
    {109, "MMM d yyyy h:mm:ss:zzzAP"},
    {110, "MM-dd-yyyy"},
    {111, "yyyy/MM/dd"},
    {112, "yyyyMMdd"},
    {113, "dd MMM yyyy HH:mm:ss:zzz"},
    {114, "HH:mm:ss:zzz"},
    {120, "yyyy-MM-dd HH:mm:ss"},
    {121, "yyyy-MM-dd HH:mm:ss.zzz"},
    {126, "yyyy-MM-ddTHH:mm:ss.zzz"},
};

// Styles below 100 that keep the four-digit year of their partner above 100.
constexpr int alwaysFullYear[] = {0, 9, 13, 20, 21};

// 104 gives "dd.MM.yyyy" and 4 the same with "yy", while 20 keeps the full year of 120. A number
// with no match, neither itself nor with 100 added, throws.
QString formatOfStyle(int number) {
    for (const Style& style : styles) {
        if (style.number == number) return QLatin1String(style.format);
        if (style.number != number + 100) continue;
        const QString format = QLatin1String(style.format);
        const bool full =
            std::find(std::begin(alwaysFullYear), std::end(alwaysFullYear), number) != std::end(alwaysFullYear);
        return full ? format : QString(format).replace(QStringLiteral("yyyy"), QStringLiteral("yy"));
    }
    throw Error(ErrorKind::Unsupported, QStringLiteral("The date style %1 isn't known").arg(number));
}

// Marks each time as UTC, whatever clock it came from. UTC has no change to summer time, so each
// day has the same length and no hour is missing or doubled when times are added or subtracted.
QDateTime at(const QDate& date, const QTime& time) {
    return {date, time, Qt::UTC};
}

constexpr double millisecondsADay = 86'400'000;

// Day 0 of dates given as numbers, also the date of a time that stands alone.
QDateTime dayZero() {
    return at(QDate(1900, 1, 1), QTime(0, 0));
}

// "13:45[:10[.123]]", also "1:45 PM".
std::optional<QTime> parseTime(QString text) {
    // A date without a time of day arrives here as an empty text and gets midnight.
    if (text.isEmpty()) return QTime(0, 0);
    // A format has to match the whole text, so "1:45 PM" fails at "H:m" and goes on to the forms
    // with AP.
    static const char* const formats[] = {"H:m:s.z", "H:m:s", "H:m", "h:m:s AP", "h:m AP", "h:m:sAP", "h:mAP"};
    for (const char* format : formats) {
        const QTime time = QLocale::c().toTime(text, QLatin1String(format));
        if (time.isValid()) return time;
    }
    return {};
}

// Counts the borders of a date part (years, months, hours…) from a fixed day on. DATEDIFF is the difference of two such
// counts.
qint64 borders(const QString& part, const QDateTime& time) {
    const QDate date = time.date();
    const qint64 day = date.toJulianDay();
    const qint64 milliseconds = time.time().msecsSinceStartOfDay();
    // Numbers the units from the start of the Julian day count, so that two times in the same hour
    // share a number. From 10:59 to 11:01 is therefore one hour border, though only two minutes
    // pass.
    const auto unit = [&](qint64 length) { return (day * 86'400'000 + milliseconds) / length; };
    if (part == u"year") return date.year();
    // Runs on without a gap over the end of a year: the last quarter of 2023 is 8095, the first of
    // 2024 is 8096.
    if (part == u"quarter") return date.year() * 4 + (date.month() - 1) / 3;
    if (part == u"month") return date.year() * 12 + date.month();
    // Julian day 0 was a Monday, so day 6 is the first Sunday: Saturday gives 6 / 7 = 0 and Sunday
    // 7 / 7 = 1.
    if (part == u"week") return (day + 1) / 7;  // weeks begin on Sunday
    if (part == u"hour") return unit(3'600'000);
    if (part == u"minute") return unit(60'000);
    if (part == u"second") return unit(1000);
    if (part == u"millisecond") return unit(1);
    // The other parts, day, dayofyear and weekday, all count days.
    return day;
}

// `read` serves DATEPART and `add` serves DATEADD. The long name has to come first because
// borders() and datename() tell the parts apart by it.
struct Part {
    const char* names;  // separated by blanks, the long one first
    qint64 (*read)(const QDateTime&);
    QDateTime (*add)(const QDateTime&, qint64);
};

// A day that the target month lacks becomes its last: January 31 plus one month is February 29 in
// 2024.
QDateTime addMonths(const QDateTime& time, qint64 n) {
    return time.addMonths(int(n));
}
QDateTime addDays(const QDateTime& time, qint64 n) {
    return time.addDays(n);
}

// The order matters, since partNumber takes year, month and day by their places 0, 2 and 4. Names
// must be in lower case, as partOf() compares them with a lowered text.
const Part parts[] = {
    {"year yyyy yy", [](const QDateTime& t) { return qint64(t.date().year()); },
     [](const QDateTime& t, qint64 n) { return t.addYears(int(n)); }},
    {"quarter qq q", [](const QDateTime& t) { return qint64((t.date().month() + 2) / 3); },
     [](const QDateTime& t, qint64 n) { return addMonths(t, 3 * n); }},
    {"month mm m", [](const QDateTime& t) { return qint64(t.date().month()); }, addMonths},
    {"dayofyear dy y", [](const QDateTime& t) { return qint64(t.date().dayOfYear()); }, addDays},
    {"day dd d", [](const QDateTime& t) { return qint64(t.date().day()); }, addDays},
    {"week wk ww",
     [](const QDateTime& t) {
         // Week 1 begins on January 1 and each Sunday starts another. The remainder turns Sunday,
         // Qt's 7, into 0. 2024 began on a Monday: January 6 gives (5 + 1) / 7 + 1 = 1, January 7
         // gives (6 + 1) / 7 + 1 = 2.
         const QDate first(t.date().year(), 1, 1);
         return qint64((t.date().dayOfYear() - 1 + first.dayOfWeek() % 7) / 7 + 1);
     },
     [](const QDateTime& t, qint64 n) { return t.addDays(7 * n); }},
    {"weekday dw w", [](const QDateTime& t) { return qint64(t.date().dayOfWeek() % 7 + 1); }, addDays},
    {"hour hh", [](const QDateTime& t) { return qint64(t.time().hour()); },
     [](const QDateTime& t, qint64 n) { return t.addSecs(3600 * n); }},
    {"minute mi n", [](const QDateTime& t) { return qint64(t.time().minute()); },
     [](const QDateTime& t, qint64 n) { return t.addSecs(60 * n); }},
    {"second ss s", [](const QDateTime& t) { return qint64(t.time().second()); },
     [](const QDateTime& t, qint64 n) { return t.addSecs(n); }},
    {"millisecond ms", [](const QDateTime& t) { return qint64(t.time().msec()); },
     [](const QDateTime& t, qint64 n) { return t.addMSecs(n); }},
};

// The part is expected as the first argument. Names are compared as whole words, so "m" finds the
// month and isn't taken for the start of "minute".
const Part& partOf(Call& call) {
    const std::string_view text = call.text(0);
    const QString name = QString::fromUtf8(text.data(), int(text.size())).toLower();
    for (const Part& part : parts)
        if (QString::fromLatin1(part.names).split(u' ').contains(name)) return part;
    throw Error(ErrorKind::Name, QStringLiteral("'%1' is no part of a date").arg(name));
}

// The way back from timeOf() for numbers: noon on 1900-01-02 is 1.5.
void dayNumber(Call& call) {
    call.returnNumber(double(dayZero().msecsTo(timeOf(call, 0))) / millisecondsADay);
}

// Any short name is first turned into the long one that borders() knows: "yy" becomes "year". The
// result is negative if the second time is the earlier one.
void datediff(Call& call) {
    const QString part = QString::fromLatin1(partOf(call).names).section(u' ', 0, 0);
    call.returnInteger(borders(part, timeOf(call, 2)) - borders(part, timeOf(call, 1)));
}
void dateadd(Call& call) {
    call.returnText(storedDateTime(partOf(call).add(timeOf(call, 2), call.integer(1))));
}
void datepart(Call& call) {
    call.returnInteger(partOf(call).read(timeOf(call, 1)));
}
void datename(Call& call) {
    const Part& part = partOf(call);
    const QDateTime time = timeOf(call, 1);
    // Testing the start is enough, as the long name leads. "weekday" doesn't match the week, whose
    // names start with "week wk". The C locale gives English names whatever the system is set to.
    const QByteArrayView names = part.names;
    if (names.startsWith("month")) return call.returnText(QLocale::c().monthName(time.date().month()));
    if (names.startsWith("weekday")) return call.returnText(QLocale::c().dayName(time.date().dayOfWeek()));
    call.returnText(QString::number(part.read(time)));
}

template <int part>
void partNumber(Call& call) {
    call.returnInteger(parts[part].read(timeOf(call, 0)));
}

void getdate(Call& call) {
    call.returnText(storedDateTime(QDateTime::currentDateTime()));
}
void getutcdate(Call& call) {
    call.returnText(storedDateTime(QDateTime::currentDateTimeUtc()));
}
void isdate(Call& call) {
    // Blank text has to be ruled out first, because parseDateTime() takes it for 1900-01-01.
    call.returnInteger(!call.isNull(0) && !isBlank(call.text(0)) && parseDateTime(call.text(0)));
}

// Nulls::Count lets a null reach isdate, which answers 0 for it. For the other functions with
// arguments a null makes the result null.
constexpr FunctionRow rows[] = {
    {{"getdate", 0, 0, Returns::DateTime}, getdate, Nulls::Count},
    {{"getutcdate", 0, 0, Returns::DateTime}, getutcdate, Nulls::Count},
    {{"datediff", 3, 3, Returns::Integer}, datediff},
    {{"dateadd", 3, 3, Returns::DateTime}, dateadd},
    {{"datepart", 2, 2, Returns::Integer}, datepart},
    {{"datename", 2, 2, Returns::Text}, datename},
    {{"year", 1, 1, Returns::Integer}, partNumber<0>},
    {{"month", 1, 1, Returns::Integer}, partNumber<2>},
    {{"day", 1, 1, Returns::Integer}, partNumber<4>},
    {{"day_number", 1, 1, Returns::Float}, dayNumber},
    {{"isdate", 1, 1, Returns::Integer}, isdate, Nulls::Count},
};

}  // namespace

std::optional<QDateTime> parseDateTime(std::string_view bytes, int style) {
    const QString text = QString::fromUtf8(bytes.data(), int(bytes.size())).simplified();
    if (text.isEmpty()) return dayZero();
    // A style is tried first but doesn't bind: with 103, '2024-03-20' fails as "dd/MM/yyyy" and is
    // then read by the usual forms below.
    if (style >= 0) {
        const QDateTime time = QLocale::c().toDateTime(text, formatOfStyle(style));
        if (time.isValid()) return at(time.date(), time.time());
    }
    // The date ends at the first blank or "T", so '2024-03-20 13:45' and '2024-03-20T13:45' are
    // split alike.
    const auto isGap = [](QChar c) { return c == u' ' || c == u'T'; };
    const auto blank = std::find_if(text.begin(), text.end(), isGap);
    const qsizetype gap = blank == text.end() ? -1 : blank - text.begin();
    const QString dateText = gap < 0 ? text : text.left(gap);
    // A colon before the gap means there is no date. The whole text is then the time, since in
    // "1:45 PM" the gap only parts off the PM.
    if (dateText.contains(u':')) {
        const auto time = parseTime(text);
        return time ? std::optional(at(QDate(1900, 1, 1), *time)) : std::nullopt;
    }
    const auto time = parseTime(gap < 0 ? QString() : text.mid(gap + 1).trimmed());
    if (!time) return {};
    // With slashes and the year at the end, the month comes first: 3/4/2024 is March 4.
    static const char* const formats[] = {"yyyy-M-d", "yyyy/M/d", "yyyyMMdd", "M/d/yyyy", "yyyy.M.d"};
    for (const char* format : formats) {
        const QDate date = QLocale::c().toDate(dateText, QLatin1String(format));
        if (date.isValid()) return at(date, *time);
    }
    return {};
}

QString formatDateTime(const QDateTime& time, int style) {
    QString format = formatOfStyle(style);
    // The styles with AM and PM give day and hour two places.
    if (time.date().day() < 10) format.replace(QStringLiteral(" d "), QStringLiteral("  d "));
    // The sum gives 0 to 8 for the hours shown as 1 to 9, which need a blank more. Hour 13 gives 0
    // and is shown as 1; midnight gives 11 and is shown as 12. "HH" isn't touched, as the search
    // minds the case.
    if ((time.time().hour() + 11) % 12 < 9) format.replace(QStringLiteral(" h:"), QStringLiteral("  h:"));
    return QLocale::c().toString(time, format);
}

QDateTime timeOf(const QVariant& value, int style) {
    if (value.typeId() == QMetaType::QString) {
        if (const auto time = parseDateTime(value.toString().toStdString(), style)) return *time;
        throw Error(ErrorKind::Conversion, QStringLiteral("The text '%1' is no date").arg(value.toString()));
    }
    constexpr double firstDay = -693'595, behindLastDay = 2'958'464;  // of the years 1 to 9999
    const double days = value.toDouble();
    // Written as a negation so that NaN, for which each comparison is false, is refused as well.
    if (!(days >= firstDay && days < behindLastDay))
        throw Error(ErrorKind::Conversion, QStringLiteral("The number %1 is no date").arg(value.toString()));
    // Rounded to whole milliseconds, since a fraction of a day is seldom exact in binary: 1.5 is
    // noon on 1900-01-02.
    return dayZero().addMSecs(qRound64(days * millisecondsADay));
}

// The style applies to texts only; a number always counts days.
QDateTime timeOf(Call& call, int index, int style) {
    if (!call.isText(index)) return timeOf(QVariant(call.number(index)));
    const std::string_view text = call.text(index);
    return timeOf(QVariant(QString::fromUtf8(text.data(), qsizetype(text.size()))), style);
}

// Types other than "date" and "time" leave the value unchanged.
QDateTime keptBy(QStringView type, const QDateTime& time) {
    if (type == u"date") return at(time.date(), QTime(0, 0));
    return type == u"time" ? at(dayZero().date(), time.time()) : time;
}

// Writes the clock as it stands, without its zone: local time from getdate, UTC from getutcdate.
QString storedDateTime(const QDateTime& time) {
    return time.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss.zzz"));
}

std::span<const FunctionRow> dateFunctions() {
    return rows;
}

}  // namespace sqlserver
