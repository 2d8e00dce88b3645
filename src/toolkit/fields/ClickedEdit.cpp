#include "toolkit/fields/ClickedEdit.h"

#include "toolkit/fields/Keys.h"
#include "toolkit/table/TypedKeys.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QMouseEvent>

// A text that is dragged here from another program would land in the middle of a date or code, past all checks.
ClickedEdit::ClickedEdit(QWidget* parent) : QLineEdit(parent) {
    setAcceptDrops(false);
}

// Behind a letter that was taken back the keys go on; behind a caret that was moved they aren't what stands there.
void ClickedEdit::noteCorrection(int key) const {
    const bool takesBack = key == Qt::Key_Backspace && !hasSelectedText() && cursorPosition() == text().size();
    takesBack ? typedKeys().text.chop(1) : typedKeys().text.clear();
}

bool ClickedEdit::isWheel(const QMouseEvent& event) const {
    return event.button() == Qt::MiddleButton && holdsFigure();
}

void ClickedEdit::mousePressEvent(QMouseEvent* event) {
    m_pressedAt = event->globalPosition();
    m_isDouble = false;
    QLineEdit::mousePressEvent(event);
}

void ClickedEdit::mouseDoubleClickEvent(QMouseEvent* event) {
    if (isWheel(*event)) return;
    m_pressedAt = event->globalPosition();
    m_isDouble = event->button() == Qt::LeftButton;
    QLineEdit::mouseDoubleClickEvent(event);
}

// Selects the whole text when the button is released: selected earlier, a hand that moves by a pixel would select a
// part again. Whoever really drags the mouse wants just that part.
void ClickedEdit::mouseReleaseEvent(QMouseEvent* event) {
    if (isWheel(*event)) return;
    const bool isDrag = (event->globalPosition() - m_pressedAt).manhattanLength() >= QApplication::startDragDistance();
    const bool isDouble = std::exchange(m_isDouble, false), isFirst = std::exchange(m_isUnclicked, false);
    if (isDouble && !isDrag && holdsFigure()) selectAll();
    QLineEdit::mouseReleaseEvent(event);  // gives to the middle button what is marked by now
    if (isFirst && !isDrag && event->button() != Qt::MiddleButton) selectAll();  // the middle button has just pasted
}

void ClickedEdit::inputMethodEvent(QInputMethodEvent* event) {
    QInputMethodEvent unfinished(event->preeditString(), event->attributes());
    QLineEdit::inputMethodEvent(&unfinished);  // shown in its place, and taken away when the letters are finished
    pressLetters(*this, event->commitString());
}
