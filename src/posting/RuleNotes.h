// Notes on posting rules that a supervisor should mend, though documents are posted all the same. Each note is shown
// once for a version of the form's design: to the first supervisor who posts such a document or opens the company.
#pragma once

#include "catalog/FormInfo.h"

enum class RuleNote { WithoutEffect, OnGroups };

void noteRules(const TFormInfo& form, RuleNote note, const QString& rules);  // `rules`: list of the rules; "": no note
void tellOfRules();
