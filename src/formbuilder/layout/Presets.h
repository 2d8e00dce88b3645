// What the fields of a window begin with where that is a setting, today or now: a window may stay open for days, and
// each new document in it begins with what holds then.
#pragma once

#include "toolkit/table/GridTable.h"

#include <vector>

class TFormInfo;

class Presets {
public:
    void read(TFormInfo& form);  // behind the building of its columns

    // Replaces presets that have changed meanwhile, also in fields and rows (from `firstRow` on) that show the old ones
    // untouched. A preset that a script has set stays. True: a preset has changed.
    bool renew(int firstRow = 1);
    // Fields above the rows begin anew, for a new paper: a stored one has left its own day and account there.
    void presetPanel() const;

private:
    struct Preset {
        TZyColumn* column;
        QString rule, value;
    };

    TFormInfo* m_form = nullptr;
    std::vector<Preset> m_presets;
};
