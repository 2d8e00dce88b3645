// Writes the header and rows of the document in the window, in one transaction. It asks the user nothing: questions go
// back to the caller as a ChangeAnswer. A new document whose number is taken gets the next free one.
#pragma once

#include "forms/document/saving/RowRecords.h"
#include "forms/document/saving/StoredChange.h"

#include <functional>
#include <map>

struct DocumentFields {                             // header fields of the document's id and number
    explicit DocumentFields(const QString& names);  // as "FactorId,FactorNum"
    QString id, number;
};

struct StoredDocument {
    qint64 id = 0, number = 0;
    bool keptNumber = false;   // the window had another number, but the document stays under its stored one
    qint64 numbersPassed = 0;  // how many taken numbers a new document had to pass
    bool isWindowsOwn = true;  // false: the save writes a copy under other kinds
    // id of the loaded document, if a save under the window's kinds writes another one; else 0
    qint64 original = 0;
    QString lastEdit;  // stamp that the header has in the books (lastEditOf); after write(), its new one
    // Voucher lines that a posting replaces: those of the window's own document. If that has none, and the save writes
    // a copy under other kinds, those of the stored copy.
    QString rasidNum, sanadNum;  // id and voucher of these lines; "": there are none
    // id of the header whose RasidNum names the voucher lines; after write(), also if their posting is still due
    qint64 ownerOfLines = 0;
    bool awaitsVoucher = false;  // the posting that was to follow the document's first save is still missing
    bool isUsersOwn = false;     // this user has entered the document
};

QString lastEditOf(const TZyQuery& header);  // stamp by which a window sees that the document was changed elsewhere

class DocumentStore {
public:
    // `otherKinds`, as "stype=1,atype=9": writes a copy of these kinds, over a stored one with the same number.
    DocumentStore(const DocumentCall& call, const DocumentFields& fields, const std::optional<QString>& otherKinds);

    // Callers use either find() or write(), once for each object.
    const StoredDocument& find();  // the stored document that a save would replace; id 0: none
    // Writes the document. `markAsSaved`: false if a posting follows, which sets the header's state itself.
    // `refusedRows`: see SaveRequest. `beforeCommit` runs in the same transaction, once the document is written.
    ChangeAnswer write(bool markAsSaved, const QString& refusedRows, const GivenAnswers& given,
                       const std::function<void(const StoredDocument&)>& beforeCommit);

    const StoredDocument& document() const { return m_stored; }  // the document that was found or written

private:
    using KeyedRows = std::map<QString, TDualList>;  // rows of a view; the key joins all texts of the row
    KeyedRows rowsIn(const QString& view) const;
    ChangeAnswer refusalOf(const KeyedRows& rows, const KeyedRows& before, const QString& column,
                           const GivenAnswers& given) const;
    void noteHeader();
    Outcome changeElsewhere() const;
    bool findOwnHeader();
    void takeFreeNumber();
    int readHeaders(const QString& kinds);
    QString ofDocument(const QString& kinds) const;
    bool isFinal() const;
    TDualList headerRecord() const;
    void insertHeader(TDualList record);
    void updateHeader(TDualList record);
    void dropDoubles();
    void keepUnseenCells(std::vector<TDualList>& records, const std::vector<DocumentKinds>& lineKinds) const;
    void deleteOldRows(const std::vector<DocumentKinds>& lineKinds);

    const DocumentCall& m_call;
    const SaveRules& m_rules;
    const DocumentFields m_fields;
    const DocumentKinds m_ownKinds, m_kinds;
    const bool m_replacesKinds;
    // Stored headers with the document's kinds and number. The current record is the one that a save replaces.
    TZyQuery m_headers;
    QString m_user;  // id of the user whose numbers are meant; "": all users share the numbers
    StoredDocument m_stored;
};
