// The store that a paper with goods names above its rows. What the rows show is stored: the store above them is for
// rows that aren't saved yet, and a row that names another one keeps that for itself. Entered alone over a saved paper,
// it moves that paper. The step "SearchStore" of a header field makes it this store.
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
    void follow() const;  // The user has entered a store: unsaved rows that had the former one get it, too.
    // Rows came from other papers. Those from the usual store follow one that the user has entered; else the store that
    // all rows have stands above them.
    void join() const;
    void stay() const;  // The stored paper became a new one: its rows go on with the store that they began with.

    // Before a save: if the user has entered the store and touched no row, or the document becomes the next one, the
    // saved goods go there. Those from another store than stood above them stay, unless all of them lie in that one.
    void moveSaved(bool becomeNext) const;
    void takeBack() const;        // the entered store is the next paper's, and the one on show may still be saved
    QStringList entered() const;  // by the user since the paper was read, saved or begun; empty: none was
    void name(const QStringList& store) const;  // as if it was entered in the paper on show; empty: none

    // "Van: 1 row, Main store: 2 rows" if some of the goods lie elsewhere than in the store above them. Else "", and
    // also while neither that nor a row was entered.
    QString whereGoodsLie() const;

private:
    enum class Rows { Unsaved, All };

    QStringList ofRows() const { return {m_rowCode->Default.trimmed(), m_rowName->Default.trimmed()}; }
    void beginRowsWith(const QStringList& store) const;
    void show(const QStringList& store) const;
    QList<QStringList> storesOfGoods() const;  // of each row with an item
    QStringList onlyStore() const;             // the one in which all goods lie; empty: there are several, or no goods
    void replaceInRows(const QString& before, Rows rowsMeant) const;

    const DocumentCall& m_call;
    TZyColumn *const m_code, *const m_name;        // of the header
    TZyColumn *const m_rowCode, *const m_rowName;  // of the rows
};
