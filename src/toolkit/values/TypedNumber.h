// A number as people write it: 1.250.000, 5 000 and 2/5 are what they mean by them, and 12/500 and 12.500 are twelve
// and a half kilos, but twelve thousand five hundred in money without decimals. A text that is no number, or not one
// that its place takes, is refused and never cleaned: 5o00 isn't 500.
#pragma once

#include <QString>

constexpr int mostAmountDigits = 15;  // before the point: the books keep no more

struct NumberPlace {
    bool takesMinus = false;
    int decimals = -1;  // -1: any number of decimals
    bool isMoney = false;
    bool takesPercentage = false;  // of the sum that the amount is a part of
};

struct TypedNumber {
    QString text;   // without separators; a percentage ends with "%"
    QString fault;  // why the number isn't taken; then `text` is empty
};
bool slashIsPoint(bool isMoney);  // true: even before three digits a slash is a decimal point
constexpr bool isPercentSign(QChar letter) {
    return letter == u'%' || letter == u'\u066A';
}
inline bool isPercentage(const QString& number) {
    return number.endsWith(u'%');
}
TypedNumber readTypedNumber(const QString& typed, const NumberPlace& place);
