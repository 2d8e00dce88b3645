// In what the lists of Type 6 and those of Types 15 to 18 differ, apart from their commands.
#pragma once

#include "forms/frame/FormProfile.h"

struct ListProfile : FormProfile {
    bool hasColumnTabs = false;
    bool hasReportRobot = false;        // the button for the printed columns
    bool takesOverHiddenZeros = false;  // FilterHideZeroBalance, from the filter of the window that opened it
    bool designNeedsOptions = false;    // the buttons for fonts and print settings; else all but English have them
    bool obeysLastRowFlag = false;      // opens on its last row when a script asked for it
    bool chequesAlwaysDescend = false;  // else by the server and the option SortIndex
    bool bankIsParentItself = false;    // false: any parent counts that begins with the account of cheques at banks
    bool duesByWorkingDate = false;     // else by today, and "not yet due" takes every date
};

extern const ListProfile listProfile, secondListProfile;

const CommandTable& listCommands();
extern const ScriptPolicy listScripts;
