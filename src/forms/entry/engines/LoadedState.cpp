#include "forms/entry/engines/LoadedState.h"

#include "actions/engines/loading/SelectClauses.h"
#include "toolkit/values/Texts.h"

namespace {

struct Loaded {
    QList<int> forwardRowIds;
    std::optional<int> newestLine;
};

}  // namespace

void noteForwardRows(const EntryCall& call, int count) {
    QList<int>& ids = call.state.own<Loaded>().forwardRowIds = {};
    for (int row = 1; row <= count; ++row) ids << call.grid().rowId(row);
}

std::vector<int> withoutForwardRows(const EntryCall& call, std::vector<int> rows) {
    const QList<int>& ids = call.state.own<Loaded>().forwardRowIds;
    std::erase_if(rows, [&](int row) { return ids.contains(call.grid().rowId(row)); });
    return rows;
}

void noteNewestLine(const EntryCall& call) {
    if (!sameName(bareTable(call.form.TableName), u"Documents")) return;
    TZyQuery query = call.books();
    query.ExecSQL(QStringLiteral("Select Top 1 DocCode From Documents Order By DocCode Desc"));
    call.state.own<Loaded>().newestLine = query.integer(u"DocCode");
}

bool hasUnseenLines(const EntryCall& call, const QString& condition) {
    const std::optional<int> newest = call.state.own<Loaded>().newestLine;
    return newest && call.books().ExecSQL(
                         sql("Select Top 1 DocCode From Documents Where DocCode>%n And %c", *newest, condition)) > 0;
}
