// Telephone numbers as people write them.
#pragma once

#include <QStringList>

// A field may hold several, each in groups: "0912-668 2945 / 0351 6223344". Behind each come its longer groups, since
// only a blank may part two numbers. With Latin digits.
QStringList numbersIn(const QString& field);

// Latin digits with at most a "+" in front; blanks, dashes and brackets are dropped, and a mobile number has no 0
// behind its country. If there are several numbers, the first mobile number is taken. "" if there is no number.
QString dialNumber(const QString& typed);

// Numbers for messages: the mobile ones if a field has several, else the field's text as it stands. A person gets a
// message on the first of them, which dialNumber() takes, too.
QStringList messagedNumbers(const QString& field);
QString messagedNumber(const QString& field);
