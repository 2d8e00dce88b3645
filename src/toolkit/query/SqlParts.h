// What stands in a statement as SQL, not as a value: names, lists and conditions of definitions, and of rows of the
// books. Whoever sends a backup may have written those, so sqlText() takes none in which another statement begins.
#pragma once

class QString;

bool beginsStatement(const QString& text);  // also when a quote or remark in it swallows what follows
