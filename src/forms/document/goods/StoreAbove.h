// The store that a paper with goods names above its rows. Rows begin with it, and one that names another store keeps
// that for itself. The step "SearchStore" of a header field makes it this store.
#pragma once

#include "forms/document/DocumentCall.h"

QString storeFieldOf(
    const TFormInfo& form);  // field of the header; "": the form has none, or hides it, as with one store

class StoreAbove {
public:
    explicit StoreAbove(const DocumentCall& call);

    bool exists() const { return m_name && m_rowCode && m_rowName; }

    // Another paper comes on show: its rows begin with the store that the form proposes, mostly the usual one.
    void giveUsualBack() const;
    void read() const;    // The header was filled: rows begin with its store. A paper from before may have none.
    void follow() const;  // The user has entered a store: rows that had the former one get it, too.
    // Rows came from other papers. Those from the usual store follow one that the user has entered; else the store that
    // all rows have stands above them.
    void join() const;

    void stay() const;  // The stored paper became a new one: its rows go on with the store that they began with.

    // In a stored paper, the entered store may correct that paper or be the next one's. Until that is known, the stored
    // rows keep theirs. A save corrects the paper.
    void settle(int ownRow = 0) const;  // `ownRow`: the user has entered this row's store himself; 0: none
    void takeBack() const;              // the entered store is the next paper's, and the one on show may still be saved
    QStringList entered() const;        // by the user since the paper was read, saved or begun; empty: none was
    void name(const QStringList& store) const;  // as if it was entered in the paper on show; empty: none

    // "Van: 1 row, Main store: 2 rows" if the first row alone names another store, which may be meant for all. Else "".
    QString lonelyFirstRow() const;

private:
    QStringList ofRows() const { return {m_rowCode->Default.trimmed(), m_rowName->Default.trimmed()}; }
    void beginRowsWith(const QStringList& store) const;
    // True: all goods of the paper lie in one store, another than rows began with until now.
    bool beginRowsWhereGoodsLie() const;
    void show(const QStringList& store) const;
    QList<QStringList> storesOfGoods() const;  // of each row with an item
    void replaceInRows(const QString& before, bool inStored, int ownRow = 0) const;

    const DocumentCall& m_call;
    TZyColumn *const m_code, *const m_name;        // of the header
    TZyColumn *const m_rowCode, *const m_rowName;  // of the rows
};
