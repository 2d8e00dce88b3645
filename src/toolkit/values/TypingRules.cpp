/*
 * Turns single keys into dates, times and amounts while a field is being typed in. A DigitRun
 * gathers the digits typed in a row and tries to read them together, as a date in one go or a
 * short time; where that gives nothing, typeCharacter() writes the digit at its place in the
 * field's fixed layout. Both work on a FieldText, whose text and caret have to stay in step. If
 * the digits fit no date, the field shows them as typed. Keys of a date or time leave a Step
 * behind, so that takeBack() can undo them one by one until end() closes the run.
 */
#include "toolkit/values/TypingRules.h"

#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"

#include "session/Session.h"
#include "session/Texts.h"

#include <QRegularExpression>

#include <algorithm>
#include <cstdlib>
#include <span>

namespace {

// Places in "yyyy/mm/dd", counted from 0: the slashes stand at 4 and 7, and 10 is behind the last
// digit.
constexpr int MonthTens = 5, MonthOnes = 6, DayTens = 8, DayOnes = 9, AfterDate = 10;
constexpr QChar deleteKey(0x7F);

int digitAt(const QString& text, int place) {
    return isLatinDigit(text[place]) ? text[place].unicode() - u'0' : -1;
}

// The text must reach to from + length, as its size isn't checked here; endsWithYear() looks at
// the size first for that reason.
int number(const QString& text, int from, int length) {  // -1 while a place is blank
    int result = 0;
    for (int place = from; place < from + length; ++place) {
        if (!isLatinDigit(text[place])) return -1;
        result = result * 10 + digitAt(text, place);
    }
    return result;
}

// Last day of the typed month. While year or month isn't typed yet, the longest possible month counts.
int lastDay(const QString& text, Calendar calendar) {
    const int month = number(text, 5, 2), year = number(text, 0, 4);
    if (month < 1 || month > 12) return 31;
    // In a leap year 29 February and 30 Esfand exist, so neither is cut before the year is known.
    const int leapYear = calendar == Calendar::Gregorian ? 2024 : 1403;
    return daysInMonth(calendar, year < 0 ? leapYear : year, month);
}

void writeDay(QString& text, int day) {
    text[DayTens] = QChar(u'0' + day / 10);
    text[DayOnes] = QChar(u'0' + day % 10);
}

// Writes a month, day or hour of a single digit: a digit that can't be the tens stands for the whole.
void typeAlone(QString& text, int tens, QChar digit) {
    text[tens] = u'0';
    text[tens + 1] = digit;
}

void typeMonthTens(FieldText& state, QChar digit) {
    // No month has 2 to 9 as its tens, so "7" is complete as "07" and the caret goes on to the
    // day. After 0 or 1 a second digit is awaited.
    if (digit > u'1') {
        typeAlone(state.text, MonthTens, digit);
        state.caret = DayTens;
        return;
    }
    state.text[MonthTens] = digit;
    state.caret = MonthOnes;
}

void typeMonthOnes(FieldText& state, QChar digit) {
    // Behind a 1 only 0, 1 and 2 make a month. After any other digit the month becomes 10 and the
    // caret stays, so that the next digit can replace the zero.
    const bool fits = state.text[MonthTens] != u'1' || digit <= u'2';
    state.text[MonthOnes] = fits ? digit : QChar(u'0');
    if (fits) state.caret = DayTens;
}

void typeDayTens(FieldText& state, QChar digit, Calendar calendar) {
    // 4 to 9 can't be tens: "7" becomes "07", and the caret stays where it is.
    if (digit > u'3') return typeAlone(state.text, DayTens, digit);
    // February has no thirties, so a 3 becomes a 2 here.
    if (calendar == Calendar::Gregorian && number(state.text, 5, 2) == 2) {
        state.text[DayTens] = std::min(digit, QChar(u'2'));
        state.caret = DayOnes;
        return;
    }
    // The old ones may not fit behind a 3: typing 3 over the 2 of "25" would give 35, so the day
    // becomes 30. Ones that still fit, as in "21" for a month of 31 days, are kept.
    if (digit == u'3' &&
        (digitAt(state.text, DayOnes) < 0 || 30 + digitAt(state.text, DayOnes) > lastDay(state.text, calendar)))
        state.text[DayOnes] = u'0';
    state.text[DayTens] = digit;
    state.caret = DayOnes;
}

void typeDayOnes(FieldText& state, QChar digit, Calendar calendar) {
    state.text[DayOnes] = digit;
    // Days below 30 are left to typeDate(), which cuts them to the month's end afterwards.
    if (state.text[DayTens] != u'3') return;
    const int last = lastDay(state.text, calendar);
    if (30 + digitAt(state.text, DayOnes) <= last) return;
    // In a month of 30 or 31 days "35" becomes 30. Only a shorter month gets its own last day.
    if (last >= 30) {
        state.text[DayOnes] = u'0';
        return;
    }
    writeDay(state.text, last);
    // In the solar calendar only the last month can have fewer than 30 days, so its last day is
    // also that of the year.
    if (calendar == Calendar::SolarHijri)
        state.message = Phrase{u"تاریخ وارد شده صحیح نیست.. آخرین روز سال جایگزین شد",
                               u"This date does not exist. The last day of the year was put in its place",
                               u"هذا التاريخ غير موجود، فوُضع آخر يوم من السنة مكانه"};
}

const QString& emptyDate(Calendar calendar) {
    return calendar == Calendar::Gregorian ? emptyGregorianDate : emptySolarDate;
}

// Fills a date field, which always holds ten characters. From the end, the caret goes to the part that is typed first.
void prepareDate(FieldText& state, Calendar calendar) {
    // The other functions read and write fixed places, so a text of any other length has to be
    // replaced before they touch it.
    if (state.text.size() != AfterDate) {
        state.text = emptyDate(calendar);
        state.caret = 2;
    }
    // 4 and 7 are slashes, which typeDate() and whereTyped() step over to the month or the day.
    // The next line can't apply after this one, as the caret is then in front of the end.
    if (state.caret >= DayOnes && state.text == emptyDate(calendar)) state.caret = dateCaret(1, 4, 7);
    if (state.caret >= AfterDate) state.caret = dateCaret(2, MonthTens, DayTens);
}

void typeDate(FieldText& state, QChar digit, Calendar calendar) {
    prepareDate(state, calendar);
    // A slash is never overwritten: the digit goes to the place behind it.
    if (state.caret == 4 || state.caret == 7) ++state.caret;
    const int place = state.caret;
    if (place < 4) {
        state.text[place] = digit;
        // From the last digit of the year the caret jumps over the slash.
        state.caret = place == 3 ? MonthTens : place + 1;
    }
    if (place == MonthTens) typeMonthTens(state, digit);
    if (place == MonthOnes) typeMonthOnes(state, digit);
    if (place == DayTens) typeDayTens(state, digit, calendar);
    if (place == DayOnes) typeDayOnes(state, digit, calendar);

    // The day is cut to the month's last one when year, month or day is complete, not while half of a number is typed.
    const bool complete = place == 3 || place == DayOnes || (place < DayTens && state.caret == DayTens);
    // A blank day counts as -1 and is therefore never cut. Example: when the year of "2024/02/29"
    // is changed to 2023, the day becomes 28.
    if (complete && number(state.text, DayTens, 2) > lastDay(state.text, calendar))
        writeDay(state.text, lastDay(state.text, calendar));
}

void typeTime(FieldText& state, QChar digit) {
    if (state.text.size() != 5) state = {EmptyTime, 0};
    if (state.caret >= 5) state.caret = 0;
    if (state.caret == 2) state.caret = 3;
    const int place = state.caret;
    // Places 0 and 3 are the tens of hour and minute. An hour can't begin with 3 or more, nor a
    // minute with 6 or more, so such a digit stands alone: "7" becomes "07".
    if (digit > (place == 0 ? u'2' : u'5') && place % 3 == 0)
        typeAlone(state.text, place, digit);
    else
        state.text[place] = digit;
    // Indexed by the place just typed: from the hour's ones the caret skips the colon, and behind
    // the last digit it stays on it. Place 2 can't occur, since the colon was stepped over above.
    constexpr int next[] = {1, 3, 3, 4, 4};
    state.caret = next[place];
}

// From the start of the field three digits are h:mm, until a fourth makes them hh:mm.
bool typeShortTime(FieldText& state, const QString& digits) {
    // "123" gives "01:23". With a fourth digit this text comes out the same, as only the first
    // three digits are used; comparing it with the field proves that the short reading is still
    // there, and "1230" can then become "12:30".
    const QString shortTime = QStringLiteral("0%1:%2").arg(digits.left(1), digits.mid(1, 2));
    if (digits.size() == 3 && state.caret == 3 && digits[1] < u'6')
        state.text = shortTime;
    else if (digits.size() == 4 && state.text == shortTime && digits[0] <= u'2')
        state.text = QString(digits).insert(2, u':');
    else
        return false;
    state.caret = 4;
    return true;
}

QString withoutSeparators(QStringView number) {
    // The minus goes too, because typeCurrency() keeps the sign apart from the digits.
    return StripSeparators(number).remove(u'-');
}

// True: the amount is written as this program writes it. Only then are separators set anew while the user types.
bool isWellWritten(const QString& text, bool takesSign) {
    const QString number = StripSeparators(text);
    const QStringView digits = QStringView(number).mid(takesSign && number.startsWith(u'-') ? 1 : 0);
    const auto isPart = [](QChar letter) { return isLatinDigit(letter) || letter == u'.'; };
    // Separators must be missing altogether or stand just where FormatThousands() puts them. An
    // empty text passes as well, so the first digit of an amount is already formatted.
    return std::ranges::all_of(digits, isPart) && digits.count(u'.') <= 1 &&
           (text == number || text == FormatThousands(number));
}

void erase(FieldText& state, bool behindCaret) {
    const int count = std::exchange(state.selected, 0);
    // Backspace without a selection first moves the caret back, so that the removal below hits the
    // character before it. At the start of the text nothing is erased.
    if (count == 0 && !behindCaret && --state.caret < 0) return void(state.caret = 0);
    state.text.remove(state.caret, std::max(1, count));
}

// Types a character without any correction until the field is left, since a user's figure mustn't turn into another one
// while he types.
void typeAsItIs(FieldText& state, QChar key) {
    if (std::exchange(state.clearFirst, false)) state.text.clear();
    // The text may have just been cleared, so the caret is brought back into it before anything is
    // replaced there.
    state.caret = std::min(state.caret, int(state.text.size()));
    state.text.replace(state.caret, std::exchange(state.selected, 0), key);
    ++state.caret;
}

// Types a key into an amount, at the caret. The caret's place is kept by the digits behind it, since separators come
// and go.
void typeCurrency(FieldText& state, QChar key, bool takesSign) {
    const bool turnsSign = takesSign && key == u'-';
    const bool erases = key == u'\b' || key == deleteKey;
    // With clearFirst set, the key replaces the whole amount, which is why the old text counts as
    // empty from here on.
    const QString old = state.clearFirst ? QString() : state.text;
    const int caret = std::min(state.caret, int(old.size())), selected = old.isEmpty() ? 0 : state.selected;
    // A text in another form, such as one with two points, is edited character by character and
    // never reformatted.
    if (!isWellWritten(old, takesSign)) return erases ? erase(state, key == deleteKey) : typeAsItIs(state, key);
    // The selected part is in neither half, so any key that goes on from here removes it.
    QString before = withoutSeparators(QStringView(old).left(caret)),
            behind = withoutSeparators(QStringView(old).mid(caret + selected));
    // A point inside the selection doesn't count, as it is about to be replaced.
    const bool isPoint = key == u'.' && !(before + behind).contains(u'.');
    if (!turnsSign && !isLatinDigit(key) && !erases && key != u' ' && !isPoint) return typeAsItIs(state, key);
    // The sign is lost if the selection starts at the very front and so includes it. Otherwise it
    // stays, whatever happens to the digits.
    bool negative = old.startsWith(u'-') && (caret > 0 || selected == 0);
    if (turnsSign) {
        negative = !negative;
    } else if (key == u'\b' && selected == 0) {
        // With the caret right behind the minus there are no digits before it, and Backspace takes
        // the sign. At place 0 there is nothing to erase, so the sign stays.
        negative = negative && (caret == 0 || !before.isEmpty());
        // Separators are already gone from this half, so Backspace behind one takes the digit
        // before it. Otherwise the separator would come straight back and the key would seem dead.
        before.chop(1);
    } else if (key == deleteKey && selected == 0) {
        behind.remove(0, 1);
    } else if (key == u' ') {
        // A blank multiplies by a thousand: "5" becomes 5000. An empty or zero amount stays as it
        // is, without a row of zeros.
        before += CleanTextToReal(before + behind) != 0 ? QStringLiteral("000") : QString();
    } else if (!erases) {
        before += key;
    }
    const QString text = before + behind;
    state.clearFirst = false;
    state.text = (negative ? QStringLiteral("-") : QString()) + FormatThousands(text);
    state.selected = 0;
    state.caret = int(state.text.size());
    // Walks back from the end until all digits behind the caret are passed, without counting
    // separators. Example: 3 typed behind the 1 of "1.250" gives "13.250"; three digits from the
    // end, the caret stands before the 2.
    for (qsizetype left = behind.size(); left > 0; --state.caret)
        if (state.text[state.caret - 1] != numberFormat().thousands) --left;
}

// Date that was typed in one go. A day that the month doesn't have becomes the month's last day; any other slip is no
// date.
std::optional<FieldText> nearestDate(const QString& typed) {
    CalendarDay day{number(typed, 0, 4), number(typed, 5, 2), number(typed, 8, 2)};
    if (day.year < 0 || day.month < 1 || day.month > 12 || day.day < 1 || day.day > 31) return {};
    const Calendar calendar = typed.startsWith(u'2') ? Calendar::Gregorian : Calendar::SolarHijri;
    // Example: "1405/07/31" becomes "1405/07/30", as the seventh solar month has 30 days, and the
    // message names both dates.
    day.day = std::min(day.day, daysInMonth(calendar, day.year, day.month));
    const QString date = dateText(day);
    if (!IsValidDateText(date)) return {};
    static constexpr Phrase changed{u"تاریخ %1 وجود ندارد؛ %2 جایگزین شد", u"There is no %1; %2 was put in its place",
                                    u"لا يوجد تاريخ %1، فوُضع %2 مكانه"};
    return FieldText{date, AfterDate, false, date == typed ? QString() : changed.text().arg(typed, date)};
}

// Two digits name a year around the usual one, in 1405 also 98: "301001" is a code, and "31/12/20" begins with its day.
std::optional<QString> shortYear(const QString& typed, const QString& usualYear) {
    constexpr int yearsAround = 10, century = 100;
    // One or three digits are completed from the front of the usual year, so "5" is 1405 if that
    // is 1405; four digits stand as typed. Without a usual year, two digits can't be placed either
    // and remain two.
    if (typed.size() != 2 || usualYear.trimmed().size() < 4) return usualYear.left(4 - typed.size()) + typed;
    const int usual = usualYear.toInt(), first = usual - yearsAround;
    // Finds the first year from "first" on that ends with the typed digits. For 1405 the count
    // begins at 1395: "98" is 3 years on, so 1398; "04" is 9 on, so 1404; "30" is 35 on, so 1430,
    // which is too far away and gives nothing.
    const int year = first + (typed.toInt() - first % century + century) % century;
    return year > usual + yearsAround ? std::nullopt : std::optional(QString::number(year));
}

FieldText unclearDate(const QString& typed) {
    static constexpr Phrase unclear{u"در %1 معلوم نیست کدام روز است و کدام ماه. سال را اول بنویسید: %2",
                                    u"%1 doesn't tell the day from the month. Type the year first: %2",
                                    u"لا يتضح في %1 أيهما اليوم وأيهما الشهر. اكتب السنة أولا: %2"};
    // Needs three parts. It has them because yearFirst() gives nullopt for three parts only.
    const QStringList parts = typed.split(u'/', Qt::SkipEmptyParts);
    // The example reads the text as day, month, year: for "05/04/2026" it shows "2026/04/05".
    const QString example = dateText({parts[2].toInt(), parts[1].toInt(), parts[0].toInt()});
    const Calendar calendar = session().GregorianDateMode ? Calendar::Gregorian : Calendar::SolarHijri;
    FieldText state{emptyDate(calendar), 2, false, unclear.text().arg(typed, example)};
    state.refused = true;
    return state;
}

// "140504" typed in 1405: nobody means the year 1414. But "200504" typed in 2026 is a day of 2020.
std::optional<FieldText> yearAndMonth(const QString& digits, const QString& usualYear, const QString& day) {
    const QString century = usualYear.left(2);
    const auto isMonth = [](const QString& text) { return text.toInt() >= 1 && text.toInt() <= 12; };
    const auto distance = [&](const QString& year) { return std::abs(year.toInt() - usualYear.toInt()); };
    // Compares two readings of the six digits. In 1405 "140504" is 9 years away as 1414 but 0 as
    // 1405, so year and month win. In 2026 "200504" is 6 years away as 2020 but 21 as 2005, so the
    // short year wins and typeDigit() reads it later.
    const bool hasShortYear = isMonth(digits.mid(2, 2)) && distance(century + century) <= distance(digits.left(4));
    if (century.isEmpty() || !digits.startsWith(century) || hasShortYear || !isMonth(digits.mid(4))) return {};
    FieldText state{digits.left(4) + u'/' + digits.mid(4) + u'/' + day, DayTens};
    const int last = lastDay(state.text, century == u"20" ? Calendar::Gregorian : Calendar::SolarHijri);
    // The day still comes from the old date and may not exist in the new month. A blank day counts
    // as -1 and stays blank.
    if (number(state.text, DayTens, 2) > last) writeDay(state.text, last);
    return state;
}

// True: eight digits end with the year, as "15021405" and "25122026", whose digits 5 and 6 are no month. "14051331"
// begins with the year all the same, and has a slip in the month.
bool endsWithYear(const QString& digits, const QString& usualYear) {
    constexpr int months = 12, firstWestern = 1900, yearsBetween = 621;
    // Brings western years to the solar count, so that 2026 and 1405 are no distance apart and
    // either calendar can be typed beside the other.
    const auto solar = [](int year) { return year < firstWestern ? year : year - yearsBetween; };
    const auto distance = [&](int year) { return std::abs(solar(year) - solar(usualYear.toInt())); };
    return digits.size() == 8 && number(digits, 4, 2) > months &&
           distance(number(digits, 4, 4)) <= distance(number(digits, 0, 4));
}

// Year of a date field; the working date's year if the field has none, or holds a refused text such as "28/2".
QString yearOf(const QString& date) {
    const QString &working = session().WorkingDate, year = date.left(4);
    const bool isBlank = !faultOfDate(date).isEmpty() || year.size() < 4 || year.endsWith(u' ');
    return isBlank && IsValidDateText(working) ? working.left(4) : year;
}

int whereTyped(FieldText state, TypedField field) {
    // Works on a copy of the state: this tells where typeDate() would put the next digit without
    // changing the field.
    prepareDate(state, field == TypedField::MiladiDate ? Calendar::Gregorian : Calendar::SolarHijri);
    return state.caret == 4 || state.caret == 7 ? state.caret + 1 : state.caret;
}

// Where the caret may stand and Backspace and Delete write "0".
struct Places {
    std::span<const int> caret;
    int length;
};

Places placesOf(TypedField field) {
    // The arrays are static because the span only points to them. The list for dates begins at 2,
    // so arrow keys, Backspace and Delete leave the century alone; slashes and the colon are
    // missing too. The places must stay sorted for the binary searches.
    static constexpr int date[] = {2, 3, 5, 6, 8, 9}, time[] = {0, 1, 3, 4};
    return field == TypedField::Time ? Places{time, 5} : Places{date, AfterDate};
}

void stepCaret(FieldText& state, std::span<const int> places, bool forward) {
    if (forward) {
        // From 3 the next place is 5, across the slash. At either end the caret stays on the
        // outermost place.
        const auto next = std::upper_bound(places.begin(), places.end(), state.caret);
        state.caret = next == places.end() ? places.back() : *next;
        return;
    }
    const auto here = std::lower_bound(places.begin(), places.end(), state.caret);
    state.caret = here == places.begin() ? places.front() : *(here - 1);
}

}  // namespace

