/*
 * Shortens the patience for reading to nothing and hooks into the batch watcher, which is handed
 * the text of each batch. The first batch with the given words sends one Esc to the window chosen
 * at construction. The destructor puts the patience back and removes the hook.
 */
#include "support/ImpatientUser.h"

#include "dialogs/BackgroundWait.h"
#include "sqlserver/BatchWatcher.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QThread>

// When a watcher is already in place it stays, and this object changes only the patience.
ImpatientUser::ImpatientUser(const QString& words)
    : m_patienceBefore(std::exchange(EscEndsReading::patienceMs, 0)), m_watches(!sqlserver::batchWatcher) {
    if (!m_watches) return;
    QPointer<QWidget> window = QApplication::activeWindow();
    if (!window) window = QApplication::topLevelWidgets().value(0);
    // The flag is shared by all copies of the function, and its exchange lets just one thread
    // press.
    sqlserver::batchWatcher = [words, window, pressed = std::make_shared<std::atomic_bool>()](const QString& batch) {
        if (!window || !batch.contains(words) || pressed->exchange(true)) return;  // in any thread
        const auto press = [window] {
            QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
            QApplication::sendEvent(window, &escape);
        };
        // A short batch in another thread waits: it would be over before.
        const bool isHere = QThread::currentThread() == window->thread();
        // A blocking call within the window's own thread would wait for itself forever, so there
        // the key is queued.
        QMetaObject::invokeMethod(window, press, isHere ? Qt::QueuedConnection : Qt::BlockingQueuedConnection);
    };
}

ImpatientUser::~ImpatientUser() {
    EscEndsReading::patienceMs = m_patienceBefore;
    if (m_watches) sqlserver::batchWatcher = {};
}
