/*
 * Turns typed text into forms that can be compared with stored ones. The readers of numbers and
 * dates tidy the text first and answer an empty string when they can't read it. For dates,
 * dateParts cuts the text up, a missing or short year is filled in, and the ranges are checked
 * before the result is written.
 */
#include "pickers/TypedText.h"

#include "catalog/FiscalYear.h"
#include "session/Session.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"
#include "toolkit/values/TypingRules.h"

#include <QRegularExpression>

namespace {

QStringList dateParts(const QString& text) {
    static const QRegularExpression separator(QStringLiteral("[/.\\- ]+"));
    const QStringList parts = text.split(separator, Qt::SkipEmptyParts);
    if (parts.size() != 1 || (text.size() != 4 && text.size() != 6 && text.size() != 8)) return parts;
    const QStringList monthAndDay{text.right(4).left(2), text.right(2)};
    // Cut from the right: "050115" gives "05", "01" and "15", while "0115" gives "01" and "15".
    return text.size() == 4 ? monthAndDay : QStringList{text.chopped(4)} + monthAndDay;
}

// Of two digits: "99" is 1399 in the year 1405, and "06" the next one.
QString nearestYear(int ending) {
    const int active = session().ActiveYear.left(4).toInt(), year = active / 100 * 100 + ending;
    // 1499 lies more than 50 above 1405 and becomes 1399. In the year 1399, "05" is first 1305,
    // which is below 1349, and becomes 1405.
    return QString::number(year > active + 50 ? year - 100 : year < active - 50 ? year + 100 : year);
}

}  // namespace

QString tidyTyped(const QString& typed) {
    return latinDigits(typed).replace(u'\r', u' ').replace(u'\n', u' ').trimmed();
}

QString quotedText(const QString& text) {
    const bool plain = std::all_of(text.begin(), text.end(), [](QChar letter) { return letter.unicode() < 128; });
    return plain ? sql("%s", text) : sql("%u", text);
}

QString ungroupedDigits(const QString& typed) {
    return StripSeparators(tidyTyped(typed).replace(u'٫', u'.').remove(u'٬').remove(u'،').remove(u','));
}

QString typedNumber(const QString& typed, bool isMoney) {
    const QString plain = readTypedNumber(tidyTyped(typed), {.takesMinus = true, .isMoney = isMoney}).text;
    const auto number = Amount::parse(plain);
    return number && !plain.isEmpty() ? number->text() : QString();
}

QString typedDate(const QString& typed) {
    QStringList parts = yearFirst(dateParts(tidyTyped(typed))).value_or(QStringList());
    // The clamp serves only the lookup of the year: a month 13 stays in the parts and is refused
    // below.
    if (parts.size() == 2) parts.prepend(monthRange(std::clamp(parts[0].toInt(), 1, 12)).from.left(4));
    if (parts.size() == 3 && parts[0].size() == 2) parts[0] = nearestYear(parts[0].toInt());
    if (parts.size() != 3 || parts[0].size() != 4) return {};
    const CalendarDay day{parts[0].toInt(), parts[1].toInt(), parts[2].toInt()};
    // The 30th of the last month is a good bound in every year: dates compare as texts.
    const int lastDay = day.year > 1900 || day.month <= 6 ? 31 : 30;
    // Parts that aren't numbers read as 0 and fail here. "1405/07/31" fails, too, as solar months
    // after the sixth get 30 days at most.
    if (day.year < 1000 || day.month < 1 || day.month > 12 || day.day < 1 || day.day > lastDay) return {};
    return dayOfTheBooks(dateText(day));
}