std::optional<QStringList> yearFirst(const QStringList& parts) {
    constexpr int months = 12;
    // Only a text with a four-digit year at its end is turned; anything else goes back unchanged,
    // also when it is no date at all.
    if (parts.size() < 2 || parts.size() > 3 || parts.last().size() != 4 || parts.first().size() > 2) return parts;
    const QStringList turned(parts.rbegin(), parts.rend());
    const int day = parts.first().toInt(), month = parts[1].toInt();
    // "4/2026" holds only month and year. "24/12/2026" has just one possible month, and in
    // "5/5/2026" the order makes no difference.
    if (parts.size() == 2 || (month <= months && (day > months || day == month))) return turned;
    // Both could be the month, as in "05/04/2026", or neither can: no order is guessed.
    if (day > months || month <= months) return std::nullopt;
    return QStringList{turned[0], turned[2], turned[1]};  // "12/24/2026"
}

// "12/24/20" is on its way to "12/24/2026".
static bool isYearBegun(const QStringList& parts) {
    static const QRegularExpression begun(QStringLiteral("^(1|2|(13|14|19|20)\\d?)$"));
    constexpr int months = 12;
    return parts.size() == 3 && parts[0].size() <= 2 && parts[0].toInt() <= months && parts[1].toInt() > months &&
           begun.match(parts[2]).hasMatch();
}

