/*
 * Builds the statement of a load from the state and the definition, runs it, and writes the
 * records into the grid's table. The statement is kept in the state. finishLoad belongs after the
 * writing, because it reads the rows themselves to find out whether they share one account.
 */
#include "forms/frame/RowsLoading.h"

#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "forms/frame/FormTitles.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString rowsStatement(const RowsState& state, const TFormInfo& form, const QString& columns,
                      const QStringList& conditions, bool descending) {
    const Clauses clauses =
        clausesOf(sql("Select %c From %c", columns.isEmpty() ? QStringLiteral("*") : columns, form.TableName),
                  state.OrderByField, QLatin1String(descending ? " DESC" : ""));
    // Only the advanced filter is added here. SqlCommandFilter has to be among the conditions if
    // it is to apply.
    return clauses.select + whereOfAll(conditions + QStringList{state.SqlCommandFilterP}) + u' ' + clauses.order;
}

TZyQuery readRecords(RowsState& state, const TFormInfo& form, const QString& statement, const QStringList& fields) {
    // Kept as it was passed in, before withOnly() narrows the fields, and even if running it
    // fails.
    state.SqlCommandRam = statement;
    TZyQuery query = sourceQuery(form);
    query.ExecSQL(withOnly(fields, form.TableName, statement));
    return query;
}

int loadMemoryRows(RowsState& state, const TFormInfo& form, const QString& statement, GridTable& rows,
                   const CalculationRule& rule) {
    MemoryRowWriter writer(*form.Grid, rows, rule);
    const TZyQuery query = readRecords(state, form, statement, writer.fields());
    // The writer names its fields before the query runs and is bound to the result before the
    // first write. With StartLine 2, records 0 to 2 go to rows 3 to 5.
    writer.bind(query);
    writeRecords(state, rows, query.recordCount(), [&](int record, int row) { writer.write(record, row); });
    return query.recordCount();
}

void finishLoad(RowsState& state, const TFormInfo& form, GridTable& rows, bool findsTitles, int forwardRows) {
    const Column account = Column::byName(rows, form.OnDetail.Param1);
    const int first = std::min(forwardRows + 1, rows.rowCount() - 1);
    bool isOne = findsTitles && state.ShowDetail && account.exists();
    // With 2 forward rows, row 3 is compared with row 4 and those below, up to the first
    // difference. A single row counts as one account.
    for (int row = first + 1; isOne && row < rows.rowCount(); ++row) isOne = account.text(row) == account.text(first);
    state.SubjectCode = isOne ? account.text(first) : QString();
    state.subjectTitles = isOne ? accountTitles(form, state.SubjectCode) : QList<FilterWords>();
    state.ShowSubjectTitles = !state.subjectTitles.isEmpty();
    state.LastObjectID = form.ObjectId;
    scriptState().PendingOrderBy.clear();  // a list to pick from, opened next, has other columns
}

void chooseCheques(const Call& call, RowsState& state) {
    const QString placeField = call.p2.trimmed();
    // The whole choice is replaced, so nothing of an earlier one remains. The filter's last value
    // is taken as the place only if a column for it was named.
    state.cheques = {.state = call.p1,
                     .issued = call.packed.size() == 3,
                     .placeField = placeField,
                     .place = placeField.isEmpty() ? QString() : call.form.filter.FilterLastValue.trimmed()};
    state.RDataBreak = state.FillGridFlag = true;
}
