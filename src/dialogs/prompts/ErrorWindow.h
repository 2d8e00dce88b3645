// What went wrong and when, as text that can be copied for whoever is asked for help.
#pragma once

#include "dialogs/DialogFrame.h"

class QTextEdit;

class TFrmError : public DialogFrame {
public:
    explicit TFrmError(QWidget* parent = nullptr);

    void ShowForm(const QString& message);
    void add(const QString& message);  // puts a new message below the others; a repeated one isn't added
    QString text() const;

private:
    QTextEdit* m_text;
    QStringList m_messages;
};

// A question, message or error: no key that was typed before anybody could read it may close it.
bool tellsUser(const QObject* window);
