// Parts of statements that are SQL themselves: names, lists and conditions from definitions and from rows of the books.
// A foreign backup may bring such rows, so sqlText() refuses a part in which another statement begins.
#pragma once

class QString;

bool beginsStatement(const QString& text);  // also when a quote or remark in it swallows what follows
