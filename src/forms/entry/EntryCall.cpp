#include "forms/entry/EntryCall.h"

#include "catalog/DmHesab.h"
#include "catalog/SourceQueries.h"

EntryCall::EntryCall(Call& call) : Call(call), entry(dynamic_cast<EntryHost&>(call.window)), state(entry.state) {}

TZyQuery EntryCall::books() const {
    return TZyQuery(&DmHesab().connection());
}

TZyQuery EntryCall::source() const {
    return TZyQuery(GetSourceQuery(form.SourceType).connection());
}

TRamTable& entryWorkTable() {
    static TRamTable table;
    return table;
}
