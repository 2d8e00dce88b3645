// Asks for one value. Commands call askValue() of session/Prompts.h, which tests can answer without this window.
#pragma once

#include "dialogs/DialogFrame.h"
#include "session/Prompts.h"

class QLineEdit;

class TFrmInputField : public DialogFrame {
public:
    explicit TFrmInputField(QWidget* parent = nullptr);

    QString ShowForm(const ValueQuestion& question);  // "" when cancelled

private:
    void pick();

    ValueQuestion m_question;
    QLabel* m_label;
    QLineEdit* m_value;
    QPushButton* m_pick;
};
