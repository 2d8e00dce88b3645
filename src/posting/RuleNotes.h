// Notes on posting rules that a supervisor should mend, though documents are posted all the same. Each note is shown
// once for a version of the form's design: to the first supervisor who posts such a document or opens a company.
#pragma once

#include "posting/RuleFaults.h"

enum class RuleNote { WithoutEffect, OnGroups };

void noteRules(const TFormInfo& form, RuleNote note, const RulesToMend& rules);
void tellOfRules();
