// Checks of goods with serial numbers. Pieces that leave or come back without their numbers make the list of numbers
// wrong.
#pragma once

#include <QString>

#include <vector>

struct DocumentCall;

struct PieceStore {
    QString code, name;
};
// The store in which a row's piece is, if it can't be in the row's own store; empty: it can. The papers that brought
// the piece tell its first store. Transfers between stores don't name pieces, so what each store has left counts, too,
// less what the rows above `upTo` take.
PieceStore otherStoreOfPiece(const DocumentCall& call, int row, const QString& serial, int upTo = 1);

bool arePiecesScanned(DocumentCall& call);  // false: the user goes back to scan serial numbers
// Asks whether a customer may return a piece that another customer bought, since the money goes to him. The question
// comes once for each customer and piece.
bool mayComeBack(DocumentCall& call, const QString& serial);

// Each serial number keeps the customer who bought the piece, even when the books of that year are gone. The save
// writes him, since he may be typed or changed after the scan.
QString customerOfPieces(const DocumentCall& call);                   // SQL assignments of the customer
void storeCustomerOfPieces(const DocumentCall& call, qint64 number);  // stores the customer in the save's transaction

// A row of a purchase or opening stock whose item was corrected. Its pieces in stock get the new item, too. Pieces that
// were sold keep the former item, and the user is told.
struct ReplacedItem {
    QString before, now;
};
// Rows whose item the save replaces. They are known only until the save notes the rows on show as the stored ones.
std::vector<ReplacedItem> replacedItems(const DocumentCall& call);
// Gives pieces the new item of their row, in the save's transaction.
void storeReplacedItems(const DocumentCall& call, qint64 id, qint64 number);
void tellOfLeftPieces(const DocumentCall& call, const std::vector<ReplacedItem>& items);

// Tells after the save of a corrected purchase which items have more serial numbers than pieces. Only the user knows
// which numbers are wrong.
void tellOfSpareNumbers(const DocumentCall& call);

// Takes a piece as if it had been scanned into the row, which has its item already. False: the piece isn't free for
// such a document.
bool takePieceOfRow(DocumentCall& call, int row, const QString& serial, const QString& role);
