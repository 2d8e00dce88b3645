// Values between variables and cells, and marks that the rows of the memory table get from their neighbours or
// accounts.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "session/Session.h"

namespace {

// The rows that come from the memory table afterwards leave these dates alone.
void dateAllRows(ListCall& call) {
    const QString name = itemsOf(call.p1, u".")[1];
    const Column date = Column::byName(call.grid(), name);
    const BulkWrite writing(call.grid());
    for (const int row : call.grid().dataRows()) date.set(row, session().StartWorkingDate);
    call.state.SetDateNewYear = true;
    call.state.NewYearDateTitle = name;
}

void copyValue(ListCall& call) {
    if (call.p3 == u"**") return dateAllRows(call);
    call.form.CopyValue(call.p1, call.p2);
}

void countRuns(ListCall& call) {
    TRamTable& rows = call.memory();
    if (rows.rowCount() < 2) return;
    const Items names = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byField(rows, names[item]); };
    const std::array keys{column(0), column(1), column(2)};
    const Column count = column(3), tag = Column::byField(rows, u"Tag");
    for (int row = 1, first = 1; row < rows.rowCount(); ++row) {
        const auto changes = [&](const Column& key) { return key.text(row) != key.text(row + 1); };
        const bool endsRun = row + 1 == rows.rowCount() || std::ranges::any_of(keys, changes);
        tag.set(row, endsRun ? QStringLiteral("1") : QStringLiteral("0"));
        if (endsRun) count.set(row, QString::number(row + 1 - std::exchange(first, row + 1)));
    }
}

void markPermanentAccounts(ListCall& call) {
    QHash<QString, QString> marks;
    for (TZyQuery account = companyRecords(QStringLiteral("Select SubjectCode, DaemMov From Subject"));
         !account.atEnd(); account.next())
        marks.insert(account.text(0).trimmed(), account.text(1));
    const Column code = Column::byField(call.memory(), u"SubjectCode"),
                 mark = Column::byField(call.memory(), u"DaemMov");
    for (const int row : call.memory().dataRows()) mark.set(row, marks.value(code.text(row)));
}

}  // namespace

extern const Commands listValueCommands = {
    {"SetVariable", In::Lists, "target; source; \"**\"",
     "Copies a value; with \"**\" the target column takes the working date in every row", copyValue, twoOrThreePacked},
    {"SetVariableForm", In::List, "target; source; \"**\"",
     "Copies a value; with \"**\" the target column takes the working date in every row", copyValue, twoOrThreePacked},
    {"Count", In::Lists, "key column, key column, key column, count column",
     "The last row of each run of equal keys gets their number and the Tag 1, the others the Tag 0", countRuns},
    {"LoadSubject", In::List, "", "Fills the column DaemMov from each row's account", markPermanentAccounts},
};
