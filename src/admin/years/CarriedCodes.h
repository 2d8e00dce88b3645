// Carries codes of the open books into the next year's. The new books' table CarriedCode holds each carried code with
// its present code there, which moves keep up to date. So a repeated run undoes no move and no deletion.
#pragma once

#include "session/Texts.h"
#include "sqlserver/Connection.h"

#include <QHash>

// Thrown where the user doesn't want the new year's opening renewed after all.
constexpr Phrase openingNotRenewed{u"سند افتتاحیه به‌روز نشد.",
                                   u"The opening balances were not updated.", u"لم تحدث الأرصدة الافتتاحية."};

// The year that is opened from the open books, or renewed.
struct NextYear {
    sqlserver::Connection& books;
    QString year, date;  // its opening
};

// "NAME.dbo.CarriedCode", for a move of a code in the open books: it stays the same thing in their next year. Empty
// without one.
QString carriedCodesOfNextYear();

class CarriedCodes {
public:
    explicit CarriedCodes(const NextYear& next);

    // Copies codes that the old year has got since the last run. Asks first about codes with two names; No throws.
    void copyNew(const QString& table);
    // Brings codes back that were deleted in the new year, though the carried `rows` of the table `user` need them.
    void bringBackUsed(const QString& user, const QString& rows);

    // Fills a table of the new books anew with what a Select finds in the open ones. Its columns are named like those
    // of the table; codes become what they are called now.
    void replaceRows(const QString& table, const QString& select) const;

    QString now(const QString& table, const QString& oldCode) const;
    QString before(const QString& table, const QString& newCode) const;

    // For records that are known by a number: old number to new.
    QHash<QString, QString> known(const QString& table) const;
    void remember(const QString& table, const QString& oldCode, const QString& newCode);

private:
    void findMoved(const QString& table) const;
    void confirmNames(const QString& table) const;
    void copyMissing(const QString& table, const QString& condition);
    QString inNewBooks(const QString& table) const;

    sqlserver::Connection& m_books;
    QString m_year;
    QHash<QString, QHash<QString, QString>> m_moved;  // by table in small letters, then by old code
};
