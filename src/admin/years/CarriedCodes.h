// Carries codes of the open books into the next year's. The new books' table CarriedCode holds each carried code with
// its present code there, which moves keep up to date. So a repeated run undoes no move and no deletion.
#pragma once

#include "session/Texts.h"
#include "sqlserver/Connection.h"

#include <QHash>

// Message of the error that is thrown if the user doesn't want the new year's opening renewed after all.
constexpr Phrase openingNotRenewed{u"سند افتتاحیه به‌روز نشد.",
                                   u"The opening balances were not updated.", u"لم تحدث الأرصدة الافتتاحية."};

// The year that is opened from the open books, or renewed.
struct NextYear {
    sqlserver::Connection& books;
    QString year, date;  // date: day of the opening
};

// Table "NAME.dbo.CarriedCode" of the next year's books, in which a move of a code in the open books must be noted, so
// that the code is recognised there. Empty: there is no next year.
QString carriedCodesOfNextYear();

class CarriedCodes {
public:
    explicit CarriedCodes(const NextYear& next);

    // Copies codes that the old year has got since the last run. Asks first about codes with two names; the answer No
    // throws.
    void copyNew(const QString& table);
    // Brings codes back that were deleted in the new year, though the carried `rows` of the table `user` need them.
    void bringBackUsed(const QString& user, const QString& rows);

    // Fills a table of the new books anew from a Select on the open books. The Select's columns are named like the
    // table's, and its codes are replaced by the new year's.
    void replaceRows(const QString& table, const QString& select) const;

    QString now(const QString& table, const QString& oldCode) const;
    QString before(const QString& table, const QString& newCode) const;

    // New numbers by old numbers, for records that are known by a number, such as loans.
    QHash<QString, QString> known(const QString& table) const;
    void remember(const QString& table, const QString& oldCode, const QString& newCode);

private:
    void findMoved(const QString& table) const;
    void confirmNames(const QString& table) const;
    void copyMissing(const QString& table, const QString& condition);
    QString inNewBooks(const QString& table) const;

    sqlserver::Connection& m_books;
    QString m_year;
    QHash<QString, QHash<QString, QString>> m_moved;  // new codes by table, then by old code
};
