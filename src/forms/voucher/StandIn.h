// The fields and keys of the voucher window in a catalog that has no definition for it.
#pragma once

#include "actions/Script.h"
#include "catalog/Definition.h"
#include "session/Texts.h"

#include <span>

inline constexpr int standInId = -1;

std::shared_ptr<const Definition> standIn();

struct StandInKey {
    QStringView key;
    const char* command;
    Phrase caption = {};  // without a caption the key has no button
};
std::span<const StandInKey> standInKeys();
