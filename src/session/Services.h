// What lower folders ask of the windows above them: messages, waiting, alerts, opening a definition, picking a code.
// The program installs the real ones at its start; tests install fakes (tests/support/FakeServices.h).
#pragma once

#include "session/Prompts.h"
#include "session/Texts.h"
#include "session/Windows.h"

#include <QString>

enum class BoxIcon { Warning, Error, Information, Question };
enum class BoxButtons { One = 1, YesNo = 3, YesNoCancel = 11 };
enum BoxAnswer { AnswerCancel = 2, AnswerYes = 6, AnswerNo = 7 };

class MessageBoxes {
public:
    virtual ~MessageBoxes() = default;
    // defaultButton: 1 No, 3 Cancel, else Yes. An empty title takes the stock title of the icon.
    virtual int show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons,
                     int defaultButton) = 0;
};

class WaitBoxes {
public:
    virtual ~WaitBoxes() = default;
    virtual void open(int maximum) = 0;
    virtual void step(int value, const QString& caption) = 0;  // closes itself when value equals the maximum
    virtual void close() = 0;
    // The second gauge, for the rows within a step. It neither opens nor closes the box.
    virtual void startRows(int /*count*/) {}
    virtual void stepRows(int /*row*/) {}
};

class Alerts {
public:
    virtual ~Alerts() = default;
    virtual void show(const QString& text, const QString& header, bool error) = 0;  // returns at once
};

class Definitions {
public:
    virtual ~Definitions() = default;
    virtual QString open(const QString& name, const QString& option1, const QString& option2) = 0;
    virtual QString open(int objectId, const QString& option1, const QString& option2) = 0;
    // The main window's own commands, then the function library.
    virtual QString run(const QString& action, const QString& p1, const QString& p2, const QString& p3) = 0;
};

struct Services {  // never null: ones that do nothing stand here until the program sets its own
    MessageBoxes* messages;
    WaitBoxes* waiting;
    Alerts* alerts;
    Definitions* definitions;
    Prompts* prompts = &silentPrompts();
    Vouchers* vouchers = &noVouchers();
    Documents* documents = &noDocuments();
};
Services& services();
Services silentServices();  // the ones that do nothing

// The everyday calls.
int ShowDialogBox(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton = 0);
void ShowInfoBox(const QString& text);
int ShowConfirmBox(int kind);  // 1 delete question, 3 notice, else save question
void ShowWaitBox(int maximum);
void StepWaitBox(int value);
void StepWaitBoxText(int value, const QString& caption);
void CloseWaitBox();
void ShowAlert(const QString& text, const QString& header = {});
void ShowAlertErr(const QString& text, const QString& header = {});
QString ShowObject(const QString& name, const QString& option1 = {}, const QString& option2 = {});
QString ShowObject(int objectId, const QString& option1 = {}, const QString& option2 = {});

// Closes the wait box on every way out of a scope.
class WaitBoxGuard {
public:
    explicit WaitBoxGuard(int maximum) { ShowWaitBox(maximum); }
    ~WaitBoxGuard() { CloseWaitBox(); }
    WaitBoxGuard(const WaitBoxGuard&) = delete;
    WaitBoxGuard& operator=(const WaitBoxGuard&) = delete;
};
