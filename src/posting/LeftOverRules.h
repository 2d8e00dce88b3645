// Posting rules that can't have an effect do no harm while the others balance, so nobody reads of them at each save. A
// supervisor does, once for each design of the form: at once if it is he who saves, else when he next opens the
// company.
#pragma once

#include "catalog/FormInfo.h"

void noteLeftOverRules(const TFormInfo& form, const QString& rules);  // after the document is posted
void tellOfLeftOverRules();
