// Functions for commands that change stored documents outside the save.
#pragma once

#include "forms/document/DocumentCall.h"

// Whether the user may make or change such documents, as script steps after a save need it. False: the step was
// refused.
bool mayStore(const DocumentCall& call);

qint64 documentNumberIn(const QString& text);  // a document's number; anything but a whole number is a script error
// Condition for the document with this number, of the form's kinds and the active year.
QString documentOfNumber(const DocumentCall& call, const QString& number);

// Records that follow when documents are renumbered: voucher lines and serial numbers, which name their document by its
// number. All are found before any is written, since a document's new number may be the next one's old number.
class FollowingRecords {
public:
    // The query's current record is the header with its old number.
    void note(const TZyQuery& header, qint64 newNumber);
    void write() const;

private:
    // Keys of voucher lines or units, joined by ",", with their document's new number.
    using Numbers = std::vector<std::pair<QString, qint64>>;

    Numbers serialUnits(const QString& role) const;

    Numbers m_lines;
    QHash<QString, qint64> m_documents;  // new numbers of documents, by kinds and old number
};
