// Goods in stores and balances of accounts: as the rows of a document or sheet state them, and as other documents have
// stated them already.
#pragma once

#include "actions/Call.h"
#include "toolkit/values/Amount.h"

#include <QHash>

#include <optional>

using Moves = QHash<QString, Amount>;  // by place

// "MaterialCode-AnbarColCode-FCount" names the item, its store, and how much. An account lies in no store, and the
// second of two amounts is a credit: "SubjectCode--Bedehkar-Bestankar". Behind them may stand the view of what has
// moved since the first day, with Code, Store and Moved.
class Holdings {
public:
    enum Part { Code, Store, Debit, Credit, View };

    Holdings(const Call& call, const QString& columns);

    QString field(Part part) const { return m_fields.value(part); }
    bool has(Part part) const { return !field(part).isEmpty(); }

    QString code(int row) const { return text(Code, row); }
    QString name(int row) const;
    QString place(int row) const { return placeOf(code(row), text(Store, row)); }
    QString placeOf(const QString& code, const QString& store) const;  // the item in its store, or the account
    bool hasFigure(int row) const { return !text(Debit, row).isEmpty() || !text(Credit, row).isEmpty(); }
    Amount amount(int row) const;  // a credit is negative
    void setAmount(int row, const Amount& amount) const;
    QString figure(int row) const { return figureOf(place(row), amount(row)); }
    static QString figureOf(const QString& place, const Amount& amount);  // how much lies there, as a key

    // For statements: code, store and amount of a stored row, and the codes of all rows in quotes.
    QString selected() const;
    QString codes() const;
    Moves movedSince(const QString& codes) const;

private:
    QString text(Part part, int row) const;

    GridTable& m_grid;
    const Items m_fields;
    const bool m_isOneStore;
};

QString quotedList(QStringList codes);  // for "In (…)"

class StoredHoldings {
public:
    StoredHoldings(const Call& call, const Holdings& rows, const QString& condition);

    bool hasPlace(const QString& place) const { return m_own.contains(place) || m_papers.contains(place); }
    QString paperWith(int row) const;  // number of another document with the row's item in the same store

    // Asked once for each row: of those that are equal as many aren't new as the document has stored.
    bool isNewWithSameFigure(int row);
    QString paperWithFigure(int row) const { return m_figures.value(m_rows.figure(row)); }  // "Sale 1"; "": this one

private:
    TZyQuery select(const QString& condition) const;
    QString figureIn(const TZyQuery& stored) const;
    void countOwn(const TZyQuery& stored);
    bool repeatsWhatThereIsNow(int row);

    const Call& m_call;
    const Holdings& m_rows;
    const bool m_isSheet;  // a sheet of records, such as the opening balances, counts as a single paper
    const QString m_id;
    QHash<QString, QString> m_papers, m_figures;  // by place, and by place with amount
    QHash<QString, int> m_own, m_ownFigures;      // how often the document has them
    std::optional<Moves> m_moved;
    QHash<QString, int> m_typed;  // how many rows each place has
};
