// Asking the user for a value or a note, and telling him of an error, from any folder. The windows are in
// dialogs/prompts/; tests answer from a list (tests/support/FakeServices.h).
#pragma once

#include <QString>

#include <exception>
#include <optional>

struct ValueQuestion {
    QString title = {}, label = {}, preset = {};
    QString picker = {}, pickerOption1 = {},
            pickerOption2 = {};  // a definition behind "...", whose answer is the value
    QString caption = {};        // of the window; the title when empty
    bool secret = false;
};

class Prompts {
public:
    virtual ~Prompts() = default;
    virtual QString askValue(const ValueQuestion& question) = 0;
    virtual std::optional<QString> askNote(const QString& title, const QString& text) = 0;
    virtual void showError(const QString& text) = 0;
};
Prompts& silentPrompts();  // cancels every question and writes errors to the log

// The typed text, "" when cancelled.
QString askValue(const QString& title, const QString& label, const QString& preset = {});
QString askValue(const ValueQuestion& question);
// A text of several lines, nothing when cancelled.
std::optional<QString> askNote(const QString& title, const QString& text = {});

QString reasonOf(const std::exception& error);  // a line for the exception and for each one nested in it
bool lacksRoom(const std::exception& error);    // the disk is full
void showError(const QString& text);
// Call it in the catch block. An exception that is thrown on and caught again further out is shown the first time only.
void showError(const std::exception& error, const QString& where = {});
