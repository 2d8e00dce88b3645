// Tests of options. Each compares by the rule that stored values rely on: "SanAuto" is on for "Yes" alone, "MenuStyle"
// for "yes" in any letter case. A missing option equals no value.
#pragma once

#include <QString>

bool optionIs(QStringView name, QStringView value);
int optionNumber(QStringView name);                                 // 0 for a text that is no whole number
QString optionText(QStringView name);                               // trimmed
QStringList optionCodes(QStringView name, QChar separator = u'-');  // "10-11-14"
