/*
 * A small SQL Server for tests: it speaks the TDS protocol on the loopback address and runs the
 * batches on the embedded server. One thread accepts connections, and each connection gets a
 * thread with its own Client, which reads a request, runs it and sends the answer. The clients
 * work on the same folder and share the peer's logins, its log of batches and the failures a test
 * has ordered, which are kept under m_mutex. Those failures cut the line or delay an answer at a
 * chosen batch.
 */
#include "support/network/ServerPeer.h"

#include "sqlserver/engine/SqliteError.h"
#include "support/network/TdsAnswer.h"

#include <QRegularExpression>
#include <QtEndian>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

enum PacketType : char { Batch = 1, Answer = 4, Attention = 6, Login = 0x10, PreLogin = 0x12 };
// The packet size includes the header, so a packet carries up to 4088 bytes of the message.
constexpr int headerSize = 8, packetSize = 4096;
const QString loginName = QStringLiteral("sa"), loginPassword = QStringLiteral("stand-in");

QString fromWide(const QByteArray& bytes) {
    // Two bytes make one character, in the byte order of the machine, which must be little-endian
    // as the protocol is.
    return QString(reinterpret_cast<const QChar*>(bytes.constData()), bytes.size() / 2);
}

// `place`: of the field's offset and length in the login record.
QByteArray loginField(const QByteArray& login, int place) {
    // The offset counts bytes, the length counts characters, hence the doubling.
    return login.mid(qFromLittleEndian<quint16>(login.constData() + place),
                     2 * qFromLittleEndian<quint16>(login.constData() + place + 2));
}

QString passwordOf(const QByteArray& login) {
    QByteArray bytes = loginField(login, 44);
    // Undoes the protocol's scrambling, which swaps the halves of a byte and then applies XOR
    // 0xA5. An "a", 0x61, arrives as 0xB3; XOR gives 0x16, and the swap 0x61 again.
    for (char& byte : bytes) {
        const auto swapped = quint8(quint8(byte) ^ 0xA5);
        byte = char(swapped << 4 | swapped >> 4);
    }
    return fromWide(bytes);
}

}  // namespace

class ServerPeer::Client {
public:
    Client(ServerPeer& peer, int socket) : m_peer(peer), m_socket(socket), m_server(peer.m_folder, {.strict = true}) {
        // BEGIN TRANSACTION has waited for the one writer already.
        m_server.registerProcedure(
            u"sp_getapplock"_qs, {u"@Resource"_qs, u"@LockMode"_qs, u"@LockOwner"_qs, u"@LockTimeout"_qs},
            [](sqlserver::Connection&, const QVariantList&) { return sqlserver::BatchResult(); });
    }

    void serve() {
        // Requests are taken strictly in turn. A cancel that arrives during a batch is read after
        // that batch's answer has gone out.
        for (QByteArray request; const char type = receive(request);) {
            TdsAnswer answer;
            if (type == PreLogin) {
                send(
                    QByteArray::fromHex("00000b0006"
                                        "0100110001"
                                        "ff"
                                        "0f0000000000"
                                        "02"));  // version; no encryption
                continue;
            }
            if (type == Login) logIn(request, answer);
            if (type == Attention) answer.done(TdsAnswer::Cancelled);
            // The message begins with headers whose total length, itself included, stands in the
            // first four bytes; the text of the batch follows them.
            if (type == Batch && !run(fromWide(request.mid(qFromLittleEndian<quint32>(request.constData()))), answer))
                return;
            // An empty answer sends no packet at all, which is how Cut::Silence keeps the client
            // waiting.
            send(answer.bytes());
        }
    }

private:
    // A signal, such as that of a program which has ended, cuts recv() and send() short.
    static bool moves(qsizetype size, const std::function<ssize_t(qsizetype done)>& some) {
        // One call may move fewer bytes than asked for, so it repeats from where the last one
        // stopped. Zero, the end of the line, counts as failure like an error does.
        for (qsizetype done = 0; done < size;) {
            const ssize_t moved = some(done);
            if (moved <= 0) return false;
            done += moved;
        }
        return true;
    }
    bool fills(char* place, qsizetype size) {
        return moves(size, [&](qsizetype done) { return recv(m_socket, place + done, size_t(size - done), 0); });
    }

    // Joins the packets of a message until one has the end bit in its second byte, and returns the
    // type from that packet's header.
    char receive(QByteArray& message) {  // 0 at the end of the line
        message.clear();
        for (char header[headerSize];;) {
            if (!fills(header, headerSize)) return 0;
            // The length in the header is big-endian and includes the header's own eight bytes.
            QByteArray data(qFromBigEndian<quint16>(header + 2) - headerSize, 0);
            if (!fills(data.data(), data.size())) return 0;
            message += data;
            if (header[1] & 1) return header[0];
        }
    }

