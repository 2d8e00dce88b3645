// Every table of commands, for the lists that are printed from them.
#pragma once

#include "actions/CommandTable.h"

std::vector<const CommandTable*> allCommandTables();
