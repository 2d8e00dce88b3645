/*
 * Marks a document as held by writing the user's id into UserLock with a conditional Update, whose
 * count of changed rows tells whether it worked. A DocumentLock keeps the finished SQL for its
 * document and enters itself in a list shared by the whole program. Its releases go through
 * letGo(), which restores from that list the locks still needed.
 */
#include "forms/document/DocumentLocks.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "forms/document/DocumentCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

TZyQuery queryOf(int source) {
    return GetSourceQuery(source);
}

QString rowOf(const DocumentKey& key) {
    return sql("(%c=%n) And %c", key.field, key.number, inActiveYear(key.condition));
}

QString releaseStatement(const DocumentKey& key) {
    return sql("Update %c Set UserLock=0 Where %c And UserLock=%n", key.table, rowOf(key), session().CurrentUserId);
}

// Locks a document by a single statement, so that two users never both get it.
QString takeStatement(const DocumentKey& key) {
    const int user = session().CurrentUserId;
    // For user 7, a UserLock of NULL, 0 or 7 becomes 7 and a row counts as changed. With 9 no row
    // matches, so the lock is refused.
    return sql("Update %c Set UserLock=%n Where %c And IsNull(UserLock,0) In (0,%n)", key.table, user, rowOf(key),
               user);
}

QList<DocumentLock*>& heldLocks() {
    static QList<DocumentLock*> locks;
    return locks;
}

}  // namespace

bool inNetwork() {
    return optionIs(u"SoftwareKind", u"network");
}

bool StateLockF(const DocumentKey& key) {
    // NULL fails Not In, so a header that was never locked counts as free.
    return inNetwork() && queryOf(key.source)
                                  .ExecSQL(sql("Select UserLock From %c Where %c And UserLock Not In (0,%n)", key.table,
                                               rowOf(key), session().CurrentUserId)) > 0;
}

bool LockSanadF(const DocumentKey& key, bool lock) {
    if (!inNetwork() || key.number.isEmpty()) return true;
    TZyQuery query = queryOf(key.source);
    if (!lock) return query.RunSQL(releaseStatement(key)) > 0;
    return query.RunSQL(takeStatement(key)) > 0;
}

QStringList lockedTables() {
    return companyQuery().ExecSQL(
        "Select o.name From sysobjects o Join syscolumns c On c.id=o.id Where o.xtype='U' And c.name='UserLock' And "
        "o.name<>'Serial'",
        "name");
}

void releaseOwnDocuments(const QString& table) {
    if (!inNetwork() || !lockedTables().contains(table.trimmed(), Qt::CaseInsensitive)) return;
    companyQuery().RunSQL(sql("Update %i Set UserLock=0 Where UserLock=%n", table.trimmed(), session().CurrentUserId));
}

void tellDocumentIsHeld(const QString& number) {
    ShowInfoBox(phrases::documentIsHeld.text().arg(number));
}

// The list holds bare pointers, so this one must leave it. UserLock stays as it is here.
DocumentLock::~DocumentLock() {
    heldLocks().removeOne(this);
}

bool DocumentLock::take(const DocumentKey& key) {
    if (!inNetwork()) return true;
    if (!LockSanadF(key, true)) return false;
    // The new statements are stored before letGo() runs, since that executes them again. Taking
    // the same document twice gives equal text, and nothing is released.
    const QString before = std::exchange(m_release, releaseStatement(key));
    const int sourceBefore = std::exchange(m_source, key.source);
    m_take = takeStatement(key);
    if (!heldLocks().contains(this)) heldLocks().append(this);
    if (before != m_release) letGo(before, sourceBefore);
    return true;
}

void DocumentLock::release() {
    // Leaves the list first, or letGo() would lock the document again at once.
    heldLocks().removeOne(this);
    letGo(std::exchange(m_release, {}), m_source);
}

// UserLock names a user and not a window. So after a release, the documents that his other windows show are locked
// again.
void DocumentLock::letGo(const QString& statement, int source) {
    if (statement.isEmpty()) return;
    TZyQuery query = queryOf(source);
    // Until the commit, no other user can change the released row and so take a document that is
    // about to be locked again.
    sqlserver::Transaction transaction(*query.connection());
    query.RunSQL(statement);
    for (const DocumentLock* held : std::as_const(heldLocks()))
        if (held->m_source == source) query.RunSQL(held->m_take);
    transaction.commit();
}
