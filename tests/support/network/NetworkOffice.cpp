#include "support/network/NetworkOffice.h"

#include "session/Markers.h"
#include "session/SettingsFile.h"
#include "support/StarterData.h"

#include <QDir>
#include <QProcess>

namespace {

// The order counts: fill() takes the first three from the starter data and creates the last one
// empty.
const QStringList catalogs{u"VOK"_qs, u"VOKSimple"_qs, u"VOKOld"_qs, u"VOKTmp"_qs};

// Answers the settings that makedata wants a station to have.
QString fill(const sqlserver::NetworkAddress& address, const QString& books) {
    StarterData starter(catalogs.first(3));
    starter.server().connect()->run(u"CREATE DATABASE VOKTmp"_qs);  // empty, as on a single computer
    // The temporary connection above ended with its statement, as close() requires. makedata can
    // now open the files.
    starter.close();
    QStringList arguments{
        "--data", books.isEmpty() ? starter.folder() : books, "--server", address.server, "--login", address.login};
    if (!address.encrypted) arguments += "--unencrypted";
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // Handed over in the environment, so it does not show in the list of arguments.
    environment.insert(u"SUITE_SERVER_PASSWORD"_qs, address.password);
    QProcess program;
    program.setProcessEnvironment(environment);
    program.start(QStringLiteral(SUITE_BUILD_DIR "/bin/makedata"), arguments);
    if (!program.waitForFinished(-1) || program.exitCode() != 0)
        throw std::runtime_error(program.readAllStandardError().toStdString());
    return QString::fromUtf8(program.readAllStandardOutput());
}

// From "fixedLogin=a\nfixedPassword=b", fixedLogin gives "a". A missing name gives an empty text.
QString valueIn(const QString& settings, const QString& name) {
    return settings.section(name + u'=', 1).section(u'\n', 0, 0);
}

// The stand-in's databases take makedata two seconds, so a process fills one and gives each office a copy.
struct FilledServer {
    QTemporaryDir folder;
    // The folder must be declared first, since it is used here. The temporary ServerPeer lives
    // until fill() has returned and is gone before anyone copies its files.
    QString settings = fill(ServerPeer(folder.path()).address(), {});

    void copyTo(const QString& target) const {
        QDir().mkpath(target);
        for (const QString& file : QDir(folder.path()).entryList(QDir::Files))
            if (!QFile::copy(folder.filePath(file), target + u'/' + file)) throw std::runtime_error("no room for data");
    }
};

}  // namespace

NetworkOffice::NetworkOffice(const QString& books)
    : m_address{qEnvironmentVariable("SUITE_TEST_SERVER"), qEnvironmentVariable("SUITE_SERVER_LOGIN", u"sa"_qs),
                qEnvironmentVariable("SUITE_SERVER_PASSWORD")} {
    const bool isStandIn = m_address.server.isEmpty(), isCopy = isStandIn && books.isEmpty();
    // Made on first use and kept until the process ends.
    static std::unique_ptr<const FilledServer> filled;
    if (isCopy && !filled) filled = std::make_unique<FilledServer>();
    if (isStandIn) {
        const QString folder = m_folder.filePath(u"server"_qs);
        if (isCopy) filled->copyTo(folder);
        m_standIn = std::make_unique<ServerPeer>(folder);
        m_address = m_standIn->address();
    }
    const QString settings = isCopy ? filled->settings : fill(m_address, books);
    m_made = catalogs;
    m_stationLogin = valueIn(settings, u"fixedLogin"_qs);
    m_stationPassword = valueIn(settings, u"fixedPassword"_qs);
    // Logins live in the memory of a ServerPeer, not in its files, so a copy must be told of the
    // one that makedata created for the first server.
    if (isCopy) m_standIn->addLogin(m_stationLogin, m_stationPassword);
}

NetworkOffice::~NetworkOffice() {
    if (m_standIn) return;
    sqlserver::Server server(m_address);
    for (const QString& name : m_made) server.connect()->run(u"DROP DATABASE "_qs + sqlserver::identifier(name));
}

QString NetworkOffice::newInstallation() {
    const QString folder = m_folder.filePath(QString::number(++m_installations));
    // This changes the data root of the whole process: the latest installation is the current one.
    // It comes first, so that the marker and settings below belong to this folder.
    setDataRoot(folder);
    setMarker(Marker::NetworkClient, m_address.server);
    setMarker(Marker::FixedLogin);
    setSetting(Setting::FixedLoginName, m_stationLogin);
    setSetting(Setting::FixedLoginPassword, m_stationPassword);
    if (!m_address.encrypted) setSetting(u"server"_qs, u"encrypted"_qs, u"no"_qs);
    return folder;
}
