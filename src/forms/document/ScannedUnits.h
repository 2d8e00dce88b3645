// Units of goods whose serial numbers were scanned into the document on show. The table Serial names the document from
// the scan on. So it must follow when a row is deleted, when the document gets another number, and when it is never
// saved.
#pragma once

#include <QString>

#include <vector>

class GridTable;

struct ScannedUnit {
    QString serial, item;
    QString role;  // as UnitScan has it
    int sType = 0, aType = 0;
    QString year, number;     // of the document, as the table has them
    int row = 0;              // of the grid; 0: it was deleted
    QString rowsBefore = {};  // key of the newest row in the books when it was scanned
    bool isStored = false;    // the document was saved with it
};

class ScannedUnits {
public:
    void add(ScannedUnit unit);
    void addStored(const GridTable& rows, ScannedUnit document);  // what the rows of a loaded document name
    bool takeAgain(const QString& serial, int row);  // its row was deleted, but the stored document still has it
    bool leave(int row, const QString& item = {});   // which takes other goods than `item`; true: it had a unit
    void rowDeleted(int row);
    void rowInserted(int row);
    void store(qint64 number) const;  // in the transaction that saves the document
    void stored(qint64 number);       // once that is through
    void rowsDeleted();               // of stored documents; in the same transaction
    void storedStay();                // with the stored document, while the window goes on with another one
    void documentLeft();              // another one comes on show, or the window closes

    bool canTake(const QString& serial, const QString& role) const;

    // Releases units that an ended program had scanned into unsaved documents. `users`: a list for SQL.
    static void releaseUnsaved(const QString& users);
    static void releaseLost();  // the same for older programs, which noted no user; nobody may have a document open

    static QString isFree(const QString& role);   // condition: a document of that role may take the unit
    static QString release(const QString& role);  // assignments: the table forgets the document

private:
    std::vector<ScannedUnit> m_units;
};
