// Who vouches for a server in the network: an impostor, who can encrypt as well as anybody, must not get the password.
#include "sqlserver/Server.h"
#include "support/OwnCertificate.h"

#include <QCoreApplication>
#include <QSslSocket>
#include <QTemporaryFile>
#include <QtEndian>

#include <gtest/gtest.h>

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <future>

namespace {

// A header is eight bytes long. Its third and fourth byte hold the packet's length, high byte
// first, with the header counted in.
constexpr int headerSize = 8, largestPacket = 4000;
constexpr char handshake = 0x12, answer = 4;

// Port and address go in network byte order. Port 0 lets the system pick a free one.
sockaddr_in loopback(quint16 port) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(port);
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return place;
}

// The protocol wraps the handshake into packets of its own. This takes them off on the way to a plain TLS server.
class Unwrapping {
public:
    // It listens before the thread starts, so a client may connect as soon as the constructor is
    // done. getsockname() tells which port the system picked.
    explicit Unwrapping(quint16 server) : m_server(server), m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in place = loopback(0);
        socklen_t size = sizeof place;
        bind(m_listener, reinterpret_cast<sockaddr*>(&place), size);
        listen(m_listener, 8);
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&place), &size);
        port = ntohs(place.sin_port);
        // Clients are served one after another. The loop ends when accept4() fails, which the
        // destructor brings about.
        m_thread = std::thread([this] {
            for (int client; (client = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0; close(client))
                serve(client);
        });
    }
    ~Unwrapping() {
        // The shutdown wakes the waiting accept4(). The descriptor is closed only after the join,
        // so that its number can't be reused while the thread still works with it.
        shutdown(m_listener, SHUT_RDWR);
        m_thread.join();
        close(m_listener);
    }
    quint16 port = 0;

private:
    // The length covers the header as well: five bytes of content give 13.
    static QByteArray packet(const QByteArray& content) {
        char header[headerSize] = {answer, 1};
        qToBigEndian(quint16(content.size() + headerSize), header + 2);
        return QByteArray(header, headerSize) + content;
    }
    // A failed recv() returns -1, which is turned into 0. An empty result thus stands for both an
    // error and a closed connection, and serve() ends on either.
    static QByteArray received(int from, int size, int flags = 0) {
        QByteArray bytes(size, 0);
        bytes.resize(std::max<qsizetype>(recv(from, bytes.data(), size_t(size), flags), 0));
        return bytes;
    }
    // Without MSG_NOSIGNAL, writing to a peer that has already hung up would end the whole test
    // program.
    static void pass(int to, const QByteArray& bytes) { send(to, bytes.data(), size_t(bytes.size()), MSG_NOSIGNAL); }

    void serve(int client) const {
        received(client, largestPacket);  // what it can do
        pass(client, packet(QByteArray::fromHex("00000b0006"
                                                "0100110001"
                                                "ff"
                                                "0f0000000000"
                                                "01")));  // version; encryption
        const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in place = loopback(m_server);
        connect(server, reinterpret_cast<const sockaddr*>(&place), sizeof place);
        pollfd both[] = {{client, POLLIN, 0}, {server, POLLIN, 0}};
        // Packets are taken apart until the client first sends something that isn't a handshake
        // packet. From then on bytes pass unchanged both ways, and it never goes back.
        for (bool wrapped = true; poll(both, 2, -1) > 0;) {
            if (both[0].revents) {
                // Only looks at the header and leaves it in the queue, since bytes that turn out
                // not to be wrapped have to be passed on whole.
                const QByteArray first = received(client, headerSize, MSG_PEEK | MSG_WAITALL);
                wrapped = wrapped && first.startsWith(handshake);
                if (wrapped) received(client, headerSize, MSG_WAITALL);
                // A stated length of 200 means 192 bytes of content. These are waited for in full,
                // as a packet may arrive in pieces.
                const int size = wrapped ? qFromBigEndian<quint16>(first.constData() + 2) - headerSize : largestPacket;
                const QByteArray bytes = received(client, size, wrapped ? MSG_WAITALL : 0);
                if (bytes.isEmpty()) break;
                pass(server, bytes);
            }
            if (both[1].revents) {
                const QByteArray bytes = received(server, largestPacket);
                if (bytes.isEmpty()) break;
                pass(client, wrapped ? packet(bytes) : bytes);
            }
        }
        close(server);
    }

    quint16 m_server;
    int m_listener;
    std::thread m_thread;
};

}  // namespace

TEST(Certificates, KeepThePasswordFromAnImpostor) {
    const OwnCertificate own;
    const auto impostor = own.server();
    QSslConfiguration serving = impostor->sslConfiguration();
    // A TLS 1.3 server may send tickets after the handshake, while the answers are still being
    // wrapped. With 1.2 it stays silent until the client's first unwrapped bytes have ended the
    // wrapping.
    serving.setProtocol(QSsl::TlsV1_2);
    impostor->setSslConfiguration(serving);
    QByteArray heard;
    QObject::connect(impostor.get(), &QTcpServer::pendingConnectionAvailable, [&] {
        QTcpSocket* client = impostor->nextPendingConnection();
        // Qt hands over decrypted bytes, so anything heard here was sent after the client had
        // accepted the certificate. The connection is cut at once, and no login ever succeeds.
        QObject::connect(client, &QTcpSocket::readyRead, [&heard, client] {
            heard += client->readAll();
            client->abort();
        });
    });
    ASSERT_TRUE(impostor->listen(QHostAddress::LocalHost));
    const Unwrapping line(impostor->serverPort());

    QTemporaryFile authorities;
    // Flushed because the client reads the certificate by the file's name, and buffered bytes
    // would be missing there.
    ASSERT_TRUE(authorities.open() && authorities.write(serving.localCertificate().toPem()) > 0 && authorities.flush());
    const struct {
        const char* host;
        QString certificate;
        bool trusted;
    } cases[] = {{"127.0.0.1", "any", true},
                 {"127.0.0.1", "system", false},
                 {"127.0.0.1", authorities.fileName(), true},
                 {"localhost", authorities.fileName(), false}};  // it vouches for another name
    for (const auto& [host, certificate, trusted] : cases) {
        heard.clear();
        const sqlserver::NetworkAddress address{u"%1,%2"_qs.arg(QLatin1String(host)).arg(line.port), u"sa"_qs,
                                                u"secret"_qs, true, certificate};
        // Runs in a thread of its own, because the impostor lives in this one and could not answer
        // while it is blocked. The login throws in all four cases, so the error alone doesn't tell
        // them apart.
        const auto login = std::async(std::launch::async,
                                      [&] { EXPECT_THROW(sqlserver::Server(address).catalogs(), sqlserver::Error); });
        // Takes turns between waiting a little and letting the impostor work. The bytes heard are
        // thus touched by this thread alone.
        while (login.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready)
            QCoreApplication::processEvents();
        EXPECT_EQ(!heard.isEmpty(), trusted) << host << ' ' << certificate.toStdString();
    }
}
