#include "toolkit/values/AmountWords.h"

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

}  // namespace

QString NumberToPersianWords(const QString& text) {
    QString number = latinDigits(text);
    number.removeIf([](QChar c) { return c != u'.' && (c < u'0' || c > u'9'); });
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
