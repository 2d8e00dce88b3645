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
    const char16_t* logText = nullptr;  // what the action log says when it opens
    bool asksLibrary = true;            // for names that it doesn't know
    bool saysWhyNot = true;             // without the right to view: a message, else it just doesn't open
    bool keepsPlacement = true;         // else it stands in the middle of the main window, at its own size
    bool enterWalksFields = true;
};
