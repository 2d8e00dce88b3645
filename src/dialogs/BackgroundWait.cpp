/*
 * Shows a clock and a moving bar while the user has to wait. Work that can run on its own goes to
 * a second thread, and the calling thread repaints the box until the future is ready, with or
 * without handling events. Reading on the main thread is covered by EscEndsReading, which hangs
 * mayReadOn() into the SQL Server layer; that opens the box after some patience and returns false
 * when Esc ends the reading. Its objects form a chain through current, so they must end in the
 * reverse order of their making.
 */
#include "dialogs/BackgroundWait.h"

#include "dialogs/MessageWindow.h"
#include "dialogs/SharedWindow.h"
#include "dialogs/WaitWindow.h"
#include "dialogs/keyboard/InputHold.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "sqlserver/LongReading.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QPainter>
#include <QThread>
#include <QTime>
#include <QTimer>

#include <cmath>
#include <future>
#include <limits>

namespace {

constexpr Phrase escapeGivesUp{u"با Esc متوقف می‌شود", u"Esc stops it", u"Esc للإيقاف"},
    isStopping{u"در حال توقف…", u"Stopping…", u"جارٍ الإيقاف…"};
constexpr auto paintEvery = std::chrono::milliseconds(50);

class ElapsedWindow : public WaitWindow {
public:
    ElapsedWindow() { m_since.start(); }
    void showTime(const QString& hint = {}) {
        // Counts from midnight, so 65000 ms read 00:01:05, and after 24 hours the clock starts
        // again at zero.
        const QString time = QTime(0, 0).addMSecs(int(m_before + m_since.elapsed())).toString(u"hh:mm:ss");
        openNotice(hint.isEmpty() ? time : time + QStringLiteral("  ·  ") + hint, {});
    }
    // Until the program waits for the user again.
    void showTimeWhileBusy(qint64 alreadyWaited, const QString& hint) {
        if (!isVisible()) {
            m_since.start();
            // The box opens late, so the time already waited is added; the clock then tells the
            // whole wait.
            m_before = alreadyWaited;
            QTimer::singleShot(1, this, [this] { close(); });  // 0 would be no timer, and not wait
        }
        showTime(hint);
    }

private:
    void paintEvent(QPaintEvent* event) override {
        WaitWindow::paintEvent(event);
        const QRectF track(16, height() - 19, width() - 32, 4);
        // The cosine takes swing from 0 to 1 in about 1257 ms and back in as long. In a window 332
        // wide the track has 300 and the block 75, so its left edge moves between 16 and 241.
        const double length = track.width() / 4, swing = (1 - std::cos(double(m_since.elapsed()) / 400)) / 2;
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(theme().alt);
        painter.drawRoundedRect(track, 2, 2);
        painter.setBrush(theme().accent);
        painter.drawRoundedRect(QRectF(track.left() + swing * (track.width() - length), track.top(), length, 4), 2, 2);
    }

    QElapsedTimer m_since;
    qint64 m_before = 0;
};

// The last time that the user did something: from then on he waits.
class LastInput : public QObject {
public:
    LastInput() : QObject(qApp) { qApp->installEventFilter(this); }
    QElapsedTimer since;

private:
    bool eventFilter(QObject*, QEvent* event) override {
        // Watches only: false lets each event go on to its receiver.
        if (event->isInputEvent()) since.start();
        return false;
    }
};

LastInput& lastInput() {
    static QPointer<LastInput> input;
    // The filter belongs to qApp and is deleted with it. The QPointer is null by then, so a later
    // application gets a new one.
    if (!input) input = new LastInput;
    return *input;
}

QPointer<ElapsedWindow> readingBox;

}  // namespace

void waitForWork(const std::function<void()>& work) {
    ElapsedWindow window;
    window.showTime();
    // The policy must be given. By default the work might be deferred, wait_for() would never
    // report ready, and the loop would not end.
    std::future<void> done = std::async(std::launch::async, work);
    while (done.wait_for(paintEvery) != std::future_status::ready) window.showTime();
    // Throws here, on the calling thread, what the work threw on its own.
    done.get();
}

