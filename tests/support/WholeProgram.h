// The whole program on fresh starter data, the owner logged in and the company open: for cases, journeys and
// benchmarks. Needs an Application; all its windows and dialogs are the real ones.
#pragma once

#include "app/Program.h"
#include "catalog/FormInfo.h"
#include "catalog/Languages.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "shell/start/Login.h"
#include "shell/start/ServerHost.h"
#include "support/network/NetworkOffice.h"

#include <QTemporaryDir>

class WholeProgram {
public:
    static constexpr int owner = 101;

    // The databases are there, no window is. An empty folder: a fresh one that goes afterwards.
    explicit WholeProgram(const QString& folder = {}) : m_messagesBefore(qInstallMessageHandler(noteMessage)) {
        resetProgramState();
        GlobalVariables().Clear();
        unknownCommands().clear();
        setDataRoot(folder.isEmpty() ? freshFolder() : folder);
        // The program tells its user that it lacks them, and here nobody would answer.
        if (QDir(starterFolder()).entryList({QStringLiteral("VOK_*")}).isEmpty())
            throw std::runtime_error("no starter databases in ../data, seen from the folder of this program");
        if (!m_program.opening().prepareServer()) throw std::runtime_error("the databases don't open");
        if (!useStoredLanguage()) useLanguage(programLanguages().first());
    }
    ~WholeProgram() { qInstallMessageHandler(m_messagesBefore); }

    void openCompany(int user = owner, const QString& workingDate = QStringLiteral("1405/01/31")) {
        if (!logIn(user)) throw std::runtime_error("there is no such user");
        Session& now = session();
        now.WorkingDate = now.StartWorkingDate = now.TodayPersianDate = workingDate;
        m_program.opening().openMainWindow();
    }

    ProgramStart& opening() { return m_program.opening(); }

    static QStringList& unknownCommands() {  // lines of the developer's log: a test fails on any
        static QStringList lines;
        return lines;
    }

private:
    // With SUITE_THROUGH_NETWORK=1 every statement goes through the driver for a server in the network.
    QString freshFolder() {
        if (!qEnvironmentVariableIntValue("SUITE_THROUGH_NETWORK")) return m_fresh.path();
        return m_network.emplace().newInstallation();
    }

    static void noteMessage(QtMsgType, const QMessageLogContext& context, const QString& text) {
        if (qstrcmp(context.category, "suite.commands") == 0)
            unknownCommands() << text;
        else if (!text.startsWith(u"This plugin does not support"))
            std::fprintf(stderr, "%s\n", qUtf8Printable(text));
    }

    QtMessageHandler m_messagesBefore;
    QTemporaryDir m_fresh;
    std::optional<NetworkOffice> m_network;
    Program m_program;
};
