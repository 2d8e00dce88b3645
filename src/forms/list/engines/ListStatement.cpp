/*
 * Turns the mode flags and conditions of a list into one SQL statement and passes it to a loader.
 * FillGrid chooses the mode: totals by key, meter summary, a table for each ticked code, cheques,
 * or the plain list. Totals, ticked codes and the plain list share loadRows, which decides between
 * grid and memory table. Whatever the mode, finishLoad comes last.
 */
#include "forms/list/engines/ListStatement.h"

#include "actions/ScriptError.h"
#include "catalog/Options.h"
#include "forms/list/engines/ListLoaders.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// With RDataBreak the records go straight into the grid and calculated columns are left alone;
// otherwise they pass through the memory table.
bool loadRows(const ListCall& call, const QString& statement) {
    return call.state.RDataBreak ? FillGridSql(call, statement) : FillRDataSql(call, statement);
}

// Of the list's stored columns that are neither keys nor one of the two sums.
QString furtherSums(const GridTable& grid, const QString& keys) {
    // Each piece begins with its own comma, as in ", Sum(Qty) As Qty", so the result can follow
    // the two fixed sums directly and may be empty.
    QString sums;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString name = column.FieldName.trimmed();
        const bool isKnown =
            keys.contains(name, Qt::CaseInsensitive) || sameName(name, u"SumBed") || sameName(name, u"SumBes");
        if (column.FieldKind == fkData && column.isNumber() && !isKnown) sums += sql(", Sum(%i) As %i", name, name);
    }
    return sums;
}

// "AccCode,AccName;BedehkarPre,BestankarPre" also sums what came before the period, into the last two columns. A code
// without a line in the period then has a row, too.
bool FillTarazSelect(const ListCall& call, const QString& condition) {
    // Without a semicolon in ShartTaraz, earlier is empty and the period's totals are all there
    // is. With one, two column names must follow it, since both are used by index.
    const ListState& state = call.state;
    const FilterAnswer& filter = call.form.filter;
    const QString keys = state.ShartTaraz.section(u';', 0, 0), earlier = state.ShartTaraz.section(u';', 1);
    const QString order = clausesOf(call.form.TableName, state.OrderByField).order;
    // Both halves are built here, so they share keys, table and grouping, and SqlCommandFilterP
    // applies to each.
    const auto sums = [&](const QString& columns, const QStringList& conditions) {
        return sql("Select %c, %c From %c%c Group By %c", keys, columns, bareTable(call.form.TableName),
                   whereOfAll(conditions + QStringList{state.SqlCommandFilterP}), keys);
    };
    QString own = "Sum(Bedehkar) As SumBed, Sum(Bestankar) As SumBes";
    const Items names = itemsOf(earlier, u",");
    // The zeros hold the places of the two earlier sums. They keep the columns in the list even if
    // nothing before the period is asked for.
    own += earlier.isEmpty() ? furtherSums(call.grid(), keys) : sql(", 0 As %i, 0 As %i", names[0], names[1]);
    const QString period = sums(own, {condition});
    if (earlier.isEmpty() || filter.NoBroughtForward || limitsNothing(filter.FilterBeforeCondition))
        return loadRows(call, period + u' ' + order);

    // Union matches columns by position and takes their names from the first select, so the zeros
    // stand where the period's sums are and no aliases are needed.
    const QString before =
        sums("0, 0, Sum(Bedehkar), Sum(Bestankar)", {filter.FilterBeforeCondition, state.ownCondition});
    // The outer sums merge the two halves: a code with 100 and 40 in the period and 30 and 0
    // before it gives (100, 40, 0, 0) and (0, 0, 30, 0), and ends as 100, 40, 30, 0. The order
    // comes last, as it belongs to the whole union.
    return loadRows(call, sql("Select %c, Sum(SumBed) As SumBed, Sum(SumBes) As SumBes, Sum(%i) As %i, Sum(%i) As %i "
                              "From (%c Union All %c) t Group By %c %c",
                              keys, names[0], names[0], names[1], names[1], period, before, keys, order));
}

// The code becomes part of a table name, so after one quote is taken off each end it must consist
// of word characters only: '12' gives S12. Anything else, an empty code included, raises a
// ScriptError. The \z also refuses a line break at the end, which $ would let through.
QString tableOfCode(QString code) {
    static const QRegularExpression name(R"(^\w+\z)");
    static constexpr Phrase noTable{u"این کد نام جدولی نیست: ", u"There is no table with this code: ",
                                    u"هذا الرمز ليس اسم جدول: "};
    if (code.startsWith(u'\'')) code.remove(0, 1);
    if (code.endsWith(u'\'')) code.chop(1);
    if (!name.match(code).hasMatch()) throw ScriptError(noTable.text() + code);
    return u'S' + code;
}

// Each code that is ticked in the filter has a table of its own.
bool FillPostSelect(const ListCall& call, const QString& condition) {
    const QString where = whereOfAll({condition, call.state.SqlCommandFilterP});
    QStringList selects;
    for (const QString& code : SplitText(call.form.filter.FilterCheckedCodes, u";"))
        if (!code.isEmpty()) selects << sql("Select * From %i%c", tableOfCode(code), where);
    // One order for all the tables together; it can only stand after the last select.
    const QString statement = selects.join(u" Union All ") + u' ' + clausesOf({}, call.state.OrderByField).order;
    if (!call.state.FlagChartRara) return loadRows(call, statement);
    // A chart gets the open query in the state instead of rows in the list, so no loader runs.
    call.state.QryShowData = sourceQuery(call.form);
    return call.state.QryShowData.ExecSQL(statement) > 0;
}

}  // namespace

// Also true for 2014. The spaces make the year match only as a separate word of the version text,
// and the server is asked at each call.
bool isSQL2008() {
    const QString version = mainQuery().ExecSQLScaler(QStringLiteral("Select @@version As V"), QStringLiteral("V"));
    return version.contains(u" 2008 ") || version.contains(u" 2014 ");
}

QString listStatement(const ListCall& call, const QStringList& conditions, bool descending) {
    const ListState& state = call.state;
    // Outside cheque mode the caller's choice stands. For cheques the version is queried only if
    // the rules don't already demand descending order and SortIndex is empty.
    descending |= state.FillGridFlag &&
                  (call.list.rules().chequesAlwaysDescend || (optionText(u"SortIndex").isEmpty() && !isSQL2008()));
    return rowsStatement(state, call.form, state.FillSGridSql, conditions, descending);
}

void FillGrid(const ListCall& call, const QString& condition, bool descending) {
    ListState& state = call.state;
    // The first flag that is set wins, so FlagTaraz goes before all others. The descending
    // argument matters only for cheques and the plain list.
    const bool found = state.FlagTaraz ? FillTarazSelect(call, condition)
                       : state.FlagTHC
                           ? FillMeterSummary(call, rowsStatement(state, call.form, state.FillSGridSql, {condition}))
                       : state.FlagPost     ? FillPostSelect(call, condition)
                       : state.FillGridFlag ? FillGridLastState(call, listStatement(call, {condition}, descending))
                                            : loadRows(call, listStatement(call, {condition}, descending));
    // A chart fills no rows from which titles could be found.
    const bool findsTitles = found && !state.FlagChartRara && state.SubjectTitleView;
    finishLoad(state, call.form, call.active(), findsTitles, state.Flag2Here > 0 ? state.StartLine : 0);
}
