// runcases [OPTION]... FILE...: runs the cases of the files in the real windows, without a screen.
#include "CaseRun.h"
#include "hostile/Walk.h"
#include "sheets/SheetReader.h"
#include "support/Widgets.h"

#include <QCommandLineParser>
#include <QTemporaryDir>

#include <cstdio>

namespace {

// The profiles are those of the window line that names the most; among equals the first wins. With
// "window A" and "window A B" the case runs for A and for B. Without any names the list holds one
// empty profile, so that the case still runs once.
QStringList profilesOf(const Case& source) {
    QStringList most;
    for (const CaseLine& line : source.lines)
        if (const QStringList named = line.rest.split(u' ', Qt::SkipEmptyParts);
            line.word == u"window" && named.size() > most.size())
            most = named;
    return most.isEmpty() ? QStringList{QString()} : most;
}

struct Tally {
    int seen = 0, passed = 0, failed = 0;

    // An empty failure means that the case has passed. The flush keeps the report should a later
    // case bring the process down.
    void count(const QString& path, const QString& title, const QString& failure) {
        ++(failure.isEmpty() ? passed : failed);
        if (failure.isEmpty()) return;
        std::printf("FAILED %s\n  %s:%s\n", qUtf8Printable(title), qUtf8Printable(path), qUtf8Printable(failure));
        std::fflush(stdout);
    }
};

struct Choice {
    QString only;               // a part of the titles
    // Counted from 0 here, but from 1 on the command line: 2/5 becomes share 1 of 5 and takes the
    // cases 1, 6, 11 and so on.
    int share = 0, shares = 1;  // every so-manieth case, so that several processes can share a long file
    RunMode mode = RunMode::Plain;
    QStringList heads;       // files whose lines begin every case
    bool passesNew = false;  // fields that these have brought
};

// Repeats the case in a new CaseRun, each told what the one before it had tried before closing. It
// ends with the first failure or once a run reports 0; a hostile run is done only once.
QString failureOf(const Case& source, const QString& profile, RunMode mode) {
    for (int tried = 0;;) {
        CaseRun run(source, profile, mode, tried);
        const QString failure = run.run();
        tried = run.triedBeforeClosing();
        if (mode == RunMode::Hostile || tried == 0 || !failure.isEmpty()) return failure;
    }
}

// The assignment replaces the whole state, so nothing learnt from an earlier case remains.
// Afterwards only the use changes, and what this run has learnt stays for the one that counts. Its
// own failure is dropped.
void learnWay(const Case& source, const QString& profile) {
    enterWay() = {EnterWay::Learn};
    failureOf(source, profile, RunMode::Plain);
    enterWay().use = EnterWay::Keep;
}

void runFile(const QString& path, const Choice& choice, Tally& tally) {
    try {
        // The file is read twice, without and with the heads. plain[index] below is the same case
        // as cases[index] only as long as heads add lines to cases and no cases of their own.
        const std::vector<Case> plain = readCases({path}), cases = readCases(choice.heads + QStringList{path});
        for (size_t index = 0; index < cases.size(); ++index) {
            const Case& written = cases[index];
            for (const QString& profile : profilesOf(written)) {
                for (const Case& source : casesOfWalk(written, profile)) {
                    // The title is tested first, so only chosen cases are counted and the shares
                    // divide just these. The count goes on from file to file, as all of them use
                    // one tally.
                    if (!source.title.contains(choice.only) || tally.seen++ % choice.shares != choice.share) continue;
                    if (choice.passesNew) learnWay(plain[index], profile);
                    tally.count(path, source.title + " [" + profile + ']', failureOf(source, profile, choice.mode));
                }
            }
        }
    } catch (const std::exception& error) {
        // An exception gives up the rest of this file as one failure; the files after it still
        // run.
        tally.count(path, "the file", u' ' + reasonOf(error));
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (const auto result = runAsSheetReader(argc, argv)) return *result;
    // Qt chooses its platform when the application is constructed, so this has to be set before. A
    // value that the caller has set is kept.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    if (qEnvironmentVariableIsEmpty("SUITE_STRICT_SQL")) qputenv("SUITE_STRICT_SQL", "1");
    // Declared before the application, so that it is destroyed after it and the folder outlives
    // everything that may still write there.
    const QTemporaryDir home;  // in place of the user's own
    for (const char* folder : {"HOME", "XDG_CONFIG_HOME"}) qputenv(folder, home.path().toUtf8());
    Application application(argc, argv);
    QApplication::setDoubleClickInterval(0);  // he has looked at the rows before he clicks there
    QCommandLineParser arguments;
    arguments.addOptions({{"only", "Only cases with this in their title.", "TEXT"},
                          {"share", "Only the K-th of every N cases.", "K/N", "1/1"},
                          {"head", "Lines of FILE begin every case, before those of its own file.", "FILE"},
                          {"passing", "Enter passes the fields that only the lines of --head have brought."},
                          {"hostile", "Runs each command with hostile text in every cell, field and answer."},
                          {"copies", "Opens each document form as a shop's copy of it, with a variant of its own."},
                          {"composed", "Typed text comes from an input method."}});
    arguments.addHelpOption();
    arguments.process(application);
    if (arguments.isSet("composed")) composeText();
    const QString share = arguments.value("share");
    // The default 1/1 gives share 0 of 1, which is every case. The lower bound of 1 keeps the
    // remainder in runFile from dividing by zero. If both modes are asked for, hostile wins over
    // copies.
    const Choice choice{arguments.value("only"),
                        share.section(u'/', 0, 0).toInt() - 1,
                        std::max(1, share.section(u'/', 1).toInt()),
                        arguments.isSet("hostile")  ? RunMode::Hostile
                        : arguments.isSet("copies") ? RunMode::Copies
                                                    : RunMode::Plain,
                        arguments.values("head"),
                        arguments.isSet("passing")};
    Tally tally;
    for (const QString& path : arguments.positionalArguments()) runFile(path, choice, tally);
    std::printf("%d passed, %d failed\n", tally.passed, tally.failed);
    // A run in which nothing has passed counts as failed too, so an --only that matches no title
    // doesn't look like success.
    return tally.failed == 0 && tally.passed > 0 ? 0 : 1;
}
