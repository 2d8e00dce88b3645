#include "support/network/NetworkOffice.h"

#include "session/Markers.h"
#include "session/SettingsFile.h"
#include "support/StarterData.h"

#include <QProcess>

NetworkOffice::NetworkOffice(const QString& books)
    : m_address{qEnvironmentVariable("SUITE_TEST_SERVER"), qEnvironmentVariable("SUITE_SERVER_LOGIN", u"sa"_qs),
                qEnvironmentVariable("SUITE_SERVER_PASSWORD")} {
    if (m_address.server.isEmpty()) {
        m_standIn = std::make_unique<ServerPeer>(m_folder.filePath(u"server"_qs));
        m_address = m_standIn->address();
    }
    const QStringList catalogs{u"VOK"_qs, u"VOKSimple"_qs, u"VOKOld"_qs, u"VOKTmp"_qs};
    const StarterData starter(catalogs);
    QStringList arguments{
        "--data", books.isEmpty() ? starter.folder() : books, "--server", m_address.server, "--login", m_address.login};
    if (!m_address.encrypted) arguments += "--unencrypted";
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"SUITE_SERVER_PASSWORD"_qs, m_address.password);
    QProcess program;
    program.setProcessEnvironment(environment);
    program.start(QStringLiteral(SUITE_BUILD_DIR "/bin/makedata"), arguments);
    if (!program.waitForFinished(-1) || program.exitCode() != 0)
        throw std::runtime_error(program.readAllStandardError().toStdString());
    m_made = catalogs;
    const QString said = QString::fromUtf8(program.readAllStandardOutput());
    const auto value = [&](const QString& name) { return said.section(name + u'=', 1).section(u'\n', 0, 0); };
    m_stationLogin = value(u"fixedLogin"_qs);
    m_stationPassword = value(u"fixedPassword"_qs);
}

NetworkOffice::~NetworkOffice() {
    if (m_standIn) return;
    sqlserver::Server server(m_address);
    for (const QString& name : m_made) server.connect()->run(u"DROP DATABASE "_qs + sqlserver::identifier(name));
}

QString NetworkOffice::newInstallation() {
    const QString folder = m_folder.filePath(QString::number(++m_installations));
    setDataRoot(folder);
    setMarker(Marker::NetworkClient, m_address.server);
    setMarker(Marker::FixedLogin);
    setSetting(Setting::FixedLoginName, m_stationLogin);
    setSetting(Setting::FixedLoginPassword, m_stationPassword);
    if (!m_address.encrypted) setSetting(u"server"_qs, u"encrypted"_qs, u"no"_qs);
    return folder;
}
