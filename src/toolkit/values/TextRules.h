// Small texts that definitions and reports work with: times, widths, line breaks.
#pragma once

#include <QString>
#include <QTime>

QTime CleanTextToTime(const QString& text);  // "8:5" is 08:05, "07:75" 07:59, anything unreadable 00:00
QString MinutesToTimeText(double minutes);   // 75 is "01:15", 6000 "100:00"
QString SpacesToZeros(QString text);
QString PadRightText(const QString& text, int count);  // the first `count` characters, filled up behind
QString PadLeftText(const QString& text, int count);   // the last ones, filled up in front
QString RemoveLineBreaks(QString text);