std::optional<FieldText> separatedDate(const QString& typed, QString year, const QString& day) {
    const std::optional<QStringList> ordered = yearFirst(typed.split(u'/', Qt::SkipEmptyParts));
    if (!ordered) return unclearDate(typed);
    QStringList parts = *ordered;
    // No result here means that the caller keeps showing the digits as typed, until the year is
    // complete.
    if (isYearBegun(parts)) return {};
    const bool fits = std::ranges::all_of(parts.mid(1), [](const QString& part) { return part.size() <= 2; });
    // A single "0" at the end is the beginning of "04" and not yet a month or day.
    if (parts.size() < 2 || parts.size() > 3 || !fits || parts.last() == u"0") return {};
    // Two parts are month and day if the first is short, as in "5/4", but year and month if it has
    // three digits or more, as in "1405/5".
    const bool hasDay = parts.size() == 3 || parts[0].size() < 3;
    if (parts.size() == 3 || !hasDay) {
        const std::optional<QString> typedYear = shortYear(parts.takeFirst(), year);
        if (!typedYear) return {};
        year = *typedYear;
    }
    // If only year and month were typed, the day that the field had before is kept, or the first
    // is taken.
    if (!hasDay) parts << (day.trimmed().isEmpty() ? QStringLiteral("1") : day);
    for (QString& part : parts) part = part.rightJustified(2, u'0');
    auto date = nearestDate(year + u'/' + parts.join(u'/'));
    // A day that the user didn't type may be cut without telling him.
    if (date && !hasDay) date->message.clear();
    return date;
}

