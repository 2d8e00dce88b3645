// Asks which numbers of a table are to be brought over from another database.
#pragma once

#include <QString>

#include <optional>

struct MovedRange {
    qint64 from, to;  // both belong to it
};

// Nothing when it is cancelled, a field is left empty, or both stay 0.
std::optional<MovedRange> askMovedRange(const QString& title);
