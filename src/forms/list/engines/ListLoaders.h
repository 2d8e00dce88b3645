// The records of a statement into the memory table or straight into the grid. Columns are bound to fields once a load.
// Each loader answers whether there were rows, and leaves that in TableIsEmpty.
#pragma once

#include "catalog/OwnQueries.h"
#include "forms/frame/RowsLoading.h"
#include "forms/list/ListCall.h"

bool FillRDataSql(const ListCall& call, const QString& statement);        // with the calculated columns
bool FillGridSql(const ListCall& call, const QString& statement);         // leaves calculated columns alone
bool FillGridLastState(const ListCall& call, const QString& statement);   // a row a cheque, by its last movement
bool FillMeterSummary(const ListCall& call, const QString& statement);    // two rows a region
void FillGridColumn(const ListCall& call, const QString& specification);  // a row a key, a column a kind of cost

void noteWhetherEmpty(ListState& state, bool empty);
