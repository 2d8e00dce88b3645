// How a command says no: what is wrong, where, and the script ends.
#pragma once

#include "actions/Command.h"
#include "session/Services.h"

struct Refusal {
    QString text;
    QString field = {};  // gets the cursor: a column of `row`, or with row 0 a field of the panels
    int row = 0;         // is named in the message
    QString title = {};  // empty: that of a warning
};
void refuse(const Call& call, const Refusal& refusal);

enum class Right { Insert, Edit, Delete, Any };  // Any: for what follows a save as well as a deletion
bool hasRight(const Call& call, Right right);    // false also where the window only shows
bool mayChange(const Call& call, Right right);   // the same; false: the user was told, and the script is stopped
// In the row of a command that always writes: {"Tasvieh", ..., needs(Right::Edit, settle)}
Handler needs(Right right, Handler handler);
