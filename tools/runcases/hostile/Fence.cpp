#include "Fence.h"

#include "comm/serial/SerialPort.h"
#include "session/Markers.h"

#include <QDir>
#include <QNetworkProxy>

void fenceIn() {
    const QString home = dataRoot() + "/home";
    if (QFileInfo::exists(home)) return;
    QDir().mkpath(home);
    // Viewers, scanner and screen keyboard are all searched on the path.
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "PATH"}) qputenv(variable, home.toUtf8());
    for (const char* variable : {"BROWSER", "DEFAULT_BROWSER"}) qunsetenv(variable);
    QNetworkProxy::setApplicationProxy({QNetworkProxy::HttpProxy, "127.0.0.1", 1});  // where nobody listens
    for (const QString& port : portNames())
        if (port.startsWith(u"COM")) setPortDevice(port, home + "/no port");
}
