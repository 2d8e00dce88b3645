#include "app/Program.h"

#include "comm/web/RemoteSql.h"
#include "dialogs/details/CellDetails.h"
#include "dialogs/keyboard/LastPress.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "pickers/columns/SelectItem.h"
#include "session/Heap.h"
#include "session/Services.h"
#include "toolkit/fields/LatinShortcuts.h"
#include "toolkit/look/Theme.h"

#include <QIcon>

Application::Application(int& argc, char** argv) : QApplication(argc, argv) {
    setApplicationName(QStringLiteral("Corvanta Accounting"));
    setQuitOnLastWindowClosed(false);  // the dialogs before the main window come and go
    installLook();
    findShortcutsWithoutLatinLayout();
    setDesktopFileName(QStringLiteral("business-suite"));
    setWindowIcon(QIcon(QStringLiteral(":/look/program.svg")));
}

bool Application::notify(QObject* receiver, QEvent* event) {
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception& error) {
        showError(error);
    }
    return false;
}

Program::Program(const QStringList& commands) : m_opening(commands) {
    tuneHeapForLongLists();
    services().messages = &m_messages;
    services().waiting = &m_waiting;
    services().chooseColumns = [](TFormInfo&, GridTable& grid) { return TFrmSelectItem::ShowFormExecl(grid); };
    services().prompts = &m_prompts;
    services().alerts = silentServices().alerts;  // no alerts before the main window can show them
    services().sendToMirror = [](const QString& statement) { GetVelmoraWebService().RunSqlExec(statement); };
    installDetailEditors();
    keepKeysForOpeningWindows();
    watchPresses();
}

Program::~Program() {
    services() = silentServices();
}

// An error before there is a main window ends the program: nothing would be left on the screen.
void Program::start() {
    try {
        m_opening.run();
    } catch (const std::exception& error) {
        showError(error);
        if (!m_opening.window()) QApplication::quit();
    }
}
