// What the books know of a pasted list's texts, in one question.
#pragma once

#include "toolkit/table/KnownTexts.h"

KnownTexts codesInBooks(const TZyColumn* column, const QStringList& texts);
