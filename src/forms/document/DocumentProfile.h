// Differences between the kinds of document windows, with a profile for each Objects.Type. Differences of a single
// command stand in the row of that command.
#pragma once

#include "forms/frame/FormProfile.h"

// Which enter script of the first column runs in an added row.
enum class NewRowScript { None, OnlyAutoNumber, AllButAutoNumber };
enum class GoodsPicker { None, Buttons, Grids };

struct DocumentProfile {
    FormProfile frame;

    // how the window looks
    GoodsPicker goods = GoodsPicker::None;
    int mostWindows = 0;           // most windows open at once; 0: no limit
    int rowHeight = 0;             // 0: the row height of the form's definition
    bool mayFloat = true;          // opened with "FactorFNormal", the window stays on top and isn't modal
    bool kindsFromOption = false;  // the window's second option, "AType,SType,VType", replaces the definition's kinds
    bool freesStaleLocks = false;
    bool hasEditingTools = true;  // tools for search, import, hot keys and voucher templates
    bool relinksByToolStrip = false;
    bool keepsColumnWidths = true;
    const char16_t* exportFile = nullptr;  // file name of exports; null: the next free name

    // how rows are typed
    bool zeroIsMissing = true;  // a 0 in a required number counts as empty
    bool leavesInFirstColumn = false;
    NewRowScript newRowScript = NewRowScript::None;

    // which documents are loaded, and how
    bool loadsOwnNumbers = false;  // while the option Serial2User is on, each user loads his own documents
    bool warnsOfMissingVoucher = false;
    bool carriesAcrossYears = false;  // a new document may take carried values from another year
    bool findsRelatedKinds = true;    // voucher lines of kind 23 may open a document of kind 22, those of 108 one of 11
    bool knowsAllLayouts = true;      // also "dosatri" and the conversion layout, with two records in each row
    bool firstRecordWins = false;     // a row of several records shows the first record's cells; false: the last's
    bool keepsFirstRowKey = false;    // a row of several records keeps the first record's FacCode

    bool postsIntoLastVoucher = false;  // later postings of a script go into the voucher of its last save
};

const DocumentProfile* documentProfile(int type);  // null: objects of this Type aren't documents
const CommandTable& documentCommands();
