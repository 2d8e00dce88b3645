// A data-entry window's place among the stations that save. It is given back on request, when its script is stopped or
// fails, and with the window.
#pragma once

#include "catalog/FormInfo.h"

bool joinSaveQueue(TFormInfo& window);  // returns at its turn; false: it took too long, and the user was told
void leaveSaveQueue(TFormInfo& window);
bool isInSaveQueue(TFormInfo& window);