int dateCaret(int year, int month, int day) {
    const int part = session().DateCursorState;
    return part == 0 ? year : part == 2 ? day : month;
}

NumberPlace numberPlace(const TZyColumn& column) {
    const bool isAmount = column.ColumnType == EtCurency;
    // The signs in Editmask decide what an amount takes. A percentage also needs RowTops() to be
    // other than 0. A column of another type takes neither a minus nor a percentage, and any
    // number of decimals.
    return {.takesMinus = isAmount && column.Editmask.contains(u'-'),
            .decimals = isAmount && column.Editmask.contains(u'0') ? numberFormat().roundSanad : -1,
            .isMoney = isAmount || column.Editmask.contains(u'/'),  // a rate has more decimals than amounts
            .takesPercentage = isAmount && column.RowTops() != 0 && column.Editmask.contains(u'%')};
}

std::optional<TypedField> typedField(const TZyColumn& column) {
    switch (column.ColumnType) {
        case EtNumber:
            return TypedField::Number;
        case EtCurency:
            return column.Editmask.contains(u'-') ? TypedField::SignedCurrency : TypedField::Currency;
        case EtDate:
        case EtMasterDate:
            return TypedField::ShamsiDate;
        case EtTime:
            return TypedField::Time;
        default:
            return std::nullopt;
    }
}

