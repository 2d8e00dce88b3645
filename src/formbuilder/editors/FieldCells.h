// Where more than two fields without a stored left edge share a line, the window's width is divided into equal cells.
#pragma once

#include <QString>

// A wide field takes two; one without a label (its caption is ".") stands at the end of the cell before it.
inline int cellsTaken(int width, const QString& caption) {
    constexpr int wide = 300;
    return caption.trimmed() == u"." ? 0 : width >= wide ? 2 : 1;
}
