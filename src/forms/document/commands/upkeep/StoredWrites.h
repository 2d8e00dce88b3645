// Functions for commands that change stored documents outside the save.
#pragma once

#include "forms/document/DocumentCall.h"

// Whether the user may write documents of this form. The right to make them or the right to change them is enough,
// since scripts run such commands behind a save. False: he was refused.
bool mayStore(const DocumentCall& call);

qint64 documentNumberIn(const QString& text);  // number of a document; a script error if the text is none
// Condition for the document with this number, of the form's kinds and in the active year. If several documents of the
// table Factor match, only one is selected.
QString documentOfNumber(const DocumentCall& call, const QString& number);
// The condition, narrowed to one of several documents with the same kind and number, as users have who number their
// own: that of the party on show, else the user's own. `table`: Factor, or FactorRow if the condition is for rows.
QString ofOneDocument(const Call& call, const QString& table, const QString& condition);

// Voucher lines and serial numbers, which name their document by its number, and follow when it is renumbered. Lines
// are all found before any is written, since a new number may be the old one of another document.
class FollowingRecords {
public:
    // Notes that this document gets a new number. `header`: its record, still with the old one.
    void note(const TZyQuery& header, qint64 newNumber);
    void write() const;

private:
    // Keys of voucher lines or units, joined by ",", each list with the new number of their document.
    using Numbers = std::vector<std::pair<QString, qint64>>;

    Numbers serialUnits(const QString& role) const;

    Numbers m_lines;
    QHash<QString, qint64> m_documents;  // new number of each renumbered document, by its kind and old number
};
