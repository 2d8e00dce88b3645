// The starter databases on a server in the network, and installations that work against it. The server is the
// stand-in, or the one that SUITE_TEST_SERVER names, with SUITE_SERVER_LOGIN and SUITE_SERVER_PASSWORD: that one must
// not have these databases yet, and loses them again at the end.
#pragma once

#include "support/network/ServerPeer.h"

#include <QTemporaryDir>

class NetworkOffice {
public:
    explicit NetworkOffice(const QString& books = {});  // makedata fills the server from that folder, or the starter
    ~NetworkOffice();

    ServerPeer* standIn() { return m_standIn.get(); }  // null with a real server
    sqlserver::NetworkAddress address() const { return m_address; }

    QString newInstallation();  // data folder of the installation, with the marker and settings that name the server

private:
    QTemporaryDir m_folder;
    std::unique_ptr<ServerPeer> m_standIn;
    sqlserver::NetworkAddress m_address;
    QString m_stationLogin, m_stationPassword;  // as makedata named them
    QStringList m_made;
    int m_installations = 0;
};
