// A plan: the picture that a data-entry definition names, with its fields drawn on it, on tab pages where they say so.
#pragma once

#include "formbuilder/layout/FormLayout.h"

class QWidget;

// The form's HelpKeyword follows the open page: it carries the kind codes of the records typed there.
// A button "BtnInsert" is made unless the definition leaves it out; the window connects it.
void buildPlan(TFormInfo& form, QWidget* panel, const std::vector<PlacedField>& fields);
