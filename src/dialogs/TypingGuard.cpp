/*
 * Keeps key presses from a window's widgets while the user can't have read it yet, and while he is
 * still typing a word. One event filter serves all the widgets handed over, so a letter at one and
 * the Enter at another count as one stretch of typing. A paint or an activation starts the clock,
 * then each key press is judged by when it was pressed. A letter on a button is kept until a
 * silence has passed, and then handed to that button.
 */
#include "dialogs/TypingGuard.h"

#include "dialogs/KeySilence.h"
#include "dialogs/MessageWindow.h"
#include "dialogs/PressedAt.h"
#include "dialogs/TypedAhead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <QScopedValueRollback>

namespace {

// Counts from key to key as they were pressed: on a busy machine they come late, and all at once.
class TypingGuard : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::Show) m_isPainted = false;
        const bool isActivated = event->type() == QEvent::FocusIn &&
                                 static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason;
        // Show just arms the test: time counts from the first paint after it, or from a return to
        // the window, and either drops a letter that still waits.
        if (isActivated || (event->type() == QEvent::Paint && !std::exchange(m_isPainted, true))) {
            m_shown = millisecondsNow();
            m_unseenUntil = m_shown + MessageWindow::quickestAnswerMs;
            m_alone.stop();
            m_isBehindText = false;
        }
        if (event->type() != QEvent::KeyPress || m_isLetterAlone) return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        const qint64 pressed = pressedAt(key);
        const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        const bool isText = !isEnter && !key.text().isEmpty() && key.text()[0].isPrint();
        if (key.spontaneous() && pressed < m_unseenUntil) {
            // A key pressed too early moves the limit on: pressed at 4990 before a limit of 5000,
            // it asks for 4990 + quickestAnswerMs, and the later of the two holds. Escape is held
            // back here too, but passes afterwards.
            m_unseenUntil = std::max(m_unseenUntil, pressed + MessageWindow::quickestAnswerMs);
            m_isBehindText = isText;
            if (isText || isEnter) m_shown = std::max(m_shown, pressed);
            TypedAhead::tellGone();
            return true;
        }
        if (key.key() == Qt::Key_Escape || !(isText || isEnter || isStep(key.key()))) return false;

        const bool goesOn = pressed - m_typed < MessageWindow::typingPauseMs,
                   passesCells = isEnter && key.spontaneous() && pressed - m_shown < MessageWindow::typingPauseMs;
        // m_isBehindText knows no time: the first Enter or Tab behind a word is taken even after a
        // long pause, and clears it.
        if (!isText && !goesOn && !passesCells && !m_isBehindText) return false;
        m_alone.stop();
        auto* button = qobject_cast<QPushButton*>(receiver);
        // A Space by itself is a command in a table, so it passes there.
        if (!button && key.key() == Qt::Key_Space && !goesOn) return false;
        if (button && isText && !goesOn) {
            m_letter.reset(key.clone());
            m_button = button;
            m_alone.start(MessageWindow::typingPauseMs);
        }
        if (isEnter) QApplication::beep();
        m_isBehindText = isText;
        m_typed = pressed;
        return true;
    }

private:
    static bool isStep(int key) {
        return key == Qt::Key_Tab || key == Qt::Key_Backtab || (key >= Qt::Key_Left && key <= Qt::Key_Down);
    }
    void takeLetter() {
        // A push button clicks when Space is released, so sending the press alone would just hold
        // it down.
        if (m_letter->key() == Qt::Key_Space) return m_button->click();
        // Lets the letter through this same filter, which would otherwise keep it again.
        const QScopedValueRollback isAlone(m_isLetterAlone, true);
        QApplication::sendEvent(m_button, m_letter.get());
    }

    // Not the smallest qint64, since subtracting that from a time would overflow.
    static constexpr qint64 longAgo = -1'000'000;
    qint64 m_unseenUntil = longAgo, m_shown = longAgo, m_typed = longAgo;
    KeySilence m_alone{[this] { takeLetter(); }};
    std::unique_ptr<QKeyEvent> m_letter;
    QPushButton* m_button = nullptr;
    bool m_isPainted = false, m_isBehindText = false, m_isLetterAlone = false;
};

}  // namespace

void guardFromTyping(const QList<QWidget*>& whatTakesKeys) {
    // The list must hold at least one widget; the window owns the guard.
    auto* guard = new TypingGuard(whatTakesKeys[0]->window());
    for (QWidget* widget : whatTakesKeys) widget->installEventFilter(guard);
}
