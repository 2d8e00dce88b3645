// Fields, keys, menu entries and voucher templates that get lost when a definition replaces a stored one. Users are
// told before, since the stored form may be the shop's own work, or newer.
#pragma once

#include "admin/definitions/Design.h"

QStringList lossesBy(const Design& newcomer);                // a line for each sort of loss
QStringList lossesBy(const std::vector<Design>& newcomers);  // a line for each definition, with its name
// The same for the program's own newer forms, without the forms that nobody has changed here.
QStringList lossesByUpdate(const std::vector<Design>& newcomers);

// Fields and menu entries that the stored one has, too, but with other steps behind them: a newer form's checks, maybe.
QString otherStepsIn(const Design& newcomer);  // "": none
