// Whether a text from outside (a field, a sheet, the clipboard) is a number or a date. Stricter than the rule that
// drops every separator: "12/5" and the date "1405/01/02" are no numbers.
#pragma once

#include <QString>

#include <optional>

// "-1,250.5" gives "-1250.5", "1.5E+3" gives "1500". Separators count only between groups of three digits.
std::optional<QString> writtenNumber(QStringView text);

// "1404-1-5" gives "1404/01/05"; a day that doesn't exist gives nothing. Banks and clocks add the time of day, or leave
// out separators or the century. Without one a year is near the fiscal year, and further than two years away only where
// the day can't stand in front: in 1405 "08/06/01" is of 1408, and "08/01/26" and "01/05/26" give nothing.
std::optional<QString> writtenDate(const QString& text);
