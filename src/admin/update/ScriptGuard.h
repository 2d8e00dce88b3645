// An update script runs inside one transaction of ours. Were it to commit or roll back that one, what it does next
// would last at once, and a failure would leave it half done.
#pragma once

#include <QString>

// The same lines, in which every ROLLBACK that is reached, and every COMMIT beyond the script's own BEGINs, is an
// error instead. `held` transactions are open when it starts. The procedures and triggers that it defines stay as
// they are written.
QString withTransactionHeld(const QString& script, int held);
