#include "dialogs/PressedAt.h"

#include <QElapsedTimer>
#include <QKeyEvent>

namespace {

constexpr quint32 longestDelay = 600'000;

}  // namespace

qint64 millisecondsNow() {
    QElapsedTimer clock;
    clock.start();
    return clock.msecsSinceReference();
}

// The X server counts as this machine does, in 32 bits, unless it runs on another one: then the key is as good as new.
qint64 pressedAt(const QKeyEvent& key) {
    const qint64 now = millisecondsNow();
    const quint32 delay = quint32(now) - quint32(key.timestamp());
    return key.timestamp() != 0 && delay < longestDelay ? now - delay : now;
}
