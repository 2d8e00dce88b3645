#include "comm/sms/codec/PhoneNumbers.h"

#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

QString oneNumber(const QString& typed) {
    static const QRegularExpression filler("[\\s()\\p{Cf}-]"), number("^\\+?[0-9]{1,17}$"),
        mobileOfCountry("^(?:0(?=98)|(\\+|00))?980?(?=9[0-9]{9}$)");
    const QString bare = latinDigits(typed).remove(filler);
    return number.match(bare).hasMatch() ? QString(bare).replace(mobileOfCountry, "\\198") : QString();
}

}  // namespace

QStringList numbersIn(const QString& field) {
    constexpr int tellingDigits = 6;
    static const QRegularExpression between("[\\p{L},;،؛/|]+"), other("\\D+");
    QStringList numbers;
    for (const QString& part : latinDigits(field).split(between, Qt::SkipEmptyParts)) {
        numbers << part;
        for (const QString& group : part.split(other))
            if (group.size() >= tellingDigits) numbers << group;
    }
    return numbers;
}

QString messagedNumber(const QString& field) {
    static const QRegularExpression mobile("^(\\+98|0098|98|0)?9[0-9]{9}$");
    if (!oneNumber(field).isEmpty()) return field;
    const QStringList numbers = numbersIn(field);
    const auto first =
        std::ranges::find_if(numbers, [](const QString& each) { return mobile.match(oneNumber(each)).hasMatch(); });
    return first == numbers.end() ? field : first->trimmed();
}

QString dialNumber(const QString& typed) {
    return oneNumber(messagedNumber(typed));
}
