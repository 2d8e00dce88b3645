// A text of several lines. Enter begins a new line, so Ctrl+Enter confirms.
#pragma once

#include "dialogs/DialogFrame.h"

#include <optional>

class QTextEdit;

QTextEdit* makeMemo(QWidget* parent);  // plain text, begins at the reading side, Tab leaves it

class TFrmNote : public DialogFrame {
public:
    explicit TFrmNote(QWidget* parent = nullptr);

    std::optional<QString> ShowForm(const QString& title, const QString& text);  // nothing when cancelled

    QTextEdit* const MemNote;
};
