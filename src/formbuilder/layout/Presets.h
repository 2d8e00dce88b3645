// What the fields of a window begin with where that is a setting, today or now: a window may stay open for days, and
// each new document in it begins with what holds then.
#pragma once

#include "toolkit/table/GridTable.h"

#include <vector>

class TFormInfo;

class Presets {
public:
    void read(TFormInfo& form);  // behind the building of its columns
    bool isRead() const { return m_form; }

    // Also where an untouched document shows them already. What a script has set there stays.
    void renew();

private:
    struct Preset {
        TZyColumn* column;
        QString rule, value;
    };

    TFormInfo* m_form = nullptr;
    std::vector<Preset> m_presets;
};
