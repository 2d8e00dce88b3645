// Exception that stops a posting, which then leaves the books as they were. The message is shown only after the
// transaction, since other users wait for its end.
#pragma once

#include <QString>

struct PostingRefusal {
    QString result = QStringLiteral("Busy");  // becomes PostingResult::answer
    QString message;                          // message to the user; "": none is shown
};
