// Units of goods whose serial numbers were scanned into the document on show. From the scan on, the table Serial names
// this document. So the table must follow when the user deletes a row, when the document gets another number, and when
// it is never saved.
#pragma once

#include <QString>

#include <vector>

class GridTable;

struct ScannedUnit {
    QString serial, item;
    QString role;  // F: the document takes the unit out; BF: it brings the unit back
    int sType = 0, aType = 0;
    QString year, number;     // year and number of the document, as the table Serial has them
    int row = 0;              // row of the grid; 0: the row was deleted
    QString rowsBefore = {};  // key of the newest row in the books when the unit was scanned
    bool isStored = false;    // the document was saved with this unit
};

class ScannedUnits {
public:
    void add(ScannedUnit unit);
    // Adds the units that a loaded document has in its rows.
    void addStored(const GridTable& rows, ScannedUnit document);
    // Puts a unit whose row was deleted into `row`, since it was scanned again. False: the document had no such unit.
    bool takeAgain(const QString& serial, int row);
    // Takes the unit out of its row, which has the item `item` now; true: a unit of other goods has left.
    bool leave(int row, const QString& item = {});
    void rowDeleted(int row);
    void rowInserted(int row);
    void store(qint64 number) const;  // writes the units in the transaction that saves the document
    void stored(qint64 number);       // notes the units as saved, after that transaction
    void rowsDeleted();   // frees the units of deleted documents, in the transaction that deletes their rows
    void storedStay();    // the stored document keeps its units while the window goes on as a new one
    void documentLeft();  // another document comes on show, or the window closes

    bool canTake(const QString& serial, const QString& role) const;

    // Releases units that an ended program had scanned into unsaved documents. `users`: a list for SQL.
    static void releaseUnsaved(const QString& users);
    // Releases units that older programs had scanned into unsaved documents, without noting the user. No document may
    // be open meanwhile.
    static void releaseLost();

    static QString isFree(const QString& role);   // SQL condition: a document with this role may take the unit
    static QString release(const QString& role);  // SQL assignments by which the table Serial forgets the document

private:
    std::vector<ScannedUnit> m_units;
};
