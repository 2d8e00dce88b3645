// Checks of the rows before a document is saved. False: the user was told what is wrong, and the script has ended.
#pragma once

struct DocumentCall;

bool checkFirstRow(const DocumentCall& call);
bool checkRows(const DocumentCall& call);
