#include "dialogs/TypingGuard.h"

#include "dialogs/MessageWindow.h"
#include "dialogs/TypedAhead.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTimer>

namespace {

class TypingGuard : public QObject {
public:
    explicit TypingGuard(QObject* parent) : QObject(parent) {
        m_alone.setSingleShot(true);
        m_alone.callOnTimeout([this] { takeLetter(); });
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::FocusIn &&
            static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason) {
            m_sinceUnseen.start();
            m_sinceShown.start();
            m_alone.stop();
            m_isBehindText = false;
        }
        if (event->type() != QEvent::KeyPress || m_isLetterAlone) return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        const bool isText = !isEnter && !key.text().isEmpty() && key.text()[0].isPrint();
        if (isUnseen(key)) {
            m_isBehindText = isText;
            if (isText || isEnter) m_sinceShown.start();
            return true;
        }
        if (key.key() == Qt::Key_Escape || !(isText || isEnter || isStep(key.key()))) return false;

        const auto isRecent = [](const QElapsedTimer& since) {
            return since.isValid() && since.elapsed() < MessageWindow::typingPauseMs;
        };
        const bool goesOn = isRecent(m_sinceTyped),
                   passesCells = isEnter && key.spontaneous() && isRecent(m_sinceShown);
        if (!isText && !goesOn && !passesCells && !m_isBehindText) return false;
        m_alone.stop();
        auto* button = qobject_cast<QPushButton*>(receiver);
        if (!button && key.key() == Qt::Key_Space && !goesOn) return false;
        if (button && isText && !goesOn) {
            m_letter.reset(key.clone());
            m_button = button;
            m_alone.start(MessageWindow::typingPauseMs);
        }
        if (isEnter) QApplication::beep();
        m_isBehindText = isText;
        m_sinceTyped.start();
        return true;
    }

private:
    static bool isStep(int key) {
        return key == Qt::Key_Tab || key == Qt::Key_Backtab || (key >= Qt::Key_Left && key <= Qt::Key_Down);
    }
    void takeLetter() {
        if (m_letter->key() == Qt::Key_Space) return m_button->click();
        const QScopedValueRollback isAlone(m_isLetterAlone, true);
        QApplication::sendEvent(m_button, m_letter.get());
    }
    bool isUnseen(const QKeyEvent& key) {
        if (!key.spontaneous() || !m_sinceUnseen.isValid()) return false;
        if (m_sinceUnseen.elapsed() >= MessageWindow::quickestAnswerMs) return m_sinceUnseen.invalidate(), false;
        m_sinceUnseen.start();
        TypedAhead::tellGone();
        return true;
    }

    QElapsedTimer m_sinceUnseen, m_sinceShown, m_sinceTyped;
    QTimer m_alone;
    std::unique_ptr<QKeyEvent> m_letter;
    QPushButton* m_button = nullptr;
    bool m_isBehindText = false, m_isLetterAlone = false;
};

}  // namespace

void guardFromTyping(const QList<QWidget*>& whatTakesKeys) {
    auto* guard = new TypingGuard(whatTakesKeys[0]->window());
    for (QWidget* widget : whatTakesKeys) widget->installEventFilter(guard);
}
