// One event of a form, field or menu entry: its function and parameters, a script one step a line, and below them the
// commands that this kind of window knows. Mistakes are named while they are typed.
#pragma once

#include "designer/forms/DesignCheck.h"

std::optional<TEvents> editEvent(const QString& title, const TEvents& event, const Vocabulary& vocabulary);
QString eventSummary(const TEvents& event);  // one line
