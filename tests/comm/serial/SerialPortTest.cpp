/*
 * Opens serial ports against a played device and checks what travels, what is reported and what is
 * refused. Received bytes and complaints come in through the port's callbacks, which the fixture
 * collects in two lists. As they arrive later than the call that caused them, the tests wait with
 * eventually instead of comparing at once. Problems in open and send are thrown as DeviceError,
 * while silence or a lost device is told through the callbacks.
 */
#include "comm/serial/SerialPort.h"

#include "session/Markers.h"
#include "support/SerialPeer.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

struct SerialPortTest : testing::Test {
    SerialPortTest() {
        setDataRoot(folder.path());
        port.onReceived = [this](const QByteArray& cluster) { clusters << cluster; };
        // Silence and loss end up in one list, so a test sees it if both are reported.
        port.onSilent = port.onLost = [this](const QString& reason) { complaints << reason; };
    }
    QTemporaryDir folder;
    SerialPort port;
    QList<QByteArray> clusters;
    QStringList complaints;
};

TEST_F(SerialPortTest, EveryByteTravelsBothWaysUnchanged) {
    QByteArray bytes;
    // Covers all 256 byte values, among them zero and the control characters that a line in text
    // mode would change or swallow.
    for (int value = 0; value < 256; ++value) bytes += char(value);
    SerialPeer peer("COM3");
    peer.expect(bytes, bytes);
    // The lower-case name must open the same port as COM3.
    port.open({.name = "com3", .baudRate = 115200});
    port.send(bytes);
    EXPECT_TRUE(eventually([&] { return clusters.join() == bytes; }));
}

TEST_F(SerialPortTest, WhatWasSentLastSurvivesClosing) {
    SerialPeer peer;
    port.open({.name = peer.device()});
    port.send("E");
    // Closing directly after sending must still deliver the byte; sending after that is an error.
    port.close();
    EXPECT_TRUE(eventually([&] { return peer.heard() == "E"; }));
    EXPECT_THROW(port.send("E"), DeviceError);
}

TEST_F(SerialPortTest, MissingAndBusyPortsAreNamed) {
    EXPECT_THAT([&] { port.open({.name = "COM200"}); }, ThrowsMessage<DeviceError>(HasSubstr("COM200 پیدا نشد")));
    SerialPeer peer("COM3");
    SerialPort first;
    first.open({.name = "COM3"});
    EXPECT_THAT([&] { port.open({.name = "COM3"}); }, ThrowsMessage<DeviceError>(HasSubstr("دستگاه یا برنامه دیگری")));
    // The port is busy only as long as the first object holds it, so the same open now succeeds.
    first.close();
    EXPECT_NO_THROW(port.open({.name = "COM3"}));
}

TEST_F(SerialPortTest, SilenceIsReported) {
    SerialPeer peer;
    port.open({.name = peer.device()});
    // An answer is expected within 20 ms and the peer gives none.
    port.send("S", 20);
    EXPECT_TRUE(eventually([&] { return complaints == QStringList{silentDeviceText(peer.device())}; }));
}

TEST_F(SerialPortTest, ADevicePulledOutIsReportedOnce) {
    SerialPeer peer;
    port.open({.name = peer.device()});
    peer.unplug();
    EXPECT_TRUE(eventually([&] { return !port.isOpen(); }));
    // Waits a little longer on purpose, so that a second report would have time to arrive before
    // they are counted.
    eventually([] { return false; }, 30);
    EXPECT_EQ(complaints.size(), 1);
}

}  // namespace
