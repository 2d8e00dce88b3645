// A web service on the loopback address, in the test's own event loop. It answers each request with the next of
// `answers`, byte for byte as given; when none is left it stays silent.
#pragma once

#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

#include <functional>
#include <memory>

// Plays the server side of HTTP for a test. The constructor listens and hands each client's
// readyRead to hear(), which waits until a request is whole, keeps it in `requests` and picks the
// answer; say() then writes it and closes the connection. It runs on signals and timers, so
// nothing is answered unless the event loop turns.
class WebPeer {
public:
    struct Request {
        QByteArray head, body;
    };

    explicit WebPeer(std::unique_ptr<QTcpServer> server = std::make_unique<QTcpServer>())
        : m_server(std::move(server)) {
        // No port is given, so the system picks a free one; address() reads it back.
        m_server->listen(QHostAddress::LocalHost);
        QObject::connect(m_server.get(), &QTcpServer::pendingConnectionAvailable, [this] {
            QTcpSocket* client = m_server->nextPendingConnection();
            QObject::connect(client, &QTcpSocket::readyRead, [this, client] { hear(client); });
        });
    }

    QString address() const { return QStringLiteral("http://127.0.0.1:%1").arg(m_server->serverPort()); }

    static QByteArray http(const QByteArray& body, int status = 200) {
        // The length counts bytes, as the client does: a body "ok" gives Content-Length: 2.
        return "HTTP/1.1 " + QByteArray::number(status) + " X\r\nContent-Length: " + QByteArray::number(body.size()) +
               "\r\nConnection: close\r\n\r\n" + body;
    }
    static QByteArray envelope(const QByteArray& content) {
        return R"(<?xml version="1.0"?><soap:Envelope xmlns:soap="http://www.w3.org/2003/05/soap-envelope">)"
               "<soap:Header><id>7</id></soap:Header><soap:Body>" +
               content + "</soap:Body></soap:Envelope>";
    }
    static QByteArray result(const QByteArray& text) {
        return http(envelope("<Response><Result>" + text + "</Result></Response>"));
    }

    QList<QByteArray> answers;
    QByteArray lastingAnswer;                            // in place of silence
    int pieceSize = 0;                                   // of an answer; 0: all at once
    std::function<QByteArray(const Request&)> answerTo;  // in place of the list; an empty answer is silence
    QList<Request> requests;

private:
    void hear(QTcpSocket* client) {
        // Peeking leaves the bytes in the socket, so a request that arrives in parts is looked at
        // from its start each time.
        const QByteArray all = client->peek(client->bytesAvailable());
        const qsizetype gap = all.indexOf("\r\n\r\n"), length = all.toLower().indexOf("content-length:");
        if (gap < 0 || (length < 0 && !all.startsWith("GET"))) return;
        // 15 is the length of "content-length:". With the gap at 60 and a length of 5, the request
        // is whole at 60 + 4 + 5 = 69 bytes.
        if (length >= 0 && all.size() < gap + 4 + all.mid(length + 15, all.indexOf('\r', length) - length - 15).toInt())
            return;
        client->readAll();
        requests.append({all.left(gap), all.mid(gap + 4)});
        // An empty result falls through to `answers` and `lastingAnswer`.
        if (const QByteArray own = answerTo ? answerTo(requests.last()) : QByteArray(); !own.isEmpty())
            return say(client, own);
        if (!answers.isEmpty() || !lastingAnswer.isEmpty())
            say(client, answers.isEmpty() ? lastingAnswer : answers.takeFirst());
    }

    void say(QTcpSocket* client, const QByteArray& rest) {
        const qsizetype size = pieceSize > 0 ? pieceSize : rest.size();
        // Flushing sends this piece by itself, before the next one is written.
        client->write(rest.left(size));
        client->flush();
        if (rest.size() <= size) return client->disconnectFromHost();
        // With pieceSize 10, an answer of 25 bytes goes out as 10, 10 and 5. The client is the
        // timer's context, so a destroyed socket drops the rest.
        QTimer::singleShot(1, client, [this, client, more = rest.mid(size)] { say(client, more); });
    }

    std::unique_ptr<QTcpServer> m_server;
};
