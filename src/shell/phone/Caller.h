// Finds the caller's account in the open books: by his number, else by the number without the prefix of country or
// area, else by its last six digits. Only digits count, however they are grouped. Where several accounts have the
// number, the first with entries is taken.
#pragma once

#include <QString>

struct Caller {
    QString books;   // books in which the number was looked up
    QString number;  // the modem's text
    bool outgoing = false;
    QString code = {};  // empty: unknown
    QString account = {}, balance = {}, telephone = {}, mobile = {}, fax = {}, address = {};

    bool hasNumber() const;  // false: the caller withheld the number
    QString digits() const;  // without the prefix of country or area
    bool isMobile() const { return digits().startsWith(u'9'); }
};

Caller findCaller(const QString& callText);  // without open books nobody is known
void recordCall(const Caller& caller);       // in the call list and the table CallerID
void markAsNextCustomer(const QString& code);

// Asks for a new account among the persons, with the caller's number. Answers its code, "" when none was made.
QString registerContact(const Caller& caller);
