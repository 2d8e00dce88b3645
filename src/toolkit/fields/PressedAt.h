// When a key or button was pressed. On a busy machine that may be long before the program sees it.
#pragma once

#include <QtGlobal>

class QInputEvent;

qint64 millisecondsNow();  // as the machine counts them
qint64 pressedAt(const QInputEvent& press);
