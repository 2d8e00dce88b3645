// The data-entry window that was opened last, for the lists that hand rows to it. Its kind installs the function.
#pragma once

class CommandWindow;

inline CommandWindow* (*newestEntryWindow)() = []() -> CommandWindow* { return nullptr; };  // null: none is open
