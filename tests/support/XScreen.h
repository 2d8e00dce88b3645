// An X server of one's own. Only there a key can miss its window: the server decides where it goes.
#pragma once

#include <QByteArray>
#include <QCoreApplication>
#include <QProcess>
#include <QStandardPaths>

#include <xcb/xcb.h>
#include <xcb/xcbext.h>

#include <sys/uio.h>

inline bool hasXServer() {
    return !QStandardPaths::findExecutable("Xvfb").isEmpty();
}

struct RunUnderX {
    bool isWell = false;
    QByteArray report;
};
enum class Screen { Here, InTheNetwork };
// Disabled tests of this program, in a program of their own.
inline RunUnderX runUnderX(const QString& filter, const QString& size, int patienceMs, Screen place = Screen::Here) {
    const bool isFar = place == Screen::InTheNetwork;
    QProcess screen, program;
    screen.start("Xvfb", {"-displayfd", "1", "-screen", "0", size + "x24", isFar ? "-listen" : "-nolisten", "tcp"});
    if (!screen.waitForReadyRead(20000)) return {false, screen.readAllStandardError()};
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("DISPLAY", (isFar ? "127.0.0.1:" : ":") + screen.readLine().trimmed());
    environment.insert("QT_QPA_PLATFORM", "xcb");
    program.setProcessEnvironment(environment);
    program.setProcessChannelMode(QProcess::MergedChannels);
    program.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=" + filter, "--gtest_also_run_disabled_tests"});
    const bool isWell = program.waitForFinished(patienceMs) && program.exitCode() == 0;
    for (QProcess* process : {&program, &screen}) {
        process->kill();
        process->waitForFinished();
    }
    return {isWell, program.readAll()};
}

// XCB_KEY_PRESS and its kin, as from the keyboard or mouse itself.
inline void inputOnX(xcb_connection_t* line, int type, uint8_t place) {
    struct FakeInput {  // as the XTEST extension wants it
        uint8_t extension = 0, request = 2;
        uint16_t length = 9;
        uint8_t type, key, unused[2] = {};
        uint32_t time = 0, root = 0, reserved[5] = {};
    };
    static_assert(sizeof(FakeInput) == 36);
    static char name[] = "XTEST";
    static xcb_extension_t extension{name, 0};
    FakeInput input{.type = uint8_t(type), .key = place};
    const xcb_protocol_request_t request{1, &extension, 2, 1};
    iovec parts[3] = {{}, {}, {&input, sizeof input}};  // XCB fills the two parts in front
    xcb_send_request(line, 0, parts + 2, &request);
}
