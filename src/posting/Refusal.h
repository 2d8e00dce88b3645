// Exception that stops a posting: nothing is written, or the written lines are rolled back. The message is shown after
// every transaction is closed.
#pragma once

#include <QString>

struct PostingRefusal {
    QString result = QStringLiteral("Busy");  // the posting's answer to the script
    QString message;                          // message to the user; "" if he knows already
};
