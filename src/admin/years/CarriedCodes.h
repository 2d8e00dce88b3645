// Carries codes of accounts, goods and other records from the open books into the next year's. There the table
// CarriedCode holds old codes beside their present ones, so that a repeated run recognises what was moved or deleted.
#pragma once

#include "session/Texts.h"
#include "sqlserver/Connection.h"

#include <QHash>

constexpr Phrase openingNotRenewed{u"سند افتتاحیه به‌روز نشد.",
                                   u"The opening balances were not updated.", u"لم تحدث الأرصدة الافتتاحية."};

// Thrown when the user declines to renew the opening.
struct OpeningNotRenewed : sqlserver::Error {
    explicit OpeningNotRenewed(const QString& statement = {})
        : Error(sqlserver::ErrorKind::Raised, openingNotRenewed.text()), then(statement) {}
    const QString then;  // statement for the new books, once the work is undone
};

// Fiscal year into which the open books are carried.
struct NextYear {
    sqlserver::Connection& books;
    QString year, date;   // the new fiscal year and its first day
    bool bySelf = false;  // as YearOpening has it
};

// Catalogs of last year's and next year's books, as far as there are any.
QStringList booksOfYearsBeside();
// SQL name of the table CarriedCode in the next year's books, where a move of a code in the open books must be noted,
// too. Empty: none is known.
QString carriedCodesOfNextYear();

class CarriedCodes {
public:
    explicit CarriedCodes(const NextYear& next);

    // Copies codes that the old year has got since the last run. If a code's name differs between the years, the user
    // is asked first; the answer No throws an error.
    void copyNew(const QString& table);
    // Copies codes again that were deleted in the new year, but that carried rows use. `user`: table with these rows;
    // `rows`: SQL condition on them, in which the table is called u.
    void bringBackUsed(const QString& user, const QString& rows);

    // Replaces all rows of a table in the new books by the result of a Select on the open books. Columns are matched by
    // name, and codes become the new year's.
    void replaceRows(const QString& table, const QString& select) const;

    QString now(const QString& table, const QString& oldCode) const;
    QString before(const QString& table, const QString& newCode) const;

    // Returns what remember() has noted about a table's records, also in earlier runs: new ids of documents or loans by
    // their old ones, or checksums of cheques and loans by their ids.
    QHash<QString, QString> known(const QString& table) const;
    void remember(const QString& table, const QString& oldCode, const QString& newCode);
    // Deletes the note in CarriedCode that links the new year's record to an old one.
    void forget(const QString& table, const QString& newCode);

private:
    void findMoved(const QString& table) const;
    void findEnteredTwice(const QString& table) const;
    void confirmNames(const QString& table) const;
    void followCentres() const;
    void copyMissing(const QString& table, const QString& condition);
    QString inNewBooks(const QString& table) const;

    sqlserver::Connection& m_books;
    QString m_year;
    const bool m_bySelf;
    QHash<QString, QHash<QString, QString>> m_moved;  // new codes of moved records, by lower-case table and old code
};
