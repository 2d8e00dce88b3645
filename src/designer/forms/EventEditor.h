// Edits an event of a form, field or menu entry: its function with parameters, or a script with a line for each step.
// Below stand the commands that this kind of window knows. Mistakes are named while the user types.
#pragma once

#include "designer/forms/DesignCheck.h"

std::optional<TEvents> editEvent(const QString& title, const TEvents& event, const Vocabulary& vocabulary);
QString eventSummary(const TEvents& event);  // one line
