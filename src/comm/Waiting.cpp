/*
 * Keeps the program alive while a device works, by turning the event loop until a condition holds
 * or the user gives up. Events that must stay out of a transaction are put off by a timer that
 * asks the server again and again.
 */
#include "comm/Waiting.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "dialogs/WaitNotices.h"
#include "session/Texts.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QScopeGuard>
#include <QTimer>

namespace {

constexpr Phrase waiting{u"منتظر پاسخ دستگاه…", u"Waiting for the device…", u"بانتظار رد الجهاز…"},
    escapeGivesUp{u"با Esc انتظار پایان می‌یابد.", u"Esc gives up waiting.",
                  u"اضغط Esc لإنهاء الانتظار."},
    escapeTwice{u"یک بار Esc: توقف پس از این پیام. دو بار: توقف فوری.",
                u"Esc stops after this message; twice, at once.", u"Esc للتوقف بعد هذه الرسالة، ومرتين للتوقف فورا."};

constexpr int noticeAfterMs = 1500;

// @@TRANCOUNT counts the open transactions of the asking connection only.
bool isWriting() {
    return DmHesab().isOpen() && companyQuery().ExecSQLScaler("Select @@TRANCOUNT As N", "N") != u"0";
}

}  // namespace

bool waitUntil(const std::function<bool()>& condition, InputHold::Keys keys) {
    const InputHold input(InputHold::Timers::Run, keys);
    const QDeadlineTimer patience(noticeAfterMs);
    bool noticeShown = false;
    const auto showNotice = [&](bool wanted) {
        if (std::exchange(noticeShown, wanted) == wanted) return;
        wanted ? ShowWaitWeb(input.isOutermost() ? escapeGivesUp : escapeTwice, waiting) : CloseWaitWeb();
    };
    // Declared before the timer, so the timer is destroyed first and can't bring the notice back.
    const auto lastWord = qScopeGuard([&] { showNotice(false); });
    QTimer tick;
    tick.callOnTimeout([&] { showNotice(patience.hasExpired() && input.holds()); });
    // The tick also wakes the loop below, which would otherwise sleep through a condition that
    // changes without an event.
    tick.start(20);
    // The condition is asked first, so an answer that has arrived wins over Esc.
    while (!condition()) {
        if (input.escapes() >= (input.isOutermost() ? 1 : 2)) return false;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return true;
}

// If the context is destroyed first, its timer goes with it and the event is dropped.
void whenNotWriting(QObject* context, std::function<void()> event) {
    auto* timer = new QTimer(context);
    timer->callOnTimeout(context, [timer, event = std::move(event)] {
        if (isWriting()) return timer->start(200);
        // Stopped before the event runs: a window opened there turns the event loop, and the timer
        // would fire a second time.
        timer->stop();
        timer->deleteLater();
        event();
    });
    timer->start(0);
}
