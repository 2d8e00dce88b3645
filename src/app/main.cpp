// Builds the program's objects, connects the interfaces between folders, and runs the message loop.
#include "session/Markers.h"
#include "session/Services.h"
#include "shell/AlertCard.h"
#include "shell/MainWindow.h"
#include "shell/MessageWindow.h"
#include "shell/Opening.h"
#include "shell/WaitWindow.h"
#include "sqlserver/Error.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QCommandLineParser>

namespace {

void showError(const std::exception& error) {
    const auto* database = dynamic_cast<const sqlserver::Error*>(&error);
    ShowDialogBox({}, database ? database->message() : QString::fromUtf8(error.what()), BoxIcon::Error,
                  BoxButtons::One);
}

// Errors that no window handled are shown here, in one place, and the program goes on.
class Program : public QApplication {
public:
    using QApplication::QApplication;

    bool notify(QObject* receiver, QEvent* event) override {
        try {
            return QApplication::notify(receiver, event);
        } catch (const std::exception& error) {
            showError(error);
        }
        return false;
    }
};

// An error before there is a main window ends the program: nothing would be left on the screen.
void open(Opening& opening) {
    try {
        opening.run();
    } catch (const std::exception& error) {
        showError(error);
        if (!opening.window()) QApplication::quit();
    }
}

}  // namespace

int main(int argc, char** argv) {
    Program program(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Corvanta Accounting"));
    QApplication::setQuitOnLastWindowClosed(false);  // the dialogs before the main window come and go

    QCommandLineParser arguments;
    const QCommandLineOption data(QStringLiteral("data"), QStringLiteral("folder of databases and settings"),
                                  QStringLiteral("folder"));
    arguments.addOption(data);
    arguments.addHelpOption();
    arguments.addPositionalArgument(QStringLiteral("action"),
                                    QStringLiteral("runs this instead of asking for a company"),
                                    QStringLiteral("[action [p1 [p2 [p3]]]]"));
    arguments.process(program);
    if (arguments.isSet(data)) setDataRoot(arguments.value(data));

    installLook();
    MessageBoxService messages;
    WaitWindow waiting;
    services().messages = &messages;
    services().waiting = &waiting;

    Opening opening(arguments.positionalArguments());
    QTimer::singleShot(0, &program, [&opening] { open(opening); });
    return QApplication::exec();
}
