/*
 * Moves the focus to a refused field and keeps a flag raised during that call, for focus handlers
 * to ask.
 */
#include "toolkit/fields/RefusedText.h"

#include <QScopedValueRollback>
#include <QWidget>

static bool cursorIsTakenBack = false;

void takeCursorBack(QWidget& refused) {
    const QScopedValueRollback isTaken(cursorIsTakenBack, true);
    refused.setFocus(Qt::OtherFocusReason);
}

bool isCursorTakenBack() {
    return cursorIsTakenBack;
}
