// The row of differences that the frame reads. A kind of window derives its own row from it; code asks the row ("has
// a picture pane"), never which window it is.
#pragma once

#include "actions/CommandTable.h"
#include "actions/Script.h"

struct FormProfile {
    In profile;
    const CommandTable& (*commands)();
    const ScriptPolicy* scripts;  // of its "Functions"
    const char* icon = "file-earmark-text";
    const char16_t* logText = nullptr;  // text in the log of actions when the window opens
    bool asksLibrary = true;            // commands that the kind lacks are looked up in the library
    bool saysWhyNot = true;             // a user without the right to view reads a message; false: nothing opens
    bool keepsPlacement = true;         // false: the window opens at its own size, centred in the main window
};
