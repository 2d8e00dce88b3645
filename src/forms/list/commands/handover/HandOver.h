// Common parts of commands that write into the grid of another window.
#pragma once

#include "actions/engines/messages/Refusals.h"
#include "session/Texts.h"
#include "toolkit/table/GridTable.h"

// The grid itself; without one the user is told, and the script ends.
inline GridTable* receiver(const Call& call, GridTable* grid) {
    constexpr Phrase noneIsOpen{u"فرمی برای دریافت این ردیف ها باز نیست.",
                                u"No form is open that could take these rows.",
                                u"لا يوجد نموذج مفتوح لاستلام هذه السطور."};
    if (!grid) refuse(call, {noneIsOpen});
    return grid;
}

inline void noteChange(GridTable& grid) {
    grid.Modify = true;
    grid.CalCulateFooter();
}
