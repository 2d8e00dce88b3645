// Guard for update scripts, which run inside a transaction of the program. If a script ended this transaction, its next
// statements would last at once, and a failure would leave the update half done.
#pragma once

#include <QString>

// Returns the script with errors in place of every ROLLBACK that is reached, and of every COMMIT beyond the script's
// own BEGINs. Lines keep their numbers. `held`: transactions that are open when the script starts. Procedures and
// triggers that the script defines stay as they are written.
QString withTransactionHeld(const QString& script, int held);
