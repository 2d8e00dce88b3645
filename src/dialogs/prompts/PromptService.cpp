/*
 * Runs the input, note and error windows as local objects that live for one call. While an error
 * window is shown, m_error points to it and further errors go there.
 */
#include "dialogs/prompts/PromptService.h"

#include "dialogs/WaitNotices.h"
#include "dialogs/prompts/ErrorWindow.h"
#include "dialogs/prompts/InputField.h"
#include "dialogs/prompts/Note.h"

#include <QScopedValueRollback>

QString PromptService::askValue(const ValueQuestion& question) {
    return TFrmInputField().ShowForm(question);
}

std::optional<QString> PromptService::askNote(const QString& title, const QString& text) {
    return TFrmNote().ShowForm(title, text);
}

void PromptService::showError(const QString& text) {
    if (m_error) return m_error->add(text);
    closeWaitBoxes();
    TFrmError window;
    // The window that failed may be freed while the user reads the message.
    window.setParent(nullptr, window.windowFlags());
    // Declared after window and so undone before it is destroyed: m_error is null again by then,
    // even when an exception leaves.
    const QScopedValueRollback<TFrmError*> onShow(m_error, &window);
    window.ShowForm(text);
}
