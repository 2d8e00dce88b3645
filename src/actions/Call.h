// A running command: its window, parameters and result. Each kind of window derives its own call, with a constructor
// that takes this one, and adds the state that its commands share.
#pragma once

#include "actions/CommandWindow.h"
#include "actions/Parameters.h"

struct Call {
    CommandWindow& window;
    TFormInfo& form;
    QString p1, p2, p3;
    QString& result;    // the caller's: a command without a result leaves it
    Items packed = {};  // all items of a packed first parameter; none when it wasn't packed

    QString value(const QString& name) const { return form.GetValue(name); }  // "Master.Price", "Qty", "[Option]"
    void setValue(const QString& name, const QString& text) const { form.SetValue(name, text); }

    GridTable& grid() const;  // the rows on show; a script error where there are none
    GridTable& rows() const;  // a list's memory table, in other windows the grid

    // Runs another command of the same window, and answers its result.
    QString run(const QString& name, const QString& first = {}, const QString& second = {},
                const QString& third = {}) const;
    void stop() const;  // this step is the last one of the running script
};
