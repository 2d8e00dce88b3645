// Checks of goods with serial numbers. Pieces that leave or come back without their numbers make the list of numbers
// wrong.
#pragma once

#include <QString>

#include <vector>

struct DocumentCall;

struct PieceStore {
    QString code, name;
};
// Store in which the piece of a row probably is, if that can't be the row's own store; empty: it can. Transfers between
// stores don't name pieces, so this is judged by where the piece came in and by what each store has left. Goods in the
// rows before row `upTo` count as gone.
PieceStore otherStoreOfPiece(const DocumentCall& call, int row, const QString& serial, int upTo = 1);

bool arePiecesScanned(DocumentCall& call);  // false: the save is given up, so that the user can correct the rows
// Asks whether a customer may return a piece that another customer bought, since the money would go to the wrong one. A
// "Yes" holds for this document, customer and piece.
bool mayComeBack(DocumentCall& call, const QString& serial);

// The table Serial keeps who bought each piece, even when the books of that year are gone. The save writes the customer
// again, since he may be typed or changed after the scan.
QString customerOfPieces(const DocumentCall& call);                              // SQL assignments for the table Serial
void storeCustomerOfPieces(const DocumentCall& call, qint64 id, qint64 number);  // in the save's transaction

// SQL condition that leaves out pieces of other documents with the same number. Callers add the condition for the
// number. `role`: "" for pieces that a purchase has brought in, "F" for pieces that leave, "BF" for pieces that come
// back.
QString belongsTo(const DocumentCall& call, qint64 id, qint64 number, const QString& role);

// Codes of the former and the new item, where a row of a purchase or of opening stock was corrected.
struct ReplacedItem {
    QString before, now;
};
// Rows whose item the save replaces. They are known only until the save notes the rows on show as the stored ones.
std::vector<ReplacedItem> replacedItems(const DocumentCall& call);
// Gives the new item to those of the document's pieces that are in stock, in the save's transaction, and deletes their
// numbers if the rows of their item were deleted. Pieces that aren't in stock keep the former item. If another row
// still has the former item, all pieces keep it.
void storeReplacedItems(const DocumentCall& call, qint64 id, qint64 number);
void tellOfLeftPieces(const DocumentCall& call, const std::vector<ReplacedItem>& items);

// Tells after the save of a purchase which items have more serial numbers than pieces. Only the user knows which of the
// numbers are wrong.
void tellOfSpareNumbers(const DocumentCall& call);

// Takes a piece as if it had been scanned into the row, which has its item already. `role`: "F" for a piece that
// leaves, "BF" for one that comes back. False: the piece isn't free for that.
bool takePieceOfRow(DocumentCall& call, int row, const QString& serial, const QString& role);
