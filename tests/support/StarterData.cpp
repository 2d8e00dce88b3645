/*
 * Gives each test its own copy of the prebuilt databases in a temporary folder, with a server on
 * that folder. Logins and books are added afterwards by running makedata on the same folder.
 */
#include "support/StarterData.h"

#include <QDir>
#include <QProcess>

#include <stdexcept>

StarterData::StarterData(const QStringList& catalogs) {
    const QDir built(QStringLiteral(SUITE_BUILD_DIR "/data"));
    for (const QString& catalog : catalogs) {
        // The underscore keeps out catalogs whose names merely begin alike: "Shop_*" takes
        // "Shop_1" but not "Shop2_1".
        const QStringList files = built.entryList({catalog + QStringLiteral("_*")}, QDir::Files);
        if (files.isEmpty())
            throw std::runtime_error("no starter database " + catalog.toStdString() + "; build starter-data");
        for (const QString& file : files) QFile::copy(built.filePath(file), m_folder.filePath(file));
    }
    // Comes after the copying, so that the files are in place when the server is given the folder.
    m_server = std::make_unique<sqlserver::Server>(m_folder.path());
}

void StarterData::setLogin(const QString& user, const QString& password) {
    make({QStringLiteral("--user"), user, QStringLiteral("--password"), password});
}

void StarterData::addBook(int voucherLines) {
    make({QStringLiteral("--book"), QString::number(voucherLines)});
}

// Waits without a limit, and throws with the program's own error output when it fails.
void StarterData::make(const QStringList& arguments) {
    QProcess program;
    program.start(QStringLiteral(SUITE_BUILD_DIR "/bin/makedata"),
                  QStringList{QStringLiteral("--data"), folder()} + arguments);
    if (!program.waitForFinished(-1) || program.exitCode() != 0)
        throw std::runtime_error(program.readAllStandardError().toStdString());
}
