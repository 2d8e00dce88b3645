/*
 * Protects commands from lists that a search has narrowed: one function refuses a command while
 * rows it needs are put aside, the other reads a column with those rows included. Both learn this
 * by casting the call's window to NarrowingWindow, and a window of another type counts as showing
 * everything.
 */
#include "actions/engines/rows/WholeRows.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "session/Texts.h"

bool showsRows(const Call& call, NeededRows rows) {
    constexpr Phrase narrowed{u"جستجو بخشی از ردیف ها را کنار گذاشته است. با Esc همه را برگردانید و دوباره انجام دهید.",
                              u"The search has put some rows aside. Bring them back with Esc and try again.",
                              u"أخفى البحث بعض السطور. أعدها بالمفتاح Esc ثم حاول من جديد."};
    const auto* window = dynamic_cast<const NarrowingWindow*>(&call.window);
    if (!window || !window->keepsAside(rows)) return true;
    refuse(call, {narrowed});
    call.result = listStaysOpen.toString();
    return false;
}

QStringList wholeColumn(const Call& call, const Column& column) {
    const auto* window = dynamic_cast<const NarrowingWindow*>(&call.window);
    if (window && window->keepsAside(NeededRows::All)) return window->wholeColumn(column.index());
    // Nothing is put aside here, so the grid's data rows already make up the whole column.
    QStringList texts;
    for (const int row : call.grid().dataRows()) texts << column.text(row);
    return texts;
}
