// Goods with serial numbers shouldn't leave or come back without them: the list of numbers would tell nonsense.
#pragma once

#include <QString>

#include <vector>

struct DocumentCall;

struct PieceStore {
    QString code, name;
};
// Where the piece of a row is, unless it may be in the row's store: so say the papers that brought it and, without
// naming pieces, the transfers between stores and what each of these has left. The rows in front of `upTo` have taken
// theirs. Empty: it may.
PieceStore otherStoreOfPiece(const DocumentCall& call, int row, const QString& serial, int upTo = 1);

bool arePiecesScanned(DocumentCall& call);  // false: the user goes back to scan them
// Asks once for each customer who returns a piece that another customer bought, since he would be credited for it.
bool mayComeBack(DocumentCall& call, const QString& serial);

// The pieces know whose they are also when the books of their year are gone. He may be typed or changed behind the
// scan.
QString customerOfPieces(const DocumentCall& call);                   // assignments
void storeCustomerOfPieces(const DocumentCall& call, qint64 number);  // in the transaction that saves the document

// Rows of a purchase or an opening stock whose item was corrected. Their pieces in stock are of the new one; those that
// have left stay what they were sold as, and are told.
struct ReplacedItem {
    QString before, now;
};
std::vector<ReplacedItem> replacedItems(const DocumentCall& call);            // before the save
void storeReplacedItems(const DocumentCall& call, qint64 id, qint64 number);  // in its transaction
void tellOfLeftPieces(const DocumentCall& call, const std::vector<ReplacedItem>& items);

// Behind the save of a purchase that was corrected: only the user knows which numbers are of no piece.
void tellOfSpareNumbers(const DocumentCall& call);

// As if it had been scanned into the row, which has its item. False: it isn't free for such a document.
bool takePieceOfRow(DocumentCall& call, int row, const QString& serial, const QString& role);