QString dayOfTheBooks(const QString& typed) {
    // The texts are compared as strings, and years from 1700 on count as western, since solar
    // years such as 1405 sort before "17". They are converted only if the books themselves are
    // kept in the solar calendar: 2026/03/21 becomes 1405/01/01.
    const bool isForeign = typed >= u"17" && !session().WorkingDate.startsWith(u'2') && !session().GregorianDateMode;
    return isForeign && IsValidDateText(typed) ? MiladiTextToShamsiText(typed) : typed;
}

bool typeCharacter(TypedField field, FieldText& state, QChar character) {
    // Persian and Arabic digits become Latin ones first, because all checks from here on know only
    // those.
    character = latinDigit(character);
    state.message.clear();
    if (field == TypedField::Number) return false;
    if (isCurrency(field))
        typeCurrency(state, character, field == TypedField::SignedCurrency);
    else if (!isLatinDigit(character))
        return character != u'\b';  // pressKey() handles Backspace
    else if (field == TypedField::Time)
        typeTime(state, character);
    else
        typeDate(state, character, field == TypedField::MiladiDate ? Calendar::Gregorian : Calendar::SolarHijri);
    return true;
}

// A blank types three zeros, unless digits or a percent sign follow: "5 000" are five thousand, and "10 %" is a tenth.
void DigitRun::typeAmount(TypedField field, FieldText& state, QChar character) {
    // The remembered blank is taken out at once, so only the very next key can still change its
    // meaning.
    const auto [zeros, withBlank] = std::exchange(m_blank, {});
    const bool endsNumber = isLatinDigit(latinDigit(character)) || isPercentSign(character),
               isBehindBlank = !withBlank.isEmpty() && state.text == zeros && endsNumber;
    // After "5 " the field shows five thousand. If a 0 follows, the field goes back to "5 " and
    // the digit makes it "5 0", on the way to "5 000". If the text was changed in between, the
    // zeros stay.
    if (isBehindBlank) state = {withBlank, int(withBlank.size())};
    const QString before = state.clearFirst ? QString() : state.text;
    const bool isBlank = character == u' ' && state.caret >= before.size() && state.selected == 0;
    // An amount such as "5 000" stands there as it was typed, and typeCurrency() would only add
    // the blank to it. So it is first rewritten in the program's own form, and then the blank can
    // type its zeros.
    if (const TypedNumber number = readTypedNumber(before, {.takesMinus = true, .isMoney = true});
        isBlank && number.fault.isEmpty()) {
        state.text = FormatThousands(number.text);
        state.caret = int(state.text.size());
    }
    typeCharacter(field, state, character);
    if (isBlank && !before.isEmpty()) m_blank = {state.text, before + u' '};
}

