// The last digit of a printed barcode of 8, 12 or 13 digits follows from the others.
#pragma once

#include <QString>

#include <algorithm>

inline int checkDigit(QStringView others) {
    int sum = 0;
    for (qsizetype place = 1; place <= others.size(); ++place)
        sum += others[others.size() - place].digitValue() * (place % 2 == 1 ? 3 : 1);
    return (10 - sum % 10) % 10;
}

inline bool hasCheckDigit(const QString& number) {
    const auto isDigit = [](QChar letter) { return letter >= u'0' && letter <= u'9'; };
    const bool isPrinted = number.size() == 8 || number.size() == 12 || number.size() == 13;
    return isPrinted && std::ranges::all_of(number, isDigit) &&
           checkDigit(QStringView(number).chopped(1)) == number.back().digitValue();
}
