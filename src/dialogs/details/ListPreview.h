// Shows a list as it will be entered: above each of its columns stands a choice with the column of the window that it
// goes to. What isn't entered is grey; what the books don't have is red.
#pragma once

#include "toolkit/table/ListProposal.h"

bool showList(ListProposal& list);  // false: the user declines

std::function<std::optional<bool>(ListProposal& list)>& listPreviewAnswer();  // in the user's place, for tests
