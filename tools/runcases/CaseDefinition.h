// The stored definition that a case's window is made from: its columns and fields are those that the case names.
#pragma once

#include "CaseFile.h"

int writeDefinition(const Case& source, int type);  // answers its ObjectID
int writeTabsAround(int objectId, int type);        // a definition whose only tab is that one
