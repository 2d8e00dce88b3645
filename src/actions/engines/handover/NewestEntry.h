// Finds the data-entry window that was opened last, to which lists hand their rows. forms/entry/ sets the function.
#pragma once

class CommandWindow;

inline CommandWindow* (*newestEntryWindow)() = []() -> CommandWindow* { return nullptr; };  // null: none is open
