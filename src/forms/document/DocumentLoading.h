// Brings a document into the window: a stored one, a new one, or the copy of another. Unsaved work is lost without a
// question: only mayDiscard() asks. `condition`: SQL for the documents among which the number is looked up.
#pragma once

#include "forms/document/DocumentCall.h"

// Whether the table has the column. The answer is kept, so that loads don't ask the database again.
bool hasColumn(const DocumentCall& call, const QString& table, QStringView column);

// SQL condition for the documents of the active year that meet `condition`. With the option Serial2User, some windows
// (loadsOwnNumbers) only find this user's, and the one with the id `known`.
QString documentCondition(const DocumentCall& call, const QString& condition, qint64 known = 0);

// Shows the stored document with this number, or else a new one that gets the number. Answers the number on show. The
// former document stays if `number` is no number, or if another user has locked the wanted document, which sets
// Variable.FactorLockTmp to 1.
int LoadMaster(DocumentCall& call, const QString& numberField, const QString& number, const QString& condition);
// Begins a new document with the next free number, and answers that.
int NewDocument(DocumentCall& call, const QString& numberField, const QString& condition);
// The document on show becomes a new one with the next free number. The caller clears FactorId, RasidNum and SanadNum
// first, or its posting would replace the stored document's voucher lines.
void continueAsNew(DocumentCall& call);
// Begins a new document without a number; some fields take over an earlier one's values.
void emptyDocument(DocumentCall& call);
// Copies header and rows of another document into the one on show, which keeps its number. Answers the number of the
// copied one. If there is no such document, the one on show stays, and its number is the answer.
int LoadHavaleh(DocumentCall& call, const QString& numberField, const QString& number, const QString& condition);

// Asks the user before unsaved changes are lost. False: he keeps them, and the script is abandoned. `typedField`:
// header field in which he typed what to look for, so that it is no change.
bool mayDiscard(DocumentCall& call, const QString& question, const QString& typedField = {});

// SQL condition for rows that meet `condition` and whose header meets it, too, or is missing. Kinds and number alone
// would also find rows of other headers, such as a stock count's.
QString rowsOfDocument(const DocumentCall& call, const QString& condition);
bool rowsNameHeader(const DocumentCall& call);  // both tables have a FactorId, which links rows to their header

// Word for the layout of the rows, with Persian letters in place of Arabic ones. The definition has it as the name of
// its event InsertRow.
QString layoutWord(const DocumentCall& call);
int recordsPerRow(const DocumentCall& call);  // how many stored records a row of the grid shows: 1, 2 or 3
void colourDocumentRows(GridTable& grid);     // colours each row by its column ColorRow
