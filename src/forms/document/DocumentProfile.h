// Differences between the windows of documents, with a row for each Objects.Type. Differences of a single command stand
// in the command's own row.
#pragma once

#include "forms/frame/FormProfile.h"

enum class NewRowScript { None, OnlyAutoNumber, AllButAutoNumber };  // the enter script of an added row's first column
enum class GoodsPicker { None, Buttons, Grids };

struct DocumentProfile {
    FormProfile frame;

    // the window
    GoodsPicker goods = GoodsPicker::None;
    int mostWindows = 0;           // open at once; 0: any number
    int rowHeight = 0;             // 0: the definition's
    bool mayFloat = true;          // opened with "FactorFNormal" it stays on top and isn't modal
    bool kindsFromOption = false;  // a second option "AType,SType,VType" replaces the definition's kinds
    bool freesStaleLocks = false;
    bool hasEditingTools = true;  // search, import, hot keys, voucher templates
    bool relinksByToolStrip = false;
    bool keepsColumnWidths = true;
    const char16_t* exportFile = nullptr;  // null: the next free name

    // the rows
    bool zeroIsMissing = true;  // in a required number
    bool leavesInFirstColumn = false;
    NewRowScript newRowScript = NewRowScript::None;

    // loading
    bool loadsOwnNumbers = false;  // while the option Serial2User is on
    bool warnsOfMissingVoucher = false;
    bool carriesAcrossYears = false;  // a new document's carried values
    bool findsRelatedKinds = true;    // from a voucher line: kind 22 for 23, 11 for 108
    bool knowsAllLayouts = true;      // "dosatri" and the conversion layout beside the two plain ones
    bool firstRecordWins = false;     // a row of several records shows the first; false: the last
    bool keepsFirstRowKey = false;    // a row of several records keeps the first one's FacCode

    bool postsIntoLastVoucher = false;  // further postings of a script join the voucher of its last save
};

const DocumentProfile* documentProfile(int type);  // null: that Type is no document
const CommandTable& documentCommands();
