// From the command to the log-in dialog, against an empty program with the same libraries. Both run as processes of
// their own that end with their first painted window.
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/start/Login.h"
#include "shell/start/LoginWindow.h"
#include "shell/start/ProgramStart.h"
#include "support/Marks.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>
#include <vector>

namespace {

// Times its own executable as child processes: one mode shows a bare widget, the other prepares
// the server and opens the log-in, and both end at their first paint. Without a mode, main() runs
// the registered mark, which starts those children through median() and divides one time by the
// other. The log-in children of one measurement share a data folder that a first, untimed child
// fills.
const int runs = scaled(15);

// Ends the program once the window has been painted.
class FirstPaint : public QObject {
public:
    bool eventFilter(QObject* watched, QEvent* event) override {
        const bool result = QObject::eventFilter(watched, event);
        // The filter sees the event before the window does, so the exit waits in a zero timer
        // until the event loop is back, after the painting. _Exit skips the destructors and gives
        // 0, which median() takes for success.
        if (event->type() == QEvent::Paint) QTimer::singleShot(0, [] { std::_Exit(0); });
        return result;
    }
};

int showEmptyWindow(QApplication& program) {
    QWidget window;
    FirstPaint end;
    window.installEventFilter(&end);
    window.resize(992, 626);
    window.show();
    return program.exec();
}

int showLogin(const QString& data) {
    setDataRoot(data);
    installLook();
    ProgramStart opening({});
    if (!opening.prepareServer()) return 1;
    LoginWindow window;
    FirstPaint end;
    window.installEventFilter(&end);
    window.logInUser();
    // Reached only when logInUser() comes back without a paint having ended the process; the 1
    // makes median() throw.
    return 1;
}

double median(const QStringList& arguments) {
    std::vector<qint64> times;
    for (int i = 0; i < runs; ++i) {
        QElapsedTimer timer;
        timer.start();
        if (QProcess::execute(QCoreApplication::applicationFilePath(), arguments) != 0)
            throw std::runtime_error("the window didn't open");
        times.push_back(timer.nsecsElapsed());
    }
    // Of 15 runs, element 7 has seven times no longer before it and seven no shorter after it. A
    // trial has one run and takes element 0.
    std::nth_element(times.begin(), times.begin() + runs / 2, times.end());
    return double(times[runs / 2]) / 1e6;
}

double startAgainstEmpty() {
    const QTemporaryDir data;
    const QStringList logIn{QStringLiteral("login"), data.path()};
    QProcess::execute(QCoreApplication::applicationFilePath(), logIn);  // the first run copies the databases
    const double empty = median({QStringLiteral("empty")}), login = median(logIn);
    std::printf("%.0f ms to an empty window, %.0f ms to the log-in\n", empty, login);
    return login / empty;
}

const Mark start("log-in dialog / an empty program", 3, startAgainstEmpty);

}  // namespace

int main(int argc, char** argv) {
    services() = silentServices();
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication program(argc, argv);
    const QString what = program.arguments().value(1);
    if (what == QLatin1String("empty")) return showEmptyWindow(program);
    if (what == QLatin1String("login")) return showLogin(program.arguments().value(2));
    return Mark::runAll();
}
