// The differences between the browser of codes and its sister, the list of goods with their stock.
#pragma once

#include "forms/accounts/codes/SearchRules.h"
#include "forms/frame/FormProfile.h"

struct BrowserProfile : FormProfile {
    SearchRules search = {};
    bool hasStockColumns = false;  // columns of stock replace those of the definition
    bool keepsFirstList = false;   // the grid holds the first listing; the search line hides rows of it
    bool groupsRows = false;       // the list groups its rows and sorts by several columns
    bool mayStayOnTop = true;
    bool knowsSpecialLists = true;  // every code where the top level is empty; 1100 for the groups of goods
};

extern const ScriptPolicy accountScripts;  // every step runs, whatever the one before said
