// From the command to the log-in dialog, against an empty program with the same libraries. Both run as processes of
// their own that end with their first painted window.
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/start/Login.h"
#include "shell/start/LoginWindow.h"
#include "shell/start/ProgramStart.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>
#include <vector>

namespace {

// Plays both sides of the measurement in one executable: called with a mode it shows that window
// and ends at the first paint, otherwise it starts itself again in both modes and takes the times.
// It prints the two medians and their ratio. The limit is printed beside the ratio and not
// compared with it.
constexpr int runs = 15;
constexpr double mark = 3;

// Ends the program once the window has been painted.
class FirstPaint : public QObject {
public:
    bool eventFilter(QObject* watched, QEvent* event) override {
        const bool result = QObject::eventFilter(watched, event);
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
    // Installed before logInUser(), since only a paint that passes through the filter ends the
    // process.
    window.installEventFilter(&end);
    window.logInUser();
    return 1;
}

double median(const QStringList& arguments) {
    std::vector<qint64> times;
    for (int i = 0; i < runs; ++i) {
        // The clock covers the start of the process and its exit as well, because execute() blocks
        // until the child has ended.
        QElapsedTimer timer;
        timer.start();
        QProcess::execute(QCoreApplication::applicationFilePath(), arguments);
        times.push_back(timer.nsecsElapsed());
    }
    std::nth_element(times.begin(), times.begin() + runs / 2, times.end());
    // From nanoseconds to milliseconds: a middle time of 250,000,000 gives 250.
    return double(times[runs / 2]) / 1e6;
}

}  // namespace

int main(int argc, char** argv) {
    services() = silentServices();
    // Must come before QApplication, which picks its platform plugin while it is constructed. A
    // platform set from outside is kept.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication program(argc, argv);
    const QString what = program.arguments().value(1);
    if (what == QLatin1String("empty")) return showEmptyWindow(program);
    if (what == QLatin1String("login")) return showLogin(program.arguments().value(2));

    // Lives until main() returns, so the timed log-ins find what the untimed one left in the
    // folder.
    QTemporaryDir data;
    QProcess::execute(program.applicationFilePath(), {QStringLiteral("login"), data.path()});  // first run: copies
    const double empty = median({QStringLiteral("empty")});
    const double login = median({QStringLiteral("login"), data.path()});
    std::printf("milliseconds to an empty window\t%.0f\t\n", empty);
    std::printf("milliseconds to the log-in\t%.0f\t\n", login);
    std::printf("log-in dialog against an empty program\t%.2f\t%.1f\n", login / empty, mark);
    return 0;
}
