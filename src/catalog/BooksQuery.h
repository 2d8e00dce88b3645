// The query object of the open company, or of the second database: usually the next year's, which a script connects.
#pragma once

#include "toolkit/query/ZyQuery.h"

TZyQuery& booksQuery(bool ofSecondDatabase);  // throws when that one isn't open
