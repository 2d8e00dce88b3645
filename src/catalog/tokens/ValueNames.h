// A value by its name ("Master.Price", "Variable.X", a column), trimmed, and whether it goes into statements as SQL.
#pragma once

#include "catalog/tokens/SqlTokens.h"

class TFormInfo;

TokenValue namedValue(TFormInfo& form, QStringView name);

bool isPlaceholder(QStringView name);  // "[name]" is a value of the session, the user, a filter or an option
bool isOption(QStringView name);       // "[Option.name]" has a value
