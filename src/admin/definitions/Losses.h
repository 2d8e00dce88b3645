// Fields, keys, menu entries and voucher templates that get lost when a definition replaces a stored one. Users are
// told before, since the stored form may be the shop's own work, or newer.
#pragma once

#include "admin/definitions/Design.h"

QStringList lossesBy(const Design& newcomer);                // a line for each sort of loss
QStringList lossesBy(const std::vector<Design>& newcomers);  // a line for each definition, with its name
// Losses by the program's own newer forms. Forms that nobody has changed here are left out.
QStringList lossesByUpdate(const std::vector<Design>& newcomers);

// Fields and menu entries for which the stored definition runs other steps, perhaps a newer form's checks.
QString otherStepsIn(const Design& newcomer);  // "": none
