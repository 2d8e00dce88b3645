// The rows of the document window that the user sees: its posting continues in the voucher of its last save, and the
// costing of the newest arrivals counts the row being typed. The window sets it when it shows and clears it when it
// hides.
#pragma once

class GridTable;

GridTable*& documentOnShow();  // null while none is on show
