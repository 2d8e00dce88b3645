/*
 * Runs the statements of one change inside a transaction and passes them on to the copies of the
 * books. run() is the common path of updates and deletions, while insert() builds its own
 * statements because of the new key. Statements for the local copy wait in a list until commit().
 */
#include "actions/engines/codes/CodeWrites.h"

#include "catalog/DmHesab.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

int childCount(const CodedTable& table, const QString& parent) {
    TZyQuery query = companyRecords(sql("Select Count(*) From %c Where ParentCode=%s", table.name(), parent));
    return query.text(0).toInt();
}

}  // namespace

CodeWrites::CodeWrites() : m_transaction(DmHesab().connection()) {}

int CodeWrites::run(const QString& statement, Copies copies) {
    const int rows = companyQuery().RunSQL(statement);
    if (copies.remote) mirrorStatement([&] { return statement; });
    if (copies.local) m_local << statement;
    return rows;
}

// The remote copy gets the key that the row was given here.
void CodeWrites::insert(const CodedTable& table, TDualList record, Copies copies) {
    const QString key = table.own(u"Id"), &charset = session().CharsetText;
    // Drops the fields that this table lacks, as one record may serve several tables.
    record = table.fitted(record);
    const int id = companyQuery().ProInsert(charset, table.name(), record, key);
    // Built before the new key joins the record, unlike the remote statement below.
    if (copies.local) m_local << TZyQuery::ProInsertWS(charset, table.name(), record, key);
    put(record, key, QString::number(id), ftInteger);
    if (copies.remote) mirrorStatement([&] { return TZyQuery::ProInsertWS(charset, table.name(), record, {}); });
}

bool CodeWrites::update(const CodedTable& table, const TDualList& record, Copies copies) {
    return run(TZyQuery::proUpdateWS(session().CharsetText, table.name(), table.fitted(record), table.codeField()),
               copies) > 0;
}

bool CodeWrites::remove(const CodedTable& table, const QString& code, Copies copies) {
    return run(sql("Delete From %c Where %i=%s", table.name(), table.codeField(), code), copies) > 0;
}

void CodeWrites::countChildren(const CodedTable& table, const QString& parent) {
    if (isTopCode(parent)) return;
    // Counting afresh, rather than adding one, suits insertions and deletions alike.
    run(sql("Update %c Set Nsub=%n Where %i=%s", table.name(), childCount(table, parent), table.codeField(), parent),
        {.local = false});
}

void CodeWrites::commit() {
    // Has to come before the local copy is written, or that copy could keep changes that were not
    // committed here.
    m_transaction.commit();
    if (sqlserver::Connection* copy = DmHesab().localCopy())
        for (const QString& statement : m_local) copy->run(statement);
}

CodedTable accountTwins() {
    return {QStringLiteral("SubjectF"), QStringLiteral("Subject")};
}

void mendChildCount(const CodedTable& table, const QString& parent) {
    // A missing count reads as 0 and agrees with a parent without children. No transaction is
    // opened unless the figures differ.
    if (!table.has("Nsub") || table.value(parent, "Nsub").toInt() == childCount(table, parent)) return;
    CodeWrites writes;
    writes.countChildren(table, parent);
    writes.commit();
}
