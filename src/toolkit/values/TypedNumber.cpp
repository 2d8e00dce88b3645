#include "toolkit/values/TypedNumber.h"

#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr Phrase noNumber{u"«%1» عدد نیست", u"\"%1\" is not a number", u"«%1» ليس رقما"},
    wantsAmount{u"مبلغ را بنویسید، نه درصد: %1", u"Type the amount, not a percentage: %1",
                u"اكتب المبلغ لا النسبة: %1"},
    beyondAll{u"بیش از همه مبلغ نمی‌شود: %1", u"It can't be more than the whole amount: %1",
              u"لا يمكن أن يزيد على المبلغ كله: %1"},
    noMinus{u"این مقدار منفی نمی‌شود: %1", u"This can't be negative: %1",
            u"لا تقبل هذه القيمة علامة السالب: %1"},
    isWhole{u"طبق تنظیمات برنامه، مبلغ اینجا کسر ندارد: %1", u"Amounts are whole here, as Options say: %1",
            u"المبلغ هنا بلا كسور حسب خيارات البرنامج: %1"},
    tooExact{u"طبق تنظیمات برنامه، مبلغ اینجا بیش از %2 رقم اعشار ندارد: %1",
             u"Amounts have no more than %2 decimals here, as Options say: %1",
             u"لا تزيد كسور المبلغ هنا على %2 حسب خيارات البرنامج: %1"},
    tooLarge{u"عدد بیش از 15 رقم دارد: %1", u"The number has more than 15 digits: %1", u"العدد يتجاوز 15 رقما: %1"};

struct Parts {
    QString whole, fraction;
};

// A point or slash parts thousands where it stands more than once; once it is the decimal point, unless this company
// writes its thousands so, or the slash stands in money without decimals: there 0/500 alone is a half.
std::optional<Parts> partsOf(const QString& digits, bool isMoney) {
    static const QRegularExpression inGroups(
        QStringLiteral(R"(\A([1-9]\d{0,2})(([ ,./\x{066C}\x{060C}])\d{3}(?:\3\d{3})*)(?:([./])(\d*))?\z)")),
        plain(QStringLiteral(R"(\A(\d*)(?:[./](\d*))?\z)"));
    if (const auto found = inGroups.match(digits); found.hasMatch()) {
        const QChar separator = found.captured(3).front();
        const bool isSlashPoint = separator == u'/' && slashIsPoint(isMoney);
        const bool mayBePoint = separator == u'.' || isSlashPoint, isOne = found.capturedLength(2) == 4;
        const bool isPoint = mayBePoint && isOne && separator != numberFormat().thousands;
        if (!isPoint && found.captured(4) != QString(separator))
            return Parts{found.captured(1) + found.captured(2).remove(separator), found.captured(5)};
    }
    const auto found = plain.match(digits);
    if (!found.hasMatch() || found.capturedLength(1) + found.capturedLength(2) == 0) return {};
    return Parts{found.captured(1), found.captured(2)};
}

// Money without decimals: the point of "250.000" parts thousands, since no fraction is written down to a last 0. But a
// price may be 2.375 dollars, unless its field takes whole amounts only.
bool endsInThousands(const Parts& number, const NumberPlace& place) {
    return place.isMoney && numberFormat().roundFactor == 0 && number.fraction.size() == 3 && number.whole >= u"1" &&
           (place.decimals == 0 || number.fraction.endsWith(u'0'));
}

// The number beside a percent sign, which stands on either side of it, perhaps with a blank between. Nothing: there is
// none.
std::optional<QString> percentageIn(const QString& text) {
    if (text.size() < 2 || isPercentSign(text.front()) == isPercentSign(text.back())) return {};
    return (isPercentSign(text.front()) ? text.mid(1) : text.chopped(1)).trimmed();
}

}  // namespace

bool slashIsPoint(bool isMoney) {
    return numberFormat().thousands != u'/' && (!isMoney || numberFormat().roundFactor > 0);
}

TypedNumber readTypedNumber(const QString& typed, const NumberPlace& place) {
    QString text = latinDigits(typed.trimmed());
    if (text.isEmpty()) return {};
    if (const QChar own = numberFormat().thousands; own != u'/' && own != u'.') text.replace(own, u',');
    const auto refused = [&](const Phrase& why) { return TypedNumber{{}, why.text().arg(typed.trimmed())}; };
    if (const auto share = place.takesPercentage ? percentageIn(text) : std::nullopt) {
        const TypedNumber percentage = readTypedNumber(*share, {});
        if (!percentage.fault.isEmpty() || percentage.text.isEmpty()) return refused(noNumber);
        return percentage.text.toDouble() > 100 ? refused(beyondAll) : TypedNumber{percentage.text + u'%', {}};
    }
    const bool isNegative = text.startsWith(u'-');
    auto parts = partsOf(isNegative ? text.mid(1) : text, place.isMoney);
    const bool hasSign = std::ranges::any_of(text, isPercentSign);
    if (!parts) return refused(place.isMoney && hasSign && !place.takesPercentage ? wantsAmount : noNumber);
    if (isNegative && !place.takesMinus) return refused(noMinus);
    if (endsInThousands(*parts, place)) parts = Parts{parts->whole + parts->fraction, {}};
    if (parts->whole.size() > mostAmountDigits) return refused(tooLarge);
    qsizetype decimals = parts->fraction.size();
    while (decimals > 0 && parts->fraction[decimals - 1] == u'0') --decimals;
    if (place.decimals == 0 && decimals > 0) return refused(isWhole);
    if (place.decimals > 0 && decimals > place.decimals)
        return {{}, tooExact.text().arg(typed.trimmed()).arg(place.decimals)};
    const QString whole = parts->whole.isEmpty() ? QStringLiteral("0") : parts->whole;
    const QString number = parts->fraction.isEmpty() ? whole : whole + u'.' + parts->fraction;
    return {isNegative ? u'-' + number : number, {}};
}
