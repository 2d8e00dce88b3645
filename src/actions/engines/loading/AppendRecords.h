// Records of a query become rows at the end of a grid: behind those in use, and an empty one follows them.
#pragma once

#include "toolkit/query/ZyQuery.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

struct AppendRule {
    QStringList multiplied = {};  // fields that are taken `factor` times
    Amount factor = {};
    // True: as a stored document is loaded, with dates in their mask and internally calculated columns.
    bool asLoaded = false;
    // Names the field to read in place of `field`; "": none.
    std::function<QString(const TZyColumn& column, const QString& field)> fieldFor = {};
    std::function<bool()> isWanted = {};  // false: the current record stays away
};

// Which field goes into which column, for commands that do more with a row than to copy it.
class RecordCopier {
public:
    RecordCopier(GridTable& grid, const TZyQuery& records, const AppendRule& rule);
    void copyTo(int row) const;  // the current record

private:
    struct Binding {
        int column, field;
        bool multiplied, isTick, isDate;
    };
    QString cellText(const Binding& binding) const;

    GridTable& m_grid;
    const TZyQuery& m_records;
    Amount m_factor;
    std::vector<Binding> m_bound;
};

void appendRecord(GridTable& grid, const RecordCopier& copier);  // the current one

// A data column takes the field of its name, a calculated "…D1" the field without that ending. A field that the
// records lack is an error before anything is written.
void appendRecords(GridTable& grid, TZyQuery& records, const AppendRule& rule = {});
