// From the command to the ready main window: databases, language, log-in, working day, company. Each question can end
// the program; nothing is prepared that the first dialog doesn't need.
#pragma once

#include "forms/FormRegistry.h"
#include "sqlserver/Server.h"

#include <QStringList>

#include <memory>

class BackupPrompts;
class MainWindow;
class TDmHesab;
class TDmLocal;

class ProgramStart {
public:
    explicit ProgramStart(const QStringList& commands);  // up to four: an action with its parameters
    ~ProgramStart();

    bool prepareServer();  // false: said why
    bool logInUser();      // with the first start's questions, language and log-in
    bool askWorkingDate();
    void openMainWindow();
    void run();  // all steps of the start; closes the program when a question is left without an answer

    FormRegistry& forms() { return m_forms; }
    MainWindow* window() const { return m_window.get(); }

private:
    bool logInUnattended();
    std::unique_ptr<sqlserver::Server> networkServer(sqlserver::NetworkAddress address);

    QStringList m_commands;
    bool m_unattended = false, m_serverIsUnchecked = false;
    std::unique_ptr<sqlserver::Server> m_server;
    std::unique_ptr<TDmLocal> m_local;
    std::unique_ptr<TDmHesab> m_books;
    std::unique_ptr<BackupPrompts> m_backupPrompts;
    FormRegistry m_forms;
    std::unique_ptr<MainWindow> m_window;
};
