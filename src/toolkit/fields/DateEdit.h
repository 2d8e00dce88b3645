// The date field of fixed dialogs: always a whole Solar Hijri date "yyyy/mm/dd", today's to begin with. Digits replace
// digits, Up and Down step the part under the caret; "1405/1/6" and "1/6" are read as they stand, and so are digits
// that replace the whole date.
#pragma once

#include "toolkit/fields/ClickedEdit.h"

class RURDateEdit : public ClickedEdit {
    Q_OBJECT

public:
    explicit RURDateEdit(QWidget* parent = nullptr);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool holdsFigure() const override { return true; }
    void contextMenuEvent(QContextMenuEvent*) override {}

private:
    void take(const QString& newText, int caret, int selected);
    void readTyped();
    void typeRun();

    QString m_typed, m_before;  // digits and slashes in a row, and the date that they change
    int m_caretBefore = 0;
    bool m_isAnew = false;  // the date was selected whole, so the digits are a date of their own
};

// The rules alone: text and caret in, text and caret out. A month from 7 on takes day 30 in every year.
struct DateEditState {
    QString text;
    int caret = 0;
    int selected = 0;
};
DateEditState typeIntoDate(DateEditState state, QChar digit);
QString stepDate(const QString& text, int caret, bool up);
