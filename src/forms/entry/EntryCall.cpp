/*
 * Ties a command's call to its data-entry window: the window's host and shared state, queries on
 * its databases, and conditions expanded and limited to the active year.
 */
#include "forms/entry/EntryCall.h"

#include "catalog/ActiveYear.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

// The cast throws std::bad_cast if the window is no EntryHost.
EntryCall::EntryCall(Call& call) : Call(call), entry(dynamic_cast<EntryHost&>(call.window)), state(entry.state) {}

TZyQuery EntryCall::books() const {
    return companyQuery();
}

TZyQuery EntryCall::source() const {
    return sourceQuery(form);
}

TRamTable& entryWorkTable() {
    static TRamTable table;
    return table;
}

QString recordCondition(const Call& call, const QString& condition) {
    return inActiveYear(sql("(%c)", call.form.ExpandSqlText(condition, true)));
}
