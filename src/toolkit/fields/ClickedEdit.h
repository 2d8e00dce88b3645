// What clicks mark in the editors of fields, cells and dialogs. The first one takes all that stands there, as Tab does,
// and the next one sets the caret. A double click takes a word, but all of a figure or date: "12" is no part of 12,000.
#pragma once

#include <QLineEdit>

class ClickedEdit : public QLineEdit {
protected:
    explicit ClickedEdit(QWidget* parent);

    virtual bool holdsFigure() const = 0;  // a date or time is a figure, too
    bool isAllMarked() const { return hasSelectedText() && selectedText() == text(); }
    void noteCorrection(int key) const;            // the user corrects what he or a scanner has typed
    bool isWheel(const QMouseEvent& event) const;  // pressed while scrolling: no figure is meant, and none pasted

    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;

    bool m_isUnclicked = true;  // no click and no typing since the cursor came

private:
    QPointF m_pressedAt;
    bool m_isDouble = false;
};
