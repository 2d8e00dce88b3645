/*
 * Gathers the command tables of the shared families into one list, each under a heading. The
 * tables are reached through the declarations below instead of headers, so name and type must
 * match the definition, and a table that is missing shows only when the program is linked. A new
 * family needs two entries, a declaration and a line in the list.
 */
#include "actions/common/CommonCommands.h"

extern const Commands copyValueCommands;
extern const Commands commonMessageCommands;
extern const Commands exportCommands;
extern const Commands printingCommands;
extern const Commands rowFilterCommands;
extern const Commands commonScanCommands;
extern const Commands commonAccountRowCommands;
extern const Commands commonSearchAndSortCommands;
extern const Commands commonWholeColumnCommands;
extern const Commands priceWriteBackCommands;
extern const Commands commonStoredRowCommands;
extern const Commands twiceInBooksCommands;
extern const Commands openingsOfTodayCommands;
extern const Commands toldValueCommands;

// clang-format off
std::vector<CommandFamily> commonFamilies() {
    // The tables are globals of other source files, whose order of initialisation isn't fixed, so
    // this must not be called while globals are still being set up.
    return {
        {"Copying values", copyValueCommands},
        {"Short messages", commonMessageCommands},
        {"Exports", exportCommands},
        {"Printing", printingCommands},
        {"Dropping rows", rowFilterCommands},
        {"Fields of another table by key", commonScanCommands},
        {"Rows of accounts", commonAccountRowCommands},
        {"Searching and sorting", commonSearchAndSortCommands},
        {"A whole column", commonWholeColumnCommands},
        {"Prices back to the items", priceWriteBackCommands},
        {"Rows into the books", commonStoredRowCommands},
        {"Twice in the books", twiceInBooksCommands},
        {"Openings that were counted later", openingsOfTodayCommands},
        {"Messages about a value", toldValueCommands},
    };
}