    // A message of 5000 bytes becomes packets of 4096 and 920: 4088 and 912 bytes of data, each
    // with a header. Only the last one carries the end bit, and with isWhole false not even that
    // one, so the client goes on waiting for more.
    void send(const QByteArray& message, bool isWhole = true) {
        QByteArray packets;
        for (qsizetype at = 0; at < message.size(); at += packetSize - headerSize) {
            const QByteArray data = message.mid(at, packetSize - headerSize);
            char header[headerSize] = {Answer, isWhole && at + data.size() == message.size()};
            qToBigEndian(quint16(data.size() + headerSize), header + 2);
            packets.append(header, headerSize).append(data);
        }
        moves(packets.size(), [&](qsizetype done) {
            // Without MSG_NOSIGNAL, writing to a line that the client has closed would raise
            // SIGPIPE and end the test program.
            return ::send(m_socket, packets.constData() + done, size_t(packets.size() - done), MSG_NOSIGNAL);
        });
    }

    void logIn(const QByteArray& login, TdsAnswer& answer) {
        ++m_peer.m_logins;
        const QString user = fromWide(loginField(login, 40));
        // For an unknown name knownPassword() gives a text that is not empty, so an empty password
        // does not match it.
        m_loggedIn = m_peer.knownPassword(user) == passwordOf(login) && !m_peer.m_isRefusing;
        if (m_loggedIn)
            answer.loginAccepted();
        else
            answer.error(18456, u"Login failed for user '%1'."_qs.arg(user));
        answer.done(m_loggedIn ? TdsAnswer::Last : TdsAnswer::Failed);
    }

    bool run(const QString& batch, TdsAnswer& answer) {  // false: the line ends here
        // Noted before anything else, so batches() also shows those that were cut off or came
        // without a login.
        const Cut cut = m_peer.note(batch);
        if (!m_loggedIn || cut == Cut::Before) return false;
        if (cut == Cut::Silence) return true;
        // The client loses its line first, and the batch runs half a second later: its effects
        // appear after the client has seen the failure.
        if (cut == Cut::Meanwhile) {
            shutdown(m_socket, SHUT_RDWR);
            std::this_thread::sleep_for(std::chrono::milliseconds(500));
        }
        std::this_thread::sleep_for(m_peer.delayOf(batch));
        // Kept to tell the client of a change of database, and only when the batch made one.
        const QString before = m_connection.catalog();
        sqlserver::BatchResult result;
        quint16 end = TdsAnswer::Last;
        try {
            result = m_connection.run(m_peer.administered(batch));
        } catch (const sqlserver::Error& error) {
            answer.error(sqlserver::errorNumber(error), error.message(), std::max(error.line(), 1));
            // An error undoes the open transaction, and `result` is still empty, so what follows
            // sends just the error and the failed end.
            m_connection.run(u"IF @@TRANCOUNT > 0 ROLLBACK"_qs);  // XACT_ABORT
            end = TdsAnswer::Failed;
        }
        if (m_connection.catalog() != before) answer.catalogIs(m_connection.catalog());
        for (const QString& message : result.messages) answer.printed(message);
        // More announces that another part follows; the done() after the loop is the one without
        // it.
        if (result.rowsAffected > 0) answer.done(TdsAnswer::More | TdsAnswer::Counted, result.rowsAffected);
        for (const sqlserver::ResultSet& set : result.sets) {
            answer.rows(set);
            answer.done(TdsAnswer::More | TdsAnswer::Counted, set.rowCount());
        }
        answer.done(end);
        // Half of the bytes go out without an end bit, and then the line closes.
        if (cut == Cut::InAnswer) send(answer.bytes().chopped(answer.bytes().size() / 2), false);
        // After a cut, false makes serve() return without sending the answer, although the batch
        // has run.
        return cut == Cut::No;
    }

    ServerPeer& m_peer;
    int m_socket;
    sqlserver::Server m_server;
    // Declared after m_server, which it needs, and so destroyed before it.
    sqlserver::Connection m_connection{m_server, u"master"_qs};
    bool m_loggedIn = false;
};

