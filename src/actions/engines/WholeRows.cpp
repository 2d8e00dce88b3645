/*
 * Lets an action go on if no search keeps needed rows out of sight, and refuses it otherwise.
 * Windows that do not implement NarrowingWindow pass.
 */
#include "actions/engines/WholeRows.h"

#include "actions/engines/Refusals.h"
#include "session/Texts.h"

bool showsRows(const Call& call, NeededRows rows) {
    constexpr Phrase narrowed{u"جستجو بخشی از ردیف ها را کنار گذاشته است. با Esc همه را برگردانید و دوباره ذخیره کنید.",
                              u"The search has put some rows aside. Bring them back with Esc and save again.",
                              u"أخفى البحث بعض السطور. أعدها بالمفتاح Esc ثم احفظ من جديد."};
    const auto* window = dynamic_cast<const NarrowingWindow*>(&call.window);
    if (!window || !window->keepsAside(rows)) return true;
    refuse(call, {narrowed});
    return false;
}
