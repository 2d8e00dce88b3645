#include "toolkit/values/AmountWords.h"

#include "session/NumberFormat.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

using Words = const char16_t* const;

// clang-format off
constexpr Words ones[] = {u"", u" يك", u" دو", u" سه", u" چهار", u" پنج", u" شش", u" هفت", u" هشت", u" نه"};
constexpr Words teens[] = {u" ده", u" يازده", u" دوازده", u" سيزده", u" چهارده", u" پانزده", u" شانزده", u" هفده",
                           u" هجده", u" نوزده"};
constexpr Words tens[] = {u"", u"", u" بيست", u" سي", u" چهل", u" پنجاه", u" شصت", u" هفتاد", u" هشتاد", u" نود"};
constexpr Words hundreds[] = {u"", u" صد", u" دويست", u" سيصد", u" چهارصد", u" پانصد", u" ششصد", u" هفتصد", u" هشتصد",
                              u" نهصد"};
constexpr Words secondHundreds[] = {u"", u" یکصد", u" دوصد", u" سه صد", u" چهارصد", u" پنجصد", u" ششصد", u" هفتصد",
                                    u" هشتصد", u" نهصد"};
constexpr Words scales[] = {u"", u" هزار", u" ميليون", u" ميليارد", u" بيليارد"};

constexpr const char* englishOnes[] = {"", "one", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten",
                                       "eleven", "twelve", "thirteen", "fourteen", "fifteen", "sixteen", "seventeen",
                                       "eighteen", "nineteen"};
constexpr const char* englishTens[] = {"", "", "twenty", "thirty", "forty", "fifty", "sixty", "seventy", "eighty", "ninety"};
constexpr const char* englishScales[] = {"", " thousand", " million", " billion", " trillion", " quadrillion"};

constexpr const char* arabicOnes[] = {"", "واحد", "اثنان", "ثلاثة", "أربعة", "خمسة", "ستة", "سبعة", "ثمانية", "تسعة",
                                      "عشرة", "أحد عشر", "اثنا عشر", "ثلاثة عشر", "أربعة عشر", "خمسة عشر", "ستة عشر",
                                      "سبعة عشر", "ثمانية عشر", "تسعة عشر"};
constexpr const char* arabicTens[] = {"", "", "عشرون", "ثلاثون", "أربعون", "خمسون", "ستون", "سبعون", "ثمانون", "تسعون"};
constexpr const char* arabicHundreds[] = {"", "مائة", "مائتان", "ثلاثمائة", "أربعمائة", "خمسمائة", "ستمائة", "سبعمائة",
                                          "ثمانمائة", "تسعمائة"};
// The word for one of them, for two, for three to ten, and behind eleven to ninety-nine.
constexpr const char* arabicScales[][4] = {{"ألف", "ألفان", "آلاف", "ألفا"},
                                           {"مليون", "مليونان", "ملايين", "مليونا"},
                                           {"مليار", "ملياران", "مليارات", "مليارا"},
                                           {"تريليون", "تريليونان", "تريليونات", "تريليونا"},
                                           {"كوادريليون", "كوادريليونان", "كوادريليونات", "كوادريليونا"}};
// clang-format on

const QString joining = QStringLiteral(" و");

void join(QString& words, const QString& next) {
    if (next.isEmpty()) return;
    if (!words.isEmpty()) words += joining;
    words += next;
}

QString word(Words* table, int digit) {
    return QString::fromUtf16(table[digit]);
}

QString groupWords(QStringView group, Words* hundredWords) {
    const int h = group[0].digitValue(), t = group[1].digitValue(), u = group[2].digitValue();
    QString words = word(hundredWords, h);
    if (t == 1) {
        join(words, word(teens, u));
    } else {
        join(words, word(tens, t));
        join(words, word(ones, u));
    }
    return words;
}

// add(words of the group, its scale word) for every group of three that isn't zero, the highest first.
template <class Add>
void forEachGroup(QString digits, Words* hundredWords, Add&& add) {
    digits = digits.rightJustified((digits.size() + 2) / 3 * 3, u'0');
    for (qsizetype start = 0; start < digits.size(); start += 3) {
        const QString words = groupWords(QStringView(digits).mid(start, 3), hundredWords);
        const size_t scale = size_t(digits.size() - start) / 3 - 1;
        if (!words.isEmpty()) add(words + (scale < std::size(scales) ? QString::fromUtf16(scales[scale]) : QString()));
    }
}

