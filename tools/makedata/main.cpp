// Builds the starter databases from the text below data/; also gives them a first login and a year of business.
#include "Book.h"
#include "Login.h"
#include "Office.h"
#include "SourceText.h"
#include "Starter.h"

#include "session/Markers.h"
#include "session/Session.h"
#include "sqlserver/catalogs/CatalogFile.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>

#include <cstdio>

namespace {

// The passwords come from the environment: a command line can be read by every user of the machine.
void moveToServer(sqlserver::Server& books, const QCommandLineParser& arguments) {
    // The option says "unencrypted" and the field "encrypted", hence the negation: without the
    // option the connection has to be encrypted.
    const QString settings = fillServer(books,
                                        {.server = arguments.value(QStringLiteral("server")),
                                         .login = arguments.value(QStringLiteral("login")),
                                         .password = qEnvironmentVariable("SUITE_SERVER_PASSWORD"),
                                         .encrypted = !arguments.isSet(QStringLiteral("unencrypted")),
                                         .certificate = arguments.value(QStringLiteral("certificate"))},
                                        qEnvironmentVariable("SUITE_STATION_PASSWORD"));
    std::printf("Each machine needs these lines in its settings.ini:\n\n%s", qUtf8Printable(settings));
}

// What is saved while they are copied would be missing on the server. Whoever works on the folder has its list open.
void refuseBooksInUse(const QString& folder) {
    if (sqlserver::CatalogFile::isOpenElsewhere(folder + QStringLiteral("/master_data.mdf")))
        throw std::runtime_error("A program has these books open. End it everywhere, then start this again.");
}

// An installed makedata has no source tree, but the finished databases where cmake/Install.cmake puts them.
void copyInstalledStarter(const QDir& folder) {
    // The path starts at the program and not at the current folder, so it doesn't matter where
    // makedata is called from.
    const QDir starter(QCoreApplication::applicationDirPath() + QStringLiteral("/../share/business-suite/data"));
    // Where that folder doesn't exist the list is empty and nothing is copied. make() then finds
    // no VOK catalog and builds it from the text.
    for (const QString& name : starter.entryList({QStringLiteral("VOK*")}, QDir::Files)) {
        const QString copy = folder.filePath(name);
        // QFile::copy() doesn't overwrite, so a leftover file of the same name ends the run. A
        // copy also takes over the permissions of its source, which may be read-only, so the owner
        // gets the right to write.
        if (!QFile::copy(starter.filePath(name), copy) ||
            !QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner))
            throw std::runtime_error("can't write " + copy.toStdString());
    }
}

// Runs the steps in a fixed order, each working on what the ones before it left in the folder:
// find or build the databases, then the login, then the book, then the copy to a server. Steps
// whose option isn't given are left out.
int make(const QCommandLineParser& arguments) {
    const QString folder = arguments.value(QStringLiteral("data"));
    QDir().mkpath(folder);
    setDataRoot(folder);
    // Must be asked before this program opens the databases itself further down.
    if (arguments.isSet(QStringLiteral("server"))) refuseBooksInUse(folder);
    const QString mainCatalog = folder + QStringLiteral("/VOK_data.mdf");
    // A --text on the command line means that the databases are to be built from it, so the
    // finished ones are not copied. The default of the option doesn't count as set.
    if (!arguments.isSet(QStringLiteral("text")) && !QFile::exists(mainCatalog)) copyInstalledStarter(folder);
    sqlserver::Settings settings;
    // Asked after the copying, so a copied starter is already treated as existing data. Only a
    // folder that still has no main catalog is filled without durability.
    settings.durable = QFile::exists(mainCatalog);  // new data can be built again
    sqlserver::Server server(folder, settings);

    // Without --text the value is the data folder of the source tree.
    if (!server.hasCatalog(QStringLiteral("VOK"))) buildStarter(server, arguments.value(QStringLiteral("text")));
    if (arguments.isSet(QStringLiteral("user")))
        setFirstLogin(server, arguments.value(QStringLiteral("user")), arguments.value(QStringLiteral("password")));
    // Has to be set before addBook(), as --language is meant for the book.
    if (arguments.isSet(QStringLiteral("language")))
        session().CurrentLanguageId = arguments.value(QStringLiteral("language")).toInt();
    // A missing --items reads as an empty text, and toInt() makes 0 of it.
    if (arguments.isSet(QStringLiteral("book")))
        addBook(server, arguments.value(QStringLiteral("book")).toInt(),
                arguments.value(QStringLiteral("items")).toInt(), arguments.isSet(QStringLiteral("all-business")));
    // Comes last, so that the server also gets the login and the book made in the same call.
    if (arguments.isSet(QStringLiteral("server"))) moveToServer(server, arguments);
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    // Must exist before the options are processed and before applicationDirPath() is asked for the
    // starter's folder.
    QCoreApplication application(argc, argv);
    QCommandLineParser arguments;
    arguments.setApplicationDescription(QStringLiteral(
        "Builds the starter databases in a folder that has none. With --user, --book or --server it works on "
        "existing ones, too."));
    arguments.addHelpOption();
    // Options with a fourth text have a default: value() returns it, while isSet() stays false.
    // make() needs that difference for --text.
    arguments.addOptions({
        {QStringLiteral("data"), QStringLiteral("folder of the databases"), QStringLiteral("folder")},
        {QStringLiteral("text"), QStringLiteral("folder of their text"), QStringLiteral("folder"),
         QStringLiteral(SUITE_SOURCE_DIR "/data")},
        {QStringLiteral("user"), QStringLiteral("the owner's login name, for tests"), QStringLiteral("name")},
        {QStringLiteral("password"), QStringLiteral("the password that goes with it"), QStringLiteral("password")},
        {QStringLiteral("book"), QStringLiteral("add a business year with so many voucher lines"),
         QStringLiteral("lines")},
        {QStringLiteral("items"), QStringLiteral("with --book: so many goods, the same in books of any size"),
         QStringLiteral("count")},
        {QStringLiteral("language"), QStringLiteral("with --book: 2 for an English shop"), QStringLiteral("number")},
        {QStringLiteral("all-business"), QStringLiteral("with --book: also representatives, freight, dollars, batches, "
                                                        "serial numbers, orders and delivery notes")},
        {QStringLiteral("server"),
         QStringLiteral(
             "copy the folder's databases onto this SQL Server; its password is taken from SUITE_SERVER_PASSWORD"),
         QStringLiteral("host[,port]")},
        {QStringLiteral("login"), QStringLiteral("with --server: the login there"), QStringLiteral("name"),
         QStringLiteral("sa")},
        {QStringLiteral("certificate"),
         QStringLiteral("with --server: who must vouch for it: system, a file of authorities, or any"),
         QStringLiteral("who"), QStringLiteral("system")},
        {QStringLiteral("unencrypted"), QStringLiteral("with --server: accept a server that can't encrypt")},
    });
    // Answers --help and unknown options by itself and ends the program there.
    arguments.process(application);
    // showHelp() doesn't return: it prints the options and ends the program with code 2, so make()
    // can count on a folder name being given.
    if (!arguments.isSet(QStringLiteral("data"))) arguments.showHelp(2);
    // The steps report failure by throwing. Here the message goes to stderr and the exit code
    // becomes 1, so that a script that calls makedata can tell.
    try {
        return make(arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
