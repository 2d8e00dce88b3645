/*
 * Turns text from outside into the form the program stores, or gives nothing where its meaning is
 * in doubt. Both functions bring the digits to Latin ones, then match the whole text against a
 * strict pattern and rebuild the result from the captured parts. writtenNumber works on the text
 * alone; writtenDate also needs the fiscal year of the session, by which it finds a missing
 * century.
 */
#include "toolkit/values/WrittenNumber.h"

#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <cmath>

std::optional<QString> writtenNumber(QStringView text) {
    text = text.trimmed();
    const auto isDigit = [](QChar letter) { return letter >= u'0' && letter <= u'9'; };
    if (text.isEmpty()) return {};
    // Digits alone come back as they stand, so a code such as "007" keeps its zeros.
    if (std::all_of(text.begin(), text.end(), isDigit)) return text.toString();

    // The lookahead wants a digit, so "-" and "." fail. \3 repeats the first separator:
    // "1/250/000" passes, "1,250/000" doesn't.
    static const QRegularExpression pattern(QStringLiteral(
        R"(\A([-+]?)(?=\.?\d)([1-9]\d{0,2}([,/\x{066C}\x{060C}])\d{3}(?:\3\d{3})*|\d*)(\.\d*)?([eE][-+]?\d{1,3})?\z)"));
    const auto parts = pattern.match(latinDigits(text.toString()).replace(QChar(0x066B), u'.'));
    if (!parts.hasMatch()) return {};
    QString number = parts.captured(2);
    if (parts.hasCaptured(3)) number.remove(parts.captured(3));
    if (number.isEmpty()) number = QStringLiteral("0");
    if (parts.captured(1) == u"-") number.prepend(u'-');
    // A dot without decimals is dropped: "5." gives "5".
    if (parts.capturedLength(4) > 1) number += parts.captured(4);
    if (!parts.hasCaptured(5)) return number;
    // Only an exponent sends the number through a double; other numbers keep all their digits.
    // "1E999" overflows and gives nothing.
    const double value = (number + parts.captured(5)).toDouble();
    return std::isfinite(value) ? std::optional(numberText(value)) : std::nullopt;
}

// Where a day stands in front, the last two digits are the year: a recent one, or one that the fiscal year lies in.
static bool mayEndWithYear(const QString& day, int fiscalYear) {
    // In 1405 the western year is 2027, so "08/01/26" may end with a year (2027 - 26 leaves 1),
    // but "08/06/01" may not (26 years back).
    constexpr int century = 100, firstWestern = 1900, yearsBetween = 622, yearsBack = 10, lastDay = 31;
    const int last = day.right(2).toInt(), western = fiscalYear + (fiscalYear < firstWestern ? yearsBetween : 0);
    return day.left(2).toInt() <= lastDay &&
           (last == fiscalYear % century || ((western - last) % century) <= yearsBack);
}

std::optional<QString> writtenDate(const QString& text) {
    static const QRegularExpression joined(QStringLiteral(R"(\A(\d{4})(\d\d)(\d\d)\z)")),
        withoutCentury(QStringLiteral(R"(\A(\d\d)([-/.]\d{1,2}[-/.]\d{1,2})\z)")),
        timeOfDay(QStringLiteral(R"([-T,\s]*\d{1,2}:\d\d(:\d\d(\.\d+)?)?[-,\s]*)")),
        pattern(QStringLiteral(R"(\A(\d{4})([-/.])(\d{1,2})\2(\d{1,2})\z)"));
    QString day = latinDigits(text).replace(timeOfDay, QStringLiteral(" ")).trimmed().section(u' ', 0, 0);
    day.replace(joined, QStringLiteral("\\1/\\2/\\3"));
    if (const auto parts = withoutCentury.match(day); parts.hasMatch()) {
        constexpr int yearsBack = 10;
        const int usual = session().ActiveYear.toInt(), first = usual - yearsBack;
        // Finds the year with these two digits in the hundred years from `first`. In 1405 that is
        // 1395, and "08" lies 13 after it: 1408. The second + 100 is needed as % keeps the minus.
        const int year = first + ((parts.captured(1).toInt() - first) % 100 + 100) % 100;
        const int yearsAway = mayEndWithYear(day, usual) ? 2 : 10;
        // A year too far away leaves the text short, and the pattern below then refuses it.
        if (std::abs(year - usual) <= yearsAway) day = QString::number(year) + parts.captured(2);
    }
    const auto parts = pattern.match(day);
    if (!parts.hasMatch()) return {};
    const QString date = dateText({parts.captured(1).toInt(), parts.captured(3).toInt(), parts.captured(4).toInt()});
    return IsValidDateText(date) ? std::optional(date) : std::nullopt;
}
