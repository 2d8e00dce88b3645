#include "shell/dashboard/TradePage.h"

#include "session/Prompts.h"
#include "shell/dashboard/TradeFigures.h"

#include <QEvent>

TradePage::TradePage(QWidget* parent) : QWidget(parent) {
    constexpr int firstPaintMs = 30;
    window()->installEventFilter(this);
    m_refreshSoon.setSingleShot(true);
    connect(&m_refreshSoon, &QTimer::timeout, this, &TradePage::refresh);
    m_refreshSoon.start(firstPaintMs);
}

void TradePage::dismiss() {
    hide();
    deleteLater();
}

void TradePage::refresh() try {
    if (!isVisibleTo(parentWidget())) return;
    draw(TradeFigures());
    m_complete = true;
    m_failed = false;
} catch (const std::exception& error) {
    if (!std::exchange(m_failed, true)) showError(error);  // once: closing the message asks for the figures again
}

// Reads the figures anew when the user comes back from another window, and at a click on a chart, since others may have
// saved. While a modal window shows, nothing is read, so that a list that opens behind its filter needn't wait.
bool TradePage::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::WindowBlocked) m_refreshSoon.stop();
    if (watched == window() ? type == QEvent::WindowUnblocked || type == QEvent::WindowActivate
                            : type == QEvent::MouseButtonPress)
        refreshSoon();
    return false;
}
