// The Debian package is whole: unpacked into an empty folder, program and tools run there for an ordinary user, with
// the starter databases beside them.
#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <unistd.h>

namespace {

// On Debian 65534 is the id of both the user nobody and the group nogroup, so one number serves
// setgid, setuid and chown.
constexpr int nobody = 65534;

// Runs as the user of the test, for at most 250 seconds. A failure is only noted, so the caller
// goes on with whatever was printed.
QByteArray said(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished(250'000)) << program.toStdString();
    EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
    return process.readAllStandardOutput();
}

// Root may write everywhere, so he would miss a program that writes beside itself.
void startAsOrdinaryUser(QProcess& process, const QString& program, const QStringList& arguments) {
    // The modifier runs in the child between fork and exec. The test itself stays root and can
    // still look into both folders afterwards.
    if (getuid() == 0)
        process.setChildProcessModifier([] {
            // The group goes first, because a process that has given up root may no longer change
            // it. _exit leaves the forked child without running the exit handlers it shares with
            // the test.
            if (setgid(nobody) != 0 || setuid(nobody) != 0) _exit(1);
        });
    process.start(program, arguments);
}

// Whatever the installed documents lead to is installed, too.
void expectNoDeadLinks(const QDir& documents) {
    // Takes the target up to its anchor: "[x](news.md#top)" gives news.md. A target with a colon,
    // such as a web address, doesn't match, nor does a bare "(#top)".
    static const QRegularExpression link(QStringLiteral(R"(\]\(([^)#:]+)[#)])"));
    for (const QString& name : documents.entryList({"*.md"})) {
        QFile page(documents.filePath(name));
        ASSERT_TRUE(page.open(QIODevice::ReadOnly));
        for (const auto& found : link.globalMatch(QString::fromUtf8(page.readAll())))
            EXPECT_TRUE(documents.exists(found.captured(1))) << qPrintable(name + ": " + found.captured(1));
    }
}

}  // namespace

TEST(Package, TheUnpackedProgramMakesItsFirstBooks) {
    const QTemporaryDir made("/tmp/package-XXXXXX"), home("/tmp/package-home-XXXXXX");  // others may enter there
    said("cpack", {"--config", SUITE_BUILD_DIR "/PackageConfig.cmake", "-B", made.path()});
    const QStringList packages = QDir(made.path()).entryList({"business-suite_*.deb"});
    // The folder was empty before, so whatever matches comes from this run of cpack. The lines
    // below take packages[0] and need it to be there.
    ASSERT_EQ(packages.size(), 1);
    const QString package = made.filePath(packages[0]), root = made.filePath("root");
    // -x only lays out the files. Nothing is installed and no script of the package runs.
    said("dpkg-deb", {"-x", package, root});
    const QByteArray needs = said("dpkg-deb", {"-f", package, "Depends"});
    for (const char* name : {"libqt6widgets6", "libsybdb5", "qt6-translations-l10n", "poppler-utils"})
        EXPECT_TRUE(needs.contains(name)) << name;
    for (const char* file : {"applications/business-suite.desktop", "icons/hicolor/scalable/apps/business-suite.svg",
                             "doc/business-suite/copyright", "doc/business-suite/news.md"})
        EXPECT_TRUE(QFileInfo::exists(root + "/usr/share/" + file)) << file;
    expectNoDeadLinks(root + "/usr/share/doc/business-suite");

    // The version is the last word printed. Only the beginning of the file name is compared, so a
    // revision and an architecture may follow it.
    const QByteArray version = said(root + "/usr/bin/business-suite", {"--version"}).trimmed().split(' ').last();
    EXPECT_TRUE(packages[0].startsWith("business-suite_" + version))
        << "a commit since the last build? " << version.constData();

    // QTemporaryDir lets nobody but its owner in. Others may now read and enter this folder but
    // not write there, while the home folder is handed over whole, as the tools write into it.
    // Without root everything runs as one user and chown isn't needed.
    QFile(made.path()).setPermissions(QFile::permissions(made.path()) | QFile::ReadOther | QFile::ExeOther);
    ASSERT_TRUE(getuid() != 0 || chown(qPrintable(home.path()), nobody, nobody) == 0);
    const QString programs = root + "/usr/bin/", books = home.filePath("made/databases");
    const auto finishes = [&](const char* tool, const QStringList& arguments) {
        QProcess process;
        startAsOrdinaryUser(process, programs + tool, arguments);
        // The exit code means nothing after a crash, so the exit status is asked first.
        return process.waitForFinished(-1) && process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
    };
    // This comes first: the backup takes the folder "made" that is filled here, and sqlrun reads
    // the databases in it.
    EXPECT_TRUE(finishes("makedata", {"--data", books, "--user", "x", "--password", "x"}));
    EXPECT_TRUE(finishes("signupdate", {"key", home.filePath("maker.key")}));
    EXPECT_TRUE(finishes("backupbooks", {home.filePath("made"), home.path()}));
    QProcess script;
    startAsOrdinaryUser(script, programs + "sqlrun", {"--data", books, "--catalog", "VOKSimple", "-"});
    script.write("Select SubjectCode From Subject Where SubjectCode='103001'");
    // The statement arrives through standard input, and closing it tells sqlrun that no more
    // follows.
    script.closeWriteChannel();
    EXPECT_TRUE(script.waitForFinished(-1));
    EXPECT_EQ(script.readAllStandardOutput(), "SubjectCode\n103001\n");

    QProcess program;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // With all four in the empty folder, the program starts as on its first day and leaves the
    // settings of whoever runs the test alone.
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"})
        environment.insert(variable, home.path());
    program.setProcessEnvironment(environment);
    program.setWorkingDirectory(home.path());
    startAsOrdinaryUser(program, programs + "business-suite", {"-platform", "offscreen"});
    const auto hasBooks = [&] {
        return QFileInfo::exists(home.filePath("business-suite/databases/VOKSimple_data.mdf"));
    };
    // Looks again every 50 milliseconds, for 200 seconds at most. waitForFinished is true only if
    // the program has ended, which is a failure here and shows what it wrote.
    for (const QDeadlineTimer patience(200'000); !hasBooks() && !patience.hasExpired();)
        ASSERT_FALSE(program.waitForFinished(50)) << program.readAllStandardError().toStdString();
    EXPECT_TRUE(hasBooks());
    EXPECT_FALSE(program.waitForFinished(500)) << "it asks for the shop's name now";
    program.kill();
    program.waitForFinished();
}
