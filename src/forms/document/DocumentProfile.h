// Differences between the kinds of document windows, with a profile for each Objects.Type. What differs in a single
// command stands in documentCommands().
#pragma once

#include "forms/frame/FormProfile.h"

// Whether an added row runs the enter script of its first column: never, only if that is the command AutoNumberKala, or
// only if it is another one.
enum class NewRowScript { None, OnlyAutoNumber, AllButAutoNumber };
enum class GoodsPicker { None, Buttons, Grids };

struct DocumentProfile {
    FormProfile frame;

    GoodsPicker goods = GoodsPicker::None;
    int mostWindows = 0;       // windows of this profile that may be open at once; 0: no limit
    int rowHeight = 0;         // in pixels; 0: as the form's definition says
    bool mayStayOnTop = true;  // the window stays above the others if its opener asks for it
    // The opener may replace the definition's kinds: "AType,SType,VType" as second option.
    bool kindsFromOption = false;
    bool freesStaleLocks = false;
    bool hasEditingTools = true;  // tools for search; by option: import, hot keys, voucher template
    bool relinksByToolStrip = false;
    bool keepsColumnWidths = true;
    const char16_t* exportFile = nullptr;  // file name of exports; null: the next free name

    bool zeroIsMissing = true;  // missingColumn() reports required number cells that hold 0
    bool leavesInFirstColumn = false;
    NewRowScript newRowScript = NewRowScript::None;

    bool loadsOwnNumbers = false;  // with the option Serial2User, a number is looked up among the user's own documents
    bool warnsOfMissingVoucher = false;
    // a new document may take values over from documents of any year in its database; false: from the active year's
    bool carriesAcrossYears = false;
    bool findsRelatedKinds = true;  // voucher lines of kind 23 may open a document of kind 22, those of 108 one of 11
    // False: recordsPerRow() takes the layout words "dosatri" and "دوسطری تبدیل" for one record a row, not two.
    bool knowsAllLayouts = true;
    // In a row of several records, most cells show the first value that isn't empty or 0. False: the last record's
    // value.
    bool firstRecordWins = false;
    bool keepsFirstRowKey = false;  // a row of several records has the first one's FacCode; false: the last one's

    // a document that has neither a date nor a voucher joins the voucher that the same run of the script posted last
    bool postsIntoLastVoucher = false;
};

const DocumentProfile* documentProfile(int type);  // null: objects of this Type aren't documents
const CommandTable& documentCommands();
