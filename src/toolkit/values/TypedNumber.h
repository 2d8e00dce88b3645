// A number as people write it: 1.250.000, 5 000 and 2/5 are what they mean by them, and 12/500 is twelve and a half
// kilos, but twelve thousand five hundred in money without decimals. What is none, or isn't taken where it stands, is
// refused and never cleaned: 5o00 isn't 500.
#pragma once

#include <QString>

constexpr int mostAmountDigits = 15;  // before the point: the books keep no more

struct NumberPlace {
    bool takesMinus = false;
    int decimals = -1;  // any number of them
    bool isMoney = false;
};

struct TypedNumber {
    QString text;   // without separators
    QString fault;  // why it isn't taken; then there is no text
};
bool slashIsPoint(bool isMoney);  // one before three digits, in this company
TypedNumber readTypedNumber(const QString& typed, const NumberPlace& place);
