// The day on the wall, whatever date the user works on. Tests turn its pages.
#pragma once

#include <QDate>

#include <functional>

inline std::function<QDate()> dayOnWall = QDate::currentDate;
