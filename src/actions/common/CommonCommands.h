// The families of commands that several kinds of window share. They see only the plain call.
#pragma once

#include "actions/Command.h"

std::vector<CommandFamily> commonFamilies();
