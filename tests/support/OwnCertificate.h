// A certificate for the loopback address that signs itself, and a server that shows it. Nobody trusts it before
// trust().
#pragma once

#include <QFile>
#include <QProcess>
#include <QSslKey>
#include <QSslServer>
#include <QTemporaryDir>

#include <memory>
#include <stdexcept>

// Keeps the default TLS configuration found at construction and puts it back at the end, so
// trust() lasts no longer than this object.
class OwnCertificate {
public:
    OwnCertificate() {
        // The folder vanishes with the constructor, so key and certificate must both be read into
        // m_serving before it returns.
        const QTemporaryDir folder;
        QProcess openssl;
        openssl.setWorkingDirectory(folder.path());
        openssl.startCommand(
            "openssl req -x509 -newkey rsa:2048 -nodes -keyout key -out cert -days 2 -subj /CN=peer "
            "-addext subjectAltName=IP:127.0.0.1");
        QFile key(folder.filePath("key"));
        // Waits without a limit; the wait also fails when openssl could not be started.
        if (!openssl.waitForFinished(-1) || openssl.exitCode() != 0 || !key.open(QIODevice::ReadOnly))
            throw std::runtime_error("openssl made no certificate");
        m_serving.setLocalCertificate(QSslCertificate::fromPath(folder.filePath("cert")).value(0));
        m_serving.setPrivateKey(QSslKey(&key, QSsl::Rsa));
        // The server asks its clients for no certificate of their own.
        m_serving.setPeerVerifyMode(QSslSocket::VerifyNone);
    }
    ~OwnCertificate() { QSslConfiguration::setDefaultConfiguration(m_usual); }

    std::unique_ptr<QSslServer> server() const {
        auto made = std::make_unique<QSslServer>();
        made->setSslConfiguration(m_serving);
        return made;
    }

    void trust() const {
        // Starts from the usual configuration, not the present default, so a second call adds
        // nothing twice. Sockets made earlier keep what they had.
        QSslConfiguration trusting = m_usual;
        trusting.addCaCertificate(m_serving.localCertificate());
        QSslConfiguration::setDefaultConfiguration(trusting);
    }

private:
    // Must stay above m_serving, which begins as its copy.
    const QSslConfiguration m_usual = QSslConfiguration::defaultConfiguration();
    QSslConfiguration m_serving = m_usual;
};
