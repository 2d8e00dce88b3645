#include "comm/sms/codec/PhoneNumbers.h"

#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Spreadsheets drop the 0 in front of a mobile number, which would then be one of another country.
QString oneNumber(const QString& typed) {
    static const QRegularExpression filler("[\\s()\\p{Cf}-]"), number("^\\+?[0-9]{1,17}$"),
        mobileOfCountry("^(?:0(?=98)|(\\+|00))?980?(?=9[0-9]{9}$)"), mobileWithoutZero("^(?=9[^8][0-9]{8}$)");
    const QString bare = latinDigits(typed).remove(filler);
    if (!number.match(bare).hasMatch()) return {};
    return QString(bare).replace(mobileOfCountry, "\\198").replace(mobileWithoutZero, "0");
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

QStringList messagedNumbers(const QString& field) {
    static const QRegularExpression mobile("^(\\+98|0098|98|0)?9[0-9]{9}$");
    if (!oneNumber(field).isEmpty()) return {field};
    QStringList numbers = numbersIn(field);
    numbers.removeIf([&](const QString& each) { return !mobile.match(oneNumber(each)).hasMatch(); });
    for (QString& number : numbers) number = number.trimmed();
    numbers.removeDuplicates();
    return numbers.isEmpty() ? QStringList(field) : numbers;
}

QString messagedNumber(const QString& field) {
    return messagedNumbers(field).first();
}

QString dialNumber(const QString& typed) {
    return oneNumber(messagedNumber(typed));
}
