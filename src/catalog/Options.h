// Tests of options, each by the rule under which its stored values were always compared: "SanAuto" is on for "Yes"
// alone, "MenuStyle" for "yes" in any letter case. An option that doesn't exist is none of its values.
#pragma once

#include <QString>

bool optionIs(QStringView name, QStringView value);
int optionNumber(QStringView name);                                 // 0 for a text that is no whole number
QString optionText(QStringView name);                               // trimmed
QStringList optionCodes(QStringView name, QChar separator = u'-');  // "10-11-14"
