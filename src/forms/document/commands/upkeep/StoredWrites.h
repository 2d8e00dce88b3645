// What the commands share that change stored documents outside the save.
#pragma once

#include "forms/document/DocumentCall.h"

// For the steps that follow a save: whoever may make or change such documents. False: refused.
bool mayStore(const DocumentCall& call);

qint64 documentNumberIn(const QString& text);                               // a script error unless it is whole
QString documentOfNumber(const DocumentCall& call, const QString& number);  // of the form's kinds, in the active year

// Records that follow when documents are renumbered: voucher lines and serial numbers, which name their document by its
// number. All are found before any is written, since a document's new number may be the next one's old number.
class FollowingRecords {
public:
    void note(const TZyQuery& header, qint64 newNumber);  // the query stands on the header, with its old number
    void write() const;

private:
    using Numbers = std::vector<std::pair<QString, qint64>>;  // keys of records, joined by ",", and their new number

    Numbers serialUnits(const QString& role) const;

    Numbers m_lines;
    QHash<QString, qint64> m_documents;  // by their kinds and old number
};
