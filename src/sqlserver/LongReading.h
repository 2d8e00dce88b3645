// Lets the user end a long statement. It must only read, and stand outside transactions, so that no work is left half
// done.
#pragma once

#include "sqlserver/Error.h"

#include <QScopedValueRollback>

#include <atomic>

namespace sqlserver {

// Asked again and again in the midst of such a statement, in the thread that runs it; false ends it. It mustn't throw.
inline std::atomic<bool (*)()> mayReadOn{[] { return true; }};

// A statement or transaction that begins while the user is asked is refused: the line is busy with the other one.
inline thread_local bool isAskingUser = false;
inline void requireFreeLine() {
    if (isAskingUser)
        throw Error(ErrorKind::Busy, QStringLiteral("The database is busy with another statement of this program"));
}
inline bool readsOn() {
    const QScopedValueRollback asking(isAskingUser, true);
    return mayReadOn.load()();
}

// Counts batches that have changed rows, or may have. A command that wrote before it reads isn't ended halfway.
inline std::atomic<int> changingBatches = 0;

// An ended statement throws this. It is no failure, and the message says that the user wanted it.
class GivenUp : public Error {
public:
    GivenUp() : Error(ErrorKind::Raised, QStringLiteral("The user gave up"), 0) {}
};

// For what goes on with the records that were read, where it can still be left.
inline void requirePatience() {
    if (!readsOn()) throw GivenUp();
}

}  // namespace sqlserver
