// Thrown where a posting must stop: nothing has been written, or what was is rolled back. The message is shown after
// every transaction is closed.
#pragma once

#include <QString>

struct PostingRefusal {
    QString result = QStringLiteral("Busy");  // the posting's answer
    QString message;                          // "" when the user knows already
};
