// Counter of changes to the reminders in the table Warning, for example of a document whose voucher is still to be
// written. The main window lists open reminders, and reads them again when the counter has grown.
#pragma once

inline int changedReminders = 0;