// `hint` is asked for each picture of the box.
static void paintUntil(std::future<void> done, const std::function<QString()>& hint) {
    ElapsedWindow window;
    // Handles events and paints at least once, even if the work has already ended.
    do {
        QCoreApplication::processEvents();
        window.showTime(hint());
    } while (done.wait_for(paintEvery) != std::future_status::ready);
    done.get();
}

void waitWithWindows(const std::function<void()>& work) {
    const InputHold input(InputHold::Timers::Wait);
    paintUntil(std::async(std::launch::async, work), [] { return QString(); });
}

bool waitOrGiveUp(const std::function<void(const std::atomic_bool& isGivenUp)>& work) {
    const InputHold input(InputHold::Timers::Wait);
    std::atomic_bool isGivenUp = false;
    // std::async copies its arguments, so std::cref is needed for the work to see this flag. The
    // flag outlives the work because paintUntil() returns only after it has ended. Esc stops
    // nothing by itself: the work has to look at the flag.
    paintUntil(std::async(std::launch::async, work, std::cref(isGivenUp)), [&]() -> QString {
        isGivenUp = input.escapes() > 0;
        return isGivenUp ? isStopping : escapeGivesUp;
    });
    // False once Esc was noticed, even if the work still ran to its end.
    return !isGivenUp;
}

EscEndsReading::EscEndsReading()
    : m_modal(QApplication::activeModalWidget()), m_changes(sqlserver::changingBatches), m_outer(current) {
    // An inner wait under the same modal window does not become current, so the outer one's clock
    // and count of changes go on. Under another modal window it takes over with its own.
    if (current && current->m_modal == m_modal) return;  // this wait is a step of the work that is waited for already
    // Called for its effect: the filter must be in place before the next input.
    lastInput();
    m_since.start();
    current = this;
    sqlserver::mayReadOn = mayReadOn;
}

EscEndsReading::~EscEndsReading() {
    // Only the current wait closes the box; an inner step leaves it open for the work around it.
    if (current == this && readingBox) readingBox->close();
    current = m_outer;
}

bool EscEndsReading::mayReadOn() {
    // True means read on. Other threads must not touch windows, and the hook stays set after the
    // last wait has ended.
    if (QThread::currentThread() != qApp->thread() || !current) return true;
    if (QApplication::activeModalWidget() != current->m_modal) return true;
    const QElapsedTimer& touched = lastInput().since;
    const qint64 working = current->m_since.elapsed();
    // Input starts the patience anew: after 9000 ms of work with the last key 2000 ms ago, 2000
    // count; with a key from before the work, 9000.
    const qint64 waited = touched.isValid() ? std::min(working, touched.elapsed()) : working;
    if (waited < patienceMs) return true;
    // Once a changing batch has run since this wait began, Esc is no longer offered, as ending
    // then could leave the work half done.
    const bool mayEnd = current->m_changes == sqlserver::changingBatches;
    const InputHold input(InputHold::Timers::Wait, mayEnd ? InputHold::Keys::WaitButEsc : InputHold::Keys::Wait);
    const bool isNew = !sharedWindow(readingBox).isVisible();
    // While the box first opens no key can lie beyond this limit. Afterwards it falls to the
    // newest key's time plus the quickest answer, so that an Esc meant for something earlier does
    // not end the reading.
    if (isNew) InputHold::typedAheadUntil = std::numeric_limits<quint64>::max();
    readingBox->showTimeWhileBusy(waited, mayEnd ? escapeGivesUp.text() : QString());
    QCoreApplication::processEvents();
    if (isNew) InputHold::typedAheadUntil = newestKeyTime() + MessageWindow::quickestAnswerMs;
    if (!mayEnd || input.escapes() == 0) return true;
    // What was typed during the abandoned wait must not reach the window that comes next.
    TypedAhead::keys().drop();
    return false;
}
