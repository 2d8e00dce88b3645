// Posting rules that don't keep a document from being booked, though a supervisor should mend them. Nobody reads of
// them at each save. He does, once for each design of the form: at once if it is he who saves, else when he next opens
// the company.
#pragma once

#include "catalog/FormInfo.h"

enum class RuleNote { WithoutEffect, OnGroups };

void noteRules(const TFormInfo& form, RuleNote note, const QString& rules);  // after the document is posted
void tellOfRules();
