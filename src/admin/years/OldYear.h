// What last year's books held when the new year took its opening from them. The new books note it. By that note the
// next opening finds what the old year has got, lost or changed since.
#pragma once

#include <QStringList>

#include <memory>
#include <optional>

namespace sqlserver {
class Connection;
}

struct OldYear {
    QString year;              // its fiscal year
    qint64 keys = 0;           // highest key that a voucher line has ever had there
    QString lastLine = {};     // key and time of the newest line of a document
    QString money, goods;      // checksums: of accounts, settled invoices, loans and leave; of items and pieces
    QString lastVoucher = {};  // key of the newest voucher, and when it was first saved

    bool holdsTheSame(const OldYear& other) const { return money == other.money && goods == other.goods; }
};

// Books of last year, brought up to date: perhaps nobody has opened them since the program was renewed. Null: there are
// none, or those of that name are another company's, as at an accountant's.
std::unique_ptr<sqlserver::Connection> ownLastYear();

OldYear oldYearIn(sqlserver::Connection& books, const QString& year);
// True: `books` are an older backup of those that `carried` was noted from, perhaps with other papers since.
bool areLeftBehind(sqlserver::Connection& books, const OldYear& carried);

// Notes in the books of the new year.
std::optional<OldYear> carriedFrom(sqlserver::Connection& newBooks);  // nothing: an earlier program opened the year
void noteCarried(sqlserver::Connection& newBooks, const OldYear& old);
// The state of the old year for which the opening stays as it is: the user has said so, or the old year isn't finished.
std::optional<OldYear> declined(sqlserver::Connection& newBooks);
void noteDeclined(sqlserver::Connection& newBooks, const OldYear& old);
void forgetDeclined(sqlserver::Connection& newBooks);  // the user has done what a question asked for

void noteInBooks(sqlserver::Connection& books, const QString& name, const QString& value);  // in the table Dictionary

// True: last year's books hold something else by now than the open ones took their opening from.
bool isOpeningOutdated();
