// The writes of one change to a coded table: all or none. Installations may keep two copies of the books, one far away
// and one on this machine; each gets its statements after the commit.
#pragma once

#include "actions/engines/codes/CodedTable.h"
#include "posting/StatementMirror.h"

struct Copies {
    bool remote = true, local = true;
};
inline constexpr Copies noCopies{.remote = false, .local = false};

class CodeWrites {
public:
    CodeWrites();

    int run(const QString& statement, Copies copies = {});  // answers the rows affected
    void insert(const CodedTable& table, TDualList record, Copies copies = {});
    bool update(const CodedTable& table, const TDualList& record, Copies copies = {});  // the row of the record's code
    bool remove(const CodedTable& table, const QString& code, Copies copies = {});
    void countChildren(const CodedTable& table, const QString& parent);  // into its Nsub
    void commit();

private:
    MirroredTransaction m_transaction;
    QStringList m_local;
};

CodedTable accountTwins();  // SubjectF: every account once more, beside the detail accounts that are linked to it
void mendChildCount(const CodedTable& table, const QString& parent);  // writes only where it is wrong
