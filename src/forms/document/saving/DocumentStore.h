// Writes header and rows of the document in the window, in one transaction, and shows nothing. A new document never
// replaces a stored one: when its number is taken it gets the next free one.
#pragma once

#include "forms/document/saving/RowRecords.h"
#include "forms/document/saving/StoredChange.h"

#include <functional>
#include <map>

struct DocumentFields {  // names of the fields of id and number, as "FactorId,FactorNum"
    explicit DocumentFields(const QString& names);
    QString id, number;
};

struct StoredDocument {
    qint64 id = 0, number = 0;
    bool keptNumber = false;   // another number was typed over the stored one
    qint64 numbersPassed = 0;  // numbers that other documents had taken
    bool isWindowsOwn = true;  // false: the save writes a copy under other kinds
    qint64 original = 0;       // id of the document of other kinds from which the window was filled
    QString lastEdit;          // user and time of the stored document's last save; after a write, of this save
    // Link to the voucher lines that a posting replaces, and id of the header that has them. The lines of the window's
    // own document go before those of its copy.
    QString rasidNum, sanadNum;  // empty: no voucher lines
    qint64 ownerOfLines = 0;
    bool awaitsVoucher = false;  // this user has entered the document, and its posting has failed
};

QString lastEditOf(const TZyQuery& header);  // user and time of the last save, by which a window sees later changes

class DocumentStore {
public:
    // `otherKinds`, as "stype=1,atype=9": the document of those kinds and this number is written, or replaced.
    DocumentStore(const DocumentCall& call, const DocumentFields& fields, const std::optional<QString>& otherKinds);

    // Callers use either find() or write(), once for each object.
    const StoredDocument& find();  // the document that a save would replace; id 0: none
    // Writes the document. `markAsSaved`: false if a posting follows, which sets the header's state itself.
    // `refusedRows`: "view-column[-view of rows that must stay]". `beforeCommit` adds to the transaction.
    ChangeAnswer write(bool markAsSaved, const QString& refusedRows, const GivenAnswers& given,
                       const std::function<void(const StoredDocument&)>& beforeCommit);

    const StoredDocument& document() const { return m_stored; }  // the document that was found or written

private:
    using KeyedRows = std::map<QString, TDualList>;  // rows of a view, by the texts of all their columns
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
    TZyQuery m_headers;  // headers with the document's number; the current record is the one to be written
    QString m_user;      // user who numbers his own documents; empty: all users share the numbers
    StoredDocument m_stored;
};
