// Points in time are stored as the text "2024-03-20 13:45:10.123", which compares and sorts by itself.
#pragma once

#include <QDateTime>
#include <QVariant>

#include <optional>
#include <string_view>

namespace sqlserver {

class Call;

// `style` as in CONVERT, -1 for any usual form; a time alone is on 1900-01-01, '' is its midnight.
std::optional<QDateTime> parseDateTime(std::string_view text, int style = -1);
QString formatDateTime(const QDateTime& time, int style);
QString storedDateTime(const QDateTime& time);

// Both throw Error for what is no date. A number counts days from 1900-01-01.
QDateTime timeOf(const QVariant& value, int style = -1);
QDateTime timeOf(Call& call, int index, int style = -1);

QDateTime keptBy(QStringView type, const QDateTime& time);  // a date has no time of day, a time no day

}  // namespace sqlserver
