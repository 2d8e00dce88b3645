// Common parts of commands that change cheques and cash records.
#pragma once

#include "forms/list/tabbed/TabbedCall.h"

enum class RecordMark { None, Edited, Deleted };
FieldTexts marked(RecordMark mark);
FieldTexts valuesToWrite(const TabbedCall& call, const QStringList& pairs);  // "field:value name"

// Reads the current record anew. If another user has deleted it, the script ends.
TZyQuery storedRecord(const TabbedCall& call);

// Makes a change in one transaction; `change` must open no dialog. After a failure both grids show the stored records.
void changeRecords(const TabbedCall& call, const std::function<void()>& change);

// Another user, or a step before, may have posted since the history was read. The cursor keeps its place.
void readHistoryAgain(const TabbedCall& call);

// The voucher lines of the query's current record, as a condition on Documents.
QString linesOfRecord(const TZyQuery& record, const QString& keyField);

// Why this user can't change the voucher of this year, or one of these lines; "": he can.
QString whyVoucherStays(int number);
QString whyLinesStay(const QString& condition);
void refuseClosedVoucher(const TabbedCall& call, const QString& reason);
QString chequeNumber(const TabbedCall& call);     // the current record's; "": its table has no cheques
void tellRefusedCheques(const TabbedCall& call);  // once for all whose state didn't allow a step
int refusedRow(const TabbedCall& call);  // a refusal names it while a script runs over the ticked records, else 0
