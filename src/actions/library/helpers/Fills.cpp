// Functions that fill the window's grid from the table of its definition. In a filter ":" stands for "=", which a line
// "name=value" can't hold, and the first "," ends it.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/library/helpers/CommandPlaceholder.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Builds a Select on the definition's table, runs it on the form's source and loads the rows into
// the grid. fillGrid and fillByTest go through fillChosenColumns, which looks up the column list
// remembered for the table; fillLastOfRuns calls fill directly and reads all columns. The list is
// static and keyed by the trimmed lower-case table name, so windows on the same table share it
// until another "^" replaces it. fill leaves the filter to conditionOf and the sorting to orderOf.
QString& chosenColumns(const Call& call) {  // by "^…", for the later fills from that table
    static QHash<QString, QString> byTable;
    return byTable[call.form.TableName.trimmed().toLower()];
}

// A condition that a name brought in may hold names itself. What stands in apostrophes is a value and stays as it is.
QString conditionOf(const Call& call, const QString& filter) {
    const auto valueOf = [&](QStringView name) {
        return name.contains(u'.') ? TokenValue{call.value(name.toString())} : commandPlaceholderValue(name);
    };
    static const QRegularExpression lineBreak(QStringLiteral("[\r\n]"));
    // Splitting at apostrophes puts the text outside quotes at even indexes. "Code:5 And
    // Name:'a:b',x" gives three pieces and ends as "Code=5 And Name='a:b'". A doubled apostrophe
    // inside a value yields an empty even piece, so the count stays right.
    QStringList pieces = call.form.ExpandSqlText(filter, true).trimmed().split(u'\'');
    for (qsizetype outside = 0; outside < pieces.size(); outside += 2) {
        const bool ends = pieces[outside].contains(u',');
        QString piece = pieces[outside].section(u',', 0, 0);
        // When a comma ends the filter, it is also cut at the first line break before that comma;
        // without a comma, line breaks stay.
        if (ends) piece = piece.section(lineBreak, 0, 0);
        // The colons are exchanged before the names are expanded, so a colon in a value brought in
        // here survives.
        pieces[outside] = expandSql(piece.replace(u':', u'='), valueOf);
        if (ends) pieces.resize(outside + 1);
    }
    return pieces.join(u'\'').trimmed();
}

QString orderOf(const Call& call) {
    // Taken and emptied in one step, even for Reference, which then gets no order: a pending order
    // serves one fill and can't leak into the next.
    const QString pending = std::exchange(scriptState().PendingOrderBy, {}).trimmed();
    if (sameName(call.form.TableName.trimmed(), u"Reference")) return {};
    if (!pending.isEmpty()) return pending;
    QStringList fields;
    // Column 0 is skipped. SortIndex merely marks a field as sorted; the fields are listed in the
    // order of the grid's columns.
    for (int index = 1; index < call.grid().columnCount(); ++index)
        if (const TZyColumn& column = call.grid().column(index); column.SortIndex != 0 && column.FieldKind == fkData)
            fields += column.FieldName;
    return fields.join(u',');
}

void fill(const Call& call, const QString& filter, const QString& clause, const QString& columns) {
    const QString condition = conditionOf(call, filter), order = orderOf(call);
    // The remembered columns count just when there is an order and no clause. "Code,Name" with the
    // order "Code" gives "Select Code,Name … Order By Code"; with a clause it would be "Select *".
    const bool allColumns = columns.isEmpty() || order.isEmpty() || !clause.isEmpty();
    QString statement = sql("Select %c From %c", allColumns ? QStringLiteral("*") : columns, call.form.TableName);
    // The brackets keep an Or inside the condition together when the clause goes on with And.
    if (!condition.isEmpty()) statement += sql(" Where (%c)", condition);
    statement += u' ' + clause;
    if (!order.isEmpty()) statement += " Order By " + order;
    TZyQuery rows = sourceQuery(call.form);
    rows.ExecSQL(statement);
    call.grid().FillGrid(rows, false);
    call.grid().placeCursor(call.grid().currentCol(), 1);
}

void fillChosenColumns(const Call& call, const QString& filter, const QString& clause) {
    const bool namesColumns = filter.startsWith(u'^');
    // "^Code,Name" stores the list and fills without a filter; "^" alone empties it, so all
    // columns are read again.
    if (namesColumns) chosenColumns(call) = filter.mid(1).trimmed();
    fill(call, namesColumns ? QString() : filter, clause, chosenColumns(call));
}

void fillGrid(Call& call) {
    // For profile 7 OPCheck becomes the filter "O7S=1".
    fillChosenColumns(call, call.p1 == u"OPCheck" ? sql("O%nS=1", session().CurrentUserProfile) : call.p1, call.p3);
}

void fillByTest(Call& call) {
    const Items items = itemsOf(call.p1, u",");
    const QString &without = items[0], &withRows = items[2];
    fillChosenColumns(
        call, sourceQuery(call.form).ExecSQL(call.form.ExpandSqlText(items[1], true)) > 0 ? withRows : without, {});
}

void fillLastOfRuns(Call& call) {
    fill(call, call.p1, call.p3, {});
    GridTable& grid = call.grid();
    const Column key = Column::byName(grid, u"F8"), mark = Column::byName(grid, u"Selected");
    // F8 values A, A, B, A keep the second, third and fourth row, since just neighbours are
    // compared. A run whose last row is marked "*" vanishes whole. The test for the last row comes
    // first, so no row past the end is read.
    keepRows(grid, [&](int row) {
        return mark.text(row) != u"*" && (row + 1 == grid.rowCount() || key.text(row) != key.text(row + 1));
    });
    grid.CalCulateFooter();
}

}  // namespace

extern const Commands fillFunctions = {
    {"FillGrid", In::Library, "filter, OPCheck or ^columns; ; clause", "Fills the grid from the definition's table",
     fillGrid},
    {"FillData", In::Library, "filter, OPCheck or ^columns; ; clause", "Fills the grid from the definition's table",
     fillGrid},
    {"FillDataSharti", In::Library, "filter,statement,filter",
     "Fills the grid by the first filter, or by the second when the statement finds rows", fillByTest},
    {"FillGridAx", In::Library, "filter; ; clause",
     "Fills the grid from the definition's table; of neighbours with one F8 only the last stays", fillLastOfRuns},
};
