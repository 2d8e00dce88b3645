// A list from the clipboard fills a grid.
#pragma once

#include "session/Texts.h"
#include "toolkit/table/ListProposal.h"

class SelectionProtocol;

inline constexpr Phrase cellsLeft{u"بعضی از خانه ها با ستون یا ردیف خود جور نبود و تغییر نکرد",
                                  u"Some cells did not fit their column or row and were left as they are",
                                  u"بعض الخلايا لم تناسب عمودها أو سطرها فبقيت كما هي"};

// Price of a unit, a little higher where it can't be exact: amounts are cut, and 3 for 333.33 would come to 999.
Amount priceOf(Amount amount, Amount quantity);

// Shows the list, unless there is nothing to see, and fills the cells as if typed: scripts run, new rows are opened as
// Enter opens them. A text that doesn't fit its column leaves the cell as it was; a row that lacks something opens no
// next one, and what would have followed is left out.
enum class Pasted { All, NotAllCells, NotAllRows };  // what the user doesn't know yet
Pasted pasteList(GridTable& table, SelectionProtocol& protocol, const CopiedCells& cells, const PastedInto& window);

// For commands that would ask about each row of a list: `question` comes once, when all rows stand there. False: no
// list is being entered.
bool asksBehindList(const std::function<void()>& question);
