// The one box for every question and message: title, text, icon, one to three buttons that also have letter keys.
#pragma once

#include "session/Services.h"

#include <QDialog>

class QLabel;
class QPushButton;

class MessageWindow : public QDialog {
public:
    explicit MessageWindow(QWidget* parent = nullptr);

    int ask(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton);

    static inline int quickestAnswerMs = 200;  // nobody sees a box and answers sooner
    static inline int typingPauseMs = 500;     // whoever types on pauses no longer between two keys

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut(BoxButtons buttons);
    void answer(int result);

    BoxIcon m_icon = BoxIcon::Information;
    BoxButtons m_buttons = BoxButtons::One;
    QLabel* m_title;
    QLabel* m_notes;
    QPushButton* m_yes;
    QPushButton* m_no;
    QPushButton* m_cancel;
    int m_answer = 0;
};

// The service that the rest of the program asks. One window at a time; a question inside a question gets its own.
class MessageBoxService : public MessageBoxes {
public:
    int show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton) override;
};
