// Somebody who presses keys by chance in every window of the start menu. The program must neither crash nor hang, show
// no error of the database, let him out of every window, and keep its books right. A fault fails the running test,
// with the seed, the window and the last keys.
#pragma once

#include <QList>
#include <QString>

#include <chrono>

// Who may do all; who has the rights of the usual group; and those who have their own (Others.h).
enum class Role { Owner, Clerk, Cashier, Returner, Storekeeper, Accountant, Auditor };

struct Outing {
    Role role = Role::Owner;
    int language = 1;
    bool inNetwork = false;  // others may use the books, so they are locked while he writes
    unsigned seed = 1;
    int steps = 0;
    int entry = 0;  // the only menu entry to visit, by its number
    bool onlySettings = false;
    bool allKinds = false;              // all kinds of business are switched on
    bool aloud = false;                 // prints every step
    std::chrono::seconds patience{60};  // with one step
    QString folder = {};                // of a book on which others work at the same time; empty: one of his own
};

struct Harvest {
    int visits = 0, entries = 0;   // entries: different ones
    QList<int> missed = {};        // those that he never chose
    int documents = 0, lines = 0;  // new ones, and new lines of vouchers
};

Harvest letMonkeyLoose(const Outing& outing);
