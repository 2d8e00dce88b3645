/*
 * Filters the key presses of a message's widgets, so that typing which runs on into the message
 * doesn't answer it. Keys pressed too early are swallowed. A letter or space on a button is held
 * back in m_letter: it becomes the answer if silence or a command follows, and is forgotten if
 * more text does. Enter answers at once, unless it seems to belong to the typing.
 */
#include "dialogs/keyboard/TypingGuard.h"

#include "dialogs/MessageWindow.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "dialogs/keyboard/KeySilence.h"
#include "dialogs/keyboard/LastPress.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/fields/PressedAt.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <QScopedValueRollback>

#include <algorithm>

namespace {

// Guard of a message's buttons. It goes by the times at which keys were pressed, since on a busy machine they arrive
// late and all at once.
class TypingGuard : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::Show) {
            m_isPainted = false;
            m_isAmidTyping = isAmidTyping();
        }
        const bool isActivated = event->type() == QEvent::FocusIn &&
                                 static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason;
        // The time for reading starts at the first paint after Show, and again whenever the window
        // is activated, since only then can the user see the message.
        if (isActivated || (event->type() == QEvent::Paint && !std::exchange(m_isPainted, true))) {
            m_shown = millisecondsNow();
            m_unseenUntil = m_shown + MessageWindow::quickestAnswerMs;
            forgetLetter();
            m_isBehindText = false;
        }
        // takeLetter() sends the held letter through this filter again, which must now let it
        // pass.
        if (m_isLetterAlone) return false;
        return event->type() == QEvent::KeyPress &&
               keeps(*static_cast<QKeyEvent*>(event), qobject_cast<QPushButton*>(receiver));
    }

private:
    bool keeps(const QKeyEvent& key, QPushButton* button) {
        if (button && isHeldDown(key)) return true;
        const qint64 pressed = pressedAt(key);
        const bool isEnter = isEnterKey(key.key()), isText = typesText(key);
        if (key.spontaneous() && (pressed < m_unseenUntil || (button && !m_isPainted))) {
            // Each early key prolongs the wait, so steady typing never gets through. If
            // quickestAnswerMs were 300, a message painted at 1000 would swallow a key pressed at
            // 1200, and then those pressed before 1500.
            m_unseenUntil = std::max(m_unseenUntil, pressed + MessageWindow::quickestAnswerMs);
            m_isBehindText = isText;
            m_isAmidTyping = m_isAmidTyping || isText;
            if (isText || isEnter) m_shown = std::max(m_shown, pressed);
            TypedAhead::tellGone();
            return true;
        }
        if (isModifierKey(key)) return false;
        if (isNoTyping(key)) return isForNextWindow(key, pressed);

        // Someone who fills in cells ends each with Enter, so an Enter soon after the message
        // appeared still belongs to the typing.
        const bool goesOn = pressed - m_typed < MessageWindow::typingPauseMs,
                   passesCells = m_isAmidTyping && isEnter && key.spontaneous() &&
                                 pressed - m_shown < MessageWindow::typingPauseMs;
        // After swallowed text even a late Enter is held back, with a beep. That clears
        // m_isBehindText, so another Enter after a pause can answer.
        if (!isText && !goesOn && !passesCells && !m_isBehindText) return tookAsCommand(), false;
        // No word goes on with a figure: in "Y, 103002" the letter was an answer.
        if (m_letter && m_letter->text().front().isLetter() && isText && key.text().front().isDigit())
            return isForNextWindow(key, pressed);
        forgetLetter();
        if (!button && key.key() == Qt::Key_Space && !goesOn) return false;
        // Only the first character after a pause may be an answer. A second one soon after it
        // finds goesOn true: the first is already forgotten, and neither reaches the button.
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
    // True: the key is for the next window. In "Y, Ctrl+N" no word is typed, so the letter was an answer, and the
    // command goes to the window that the answer leads to.
    bool isForNextWindow(const QKeyEvent& key, qint64 pressed) {
        // The letter goes first, since its answer may close the window. If the button is then
        // hidden, the key waits in TypedAhead for the next window.
        if (m_letter) takeLetter();
        if (m_button && !m_button->isVisible()) return TypedAhead::keys().keep(key), true;
        // Text that follows such a command within the typing pause counts as typing, and doesn't
        // answer here.
        if (key.key() != Qt::Key_Escape && !isOfThisWindow(key)) m_typed = pressed;  // the user looks at another window
        return false;
    }
    bool isOfThisWindow(const QKeyEvent& key) const {
        // Goes by the Latin key, so that a button's shortcut is also found while the keyboard
        // writes Persian.
        const QKeySequence pressed(QKeyCombination(heldKeys(key), Qt::Key(latinKey(key))));
        return std::ranges::any_of(parent()->findChildren<QPushButton*>(), [&](const QPushButton* button) {
            return QKeySequence(keyNameOf(button)) == pressed;
        });
    }
    // Needs a held letter. The timer is stopped first, or it could call this again when m_letter
    // is empty.
    void takeLetter() {
        m_alone.stop();
        const std::unique_ptr<QKeyEvent> letter = std::move(m_letter);
        tookAsCommand();
        // A button reacts to Space only on its release, and just the press was kept, so it is
        // clicked directly.
        if (letter->key() == Qt::Key_Space) return m_button->click();
        const QScopedValueRollback isAlone(m_isLetterAlone, true);
        QApplication::sendEvent(m_button, letter.get());
    }
    void forgetLetter() {
        m_alone.stop();
        m_letter.reset();
    }

    // Far enough back that the first key continues no typing, yet small enough that the
    // subtractions can't overflow, as they could with the lowest qint64.
    static constexpr qint64 longAgo = -1'000'000;
    qint64 m_unseenUntil = longAgo, m_shown = longAgo, m_typed = longAgo;
    KeySilence m_alone{[this] { takeLetter(); }};
    std::unique_ptr<QKeyEvent> m_letter;
    QPushButton* m_button = nullptr;
    bool m_isPainted = false, m_isAmidTyping = true, m_isBehindText = false, m_isLetterAlone = false;
};

}  // namespace

// The list mustn't be empty, and its widgets belong in one window: that window owns the guard, and
// its buttons are searched for shortcuts.
void guardFromTyping(const QList<QWidget*>& whatTakesKeys) {
    auto* guard = new TypingGuard(whatTakesKeys[0]->window());
    for (QWidget* widget : whatTakesKeys) widget->installEventFilter(guard);
}
