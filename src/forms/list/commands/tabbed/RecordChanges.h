// What the commands that change cheques and cash records share.
#pragma once

#include "forms/list/tabbed/TabbedCall.h"

enum class RecordMark { None, Edited, Deleted };
FieldTexts marked(RecordMark mark);
FieldTexts valuesToWrite(const TabbedCall& call, const QStringList& pairs);  // "field:value name"

// The current record as it is stored now. One that another user has deleted ends the script.
TZyQuery storedRecord(const TabbedCall& call);

// All of it or nothing; after a failure both grids show what is stored. It must open no dialog.
void changeRecords(const TabbedCall& call, const std::function<void()>& change);

// Another user, or a step before, may have posted since the history was read. The cursor keeps its place.
void readHistoryAgain(const TabbedCall& call);

// The voucher lines of the query's current record, as a condition on Documents.
QString linesOfRecord(const TZyQuery& record, const QString& keyField);

bool isVoucherOpen(const QString& number);    // of this year: not final, and held by nobody else
bool areLinesOpen(const QString& condition);  // all of them stand in such vouchers
void refuseClosedVoucher(const TabbedCall& call);
QString chequeNumber(const TabbedCall& call);     // of the current record, where its table has one
void tellRefusedCheques(const TabbedCall& call);  // once for all whose state didn't allow a step
int refusedRow(const TabbedCall& call);  // a refusal names it while a script runs over the ticked records, else 0
