// Asks which text of a column is to become which.
#pragma once

#include <QString>

#include <optional>

struct Replacement {
    QString from, to;
    bool exact = true;  // the cell must equal `from`; false: it need only contain it

    QString asAnswer() const { return (exact ? u'2' : u'1') + from + QStringLiteral("||") + to; }
};

std::optional<Replacement> askReplacement(const QString& columnTitle, const QString& preset);
