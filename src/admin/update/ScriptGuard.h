// Guard for update scripts, which run inside a transaction of the program. If a script ended this transaction, the
// statements behind would be stored at once, and a failure would leave the update half done.
#pragma once

#include <QString>

// The script with guards against ending the program's transaction: a COMMIT that would do so fails, and so does any
// ROLLBACK. Procedures and triggers that the script defines stay as written. `held`: number of transactions that are
// open when the script starts. Lines keep their numbers, for messages.
QString withTransactionHeld(const QString& script, int held);
