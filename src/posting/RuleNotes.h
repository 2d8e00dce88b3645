// Notes on posting rules that a supervisor should mend, though documents are booked all the same. He reads them once
// for each version of the form's design: after his own save, else when he next opens the company.
#pragma once

#include "catalog/FormInfo.h"

enum class RuleNote { WithoutEffect, OnGroups };

void noteRules(const TFormInfo& form, RuleNote note, const QString& rules);  // called after the document is posted
void tellOfRules();