ServerPeer::ServerPeer(const QString& folder)
    : m_folder(folder), m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    auto* const general = reinterpret_cast<sockaddr*>(&place);
    // The port in `place` is zero, so bind() picks a free one; getsockname() then writes it back
    // into `place`.
    if (bind(m_listener, general, size) || listen(m_listener, 8) || getsockname(m_listener, general, &size))
        throw std::runtime_error("no port on the loopback");
    m_port = ntohs(place.sin_port);
    m_acceptor = std::thread([this] {
        // Ends when the destructor shuts the listener down and accept4() fails. SOCK_CLOEXEC keeps
        // child processes from inheriting the line and holding it open.
        for (int client; (client = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
            const int on = 1;
            // Small answers leave at once instead of being held back to be joined with later ones.
            setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            m_clients.emplace_back(client, [this, client] {
                Client(*this, client).serve();
                // Shut down but not closed: the destructor still uses this number, which the
                // system could give to another file after a close.
                shutdown(client, SHUT_RDWR);
            });
        }
    });
}

// The order matters. The acceptor must have ended before m_clients is walked, as it adds to that
// list without a lock. Shutting a client's socket wakes its recv(), so that the join can finish.
ServerPeer::~ServerPeer() {
    shutdown(m_listener, SHUT_RDWR);
    m_acceptor.join();
    close(m_listener);
    for (auto& [client, thread] : m_clients) {
        shutdown(client, SHUT_RDWR);
        thread.join();
        close(client);
    }
}

sqlserver::NetworkAddress ServerPeer::address() const {
    return {u"127.0.0.1,%1"_qs.arg(m_port), loginName, loginPassword, false};
}

QStringList ServerPeer::batches() const {
    const std::lock_guard lock(m_mutex);
    return m_batches;
}

// The occurrence counts from 1 among batches that contain the words in upper or lower case. A
// second call replaces a cut that has not happened yet.
void ServerPeer::cutLineAt(const QString& words, Cut cut, int occurrence) {
    const std::lock_guard lock(m_mutex);
    m_cutWords = words;
    m_cut = cut;
    m_occurrence = occurrence;
}

void ServerPeer::answerLate(const QString& words, int milliseconds) {
    const std::lock_guard lock(m_mutex);
    m_lateWords = words;
    m_late = milliseconds;
}

std::chrono::milliseconds ServerPeer::delayOf(const QString& batch) const {
    const std::lock_guard lock(m_mutex);
    // Unlike a cut, the delay stays in force for later batches with these words.
    return std::chrono::milliseconds(batch.contains(m_lateWords, Qt::CaseInsensitive) ? m_late : 0);
}

QString ServerPeer::lastCut() const {
    const std::lock_guard lock(m_mutex);
    return m_lastCut;
}

void ServerPeer::addLogin(const QString& name, const QString& password) {
    const std::lock_guard lock(m_mutex);
    m_passwords[name] = password;
}

QString ServerPeer::knownPassword(const QString& login) const {
    const std::lock_guard lock(m_mutex);
    return m_passwords.value(login, u"(nobody)"_qs);
}

// What the embedded server has no words for: logins, their rights, what the server is.
QString ServerPeer::administered(const QString& batch) {
    static const QRegularExpression login(uR"(^CREATE LOGIN \[(.+)\] WITH PASSWORD = N'(.+)'$)"_qs);
    // The login is kept in m_passwords, and an empty batch runs in place of the statement.
    // addLogin() takes the lock itself, so run() calls this without holding it.
    if (const auto made = login.match(batch); made.hasMatch()) {
        addLogin(made.captured(1), made.captured(2));
        return {};
    }
    if (batch.contains(u"ALTER AUTHORIZATION"_qs) || batch.contains(u"sp_addsrvrolemember"_qs)) return {};
    // The column without a row tells the asker that there is no such login yet.
    if (batch.contains(u"sys.server_principals"_qs)) return u"SELECT 1 AS name WHERE 1 = 0"_qs;
    return batch.contains(u"SERVERPROPERTY"_qs) ? u"SELECT N'Persian_100_CI_AS' AS Collation"_qs : batch;
}

ServerPeer::Cut ServerPeer::note(const QString& batch) {
    const std::lock_guard lock(m_mutex);
    m_batches += batch;
    // The order of the conditions matters: the countdown moves only while a cut is set and the
    // words are there. With occurrence 2, the first match leaves 1 and passes, the second reaches
    // 0 and is cut.
    const bool isMeant = m_cut != Cut::No && batch.contains(m_cutWords, Qt::CaseInsensitive) && --m_occurrence == 0;
    if (!isMeant) return Cut::No;
    m_lastCut = batch;
    // Resets the cut while returning it, so it happens once and the client can connect again
    // afterwards.
    return std::exchange(m_cut, Cut::No);
}
