/*
 * Runs DownloadFile against a small loopback server that sends a complete body for one path and a
 * shortened one for others, and checks both the result and the file left on disk.
 */
#include "comm/web/Outside.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(Outside, DownloadsWholeFilesOnly) {
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    // Both handlers run in this thread, so they get their turn only while DownloadFile lets events
    // be processed.
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
        QTcpSocket* client = server.nextPendingConnection();
        QObject::connect(client, &QTcpSocket::readyRead, [client] {
            const bool known = client->readAll().startsWith("GET /rates ");
            // The second answer promises 90 bytes, sends 7 and closes.
            client->write(known ? "HTTP/1.1 200 OK\r\nContent-Length: 4\r\nConnection: close\r\n\r\n42.5"
                                : "HTTP/1.1 200 OK\r\nContent-Length: 90\r\nConnection: close\r\n\r\ncut off");
            client->disconnectFromHost();
        });
    });
    const QTemporaryDir folder;
    const QString address = QStringLiteral("http://127.0.0.1:%1/").arg(server.serverPort());
    const QString file = folder.filePath(QStringLiteral("rates.txt"));
    EXPECT_TRUE(DownloadFile(address + QStringLiteral("rates"), file));
    EXPECT_FALSE(DownloadFile(address + QStringLiteral("broken"), file));  // the old file stays
    QFile stored(file);
    ASSERT_TRUE(stored.open(QIODevice::ReadOnly));
    EXPECT_EQ(stored.readAll(), QByteArray("42.5"));
}
