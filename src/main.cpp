// Reads the command line, builds the program and runs the message loop.
#include "admin/update/Installing.h"
#include "app/Program.h"
#include "session/Markers.h"
#include "sheets/SheetReader.h"

#include "Version.h"

#include <QCommandLineParser>

#include <cstdio>

static int runProgram(const QStringList& command) {
    Program program(command);
    QTimer::singleShot(0, qApp, [&program] { program.start(); });
    return QApplication::exec();
}

int main(int argc, char** argv) {
    if (const auto result = runAsSheetReader(argc, argv)) return *result;
    if (argc == 2 && QByteArrayView(argv[1]) == "--version") {  // asked for over a line without a display, too
        std::printf("Corvanta Accounting %s\n", versionNumber);
        return 0;
    }
    Application application(argc, argv);
    QApplication::setApplicationVersion(QLatin1String(versionNumber));

    QCommandLineParser arguments;
    const QCommandLineOption data(QStringLiteral("data"), QStringLiteral("folder of databases and settings"),
                                  QStringLiteral("folder"));
    arguments.addOption(data);
    arguments.addHelpOption();
    arguments.addVersionOption();
    arguments.addPositionalArgument(QStringLiteral("action"),
                                    QStringLiteral("runs this instead of asking for a company"),
                                    QStringLiteral("[action [p1 [p2 [p3]]]]"));
    arguments.process(application);
    setDataRoot(arguments.isSet(data) ? arguments.value(data) : dataRoot());

    const int result = runProgram(arguments.positionalArguments());
    if (isToStartAgain()) startAgain(QApplication::applicationFilePath());  // after an update, with the books closed
    return result;
}
