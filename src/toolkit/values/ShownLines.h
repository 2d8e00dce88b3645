// A message holds ten lines, and says how many there are.
#pragma once

#include <QStringList>

inline QString shownLines(QStringList lines) {
    constexpr int mostShown = 10;
    if (const qsizetype all = lines.size(); all > mostShown)
        lines = lines.first(mostShown) << QStringLiteral("... (%1)").arg(all);
    return lines.join(u'\n');
}
