// Checks of the rows before a document is saved. False: the user was told what is wrong, the cursor stands there, and
// the script is abandoned.
#pragma once

struct DocumentCall;

bool checkFirstRow(const DocumentCall& call);
bool checkRows(const DocumentCall& call);
