#include "comm/Waiting.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "dialogs/WaitNotices.h"
#include "session/Texts.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QTimer>

namespace {

constexpr Phrase waiting{u"منتظر پاسخ دستگاه…", u"Waiting for the device…", u"بانتظار رد الجهاز…"},
    escapeGivesUp{u"با Esc انتظار پایان می‌یابد.", u"Esc gives up waiting.",
                  u"اضغط Esc لإنهاء الانتظار."},
    escapeTwice{u"یک بار Esc: توقف پس از این پیام. دو بار: توقف فوری.",
                u"Esc stops after this message; twice, at once.", u"Esc للتوقف بعد هذه الرسالة، ومرتين للتوقف فورا."};

constexpr int noticeAfterMs = 1500;

int openHolds = 0, escapeCount = 0;

bool isWriting() {
    return DmHesab().isOpen() && companyQuery().ExecSQLScaler("Select @@TRANCOUNT As N", "N") != u"0";
}

}  // namespace

InputHold::InputHold() : m_modal(QApplication::activeModalWidget()), m_outermost(openHolds++ == 0) {
    if (m_outermost) escapeCount = 0;
    qApp->installEventFilter(this);
}

InputHold::~InputHold() {
    --openHolds;
}

int InputHold::escapes() const {
    return escapeCount;
}

bool InputHold::holds() const {
    return QApplication::activeModalWidget() == m_modal;
}

bool InputHold::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (!event->isInputEvent() && type != QEvent::Shortcut && !(type == QEvent::Close && event->spontaneous()))
        return false;
    if (!holds() || (!receiver->isWidgetType() && !receiver->isWindowType() && type != QEvent::Shortcut)) return false;
    if (type == QEvent::KeyPress) {
        const auto* key = static_cast<QKeyEvent*>(event);
        if (key->key() == Qt::Key_Escape && !key->isAutoRepeat()) ++escapeCount;
    }
    event->setAccepted(type != QEvent::Close);  // accepted, a key is no shortcut either
    return true;
}

bool waitUntil(const std::function<bool()>& condition) {
    const InputHold input;
    const QDeadlineTimer patience(noticeAfterMs);
    bool noticeShown = false;
    const auto showNotice = [&](bool wanted) {
        if (std::exchange(noticeShown, wanted) == wanted) return;
        wanted ? ShowWaitWeb(input.isOutermost() ? escapeGivesUp : escapeTwice, waiting) : CloseWaitWeb();
    };
    const auto lastWord = qScopeGuard([&] { showNotice(false); });
    QTimer tick;
    tick.callOnTimeout([&] { showNotice(patience.hasExpired() && input.holds()); });
    tick.start(20);
    while (!condition()) {
        if (input.escapes() >= (input.isOutermost() ? 1 : 2)) return false;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return true;
}

void whenNotWriting(QObject* context, std::function<void()> event) {
    auto* timer = new QTimer(context);
    timer->callOnTimeout(context, [timer, event = std::move(event)] {
        if (isWriting()) return timer->start(200);
        timer->stop();
        timer->deleteLater();
        event();
    });
    timer->start(0);
}
