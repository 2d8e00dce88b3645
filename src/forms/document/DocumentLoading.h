// Puts a document into the window: a stored one, a new one, or the copy of another. These ask nothing: a command that
// could lose work calls mayDiscard() first. Conditions are SQL of the definition, with their tokens resolved.
#pragma once

#include "forms/document/DocumentCall.h"

// The stored document of that number, or a new one under it. Answers the number in the window, which is the old one
// when another user holds the document or the number is none; Variable.FactorLockTmp tells of the first.
int LoadMaster(DocumentCall& call, const QString& numberField, const QString& number, const QString& condition);
int NewDocument(DocumentCall& call, const QString& numberField, const QString& condition);  // the next free number
void continueAsNew(DocumentCall& call);  // with what stands in the window, under the next free number
void emptyDocument(DocumentCall& call);  // a new one without a number, but with the values that are carried over
// Header and rows of another document, under the number that the window has. Answers the other one's number.
int LoadHavaleh(DocumentCall& call, const QString& numberField, const QString& number, const QString& condition);

// True: nothing is unsaved, or the user gives his changes up. False: the script is abandoned.
bool mayDiscard(DocumentCall& call, const QString& question, const QString& typedField = {});

// The condition of a header as one on the rows, without those of another header: a transfer's line may have the kinds
// and the number of a stock receipt.
QString rowsOfDocument(const DocumentCall& call, const QString& condition);
bool rowsNameHeader(const DocumentCall& call);  // both tables have FactorId

QString layoutWord(const DocumentCall& call);  // the insert-row event, in Persian letters however it was typed
int recordsPerRow(const DocumentCall& call);   // of the row table in one row of the grid: 1, 2 or 3
void colourDocumentRows(GridTable& grid);      // by the column ColorRow
