// How a command says no: what is wrong, where, and the script ends. And how it asks before it acts.
#pragma once

#include "actions/Call.h"
#include "session/Services.h"

struct Refusal {
    QString text;
    QString field = {};  // gets the cursor: a column of `row`, or with row 0 a field of the panels
    int row = 0;         // is named in the message
    QString title = {};  // empty: that of a warning
};
void refuse(const Call& call, const Refusal& refusal);

enum class Right { Insert, Edit, Delete };
// False: the window only shows, or the user lacks the right; he was told, and the script is stopped.
bool mayChange(const Call& call, Right right);

// Yes and No; No is preset.
bool confirm(const QString& question, const QString& title = {}, BoxIcon icon = BoxIcon::Question);
