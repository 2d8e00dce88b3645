// Fields, keys, menu entries and posting rules that get lost when a definition replaces a stored one. Users are told
// before, since the stored form may be the shop's own work, or newer.
#pragma once

#include "admin/definitions/Design.h"

QStringList lossesBy(const Design& newcomer);  // a line for each kind of loss, such as fields

struct Loss {
    QString name, line;  // name: of the definition that would lose something; line: tells what
};
std::vector<Loss> lossesBy(const std::vector<Design>& newcomers);

// What the shop has made of the starter's forms, and an update would replace.
struct OwnWork {
    QStringList papers;         // names of changed printed layouts
    std::vector<Loss> windows;  // changed windows and menus
};
// With `mayBeOlder`, forms that nobody has changed can lose something, too, and count among the windows.
OwnWork ownWorkUnder(const std::vector<Design>& update, bool mayBeOlder);

// Names the fields and menu entries that work differently in the stored definition, which may be newer; "": none.
QString otherStepsIn(const Design& newcomer);