// The run as it was includes its own m_before, so the Steps form a chain that leads back key by
// key.
struct DigitRun::Step {
    DigitRun run;
    FieldText state;
};

bool DigitRun::takeBack(FieldText& state) {
    if (!m_before) return false;
    // This copy keeps the Step alive: the assignment to *this replaces m_before, which may be its
    // last owner.
    const std::shared_ptr<const Step> before = m_before;
    state = before->state;
    *this = before->run;
    return true;
}

void DigitRun::end() {
    m_before.reset();
    m_digits.clear();
    m_asTens.clear();
    m_blank = {};
    // The next digit then counts as a correction at the caret: typeFirst() doesn't show it alone,
    // and short runs aren't compared with the date.
    m_caretMoved = true;
}

bool DigitRun::typeFirst(TypedField field, FieldText& state) {
    const int before = state.caret;
    const QChar digit = m_digits[0];
    typeCharacter(field, state, digit);
    const bool hasTens =
        field == TypedField::Time ? state.caret == 1 : state.caret == MonthOnes || state.caret == DayOnes;
    // The digit landed as tens and waits for its ones. Until they come it is shown alone, so a "1"
    // in the month already reads "01" and is a valid month. m_asTens keeps the other reading, from
    // which typeDigit() goes on to make "12".
    if (!hasTens || state.caret == before || m_caretMoved || digit == u'0') return true;
    m_asTens = state.text;
    typeAlone(state.text, state.caret - 1, digit);
    return true;
}

