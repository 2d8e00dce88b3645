// What goes when one definition takes the place of another: its fields, keys, menu entries and voucher templates that
// the new one lacks. Whoever replaces forms is told before: they may be a shop's own, or those of a newer version.
#pragma once

#include "admin/definitions/Design.h"

QStringList lossesBy(const Design& newcomer);                // of the stored one of its name: a line for each sort
QStringList lossesBy(const std::vector<Design>& newcomers);  // a line for each definition, with its name
// Of the program's own newer forms: what nobody has changed here is nobody's loss.
QStringList lossesByUpdate(const std::vector<Design>& newcomers);

// Fields and menu entries that the stored one has, too, but with other steps behind them: a newer form's checks, maybe.
QString otherStepsIn(const Design& newcomer);  // "": none
