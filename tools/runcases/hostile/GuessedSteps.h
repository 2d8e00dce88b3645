// Parameters for a command that nobody has thought about: none, too few, nonsense, and what its description suggests.
#pragma once

#include "actions/Command.h"
#include "actions/Script.h"

Steps carelessSteps(const Command& command);
Steps plausibleSteps(const Command& command);  // with the tables and columns of tests/hostile/
