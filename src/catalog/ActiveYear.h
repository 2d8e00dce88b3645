// SQL for the rows of the fiscal year that the user works in.
#pragma once

#include <QString>

// "(condition) and (SanadYear=…)"; the year alone for an empty condition or "0".
QString inActiveYear(const QString& condition = {});
