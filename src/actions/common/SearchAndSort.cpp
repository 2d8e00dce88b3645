// The search buttons and sort dialogs of the tool strips. A window that does more with them has rows of its own over
// the same engines: the browser searches its tree and asks its table again, a list may gather the rows that it finds.
#include "actions/Command.h"
#include "actions/engines/rows/CellSearch.h"
#include "actions/engines/rows/SortRows.h"

namespace {

constexpr In stepping = In::Lists | In::Browser | In::Reconcile | In::Voucher | In::PlainEntries;

void searchCells(Call& call, const SearchRule& rule) {
    if (const auto search = askCellSearch(call, rule)) goToFirstHit(call, *search, rule);
}

constexpr const char* findsFirst = "Asks for a text and goes to the first cell that holds it; the result is the text";

}  // namespace

extern const Commands commonSearchAndSortCommands = {
    {"FirstSearchAll", In::PlainEntries | In::Voucher, "", findsFirst, with(searchCells, {})},
    {"FirstSearchAll", In::FullDocuments | In::Reconcile, "", findsFirst, with(searchCells, {.tellsColumn = false})},
    {"FirstSearchAll", In::TabbedList | In::TabbedEntry, "",
     "Asks for a text and goes to the first cell of any column that holds it; the result is the text",
     with(searchCells, {.everyColumn = true})},
    {"NextSearchAll", stepping, "", "Goes to the next cell that holds the text of the last search",
     with(goToNextHit, 1)},
    {"PrevSearchAll", stepping, "", "Goes to the cell before that holds the text of the last search",
     with(goToNextHit, -1)},
    {"OptionSort", In::Entries, "", "Asks for a column and sorts the rows by it, now and at every opening",
     with(sortAsAsked, SortDialog::OneColumn)},
    {"OptionSortS", In::Entries, "", "Asks for several columns and sorts the rows by them, now and at every opening",
     with(sortAsAsked, SortDialog::Priorities)},
    {"QuickSortS", In::Lists, "", "Asks for several columns and sorts the rows by them, now and at every opening",
     with(sortAsAsked, SortDialog::Priorities)},
    {"QuickSort", In::TabbedList, "", "Asks for a column and sorts the rows by it, now and at every opening",
     with(sortAsAsked, SortDialog::OneColumn)},
    {"BubleSort", In::List | In::Entry | In::TabbedEntry, "up to four columns, or ? for the user's choice",
     "Sorts the rows on show upwards", sortAsNamed},
};
