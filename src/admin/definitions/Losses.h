// Fields, keys, menu entries and posting rules that get lost when a definition replaces a stored one. Users are told
// before, since the stored form may be the shop's own work, or newer.
#pragma once

#include "admin/definitions/Design.h"

QStringList lossesBy(const Design& newcomer);                // a line for each kind of loss, such as fields
QStringList lossesBy(const std::vector<Design>& newcomers);  // a line for each definition that would lose something
// Losses when the program's newer forms replace the stored ones, told only for forms that the shop has changed.
QStringList lossesByUpdate(const std::vector<Design>& newcomers);

// Names the fields and menu entries that work differently in the stored definition, which may be newer; "": none.
QString otherStepsIn(const Design& newcomer);
