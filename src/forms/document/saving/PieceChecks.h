// Goods with serial numbers shouldn't leave or come back without them: the list of numbers would tell nonsense.
#pragma once

#include <QString>

struct DocumentCall;

struct PieceStore {
    QString code, name;
};
// Where the piece is, unless it may be in `store`: so say the papers that brought it and, without naming pieces, the
// transfers between stores. Empty: it may.
PieceStore otherStoreOfPiece(const QString& serial, const QString& item, const QString& store);

bool arePiecesScanned(DocumentCall& call);  // false: the user goes back to scan them

// The pieces know whose they are also when the books of their year are gone. He may be typed or changed behind the
// scan.
QString customerOfPieces(const DocumentCall& call);                   // assignments
void storeCustomerOfPieces(const DocumentCall& call, qint64 number);  // in the transaction that saves the document

// Behind the save of a purchase that was corrected: only the user knows which numbers are of no piece.
void tellOfSpareNumbers(const DocumentCall& call);

// As if it had been scanned into the row, which has its item. False: it isn't free for such a document.
bool takePieceOfRow(DocumentCall& call, int row, const QString& serial, const QString& role);
