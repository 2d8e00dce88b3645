// Puts a document into the window: a stored one, a new one, or the copy of another. No function but mayDiscard() asks
// the user, so a command that could lose work calls that first. Conditions are SQL of the form's definition, with their
// tokens resolved.
#pragma once

#include "forms/document/DocumentCall.h"

// Shows the stored document with that number, or a new one with it. Answers the number in the window. The old number
// stays if the text is no number, or if another user holds the document; then Variable.FactorLockTmp is 1.
int LoadMaster(DocumentCall& call, const QString& numberField, const QString& number, const QString& condition);
// A new document with the next free number.
int NewDocument(DocumentCall& call, const QString& numberField, const QString& condition);
void continueAsNew(DocumentCall& call);  // the document on show becomes a new one with the next free number
void emptyDocument(DocumentCall& call);  // a new document without a number, with the values that are carried over
// Copies header and rows of another document into the one on show, which keeps its number. Answers the other document's
// number.
int LoadHavaleh(DocumentCall& call, const QString& numberField, const QString& number, const QString& condition);

// Asks the user before unsaved changes are lost. False: he keeps them, and the script is abandoned.
bool mayDiscard(DocumentCall& call, const QString& question, const QString& typedField = {});

// Turns a condition on headers into one on rows. It leaves out rows of another header, since a transfer's line may have
// the kinds and the number of a stock receipt.
QString rowsOfDocument(const DocumentCall& call, const QString& condition);
bool rowsNameHeader(const DocumentCall& call);  // headers and rows are linked by a FactorId in both tables

// Layout of the rows, from the definition's insert-row event, in Persian letters.
QString layoutWord(const DocumentCall& call);
int recordsPerRow(const DocumentCall& call);  // stored records in each row of the grid: 1, 2 or 3
void colourDocumentRows(GridTable& grid);     // colours each row by its column ColorRow
