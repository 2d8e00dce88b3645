// Locks on stored documents. In a network the user who has a document on show holds it: the header's UserLock is his
// id. On a single computer nothing is locked.
#pragma once

#include <QStringList>

struct DocumentKey {  // finds a header of the active year
    QString table, field, number;
    QString condition = {};  // further SQL condition; empty or "0": none
    int source = 0;          // database of the form's definition
};

bool inNetwork();
bool StateLockF(const DocumentKey& key);  // true: another user holds the document
// Locks a document or releases it. False: another user holds it, or there was nothing to release.
bool LockSanadF(const DocumentKey& key, bool lock);
// Tables whose records users can lock, also a shop's own. The table of serial numbers isn't one: there UserLock marks
// pieces that were scanned into an unsaved document.
QStringList lockedTables();
// Clears this user's locks that an earlier run of the program left behind.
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

    // Also releases the former document; false: another user holds the new one, and nothing has changed.
    bool take(const DocumentKey& key);
    void release();

private:
    static void letGo(const QString& statement, int source);

    QString m_take, m_release;  // SQL statements, made while the document's year was the active one
    int m_source = 0;
};
