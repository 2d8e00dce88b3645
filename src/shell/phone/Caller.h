// Who is on the telephone, as the open books know him: the account with this number, else with one that lacks the
// prefix of country or area, else the first with the same last six digits. Only digits count, however they are grouped.
// Of several with one number, the first that has entries.
#pragma once

#include <QString>

struct Caller {
    QString books;   // in which he was looked up
    QString number;  // as the modem gave it
    bool outgoing = false;
    QString code = {};  // empty: unknown
    QString account = {}, balance = {}, telephone = {}, mobile = {}, fax = {}, address = {};

    bool hasNumber() const;  // it wasn't withheld
    QString digits() const;  // without the prefix of country or area
    bool isMobile() const { return digits().startsWith(u'9'); }
};

Caller findCaller(const QString& callText);  // without open books nobody is known
void recordCall(const Caller& caller);       // in the call list and the table CallerID
void markAsNextCustomer(const QString& code);

// Asks for a new account among the persons, with the caller's number. Answers its code, "" when none was made.
QString registerContact(const Caller& caller);