QString englishGroup(int number, int scale) {
    QStringList words;
    if (number >= 100) words << QLatin1String(englishOnes[number / 100]) + QStringLiteral(" hundred");
    const int rest = number % 100;
    if (rest > 0 && rest < 20) words << QLatin1String(englishOnes[rest]);
    if (rest >= 20)
        words << QLatin1String(englishTens[rest / 10]) +
                     (rest % 10 ? u'-' + QString(QLatin1String(englishOnes[rest % 10])) : QString());
    return words.join(u' ') + QLatin1String(englishScales[scale]);
}

// Arabic has words of its own for one and for two thousand (million…), also behind hundreds: "a hundred and two
// thousand".
QString arabicGroup(int number, int scale) {
    const int rest = number % 100;
    const auto* const names = scale > 0 ? arabicScales[scale - 1] : nullptr;
    QStringList words;
    if (number >= 100) {
        const bool isPair = names && number / 100 == 2 && rest < 3;  // loses its last letter before a noun
        words << (isPair ? QStringLiteral("مائتا") : QString::fromUtf8(arabicHundreds[number / 100]));
        if (names && rest < 3) words.last() += u' ' + QString::fromUtf8(names[0]);
    }
    if (names && (rest == 1 || rest == 2)) return (words << QString::fromUtf8(names[rest - 1])).join(" و");
    if (rest > 0 && rest < 20) words << QString::fromUtf8(arabicOnes[rest]);
    if (rest >= 20) {
        if (rest % 10) words << QString::fromUtf8(arabicOnes[rest % 10]);
        words << QString::fromUtf8(arabicTens[rest / 10]);
    }
    if (names && rest > 0) words.last() += u' ' + QString::fromUtf8(names[rest <= 10 ? 2 : 3]);
    return words.join(" و");
}

QString digitsAndPoint(const QString& text) {
    QString number = latinDigits(text);
    number.removeIf([](QChar c) { return c != u'.' && (c < u'0' || c > u'9'); });
    return number;
}

// Cents are written as a fraction: "forty-one and 36/100".
QString inWords(const QString& number, QString (*groupInWords)(int number, int scale), const QString& zero,
                const QString& between, const QString& beforeCents) {
    const QString whole = number.section(u'.', 0, 0), cents = number.section(u'.', 1, 1).leftJustified(2, u'0');
    const QString digits = whole.rightJustified((whole.size() + 2) / 3 * 3, u'0');
    QStringList groups;
    for (qsizetype start = 0; start < digits.size(); start += 3)
        if (const int group = digits.mid(start, 3).toInt())
            groups << groupInWords(group, int(digits.size() - start) / 3 - 1);
    const QString words = groups.isEmpty() ? zero : groups.join(between);
    if (cents.toInt() == 0) return words;
    return words + beforeCents + cents + u'/' + QStringLiteral("1").leftJustified(cents.size() + 1, u'0');
}

}  // namespace

QString amountInWords(const QString& text, int language) {
    constexpr qsizetype mostDigits = 18;
    const QString number = digitsAndPoint(text);
    const qsizetype whole = number.section(u'.', 0, 0).size();
    if (language == 1 || whole > mostDigits) {
        const bool hasCents = whole < number.size();  // 5 tenths and 5 hundredths would both be "[ five ]"
        const QString all = number.leftJustified(hasCents ? whole + 1 + numberFormat().roundFactor : 0, u'0');
        return NumberToPersianWords(all).trimmed();
    }
    return language == 2 ? inWords(number, englishGroup, "zero", " ", " and ")
                         : inWords(number, arabicGroup, "صفر", " و", " و");
}

QString NumberToPersianWords(const QString& text) {
    const QString number = digitsAndPoint(text);
    const qsizetype point = number.indexOf(u'.');

    QString words, fraction;
    forEachGroup(number.left(point), session().CurrentLanguageId == 4 ? secondHundreds : hundreds,
                 [&](const QString& group) { join(words, group); });
    if (point >= 0) {
        QString digits = number.mid(point + 1);
        digits.remove(u'.');
        forEachGroup(digits, hundreds,
                     [&](const QString& group) { fraction += QStringLiteral(" [") + group + QStringLiteral(" ]"); });
    }
    words += fraction;
    return words.isEmpty() ? QStringLiteral("صفر") : words;
}
