// The windows behind session/Prompts.h. There is one error window at a time: an error that comes while it is open
// (from a timer, from painting) is added to it, so a fault that repeats can't bury the program in windows.
#pragma once

#include "session/Prompts.h"

class TFrmError;

class PromptService : public Prompts {
public:
    QString askValue(const ValueQuestion& question) override;
    std::optional<QString> askNote(const QString& title, const QString& text) override;
    void showError(const QString& text) override;

private:
    TFrmError* m_error = nullptr;
};
