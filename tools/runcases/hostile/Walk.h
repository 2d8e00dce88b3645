// A case with the line "walk" stands for one case for each command of its window's profile, or of the profile that the
// line names.
#pragma once

#include "../CaseFile.h"
#include "actions/Command.h"

std::vector<Case> casesOfWalk(const Case& source, const QString& profile);  // any other case stands for itself
const Command& walkedCommand(const CaseLine& line);
