// Locks on stored documents, so that two users in a network don't change the same one. The header's UserLock is the id
// of the user who holds it. Nothing is locked unless the option SoftwareKind is "network".
#pragma once

#include <QStringList>

struct DocumentKey {  // by which a header of the active year is found
    QString table, field, number;
    QString condition = {};  // further SQL condition; empty or "0": none
    int source = 0;          // the form's SourceType: in which database the table is
};

bool inNetwork();
bool StateLockF(const DocumentKey& key);  // true: another user holds the document
// Locks a document or releases it. False: another user holds it, or there was nothing to lock or release.
bool LockSanadF(const DocumentKey& key, bool lock);
// Tables whose records users can lock, also a shop's own. The table of serial numbers isn't one: there UserLock marks
// pieces that were scanned into an unsaved document.
QStringList lockedTables();
// Clears all locks of this user in the table, also on documents in open windows. An earlier run of the program may have
// left some.
void releaseOwnDocuments(const QString& table);
void tellDocumentIsHeld(const QString& number);

// The lock on the document that a window shows. It stays on that document even if the user types another number into
// the header.
class DocumentLock {
public:
    DocumentLock() = default;
    DocumentLock(const DocumentLock&) = delete;
    DocumentLock& operator=(const DocumentLock&) = delete;
    ~DocumentLock();

    // Locks the document and releases the former one. False: the new one can't be locked, and the former one stays
    // locked.
    bool take(const DocumentKey& key);
    void release();

private:
    static void letGo(const QString& statement, int source);

    QString m_take, m_release;  // SQL that locks and releases, made in take(), as another year may be active later
    int m_source = 0;
};
