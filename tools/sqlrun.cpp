// Runs a script on the embedded database server and prints what its queries give.
#include "sqlserver/Server.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QFile>

#include <cstdio>

namespace {

// Written by length, so that a null character within a cell doesn't cut the line short.
void print(const QStringList& cells) {
    const QByteArray line = cells.join(u'\t').toUtf8() + '\n';
    std::fwrite(line.constData(), 1, size_t(line.size()), stdout);
}

// The first line holds the column names, and a result without rows still prints it. The loop over
// the names also gives the list its size, which the rows then fill by index. A null prints as
// NULL, just like a text of these four letters.
void print(const sqlserver::ResultSet& rows) {
    QStringList cells;
    for (int column = 0; column < rows.columnCount(); ++column) cells += rows.column(column).name;
    print(cells);
    for (int row = 0; row < rows.rowCount(); ++row) {
        for (int column = 0; column < rows.columnCount(); ++column)
            cells[column] = rows.isNull(row, column) ? QStringLiteral("NULL") : rows.text(row, column);
        print(cells);
    }
}

int fail(const QString& message) {
    std::fprintf(stderr, "%s\n", qUtf8Printable(message));
    return 1;
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QCommandLineParser options;
    options.setApplicationDescription(QStringLiteral("Runs a Transact-SQL script on the databases of a folder."));
    options.addHelpOption();
    options.addOption({QStringLiteral("data"), QStringLiteral("Folder of the databases."), QStringLiteral("folder")});
    options.addOption({QStringLiteral("catalog"), QStringLiteral("Database that plain names mean."),
                       QStringLiteral("name"), QStringLiteral("master")});
    options.addPositionalArgument(QStringLiteral("file"), QStringLiteral("The script; - reads standard input."));
    options.process(application);
    // showHelp ends the process with code 1, so below this line there is exactly one script.
    if (!options.isSet(QStringLiteral("data")) || options.positionalArguments().size() != 1) options.showHelp(1);

    QFile script(options.positionalArguments().first());
    // The name - stands for standard input; a file that is really called so can be given as ./-
    // instead.
    const bool opened =
        script.fileName() == u"-" ? script.open(stdin, QIODevice::ReadOnly) : script.open(QIODevice::ReadOnly);
    if (!opened) return fail(QStringLiteral("%1: %2").arg(script.fileName(), script.errorString()));

    try {
        sqlserver::Server server(options.value(QStringLiteral("data")));
        // The script is read whole and run in one call, and nothing is printed before that
        // returns. If it throws, the results of earlier statements don't appear, only the error
        // with its line.
        const sqlserver::BatchResult result =
            server.connect(options.value(QStringLiteral("catalog")))->run(QString::fromUtf8(script.readAll()));
        // Messages go to the error stream, so that standard output holds nothing but results and
        // can be piped on.
        for (const QString& message : result.messages) std::fprintf(stderr, "%s\n", qUtf8Printable(message));
        for (size_t i = 0; i < result.sets.size(); ++i) {
            // An empty list prints as an empty line, which stands between two results but not
            // before the first or after the last.
            if (i > 0) print(QStringList());
            print(result.sets[i]);
        }
    } catch (const sqlserver::Error& error) {
        return fail(QStringLiteral("line %1: %2").arg(error.line()).arg(error.message()));
    }
    return 0;
}
