// A statement with 20 names, against copying its text and replacing 20 places that are known beforehand.
#include "catalog/FormInfo.h"
#include "session/Session.h"
#include "support/Marks.h"

#include <QStringList>

namespace {

constexpr int tokens = 20;
constexpr int calls = 100, rounds = 500;  // short rounds: on a busy machine some stay undisturbed

// Columns are named by prefix and number, from 0. columnsChanged comes once, after the last of
// them.
void addColumns(GridTable& table, const QString& prefix, int count) {
    for (int i = 0; i < count; ++i) {
        TZyColumn& column = table.addColumn();
        column.FieldName = column.DisplayName = prefix + QString::number(i);
    }
    table.columnsChanged();
}

double templateRatio() {
    session().ActiveYear = "1405";
    GridTable grid(TableKind::RecordGrid);
    TFormInfo form;
    addColumns(grid, "Field", 30);
    addColumns(form.MasterColumn, "Head", 40);
    grid.setRowCount(2);
    grid.placeCursor(1, 1);
    form.Grid = &grid;

    QString text = "Select * From Factor Where 1=1";
    QList<std::pair<qsizetype, qsizetype>> places;
    // Names come from three sources: 0 gives Master.Head0, 1 gives Main.Field6, and 4, 9, 14 and
    // 19 give ActiveYear. The highest are Head36 and Field22, within the 40 and 30 columns made
    // above.
    for (int i = 0; i < tokens; ++i) {
        const QString name = i % 5 == 4   ? QStringLiteral("ActiveYear")
                             : i % 2 == 0 ? QStringLiteral("Master.Head%1").arg(i * 2)
                                          : QStringLiteral("Main.Field%1").arg(i + 5);
        // The year has no dot and isn't set here; it was put into the session at the start.
        if (name.contains(u'.')) form.SetValue(name, "1234567");
        text += QStringLiteral(" And Column%1='").arg(i);
        // Notes where the opening bracket will stand, and the length of the name with both
        // brackets. The last place comes first in the list, so replacing one doesn't shift those
        // still to come.
        places.prepend({text.size(), name.size() + 2});
        text += u'[' + name + QStringLiteral("]'");
    }
    const QString value = "1234567";
    qsizetype length = 0;
    // Both sides run equally many calls and rounds, and each returns a whole new text.
    const double expanding = secondsOf(calls, [&] { length += form.ExpandSqlText(text, true).size(); }, rounds);
    const double copying = secondsOf(
        calls,
        [&] {
            QString copy = text;
            for (const auto& [start, size] : places) copy.replace(start, size, value);
            length -= copy.size();
        },
        rounds);
    return length == 0 ? 0 : expanding / copying;  // uses the results, so that neither is left out
}

const Mark mark("template of 20 names / copy with 20 replacements", 10, templateRatio);

}  // namespace
