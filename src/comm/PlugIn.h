// Libraries of other makers. Where one lies is the setting of its name in the group "libraries"; without that it is
// looked for in the program's folder, never along a search path. Once loaded it stays.
#pragma once

#include "comm/DeviceError.h"

// DeviceError when the library can't be loaded or has no such export.
QFunctionPointer libraryExport(const QString& libraryName, const char* exportName);

// Calls an export without arguments from the program's folder, or tells the user why not.
void RunDllProcedure(const QString& libraryName, const char* exportName);
