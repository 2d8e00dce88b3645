// Units of goods whose serial numbers were scanned into the document on show. From the scan on, the table Serial names
// this document. So the table must follow when a row is deleted, when the document gets another number, and when it is
// never saved.
#pragma once

#include <QString>

#include <vector>

class GridTable;

struct ScannedUnit {
    QString serial, item;
    QString role;  // F: the document takes the unit out; BF: it brings the unit back
    int sType = 0, aType = 0;
    QString year, number;  // year and number by which the table Serial names the document
    int row = 0;           // present row in the grid; 0: the unit has left its row
    // Key (FacCode) of the newest row in the books when the unit was scanned. Newer rows may be this document's.
    QString rowsBefore = {};
    // the document was saved with this unit; false: the unit is free as soon as it leaves its row
    bool isStored = false;
};

class ScannedUnits {
public:
    void add(ScannedUnit unit);
    // Adds the units that a loaded document has in its rows.
    void addStored(const GridTable& rows, ScannedUnit document);
    // Unit of the saved document that has left its row goes into `row`. False: this unit is none of those.
    bool takeAgain(const QString& serial, int row);
    // Takes the unit out of the row, unless it is a unit of `item`. True: a unit has left the row.
    bool leave(int row, const QString& item = {});
    void rowDeleted(int row);
    void rowInserted(int row);
    void store(qint64 number) const;  // brings Serial up to date, in the transaction that saves the document
    void stored(qint64 number);       // after the save's transaction: the units count as stored under this number
    void rowsDeleted();               // frees units whose rows were deleted from the books, in the same transaction
    void storedStay();                // stored units stay with their document, while the window goes on as a new one
    void documentLeft();              // frees units that weren't saved: another document comes, or the window closes

    bool canTake(const QString& serial, const QString& role) const;

    // Releases units that an ended program had scanned into unsaved documents. `users`: who had scanned them, as a list
    // or query for SQL.
    static void releaseUnsaved(const QString& users);
    // Releases units that older versions of the program had scanned into documents that were never saved. No document
    // may be open meanwhile, since these versions didn't note the user.
    static void releaseLost();

    static QString isFree(const QString& role);  // SQL condition: a document with this role may take the unit
    // SQL condition on a FactorRow r: the unit hasn't been bought back since. What moved it before that purchase says
    // nothing about where it is now.
    static QString sinceBoughtBack(const QString& serial);
    static QString release(const QString& role);  // SQL assignments by which the table Serial forgets the document

private:
    std::vector<ScannedUnit> m_units;
};
