// Asks which text of a column is to become which.
#pragma once

#include <QString>

#include <optional>

struct Replacement {
    QString from, to;
    bool exact = true;  // else a cell that contains the text will do

    QString asAnswer() const { return (exact ? u'2' : u'1') + from + QStringLiteral("||") + to; }
};

std::optional<Replacement> askReplacement(const QString& columnTitle, const QString& preset);
