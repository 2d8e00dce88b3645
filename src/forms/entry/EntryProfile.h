// In what the four data-entry windows differ, apart from their commands: those have a row for each way they work.
#pragma once

#include "forms/frame/FormProfile.h"

struct EntryProfile : FormProfile {
    bool hasTabs = false;            // the definition only names others, which take turns in the window
    bool hasTools = true;            // the buttons that options switch on, sorting by titles, tabs of columns
    bool hasQuickSearch = false;     // where the definition's BaseTable is "search"
    bool hasPicturePane = false;     // the pane shows the row's picture, or the file that the current cell names
    bool floatsPicture = false;      // without "ShowImage" the row's picture has a window of its own
    bool repeatsRows = true;         // "Tekrar", and the limit of CountRow
    bool floatsUnlessAsked = false;  // the option FactorFNormal makes the window modal; false: makes the window float
    bool sortsDownFirst = false;
    bool loadsPendingKey = false;  // runs "LoadData" for the product that was chosen before it opened
};

extern const EntryProfile entryProfile, pictureEntryProfile, secondEntryProfile, tabbedEntryProfile;

const CommandTable& entryCommands();
extern const ScriptPolicy entryScripts;  // of "Functions"
extern const ScriptPolicy entryLines;    // of "Execute"
