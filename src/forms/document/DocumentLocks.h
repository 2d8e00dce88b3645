// In a network a stored document is held by the user who shows it: his id stands in UserLock of its header row. On a
// single computer nothing is read or written.
#pragma once

#include <QStringList>

struct DocumentKey {  // a header row of the active year
    QString table, field, number;
    QString condition = {};  // SQL; empty or "0": none
    int source = 0;          // the definition's
};

bool inNetwork();
bool StateLockF(const DocumentKey& key);             // another user holds it
bool LockSanadF(const DocumentKey& key, bool lock);  // false: another user holds it, or there was no own mark to clear
// All tables whose records somebody may hold, also a shop's own. Not that of scanned pieces: their mark means more.
QStringList lockedTables();
void releaseOwnDocuments(const QString& table);  // marks that an earlier run of the program left behind
void tellDocumentIsHeld(const QString& number);

// The lock on the document that a window shows. It remembers the document, whatever is typed into the header
// afterwards.
class DocumentLock {
public:
    DocumentLock() = default;
    DocumentLock(const DocumentLock&) = delete;
    DocumentLock& operator=(const DocumentLock&) = delete;
    ~DocumentLock();

    bool take(const DocumentKey& key);  // lets the one before go; false: another user holds it, and nothing changed
    void release();

private:
    static void letGo(const QString& statement, int source);

    QString m_take, m_release;  // the statements, made while the year was the document's
    int m_source = 0;
};
