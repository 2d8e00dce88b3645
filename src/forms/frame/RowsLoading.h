// What the loads of lists and those of data-entry windows share. Conditions, tables and column lists are SQL by design:
// they come from the definition or from the filter, which has quoted what was typed.
#pragma once

#include "actions/Call.h"
#include "actions/engines/loading/CalculatedColumns.h"
#include "actions/engines/loading/RecordWriter.h"
#include "actions/engines/loading/SelectClauses.h"
#include "forms/frame/RowsState.h"

// In the state's order, and also under the conditions of the advanced filter. No columns: all.
QString rowsStatement(const RowsState& state, const TFormInfo& form, const QString& columns,
                      const QStringList& conditions, bool descending = false);

// Runs the statement and remembers it. Where possible only `fields` are read; empty: all fields.
TZyQuery readRecords(RowsState& state, const TFormInfo& form, const QString& statement, const QStringList& fields = {});

// Records behind the first StartLine rows.
template <class Write>
void writeRecords(const RowsState& state, GridTable& rows, int count, Write write) {
    rows.setRowCount(state.StartLine + count + 1);
    forEachRecord(count, [&](int record) { write(record, state.StartLine + record + 1); });
}

// Loads a memory table, with the calculated columns of the grid. Answers the number of records.
int loadMemoryRows(RowsState& state, const TFormInfo& form, const QString& statement, GridTable& rows,
                   const CalculationRule& rule);

// Notes the account that all rows behind the forward ones name, if they do, and its titles.
void finishLoad(RowsState& state, const TFormInfo& form, GridTable& rows, bool findsTitles, int forwardRows);

// "state; column of the place; issued cheques": from now on, loads show the cheques whose last movement left them so.
void chooseCheques(const Call& call, RowsState& state);
