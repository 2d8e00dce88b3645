#include "toolkit/fields/PressedAt.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QInputEvent>

#include <xcb/xcb.h>

#include <sys/socket.h>

namespace {

constexpr quint32 longestDelay = 600'000;

// The screen of another machine has a clock of its own. If that is minutes behind, each key would seem to come late.
bool isScreenOfThisMachine() {
    static const bool isHere = [] {
        const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
        if (!x11 || !x11->connection()) return true;
        sockaddr_storage address{};
        socklen_t size = sizeof address;
        return getsockname(xcb_get_file_descriptor(x11->connection()), reinterpret_cast<sockaddr*>(&address), &size) ==
                   0 &&
               address.ss_family == AF_UNIX;
    }();
    return isHere;
}

}  // namespace

qint64 millisecondsNow() {
    QElapsedTimer clock;
    clock.start();
    return clock.msecsSinceReference();
}

// The X server counts as this machine does, in 32 bits. Where that says nothing, the key is as good as new.
qint64 pressedAt(const QInputEvent& press) {
    const qint64 now = millisecondsNow();
    const quint32 delay = quint32(now) - quint32(press.timestamp());
    return press.timestamp() != 0 && delay < longestDelay && isScreenOfThisMachine() ? now - delay : now;
}
