// What the books know of a pasted list's texts, in one question.
#pragma once

#include "toolkit/table/TitledList.h"

// Codes by texts, as CodesInBooks has it. What several share, as two people may a name, stands for itself.
QHash<QString, QString> codesInBooks(const TZyColumn* column, const QStringList& texts);
