// Units of goods whose serial numbers were scanned into the document on show. The table Serial names the document from
// the scan on. So it must follow when a row goes, when the document gets another number, and when it is never saved.
#pragma once

#include <QString>

#include <vector>

struct ScannedUnit {
    QString serial, item;
    QString role;  // ending of the columns that name the document: F took the unit out, BF brings it back
    int sType = 0, aType = 0;
    QString year, number;     // of the document, as the table has them
    int row = 0;              // of the grid; 0: it was deleted
    QString rowsBefore = {};  // key of the newest row in the books when it was scanned
    bool isStored = false;    // the document was saved with it
};

class ScannedUnits {
public:
    void add(ScannedUnit unit);
    bool leave(int row, const QString& item = {});  // which takes other goods than `item`; true: it had a unit
    void rowDeleted(int row);
    void rowInserted(int row);
    void saved(qint64 number);
    void documentLeft();  // another one comes on show, or the window closes

    static QString release(const QString& role);  // assignments: the table forgets the document

private:
    std::vector<ScannedUnit> m_units;
};
