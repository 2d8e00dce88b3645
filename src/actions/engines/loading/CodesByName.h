// Finds the codes of goods and accounts by the names in a foreign list. A shop's own lists seldom have codes, and
// another program's codes may belong to somebody else here.
#pragma once

#include <QSet>
#include <QStringList>

class Column;
class GridTable;

class CodesByName {
public:
    explicit CodesByName(GridTable& grid);  // before a sheet is read into it

    // Where a name stands in place of a code, or beside an empty one that the user would type, the code of whatever has
    // exactly this name takes its place. Names that several have stay as they are: the save asks for them. A code that
    // was changed in the sheet has its old name beside it.
    // In a window that takes no new rows nobody types codes: there a name without any is all that tells the row, and
    // one that isn't known stays in its place, to be named among what was left out.
    void find(bool codesAreFixed) const;

private:
    void findFixed(const QString& table, const Column& code, const Column& name) const;

    GridTable& m_grid;
    QSet<QString> m_before;  // names that stood in the window, and each behind its code
};
