// Reads the command line, builds the program and runs the message loop.
#include "app/Program.h"
#include "session/Markers.h"

#include <QCommandLineParser>

int main(int argc, char** argv) {
    Application application(argc, argv);

    QCommandLineParser arguments;
    const QCommandLineOption data(QStringLiteral("data"), QStringLiteral("folder of databases and settings"),
                                  QStringLiteral("folder"));
    arguments.addOption(data);
    arguments.addHelpOption();
    arguments.addPositionalArgument(QStringLiteral("action"),
                                    QStringLiteral("runs this instead of asking for a company"),
                                    QStringLiteral("[action [p1 [p2 [p3]]]]"));
    arguments.process(application);
    if (arguments.isSet(data)) setDataRoot(arguments.value(data));

    Program program(arguments.positionalArguments());
    QTimer::singleShot(0, &application, [&program] { program.start(); });
    return QApplication::exec();
}
