// "پنجشنبه ۵ دی ۱۴۰۴": the day in words, in the language and calendar of the session.
#pragma once

#include <QDate>
#include <QString>

QString weekdayName(QDate day);
QString dayBanner(QDate day);
