// A document whose voucher is still to be written has an open line in the table Warning. The main window lists them,
// and reads them again once this has grown.
#pragma once

inline int changedReminders = 0;
