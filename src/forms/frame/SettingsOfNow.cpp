/*
 * Keeps the decimals and working date that were taken last, and the time since, so that areDue can
 * tell at a click or key whether they are old.
 */
#include "forms/frame/SettingsOfNow.h"

#include "session/Session.h"

#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

void SettingsOfNow::read(TFormInfo& form) {
    m_presets.read(form);
    noteTime();
}

bool SettingsOfNow::areDue(const QWidget& window, const QObject* watched, const QEvent& event) const {
    constexpr int newEnough = 1000;  // ms
    const auto* widget = qobject_cast<const QWidget*>(watched);
    const bool isHere = watched == window.windowHandle() || (widget && widget->window() == &window);
    const bool mayBegin = (event.type() == QEvent::MouseButtonPress && isHere) ||
                          (event.type() == QEvent::KeyPress && watched == window.focusWidget() &&
                           static_cast<const QKeyEvent&>(event).key() != Qt::Key_Escape);
    // A press 400 ms after the last taking isn't due, unless the working date has changed
    // meanwhile.
    return mayBegin && (m_sinceTaken.hasExpired(newEnough) || m_workingDate != session().WorkingDate);
}

bool SettingsOfNow::take(int firstRow) {
    takeNewOptions(Taken::Values);
    // This sets m_decimals, which showDecimals applies next; in the other order the former
    // decimals would be used.
    noteTime();
    showDecimals();
    return m_presets.renew(firstRow);
}

void SettingsOfNow::noteTime() {
    m_decimals = decimalsOfOptions();
    m_sinceTaken.start();
    m_workingDate = session().WorkingDate;
}
