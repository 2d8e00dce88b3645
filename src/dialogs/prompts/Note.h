// A text of several lines. Enter begins a new line, so Ctrl+Enter confirms.
#pragma once

#include "dialogs/DialogFrame.h"
#include "dialogs/keyboard/TypedTexts.h"

#include <optional>

class QTextEdit;

class TFrmNote : public DialogFrame {
public:
    explicit TFrmNote(QWidget* parent = nullptr, bool readOnly = false);

    std::optional<QString> ShowForm(const QString& title, const QString& text);  // nothing when cancelled

    void setMostLetters(int count) { m_most = count; }  // a longer text is refused, not cut; 0: any length
    void accept() override;
    void reject() override;

    QTextEdit* const MemNote;

private:
    int m_most = 0;
    TypedTexts m_typed;
};
