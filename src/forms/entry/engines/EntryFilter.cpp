/*
 * Asks for the filter's conditions and puts them into the call's result, while noting in the
 * window's state which object was filtered last and whether there are several conditions; an empty
 * answer leaves the earlier result and conditions standing.
 */
#include "forms/entry/engines/EntryFilter.h"

#include "pickers/filter/FilterView.h"

void ShowFilter(EntryCall& call, const QString& fixed, bool offersBalanceTicks, const QString& mode) {
    EntryState& state = call.state;
    const bool isFirst = std::exchange(state.LastObjectID, call.form.ObjectId) != call.form.ObjectId;
    const QStringList conditions = frmFilterView().ShowSimpleFilter(
        state.MainObjectID, call.grid(), isFirst, ResolveFormTokensInSql(call.form, fixed), mode,
        state.FirstCaption.section(u'+', 0, 0).trimmed(), offersBalanceTicks);
    if (conditions.isEmpty()) return;
    state.Command = fixed.isEmpty() ? QString() : QStringLiteral("1=1");
    state.HasMaster = conditions.size() > 1;
    if (conditions[0].trimmed() != u"1=2") state.titleValues = frmFilterView().words();
    call.result.clear();
    // Carriage returns inside a condition become spaces, because they separate the conditions.
    for (QString condition : conditions) call.result += condition.replace(u'\r', u' ') + u'\r';
}
