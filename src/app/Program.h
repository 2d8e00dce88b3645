// The whole program as one object: it builds the folders' objects and connects the interfaces between them, for main(),
// cases, journeys and benchmarks alike.
#pragma once

#include "dialogs/MessageWindow.h"
#include "dialogs/OpeningKeys.h"
#include "dialogs/WaitWindow.h"
#include "dialogs/prompts/PromptService.h"
#include "shell/start/ProgramStart.h"

#include <QApplication>

// Errors that no window handled are shown here, in one place, and the program goes on.
class Application : public QApplication {
public:
    Application(int& argc, char** argv);
    bool notify(QObject* receiver, QEvent* event) override;
};

class Program {
public:
    explicit Program(const QStringList& commands = {});  // up to four: an action with its parameters
    ~Program();

    void start();  // the questions of the start, then the main window
    ProgramStart& opening() { return m_opening; }

private:
    MessageBoxService m_messages;
    WaitWindow m_waiting;
    PromptService m_prompts;
    OpeningKeys m_typedAhead;
    ProgramStart m_opening;
};
