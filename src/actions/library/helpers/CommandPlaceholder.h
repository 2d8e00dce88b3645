// What "[Key]" stands for in the library's own functions. Unlike ResolvePlaceholder it takes its dates from the clock,
// not from the working date, and knows neither variables nor the accounts of the user.
#pragma once

#include "catalog/tokens/SqlTokens.h"

TokenValue commandPlaceholderValue(QStringView name);  // without the brackets
