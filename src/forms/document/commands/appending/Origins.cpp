// The orders and notes that the rows of a stored document came from.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "forms/document/DocumentCall.h"
#include "toolkit/values/Texts.h"

namespace {

// Who deletes a row and types its item again bills the same goods: without its order or note these would be open again.
void keepOrigins(DocumentCall& call) {
    const QString id = call.header(u"FactorId");
    if (CleanTextToInt64(id) == 0) return;
    TZyQuery stored = companyQuery();
    if (stored.ExecSQL(sql("Select MaterialCode,FC17,FC20,FC14,FC15,NoteParts From FactorRow Where FactorId=%n And "
                           "(FC17>'' Or FC20>'') Order By FacCode",
                           id)) == 0)
        return;

    GridTable& grid = call.grid();
    const auto column = [&](QStringView field) { return Column::byField(grid, field); };
    const Column item = column(u"MaterialCode"), order = column(u"FC17"), notes = column(u"FC20");
    std::vector<int> rows;
    for (const int row : grid.dataRows()) rows.push_back(row);
    const auto rowWith = [&](const QString& number, const QString& list) {
        return std::ranges::find_if(rows, [&](int row) {
            return item.text(row) == stored.text(u"MaterialCode").trimmed() && order.text(row) == number &&
                   notes.text(row) == list;
        });
    };
    for (; !stored.atEnd(); stored.next()) {
        if (rowWith(stored.text(u"FC17").trimmed(), stored.text(u"FC20").trimmed()) != rows.end()) continue;
        const auto typedAgain = rowWith({}, {});
        if (typedAgain == rows.end()) continue;
        for (const QString field : {"FC17", "FC20", "FC14", "FC15", "NoteParts"})
            column(field).set(*typedAgain, stored.text(field));
    }
}

}  // namespace

extern const Commands documentOriginCommands = {
    {"KeepOrigins", In::Documents, "",
     "Rows that were deleted and typed again keep the order or note that the stored document had for their item",
     keepOrigins},
};
