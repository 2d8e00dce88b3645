// The store that a paper with goods names above its rows. Rows begin with it, and one that names another store keeps
// that for itself. The step "SearchStore" of a header field makes it this store.
#pragma once

#include "forms/document/DocumentCall.h"

class StoreAbove {
public:
    explicit StoreAbove(const DocumentCall& call);

    bool exists() const { return m_code && m_rowCode && m_rowName; }  // false: the form has none, or hides it, as with one store
    QString field() const { return exists() ? m_code->FieldName : QString(); }

    // Another paper comes on show: its rows begin with the store that the form proposes, mostly the usual one.
    void giveUsualBack() const;
    void read() const;    // The header was filled: rows begin with its store. A paper from before may have none.
    void follow() const;  // The user has entered a store: rows that had the former one get it, too.
    // Rows came from other papers. Those from the usual store follow one that the user has entered; else the store that
    // all rows have stands above them.
    void join() const;

    void stay() const;  // The stored paper became a new one: its rows go on with the store that they began with.

    // Right behind a save, the entered store may correct the paper or begin the next one. Until that is known, the
    // stored rows keep theirs. A save corrects the paper.
    void settle() const;
    QStringList takeForNext() const;  // gives the stored paper its own back; answers the store of the next one, or none
    void name(const QStringList& store) const;

    // "Van: 1 row, Main store: 2 rows": the first row alone names another store, which may be meant for all. "": not
    // so.
    QString lonelyFirstRow() const;

private:
    QStringList ofRows() const { return {m_rowCode->Default.trimmed(), m_rowName->Default.trimmed()}; }
    void beginRowsWith(const QStringList& store) const;
    void show(const QStringList& store) const;
    QList<QStringList> storesOfGoods() const;  // of each row with an item
    void replaceInRows(const QString& before, bool inStored) const;

    const DocumentCall& m_call;
    TZyColumn *m_code = nullptr, *m_name = nullptr;        // of the header
    TZyColumn *m_rowCode = nullptr, *m_rowName = nullptr;  // of the rows
};