bool DigitRun::type(TypedField field, FieldText& state, QChar character) {
    if (isCurrency(field)) return typeAmount(field, state, character), true;
    const bool isDate = field == TypedField::ShamsiDate || field == TypedField::MiladiDate,
               isSeparator = isDate && separatesDate(character) && !m_digits.isEmpty();
    // Anything else that isn't a digit leaves the run as it is. A separator counts only behind
    // typed digits.
    if (!isSeparator && (!character.isDigit() || (!isDate && field != TypedField::Time)))
        return typeCharacter(field, state, character);
    // Has to be taken before the key changes the run or the field.
    auto before = std::make_shared<const Step>(Step{*this, state});
    const bool isUsed = isSeparator || typeDigit(field, state, character);
    // If the field shows the bare digits, the separator appears there too. If it already shows a
    // date, the separator is only remembered and takes effect with the next digit.
    if (isSeparator && std::exchange(m_digits, m_digits + u'/') == state.text) state = asTyped();
    m_before = std::move(before);
    return isUsed;
}

bool DigitRun::typeDigit(TypedField field, FieldText& state, QChar character) {
    const bool isDate = field != TypedField::Time;
    // Typing overwrites the field, so its year, its day and the starting place are noted before
    // the first digit; later readings fill their gaps from these.
    if (isDate && m_digits.isEmpty()) {
        m_year = yearOf(state.text);
        m_day = state.text.mid(DayTens, 2).leftJustified(2);
        m_start = whereTyped(state, field);
    }
    m_digits += latinDigit(character);
    // From the first separator on, the whole run is read anew with each digit, and shown as typed
    // while it makes no date.
    if (m_digits.contains(u'/')) {
        m_asTens.clear();
        state = separatedDate(m_digits, m_year, m_day).value_or(asTyped());
        return true;
    }
    if (m_digits.size() == 1) return typeFirst(field, state);
    if (!m_asTens.isEmpty()) state.text = std::exchange(m_asTens, {});
    if (!isDate) return typeShortTime(state, m_digits) || typeCharacter(field, state, character);
    const qsizetype typed = m_digits.size();
    if (endsWithYear(m_digits, m_year)) {
        // The later slash is inserted first, so that it doesn't shift the place of the other:
        // "15021405" becomes "15/02/1405".
        state = separatedDate(QString(m_digits).insert(4, u'/').insert(2, u'/'), m_year, m_day).value_or(asTyped());
        return true;
    }
    if (const auto date = typed == 6 ? yearAndMonth(m_digits, m_year, m_day) : std::nullopt) {
        state = *date;
        return true;
    }
    // Four digits are month and day only if typing began behind the year; otherwise they are the
    // year. With 1405 in the field, "0504" is read as "14050504" and gives 1405/05/04. Six digits
    // begin with a short year, eight with a full one.
    if ((typed == 4 && m_start >= MonthTens) || typed == 6 || typed == 8) {
        const std::optional<QString> year = typed == 6 ? shortYear(m_digits.left(2), m_year) : m_year.left(8 - typed);
        if (!year) return state = asTyped(), true;
        const QString digits = *year + m_digits.mid(typed == 6 ? 2 : 0);
        if (const auto date = nearestDate(QString(digits).insert(6, u'/').insert(4, u'/'))) {
            state = *date;
            return true;
        }
    }
    typeCharacter(field, state, character);
    const bool isWhole = typed > 6;  // a whole date, not single digits that replace others
    // Single digits are corrected as they are written, so the date may no longer hold what was
    // typed. Then the digits themselves are shown instead of a date that nobody meant.
    if ((!m_caretMoved || isWhole) && !areFoundIn(state.text)) state = asTyped();
    return true;
}

