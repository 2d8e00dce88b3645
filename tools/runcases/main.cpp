// runcases [--only TEXT] FILE...: runs the cases of the files in the real windows, without a screen.
#include "CaseRun.h"

#include <cstdio>

namespace {

QStringList profilesOf(const Case& source) {
    QStringList most;
    for (const CaseLine& line : source.lines)
        if (const QStringList named = line.rest.split(u' ', Qt::SkipEmptyParts);
            line.word == u"window" && named.size() > most.size())
            most = named;
    return most.isEmpty() ? QStringList{QString()} : most;
}

struct Tally {
    int passed = 0, failed = 0;

    void count(const QString& path, const QString& title, const QString& failure) {
        ++(failure.isEmpty() ? passed : failed);
        if (failure.isEmpty()) return;
        std::printf("FAILED %s\n  %s:%s\n", qUtf8Printable(title), qUtf8Printable(path), qUtf8Printable(failure));
        std::fflush(stdout);
    }
};

void runFile(const QString& path, const QString& only, Tally& tally) {
    try {
        for (const Case& source : readCases(path)) {
            if (!source.title.contains(only)) continue;
            for (const QString& profile : profilesOf(source))
                tally.count(path, source.title + " [" + profile + ']', CaseRun(source, profile).run());
        }
    } catch (const std::exception& error) {
        tally.count(path, "the file", u' ' + reasonOf(error));
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    if (qEnvironmentVariableIsEmpty("SUITE_STRICT_SQL")) qputenv("SUITE_STRICT_SQL", "1");
    Application application(argc, argv);
    QStringList paths = QApplication::arguments().mid(1);
    QString only;
    if (paths.size() > 1 && paths.first() == u"--only") {
        only = paths[1];
        paths.remove(0, 2);
    }
    Tally tally;
    for (const QString& path : paths) runFile(path, only, tally);
    std::printf("%d passed, %d failed\n", tally.passed, tally.failed);
    return tally.failed == 0 && tally.passed > 0 ? 0 : 1;
}
