// Reads the command line, builds the program and runs the message loop.
#include "admin/update/Installing.h"
#include "app/Program.h"
#include "session/Markers.h"
#include "sheets/SheetReader.h"

#include "Version.h"

#include <QCommandLineParser>

#include <memory>

// The program object lives on this stack frame, so it is destroyed before main goes on, once the
// message loop has ended. start() waits behind a zero timer and so runs inside the loop: a quit
// asked for before exec() would have no effect.
static int runProgram(const QStringList& command) {
    Program program(command);
    QTimer::singleShot(0, qApp, [&program] { program.start(); });
    return QApplication::exec();
}

// Asked over a line without a display, too.
static bool onlyAsks(int argc, char** argv) {
    constexpr std::string_view questions[] = {"-h", "--help", "-v", "--version"};
    // Only a question that stands alone counts. "--data folder --help" makes four arguments with
    // the program's name and takes the full Application.
    return argc == 2 && std::ranges::find(questions, argv[1]) != std::end(questions);
}

int main(int argc, char** argv) {
    // Comes before any application object exists; a result ends the process here.
    if (const auto result = runAsSheetReader(argc, argv)) return *result;
    const std::unique_ptr<QCoreApplication> application = onlyAsks(argc, argv)
                                                              ? std::make_unique<QCoreApplication>(argc, argv)
                                                              : std::make_unique<Application>(argc, argv);
    QCoreApplication::setApplicationName(QStringLiteral("Corvanta Accounting"));
    QCoreApplication::setApplicationVersion(QLatin1String(versionNumber));

    QCommandLineParser arguments;
    const QCommandLineOption data(QStringLiteral("data"), QStringLiteral("folder of databases and settings"),
                                  QStringLiteral("folder"));
    arguments.addOption(data);
    arguments.addHelpOption();
    arguments.addVersionOption();
    arguments.addPositionalArgument(QStringLiteral("action"),
                                    QStringLiteral("runs this instead of asking for a company"),
                                    QStringLiteral("[action [p1 [p2 [p3]]]]"));
    arguments.process(*application);
    // Without --data the present root is set again. It has to be settled before runProgram builds
    // the program.
    setDataRoot(arguments.isSet(data) ? arguments.value(data) : dataRoot());

    const int result = runProgram(arguments.positionalArguments());
    // application is still alive here, which applicationFilePath needs.
    if (isToStartAgain()) startAgain(QApplication::applicationFilePath());  // after an update, with the books closed
    return result;
}