FieldText DigitRun::asTyped() const {
    return {m_digits, int(m_digits.size())};
}

// True: the date holds the typed digits, from the place where typing began. If that was the month, "112" could be two
// different days; if it was the day, no third digit fits.
bool DigitRun::areFoundIn(const QString& date) const {
    constexpr int months = 12, days = 31;  // in a shorter month the last day was taken
    const bool isInDay = m_start >= DayTens, isInYear = m_start < MonthTens, beginsWithTen = m_digits.startsWith(u'1');
    // "45" from the month on is month 4 and the beginning of a day, so it passes. "15" is refused:
    // it is no month, and the corrected 10 would hide the 5.
    if (m_digits.size() == 2)
        return isInYear || m_digits.toInt() <= (isInDay ? days : months) || (!isInDay && !beginsWithTen);
    // "425" from the month on gives "04/25", which contains it once the slashes are gone.
    return !isInDay && (isInYear || !beginsWithTen) && QString(date).remove(u'/').contains(m_digits);
}

QString faultOfDate(const QString& text) {
    static constexpr Phrase noDate{u"«%1» تاریخ نیست", u"\"%1\" is not a date", u"«%1» ليس تاريخا"};
    // An empty text and blank places pass, because a field being filled in isn't wrong yet. Months
    // from 13 on are refused, but whether the month has such a day isn't checked here.
    static const QRegularExpression date(QStringLiteral("^([0-9 ]{4}/(?!1[3-9]|[2-9][0-9])[0-9 ]{2}/[0-9 ]{2})?$"));
    return date.match(text).hasMatch() ? QString() : noDate.text().arg(text);
}

bool pressKey(TypedField field, FieldText& state, int key) {
    // Only Delete is passed on from here; in an amount Backspace comes to typeCharacter() as a
    // character.
    if (isCurrency(field) && key == Qt::Key_Delete) return typeCharacter(field, state, deleteKey);
    if (field == TypedField::Number || isCurrency(field)) return false;
    const bool erase = key == Qt::Key_Backspace || key == Qt::Key_Delete;
    const bool step = key == Qt::Key_Left || key == Qt::Key_Right;
    if (!erase && !step && key != Qt::Key_End) return false;

    const Places places = placesOf(field);
    // Has to be asked first, since the lines below bring the caret back into the field.
    const bool behind = state.caret >= places.length;
    if (field != TypedField::Time)
        prepareDate(state, field == TypedField::MiladiDate ? Calendar::Gregorian : Calendar::SolarHijri);
    else if (state.text.size() != places.length || behind)
        state = {state.text.size() == places.length ? state.text : EmptyTime, 0};

    if (key == Qt::Key_End) {
        // If the last place is still blank, the caret goes to the tens before it, where typing
        // would go on.
        state.caret = places.caret.back() - (state.text.back() == u' ' ? 1 : 0);
        return true;
    }
    if (behind) return true;  // the key only brought the caret back into the field
    if (step) {
        stepCaret(state, places.caret, key == Qt::Key_Right);
        return true;
    }
    // The digit becomes 0 instead of being removed, so the text keeps its length and its slashes
    // or colon. The caret stays.
    if (std::binary_search(places.caret.begin(), places.caret.end(), state.caret)) state.text[state.caret] = u'0';
    return true;
}
